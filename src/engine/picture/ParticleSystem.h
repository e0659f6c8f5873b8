#pragma once

#include "base/Random.h"
#include "engine/picture/EffectRenderer.h"

namespace game {

// Lets out pictures that fly, turn, grow and fade, in game time. It begins anew whenever its object is
// activated. An object may have several: they are drawn in their order.
//
// Ways are seen from the side: x leads ahead (to the right, or to the left when the object looks there), y
// up, z into the screen. Angles go clockwise from up.
class ParticleSystem final : public EffectRenderer {
public:
    static const ClassOf<ParticleSystem, EffectRenderer> s_Class;

    void Play();                                   // from the beginning, unless it plays
    void Stop();                                   // lets no more out
    void Clear();                                  // takes away those that fly
    void Simulate(float seconds, bool withBelow);  // goes on by hand, until Play(); optionally with all below
    bool IsPlaying() const { return m_IsPlaying; }
    size_t GetCount() const { return m_Particles.size(); }

    // When they come
    float m_Delay = 0;
    float m_Duration = 0;  // of a round; 0 = as long as each of them lives
    bool m_Loops = false;
    int m_Count = 1;       // in a round
    float m_Stagger = 0;   // seconds from the first to the last one
    float m_Lifetime = 1;  // 0 = they stay until Clear()
    float m_Uneven = 0;    // 0 to 1: how much slower, smaller and shorter some are

    // Where they start, and where they go
    Vec3 m_Offset;
    Vec3 m_Spread;  // side by side over this room
    float m_Direction = 0, m_Arc = 0;
    float m_Radius = 0;
    float m_Tilt = 0;         // of the circle in which they start: 90 = level with the ground
    bool m_Lies = false;      // pictures on the ground, which turn and follow with the object; "up" is ahead
    bool m_Follows = true;    // the object; else they stay where they were let out
    bool m_IsSteady = false;  // flies, turns and grows evenly; else slower and slower
    float m_StartSpeed = 0;
    float m_Orbit = 0;  // degrees a second around the object
    float m_GravityModifier = 0;
    float m_InheritVelocity = 0;  // the part of the object's own speed that they keep
    Vec3 m_VelocityOverLifetime;
    Vec3 m_ForceOverLifetime;
    Vec3 m_VelocityLimit;        // in each direction; 0 = none
    float m_ExternalForces = 0;  // how much the scene's wind moves them

    // How they look
    float m_StartSize = 1, m_Growth = 1;  // width; how many times as wide it is at the end
    float m_Tall = 0;                     // height for each unit of width; 0 = as the picture is
    bool m_ScalesAll = true;              // with the object; else its scale only moves the places
    bool m_Stands = false;                // on its place, instead of around it
    bool m_Aims = false;                  // the picture's upper edge leads
    float m_Rotation = 0, m_Spin = 0;     // at the start; in all its life
    float m_Wobble = 0;                   // up to so much more at the start
    float m_Hold = 0.5f;                  // the part of its life after which it fades
    float m_FadeIn = 0;

    // Speeds between which these change from nothing to all
    Vec2 m_ColorSpeeds{0, 1}, m_SizeSpeeds{0, 1}, m_RotationSpeeds{0, 1};
    Color m_FastColor;         // times the colour
    float m_FastSize = 1;      // times the size
    float m_FastRotation = 0;  // degrees a second

private:
    // What places and sizes are measured in.
    struct Frame {
        Vec3 m_At, m_Scale{1, 1, 1};
        float m_Ahead = 1;  // -1 = to the left
        Vec3 operator*(Vec3 v) const { return m_At + v * m_Scale * Vec3{m_Ahead, 1, 1}; }
    };
    struct Particle {
        Vec3 m_Place, m_Start, m_Speed;  // where it is; its first speed; what forces have made of it since
        Frame m_Frame;                   // unless it follows
        float m_Age = 0, m_Life = 0, m_Size = 1, m_Turn = 0;
    };
    void OnEnabled() override;
    void Advance(float seconds) override;
    void Step(float seconds);
    void LetOut(int number, float age);
    bool Move(Particle& particle, float seconds) const;  // false when it is over
    void Draw(const Particle& particle, const Frame& frame);
    void DrawAll();
    Frame GetFrame() const;
    float GetTilt() const { return (m_Lies ? 90 : m_Tilt) * 0.0174532925f; }

    bool m_IsPlaying = false, m_IsByHand = false;
    float m_Time = 0;              // since the round began
    int m_LetOut = 0;              // of this round
    Vec3 m_LastPlace, m_Velocity;  // the object's
    bool m_HasPlace = false;
    Random m_Random{GetNumber()};
    std::vector<Particle> m_Particles;
};

}  // namespace game
