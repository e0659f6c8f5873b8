/*
 * Two kinds of stage are driven from here. The first does one act per visit, a clip or a weapon,
 * and waits with it until its row is there and the fighter is free. The second is the pet's, which
 * decides anew in each update: it shifts its own place along with the master, measures how far it
 * is from there, and then blinks, walks, rests or plays. Walking takes two steps, as WalkTo asks
 * for a way and OnWay sets the pet moving when the answer comes.
 */
#include "action/State.h"
#include "ai/stages/Stages.h"
#include "base/Random.h"
#include "character/kinds/Kinds.h"
#include "combat/RowNumbers.h"
#include "combat/WeaponComponent.h"
#include "common/AssetUtility.h"
#include "common/GameEntry.h"
#include "common/Geometry.h"
#include "config/tables/AITables.h"
#include "config/tables/SceneTables.h"
#include "effect/CombatEffects.h"
#include "effect/EffectManager.h"
#include "scene/LevelState.h"

// Stages that show something, and that of pets.

namespace game {
namespace {

using CS = CHARACTER_STATE;

// Does one thing as soon as the fighter is free.
class ActStage : public AIFSMState {
protected:
    // The flag is cleared on each entry, so a stage that is entered again acts again.
    void OnEnter() override {
        AIFSMState::OnEnter();
        m_HasStarted = false;
        TryStart();
    }
    void OnUpdate(float seconds) override {
        AIFSMState::OnUpdate(seconds);
        TryStart();
    }
    virtual bool HasRow() const = 0;
    virtual void Start() = 0;

private:
    // The flag is set before Start, so whatever Start sets off cannot begin the act a second time.
    void TryStart() {
        if (m_HasStarted || !HasRow() || !IsFree()) return;
        m_HasStarted = true;
        Start();
    }
    bool m_HasStarted = false;
};

// Plays clips: one to begin, one that goes on, one to end.
class AnimationStage final : public ActStage {
    void ReadRow(int32_t id) override {
        m_Own = DataConfigAIStageAnimationInfoList::Singleton().GetInfoById(id);
    }
    bool HasRow() const override { return m_Own; }

    void Start() override {
        GetOwner().GetAI().SendStateMessage(CS::CS_PLAYANIMATION, {m_Own, m_Own->ANIMATION_ENTER});
        // What an earlier visit showed goes first, even when this row names no effect of its own.
        HideEffect(m_Effect);
        if (m_Own->Effect.empty()) return;
        const Shared<AIAnimationEffectData> data = new AIAnimationEffectData;
        data->AIStageAnimationInfo = m_Own;
        data->Owner = &GetOwner();
        m_Effect = GameEntry::Effect->ShowAIAnimationEffect(
            AssetUtility::Effect::GetEffectPrefabPath(m_Own->Effect), data);
    }

    void OnLeave() override {
        HideEffect(m_Effect);
        // The closing clip is sent only while he is still in the state of the opening one. If
        // something else has taken him out of it, the clip would cut that short.
        if (m_Own && m_Own->LOOP == 1 && IsIn({CS::CS_PLAYANIMATION}))  // others end by themselves
            GetOwner().GetAI().SendStateMessage(CS::CS_PLAYANIMATION, {m_Own, m_Own->ANIMATION_EXIT});
        AIFSMState::OnLeave();
    }

    const ConfigModel::AIStageAnimationInfo* m_Own = nullptr;
    int32_t m_Effect = 0;
};

// Takes up a weapon out of nowhere.
class WeaponStage final : public ActStage {
    void ReadRow(int32_t id) override {
        m_Own = DataConfigAIStageWeaponInfoList::Singleton().GetInfoById(id);
    }
    bool HasRow() const override { return m_Own; }

    void Start() override {
        Character& owner = GetOwner();
        owner.GetAI().SendStateMessage(CS::CS_PLAYANIMATION, {m_Own->ANIMATION_ID});
        // A WEAPON_ID without a scene unit still plays the clip; only the weapon is left out.
        if (const auto* unit = DataConfigSceneUnitInfoList::Singleton().GetInfoById(m_Own->WEAPON_ID))
            GameEntry::Weapon->AddPickUpWeapon(owner.GetCharacterData()->CharacterID, *unit,
                                               unit->Durability);
    }

    const ConfigModel::AIStageWeaponInfo* m_Own = nullptr;
};

// Stays with its master, and plays about when he stands still.
class PetStage final : public AIFSMState {
    bool IsFaceTarget() const override { return false; }

    void ReadRow(int32_t id) override {
        m_Own = DataConfigAIStagePetInfoList::Singleton().GetInfoById(id);
        if (m_Own) m_Rests = ReadNumbers<2>(m_Own->RANDOM_TIME);
    }

    // Forgetting the master makes the next update call Meet, which settles side, centre and place
    // before anything is measured against them.
    void OnEnter() override {
        AIFSMState::OnEnter();
        m_Master = nullptr;
        m_IsSearching = false;
    }

    void OnUpdate(float seconds) override {
        const Ptr<Character> master = FindMaster(GetOwner());
        if (!m_Own || !master || !master->IsAvailable()) return;
        if (!m_Master.Is(master))
            Meet(*master);  // it comes some time after its pet, and can be another one later
        // A general stop holds back only the base update. The pet still follows, blinks and plays
        // below.
        if (!LevelState::Get().IsStopAllAI) AIFSMState::OnUpdate(seconds);
        // This comes before the distance, which has to be measured to the place after it has been
        // shifted.
        const bool hasMoved = FollowSteps(*master);
        const float distance = Distance(GetOwner().GetPosition(), m_Place);
        if (distance > static_cast<float>(m_Own->DISTANCE_BLINK)) return Blink();
        const bool canSearch = !m_IsSearching && !GetOwner().IsInFinding;
        // Two limits keep it from starting and stopping all the time: a walking pet halts below
        // DISTANCE_MIN, a resting one sets out above DISTANCE_MAX. With 1 and 3, a pet that is 2
        // away goes on with whatever it is doing.
        if (IsIn({CS::CS_MOVE})) {
            if (distance < m_Own->DISTANCE_MIN) {
                Pause();
                Rest();
            } else if (hasMoved && canSearch && distance > 0.2f) {
                Search(m_Place);
            }
        } else if (canSearch && IsIn({CS::CS_IDLE, CS::CS_PLAYANIMATION})) {
            if (distance > m_Own->DISTANCE_MAX) SetOut(*master);
            else if (IsIn({CS::CS_IDLE})) WaitAndPlay(seconds);
        }
    }

    void Meet(Character& master) {
        m_Master = &master;
        m_MasterPlace = master.GetPosition();
        // The side is drawn evenly and changed if the spot there cannot be walked on. The centre
        // is worked out after that, so that it belongs to the final side.
        m_Left = GameRandom.Float(0, 1) > 0.5f;
        if (GetPosNotCanMove(GetPlaceBeside(master, m_Own->TARGET_DISTANCE))) m_Left = !m_Left;
        m_Center = PutOnGround(GetPlaceBeside(master, m_Own->TARGET_DISTANCE));
        m_Place = ChoosePlace();
    }

    // Who stands still and is out of reach stands at a wall: there is room on his other side.
    void SetOut(const Character& master) {
        // The exchange hands back the old flag. The first time after a step of the master it is
        // false and the side stays; if the pet has to set out again before he moves, it is true
        // and the side changes. FollowSteps clears it.
        if (std::exchange(m_HasSetOut, true)) {
            m_Left = !m_Left;
            m_Center = PutOnGround(GetPlaceBeside(master, m_Own->TARGET_DISTANCE));
        }
        Search(m_Place = ChoosePlace());
    }

    // Its place goes where the master goes. Whether he has moved.
    bool FollowSteps(const Character& master) {
        // A step too small to count returns before m_MasterPlace is updated, so slow drifting adds
        // up until it is noticed. Centre and place shift by the same step, which keeps the pet's
        // offset: the master goes from x 4 to 5, the place from 6 to 7.
        const Vec3 step = master.GetPosition() - m_MasterPlace;
        if (IsNear(step, {})) return false;
        m_MasterPlace = master.GetPosition();
        m_HasSetOut = false;
        m_Center = PutOnGround(m_Center + step);
        m_Place = PutOnGround(m_Place + step);
        return true;
    }

    // Draws a direction and goes TARGET_RADIUS from the centre. Without ground there it takes the
    // opposite point, whose ground is not looked up: centre x 10 and radius 2 give 12, or else 8.
    Vec3 ChoosePlace() const {
        const Vec2 drawn = GameRandom.InCircle();
        const Vec3 way = Normalized({drawn.x, 0, drawn.y}) * m_Own->TARGET_RADIUS;
        const auto [isGround, place] = OtherTool::GetPointOnGround(m_Center.x + way.x, m_Center.z + way.z);
        return isGround ? place : m_Center - way;
    }

    void Search(Vec3 place) {
        m_IsSearching = true;
        WalkTo(place, Way::ThroughWalls);
    }

    void OnWay(bool isFound, Vec3 end) override {
        // Cleared before the checks, so that a failed or late answer does not block the next
        // search. By now the stage may have been left, or the pet may be in a state that a walk
        // must not interrupt.
        m_IsSearching = false;
        if (!IsEntered() || !isFound || !IsIn({CS::CS_IDLE, CS::CS_MOVE, CS::CS_PLAYANIMATION})) return;
        Character& owner = GetOwner();
        owner.SetCharacterDirection(end.x > owner.GetPosition().x ? CharacterDirection::Right
                                                                  : CharacterDirection::Left);
        owner.GetAI().SendStateMessage(CS::CS_MOVE, {MoveType::MT_MoveToPos, end, 1});
    }

    // Beside a master at the wall there may be no ground.
    void Blink() {
        const bool isGround = std::get<bool>(OtherTool::GetPointOnGround(m_Place.x, m_Place.z));
        GetOwner().GetObject().SetPosition(isGround ? m_Place : m_MasterPlace);
        if (!m_Own->MOVE_EFFECT.empty())
            GameEntry::Effect->ShowCommonFollowEffect(
                AssetUtility::Effect::GetEffectPrefabPath(m_Own->MOVE_EFFECT), GetOwner(), 3);
    }

    // Draws both the length of the next rest, between the two numbers of RANDOM_TIME, and what
    // follows it.
    void Pause() {
        m_Rested = 0;
        m_Rest = GameRandom.Float(m_Rests[0], m_Rests[1]);
        m_Play = GameRandom.Int(0, 100);
    }

    void WaitAndPlay(float seconds) {
        if (m_Rested < m_Rest) {
            m_Rested += seconds;
            return;
        }
        // Taken before Pause draws the next one. Below 25 it shows off, from 25 to 49 it walks to
        // a new place, and from 50 on it just rests again. With the initial values, a rest of 0
        // and a play of 99, the first idle update only draws.
        const int32_t play = m_Play;
        Pause();
        if (play < 25) GetOwner().GetAI().SendStateMessage(CS::CS_PLAYANIMATION, {AppearState::IdleSpecial});
        else if (play < 50) WalkTo(m_Place = ChoosePlace(), Way::ThroughWalls);
    }

    const ConfigModel::AIStagePetInfo* m_Own = nullptr;
    std::array<float, 2> m_Rests{};
    Ref<Character> m_Master;
    // Where the master was last noticed, the middle of the ring beside him, and the point on that
    // ring where the pet wants to be.
    Vec3 m_MasterPlace, m_Center, m_Place;
    bool m_IsSearching = false, m_HasSetOut = false;  // since its master moved
    float m_Rested = 0, m_Rest = 0;
    int32_t m_Play = 99;  // of 100: a quarter shows off, a quarter walks about
};

}  // namespace

// The classes are local to this file, so the rest of the program gets them only through these
// functions, as AIFSMState.
Shared<AIFSMState> MakePetStage() { return new PetStage; }
Shared<AIFSMState> MakeAnimationStage() { return new AnimationStage; }
Shared<AIFSMState> MakeWeaponStage() { return new WeaponStage; }

}  // namespace game
