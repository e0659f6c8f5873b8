#pragma once

#include "action/Appear.h"
#include "action/State.h"

namespace game {

// Walks or runs: in a direction, along the way that was found, or after the server. The clip runs as fast as
// the fighter does. Each kind of character has its own manner.
class MoveAppear : public Appear {
public:
    static const ClassOf<MoveAppear, Appear> s_Class;
    MoveAppear(int32_t moveAnimation, int32_t runAnimation, bool isBackMove);

    void SetMovePosition(MoveType type, Vec3 point, float stopDis, Ptr<Character> target,
                         const StateCallback& reached = {});
    void SetMoveDirection(MoveType type, Vec3 direction, float speed);
    MoveMode GetMoveMode() const { return m_MoveMode; }
    void SetMoveMode(MoveMode mode);
    int32_t GetMoveID() const { return m_MoveID; }
    float GetAnimSpeed(MoveMode mode = MoveMode::Null) const;  // Null: the present one
    float GetRealMoveSpeed(MoveMode mode = MoveMode::Null) const;

    void Active() override;
    void Update(float seconds) override;

    Vec3 m_MovePoint, m_MoveDir;

protected:
    // Where the kinds differ.
    virtual bool IsOver();
    virtual void MoveToDir();
    virtual void FollowServer(float seconds) = 0;
    virtual float GetPathSpeed() = 0;  // toward m_MoveDir
    virtual void ShowPathStep(float speed) = 0;

    void FollowPath(float seconds);
    bool StartFollowingServer();
    void ChooseClips();
    void ShowSpeed(MoveMode mode = MoveMode::Null);  // the clip runs as fast, and backwards if he does
    void PlayClipByMode();

    int32_t m_MoveID, m_RunID;
    std::string m_MoveName, m_RunName;  // as chosen last
    bool m_IsBackMove;                  // it can walk backwards
    float m_Slack = 0;                  // a point of the way counts as reached from here
    MoveType m_MoveType = MoveType::MT_Null;
    float m_MoveSpeed = 1;  // a factor
    size_t m_MovePathIndex = 0;
    Ref<Character> m_Target;
    StateCallback m_Reached;

private:
    void End();

    float m_StopDis = 0;
    MoveMode m_MoveMode = MoveMode::Forward;
};

class PlayerMoveAppear final : public MoveAppear {
public:
    using MoveAppear::MoveAppear;

private:
    void Update(float seconds) override;
    void OnDeActive() override;
    void FollowServer(float seconds) override;
    float GetPathSpeed() override { return GetRealMoveSpeed(); }
    void ShowPathStep(float speed) override;
};

class MonsterMoveAppear final : public MoveAppear {
public:
    MonsterMoveAppear(int32_t moveAnimation, int32_t runAnimation, bool isBackMove);

private:
    void Active() override;
    void FollowServer(float seconds) override;
    float GetPathSpeed() override;
    void ShowPathStep(float speed) override;

    bool CheckChangeAppear();
    void ShowClip(int32_t id);

    bool m_IsRun = false;
};

class NpcMoveAppear final : public MoveAppear {
public:
    NpcMoveAppear(int32_t moveAnimation, int32_t runAnimation, bool isBackMove);

private:
    void MoveToDir() override { OnDeActive(); }  // it only knows ways
    void FollowServer(float seconds) override { FollowPath(seconds); }
    float GetPathSpeed() override { return GetRealMoveSpeed(); }
    void ShowPathStep(float speed) override;
};

// Slides on in the direction of a run that has ended, as its clip says.
class StopMoveAppear final : public Appear {
public:
    void Active() override;
    void Update(float seconds) override;
    void SetAutoMove(const AutoMotion& motion) override;

private:
    void AutoMoveStep(float seconds) override;

    Vec3 m_MoveDir;
    bool m_IsReset = false;
    Vec3 m_NetPosOffset;  // brings a remote fighter to where the server saw it
};

}  // namespace game
