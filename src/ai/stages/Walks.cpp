#include "action/State.h"
#include "action/appears/Move.h"
#include "action/states/Air.h"
#include "ai/stages/Stages.h"
#include "base/Random.h"
#include "character/look/BodyLook.h"
#include "combat/RowNumbers.h"
#include "common/GameEntry.h"
#include "config/tables/AITables.h"
#include "engine/path/Paths.h"
#include "engine/picture/Renderer.h"
#include "ui/UIPrefabLoader.h"

// Stages that move without fighting.

namespace game {
namespace {

using CS = CHARACTER_STATE;
using Side = CharacterDirection;

// Keeps near its target, now on one side of him and now on the other.
class FollowStage final : public AIFSMState {
    static constexpr float kSample = 2;      // seconds; who has not moved in that time is stuck
    static constexpr float kStuck = 0.4f;    // metres: whoever is in his way pushes him to and fro
    static constexpr float kLooksAgain = 1;  // seconds, while it walks

    void ReadRow(int32_t id) override {
        m_Own = DataConfigAIStageFollowInfoList::Singleton().GetInfoById(id);
        if (m_Own) m_Rests = ReadNumbers<2>(m_Own->TIME);
    }

    void OnEnter() override {
        AIFSMState::OnEnter();
        const Ptr<Character> target = GetTarget();
        if (m_Own && target) Follow(*target, 0);
    }

    void OnUpdate(float seconds) override {
        AIFSMState::OnUpdate(seconds);
        if (!m_Own) return;
        const Ptr<Character> target = GetTarget();
        if (!target) return Rest();
        m_SinceSample += seconds;
        MeasurePlace(*target);
        Follow(*target, seconds);
        if (!IsEntered() || m_SinceSample < kSample) return;
        m_SinceSample = 0;
        m_Sample = GetOwner().GetPosition();
    }

    void Follow(const Character& target, float seconds) {
        if (!IsIn({CS::CS_MOVE})) {
            const bool isResting = IsIn({CS::CS_IDLE}) && m_Rested < m_Rest;
            if (isResting) m_Rested += seconds;
            if (!isResting || m_PlaceGap > m_Own->DISTANCE_MAX) Relocate(target, false);
            return;
        }
        m_SinceSearch += seconds;
        if (m_SinceSearch > kLooksAgain && m_PlaceGap > m_Own->DISTANCE_MAX) {
            m_SinceSearch = 0;
            WalkTo(target.GetPosition() + m_Offset);
        }
        const Vec3 moved = GetOwner().GetPosition() - m_Sample;
        if (m_SinceSample >= kSample && Length({moved.x, 0, moved.z}) < kStuck) return Relocate(target, true);
        if (m_PlaceGap >= m_Own->DISTANCE_MIN) return;
        Pause();
        Rest();
    }

    void Relocate(const Character& target, bool otherSide) {
        Pause();
        if (!IsFree()) return;
        m_Left = otherSide ? !m_Left : GameRandom.Float(0, 1) > 0.5f;
        const Vec3 place =
            PutOnGround(GetPlaceBeside(target, m_Own->TARGET_DISTANCE) + Scatter(m_Own->TARGET_RADIUS));
        m_Offset = place - target.GetPosition();
        MeasurePlace(target);
        if (m_PlaceGap > m_Own->DISTANCE_MAX) WalkTo(place);
        else Rest();
    }

    void MeasurePlace(const Character& target) {
        const float distance = Distance(GetOwner().GetPosition(), target.GetPosition() + m_Offset);
        m_PlaceGap = std::max(distance - target.GetProperty().Radius, 0.0f);
    }

    void Pause() {
        m_Rested = 0;
        m_Rest = GameRandom.Float(m_Rests[0], m_Rests[1]);
    }

    const ConfigModel::AIStageFollowInfo* m_Own = nullptr;
    std::array<float, 2> m_Rests{};
    float m_Rested = 0, m_Rest = 0;
    Vec3 m_Offset;  // of its place from the target
    float m_PlaceGap = 0;
    float m_SinceSearch = 0, m_SinceSample = 0;
    Vec3 m_Sample;  // where it was then
};

// Walks to one side, and may vanish there.
class PatrolStage final : public AIFSMState {
    enum Hide { kStays, kHides, kIsRemoved };

    void ReadRow(int32_t id) override {
        m_Own = DataConfigAIStagePatrolInfoList::Singleton().GetInfoById(id);
    }

    void OnEnter() override {
        AIFSMState::OnEnter();
        if (!m_Own) return;
        GetOwner().UseFace = true;
        m_Place = PutOnGround(
            GetSide() == Side::None ? Vec3{} : GetOwner().GetPosition() + GetWay() * m_Own->DISTANCE);
        m_Place = GetOwner().GetWorld().Get<Paths>().FindNearest(m_Place).value_or(m_Place);
        m_Time = m_FadeTime = 0;
        GetOwner().GetAI().SendStateMessage(CS::CS_IDLE);
        StartWalk();
    }

    void OnLeave() override {
        AIFSMState::OnLeave();
        GetOwner().UseFace = false;
        if (m_FadeTime > 0) Fade(1);
    }

    void OnUpdate(float seconds) override {
        AIFSMState::OnUpdate(seconds);
        if (!m_Own) return;
        m_Time += seconds;
        const bool isOver = m_Own->TIME_OVER > 0 && m_Own->TIME_OVER <= m_Time;
        if (!isOver && Distance(GetOwner().GetPosition(), m_Place) >= 0.5f) return StartWalk();
        Rest();
        if (m_Own->IS_HIDE != kStays && Vanish(seconds)) return;
        const Side side = m_Own->SIDE == 1 ? Side::Left : m_Own->SIDE == 2 ? Side::Right : Side::None;
        if (side == Side::None) return;
        GetOwner().SetFaceDir(VectorOf(side));
        GetOwner().SetCharacterDirection(side);
    }

    Side GetSide() const {
        constexpr Side kSides[] = {Side::Left, Side::Right, Side::Forward, Side::Back};  // DIRECTION, from 1
        return m_Own->DIRECTION >= 1 && m_Own->DIRECTION <= 4 ? kSides[m_Own->DIRECTION - 1] : Side::None;
    }
    Vec3 GetWay() const {
        const Side side = GetSide();
        return side == Side::Forward ? Vec3{0, 0, 1} : side == Side::Back ? Vec3{0, 0, -1} : VectorOf(side);
    }

    void StartWalk() {
        if (GetSide() != Side::None) {
            GetOwner().SetCharacterDirection(GetSide());
            GetOwner().ForceSetToDir(GetWay());
        }
        if (IsIn({CS::CS_IDLE})) WalkTo(m_Place, Way::ThroughWalls);
    }

    void OnWay(bool isFound, Vec3 end) override {
        if (!isFound) return;
        m_Place = end;
        WalkAlong(end);
    }

    // Within a second. True: it is over.
    bool Vanish(float seconds) {
        m_FadeTime += seconds;
        if (m_FadeTime <= 1) {
            Fade(1 - m_FadeTime);
            return false;
        }
        if (m_Own->IS_HIDE == kHides) {
            GetOwner().HideSelf(true);
            Fade(1);  // for whoever shows him again
        }
        if (m_Own->IS_HIDE == kIsRemoved)
            GameEntry::Character->HideCharacter(GetOwner().GetCharacterData()->CharacterID);
        return m_Own->IS_HIDE == kHides || m_Own->IS_HIDE == kIsRemoved;
    }

    void Fade(float alpha) {
        constexpr const char* kTransparent[][2] = {
            // shader, and the one that can be seen through
            {"Custom/MatcapAdditiveBase", "MatCapAddBaseAlpha"},
            {"Custom/MatcapAdditive", "MatCapAddAlpha"},
            {"Custom/MatcapAdditiveOutLine", "MatCapAddAlpha"},
            {"Custom/MatcapAdditiveTransparentOutLine", "MatcapAdditiveTransparent"},
        };
        for (const Ref<Renderer>& part : GetOwner().GetLook().GetBodyMesh()) {
            if (!part) continue;
            for (const Shared<Material>& material : part->GetMaterials()) {
                if (!material || !material->GetShader()) continue;
                for (const auto& [opaque, other] : kTransparent)
                    if (material->GetShader()->GetShaderName() == opaque) {
                        material->SetShader(FindShader(other));
                        break;
                    }
                material->SetNumber("_AlphaScale", alpha);
            }
        }
    }
    static Ptr<Shader> FindShader(const std::string& name) {
        const std::string key = "Assets/Asset/Shader/CharacterShader/" + name + ".shader";
        return UIPrefabLoader::Singleton().GetShader(key).As<Shader>();
    }

    const ConfigModel::AIStagePatrolInfo* m_Own = nullptr;
    Vec3 m_Place;
    float m_Time = 0, m_FadeTime = 0;
};

// Jumps once, and drifts on while it is in the air.
class JumpStage final : public AIFSMState {
    void ReadRow(int32_t id) override { m_Own = DataConfigAIStageJumpInfoList::Singleton().GetInfoById(id); }

    void OnEnter() override {
        AIFSMState::OnEnter();
        m_HasJumped = false;
        Jump();
    }

    void OnUpdate(float seconds) override {
        AIFSMState::OnUpdate(seconds);
        Jump();
        if (m_Own && IsEntered() && IsIn({CS::CS_JUMPUP, CS::CS_FALLDOWN}))
            GetOwner().Move(m_Way, static_cast<float>(m_Own->SPEED));
    }

    void Jump() {
        Character& owner = GetOwner();
        if (!m_Own || m_HasJumped || !owner.GetCCManager().IsGround()) return;
        if (!IsIn({CS::CS_IDLE, CS::CS_STOPMOVE, CS::CS_MOVE})) return;
        m_HasJumped = true;
        const float angle = GameRandom.Float(m_Own->ROTAION_MIN, m_Own->ROTAION_MAX);
        m_Way = Turn({0, 1, 0}, angle) * owner.GetObject().GetForward();
        const bool isRun = IsIn({CS::CS_MOVE}) && owner.m_MoveAppear->GetMoveMode() == MoveMode::ForwardRun;
        StartJump(owner, {owner.GetCharacterDirection(), isRun});
    }

    const ConfigModel::AIStageJumpInfo* m_Own = nullptr;
    bool m_HasJumped = false;
    Vec3 m_Way;
};

}  // namespace

Shared<AIFSMState> MakeFollowStage() { return new FollowStage; }
Shared<AIFSMState> MakePatrolStage() { return new PatrolStage; }
Shared<AIFSMState> MakeJumpStage() { return new JumpStage; }

}  // namespace game
