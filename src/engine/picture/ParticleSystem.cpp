#include "engine/picture/ParticleSystem.h"

#include "engine/World.h"
#include "engine/picture/Picture.h"
#include "engine/picture/SceneLook.h"

namespace game {
namespace {

constexpr float kGravity = 9.81f;
constexpr float kLongestStep = 1 / 30.0f, kLongestTime = 60;
constexpr float kShortestRound = 0.05f;
constexpr size_t kMost = 1000;  // of one system

float Smooth(float from, float to, float value) {
    const float part = to > from ? Clamp((value - from) / (to - from), 0, 1) : value >= to ? 1.0f : 0.0f;
    return part * part * (3 - 2 * part);
}

float PartOf(Vec2 speeds, float speed) {
    return speeds.y > speeds.x ? Clamp((speed - speeds.x) / (speeds.y - speeds.x), 0, 1) : 0;
}

Vec3 Limit(Vec3 speed, Vec3 limit) {
    const auto limited = [](float value, float most) { return most > 0 ? Clamp(value, -most, most) : value; };
    return {limited(speed.x, limit.x), limited(speed.y, limit.y), limited(speed.z, limit.z)};
}

}  // namespace

const ClassOf<ParticleSystem, EffectRenderer> ParticleSystem::s_Class{
    "ParticleSystem",
    Field("Delay", &ParticleSystem::m_Delay),
    Field("Duration", &ParticleSystem::m_Duration),
    Field("Loops", &ParticleSystem::m_Loops),
    Field("Count", &ParticleSystem::m_Count),
    Field("Stagger", &ParticleSystem::m_Stagger),
    Field("Lifetime", &ParticleSystem::m_Lifetime),
    Field("Uneven", &ParticleSystem::m_Uneven),
    Field("Offset", &ParticleSystem::m_Offset),
    Field("Spread", &ParticleSystem::m_Spread),
    Field("Direction", &ParticleSystem::m_Direction),
    Field("Arc", &ParticleSystem::m_Arc),
    Field("Radius", &ParticleSystem::m_Radius),
    Field("Tilt", &ParticleSystem::m_Tilt),
    Field("Lies", &ParticleSystem::m_Lies),
    Field("Follows", &ParticleSystem::m_Follows),
    Field("IsSteady", &ParticleSystem::m_IsSteady),
    Field("StartSpeed", &ParticleSystem::m_StartSpeed),
    Field("Orbit", &ParticleSystem::m_Orbit),
    Field("GravityModifier", &ParticleSystem::m_GravityModifier),
    Field("InheritVelocity", &ParticleSystem::m_InheritVelocity),
    Field("VelocityOverLifetime", &ParticleSystem::m_VelocityOverLifetime),
    Field("ForceOverLifetime", &ParticleSystem::m_ForceOverLifetime),
    Field("VelocityLimit", &ParticleSystem::m_VelocityLimit),
    Field("ExternalForces", &ParticleSystem::m_ExternalForces),
    Field("StartSize", &ParticleSystem::m_StartSize),
    Field("Growth", &ParticleSystem::m_Growth),
    Field("Tall", &ParticleSystem::m_Tall),
    Field("ScalesAll", &ParticleSystem::m_ScalesAll),
    Field("Stands", &ParticleSystem::m_Stands),
    Field("Aims", &ParticleSystem::m_Aims),
    Field("Rotation", &ParticleSystem::m_Rotation),
    Field("Spin", &ParticleSystem::m_Spin),
    Field("Wobble", &ParticleSystem::m_Wobble),
    Field("Hold", &ParticleSystem::m_Hold),
    Field("FadeIn", &ParticleSystem::m_FadeIn),
    Field("ColorSpeeds", &ParticleSystem::m_ColorSpeeds),
    Field("SizeSpeeds", &ParticleSystem::m_SizeSpeeds),
    Field("RotationSpeeds", &ParticleSystem::m_RotationSpeeds),
    Field("FastColor", &ParticleSystem::m_FastColor),
    Field("FastSize", &ParticleSystem::m_FastSize),
    Field("FastRotation", &ParticleSystem::m_FastRotation),
    Method("Play", &ParticleSystem::Play),
    Method("Stop", &ParticleSystem::Stop),
    Method("Clear", &ParticleSystem::Clear),
    Method("Simulate", &ParticleSystem::Simulate),
    Property("IsPlaying", &ParticleSystem::IsPlaying),
};

void ParticleSystem::OnEnabled() {
    Clear();
    m_HasPlace = false;
    m_IsPlaying = false;
    Play();
}

void ParticleSystem::Play() {
    m_IsByHand = false;
    if (m_IsPlaying) return;
    m_IsPlaying = true;
    m_Time = 0;
    m_LetOut = 0;
}

void ParticleSystem::Stop() { m_IsPlaying = false; }

void ParticleSystem::Clear() {
    m_Particles.clear();
    DrawAll();
}

void ParticleSystem::Simulate(float seconds, bool withBelow) {
    const std::vector<ParticleSystem*> all =
        withBelow ? GetObject().GetAllBelow<ParticleSystem>(false) : std::vector<ParticleSystem*>{this};
    for (ParticleSystem* system : all) {
        system->m_IsByHand = true;
        system->Step(seconds);
    }
}

void ParticleSystem::Advance(float seconds) {
    const Vec3 place = GetObject().GetPosition();
    if (m_HasPlace && seconds > 0) m_Velocity = (place - m_LastPlace) * (1 / seconds);
    if (!m_HasPlace) m_Velocity = {};
    m_LastPlace = place;
    m_HasPlace = true;
    if (m_IsByHand) DrawAll();
    else Step(seconds);
}

void ParticleSystem::Step(float seconds) {
    for (float left = std::min(seconds, kLongestTime); left > 0; left -= kLongestStep) {
        const float step = std::min(left, kLongestStep);
        std::erase_if(m_Particles, [&](Particle& particle) { return !Move(particle, step); });
        if (!m_IsPlaying) continue;
        m_Time += step;
        const int count = std::min(m_Count, static_cast<int>(kMost));
        while (m_LetOut < count) {
            const float due = m_Delay + m_Stagger * static_cast<float>(m_LetOut) / static_cast<float>(count);
            if (!(m_Time >= due)) break;
            LetOut(m_LetOut++, m_Time - due);
        }
        const float round =
            std::max(m_Duration > 0 ? m_Duration : m_Delay + m_Stagger + m_Lifetime, kShortestRound);
        if (m_LetOut < count || m_Time < round) continue;
        if (m_Loops && m_Lifetime > 0) m_Time -= round, m_LetOut = 0;
        else m_IsPlaying = false;
    }
    DrawAll();
}

ParticleSystem::Frame ParticleSystem::GetFrame() const {
    const Matrix& matrix = GetObject().GetMatrix();
    return {matrix.at,
            {Length(matrix.x), Length(matrix.y), Length(matrix.z)},
            GetObject().GetForward().x < -0.01f ? -1.0f : 1.0f};
}

void ParticleSystem::LetOut(int number, float age) {
    if (m_Particles.size() >= kMost) return;
    const float share = 1 - Clamp(m_Uneven, 0, 1) * m_Random.Float(0, 1);
    const float count = static_cast<float>(std::max(m_Count, 1));
    const float middle = m_Uneven > 0 ? m_Random.Float(0.1f, 0.9f) : 0.5f;
    const float side = (static_cast<float>(number) + middle) / count - 0.5f;
    const float angle = (m_Direction + m_Arc * side) * 0.0174532925f;
    const float x = std::sin(angle), y = std::cos(angle);
    const float tilt = GetTilt();
    const Vec3 way{x, y * std::cos(tilt), y * std::sin(tilt)};

    Particle particle;
    if (!m_Follows) particle.m_Frame = GetFrame();
    particle.m_Place = m_Offset + m_Spread * side + way * m_Radius;
    particle.m_Start = way * (m_StartSpeed * share);
    if (!m_Follows) particle.m_Speed = m_Velocity * Vec3{particle.m_Frame.m_Ahead, 1, 1} * m_InheritVelocity;
    particle.m_Life = m_Lifetime * (1 + share) * 0.5f;
    particle.m_Size = Lerp(1, share, 0.6f);
    particle.m_Turn = m_Rotation + m_Random.Float(0, 1) * m_Wobble + (m_Aims ? angle * 57.2957795f : 0);
    if (Move(particle, std::min(age, kLongestStep))) m_Particles.push_back(particle);
}

bool ParticleSystem::Move(Particle& particle, float seconds) const {
    const float middle = particle.m_Age + seconds / 2;
    particle.m_Age += seconds;
    const bool ends = particle.m_Life > 0;
    if (ends && particle.m_Age >= particle.m_Life) return false;
    Vec3 force = m_ForceOverLifetime + Vec3{0, -kGravity * m_GravityModifier, 0};
    if (m_ExternalForces != 0)
        if (const Ptr<SceneLook> look = GetWorld().Get<Picture>().GetLook())
            force += look->m_Wind * m_ExternalForces;
    particle.m_Speed += force * seconds;
    const float kept = ends && !m_IsSteady ? 1 - middle / particle.m_Life : 1;
    const Vec3 speed = particle.m_Start * kept + particle.m_Speed + m_VelocityOverLifetime;
    particle.m_Place += Limit(speed, m_VelocityLimit) * seconds;
    particle.m_Turn += m_FastRotation * PartOf(m_RotationSpeeds, Length(speed)) * seconds;
    if (m_Orbit != 0) {
        const Vec3 from = particle.m_Place - m_Offset;
        const Vec3 axis{0, std::sin(GetTilt()), -std::cos(GetTilt())};
        particle.m_Place = m_Offset + Turn(axis, m_Orbit * seconds) * from;
    }
    return true;
}

void ParticleSystem::Draw(const Particle& particle, const Frame& frame) {
    const float age = particle.m_Life > 0 ? particle.m_Age / particle.m_Life : 0;
    const float eased = m_IsSteady ? age : 1 - (1 - age) * (1 - age);
    const float speed = Length(particle.m_Start * (m_IsSteady ? 1 : 1 - age) + particle.m_Speed);
    Color color = m_Color;
    if (m_FastColor != Color{}) {
        const float part = PartOf(m_ColorSpeeds, speed);
        color = color * Color{Lerp(1, m_FastColor.r, part), Lerp(1, m_FastColor.g, part),
                              Lerp(1, m_FastColor.b, part), Lerp(1, m_FastColor.a, part)};
    }
    if (particle.m_Life > 0) color.a *= 1 - Smooth(m_Hold, 1, age);
    if (m_FadeIn > 0) color.a *= Smooth(0, m_FadeIn, particle.m_Life > 0 ? age : particle.m_Age);
    if (!(color.a > 0.004f)) return;

    const float width = m_StartSize * Lerp(1, m_Growth, eased) * particle.m_Size *
                        Lerp(1, m_FastSize, PartOf(m_SizeSpeeds, speed));
    const float height = width * (m_Tall > 0 ? m_Tall : GetTallness());
    const float turn = (particle.m_Turn + m_Spin * eased) * 0.0174532925f;
    const float sine = std::sin(turn), cosine = std::cos(turn), foot = m_Stands ? 0 : -height / 2;
    constexpr Vec2 kUv[] = {{0, 0}, {1, 0}, {1, 1}, {0, 1}};
    Corner corners[4];
    for (size_t i = 0; i < 4; ++i) {
        const float x = (kUv[i].x - 0.5f) * width, y = foot + (1 - kUv[i].y) * height;
        const Vec2 at{x * cosine + y * sine, y * cosine - x * sine};
        corners[i].m_Uv = kUv[i];
        if (m_Lies) {
            corners[i].m_Place = GetObject().GetMatrix() * (particle.m_Place + Vec3{at.x, 0, at.y});
        } else {
            const Vec3 scale = m_ScalesAll ? frame.m_Scale : Vec3{1, 1, 1};
            corners[i].m_Place = frame * particle.m_Place;
            corners[i].m_Offset = {at.x * scale.x * frame.m_Ahead, at.y * scale.y, 0};
        }
    }
    AddQuad(corners, color, m_Lies ? Sort::Flat : Sort::Free);
}

void ParticleSystem::DrawAll() {
    if (m_Particles.empty() && GetMesh()->m_Vertices.empty()) return;
    const Frame frame = GetFrame();
    BeginMesh();
    for (const Particle& particle : m_Particles) Draw(particle, m_Follows ? frame : particle.m_Frame);
    EndMesh();
}

}  // namespace game
