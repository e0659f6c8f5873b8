#include "action/appears/Move.h"
#include "base/Random.h"
#include "buff/kinds/BuffKinds.h"
#include "character/Character.h"
#include "character/CharacterManager.h"
#include "character/look/BodyLook.h"
#include "combat/SkillController.h"
#include "combat/bullets/BulletBase.h"
#include "common/GameEntry.h"
#include "common/GameEvent.h"
#include "config/UILanguage.h"
#include "scene/LevelState.h"

// Shields, and what takes a fighter out of his own hands.

namespace game {
namespace {

class ArmorBuff final : public BuffBase {
    void OnExecuteBuff() override {
        CharacterProperty& property = GetProperty();
        const float level = static_cast<float>(m_Level);
        const float share = Argument(2) * level + Argument(1) * (Argument(3) * level + 1);
        property.HaveShield = true;
        property.CurrentShield = (property.GetMaxHP() * share + Argument(0)) * GetLayer();
    }
    void OnUpdate(float) override {
        if (!GetProperty().HaveShield) StopBuff();
    }
    void OnAddBuffLayer() override {
        RefreshBuffEffectShowTime();
        OnExecuteBuff();  // whole again
    }
    void OnExitBuff() override {
        if (FindActive<ArmorBuff>(*m_Manager).empty()) {
            GetProperty().HaveShield = false;
            GetProperty().CurrentShield = 0;
        }
        if (Whole(6) > 0) m_Manager->RemoveBuff(Whole(6));
    }
};

// Waits until its bearer stands or walks, and then holds him in a state.
class HoldingBuff : public BuffBase {
protected:
    HoldingBuff(CharacterHitState hit, CHARACTER_STATE state) : m_HitState(hit) { m_ControlState = state; }

    void OnUpdate(float) override { CheckHitState(); }
    void CheckHitState() override {
        const Ptr<Character> owner = GetOwner();
        if (owner && owner->GetCurBeHitState(m_HitState) &&
            owner->GetAI().IsInAnyState({CHARACTER_STATE::CS_IDLE, CHARACTER_STATE::CS_MOVE}))
            owner->EnterBeHitState();
    }
    void OnExecuteBuff() override { Hold(); }
    bool Hold() {  // false: it does already, or there is nobody
        const Ptr<Character> owner = GetOwner();
        if (!owner || std::exchange(m_IsHolding, true)) return false;
        owner->GetAI().IsStopAI_InBuff = true;
        owner->SetBeHitState(m_HitState, true);
        return true;
    }
    void OnExitBuff() override {
        m_IsHolding = false;
        const Ptr<Character> owner = GetOwner();
        if (!owner) return;
        owner->GetAI().IsStopAI_InBuff = !FindActive<HoldingBuff>(*m_Manager).empty();
        owner->SetBeHitState(m_HitState, false);
    }
    void GiveBackInput() {
        const Ptr<Character> owner = GetOwner();
        if (owner && owner->IsMainPlayer() && !LevelState::Get().IsStopInput)  // else a film goes on
            BGEvent.SendEvent(EVENT_FIGHT_GAME_STOPINPUT, false);
    }

    const CharacterHitState m_HitState;

private:
    bool m_IsHolding = false;
};

class DizzyBuff final : public HoldingBuff {
public:
    DizzyBuff() : HoldingBuff(CharacterHitState::HIT_DIZZY, CHARACTER_STATE::CS_DIZZY) {}

private:
    void OnExecuteBuff() override {
        HoldingBuff::OnExecuteBuff();
        const std::string name(GetBuffInfo().Buff_Name);
        if (const Ptr<Character> owner = GetOwner())
            ShowNumber(*owner, DamageResultType::DT_DIZZY, name.empty() ? "晕眩" : UILanguage::GetText(name));
    }
    void OnExitBuff() override {
        HoldingBuff::OnExitBuff();
        GiveBackInput();
    }
};

// In ice, which afterwards uncovers whatever he wore before.
class FrozenBuff final : public HoldingBuff {
public:
    FrozenBuff() : HoldingBuff(CharacterHitState::HIT_FROZEN, CHARACTER_STATE::CS_FROZEN) {}

private:
    void OnExecuteBuff() override {
        if (!Hold() || !HasIce()) return;
        const Ptr<Character> owner = GetOwner();
        const FrozenBuff* first = FindFirst();
        m_Before = !first || first == this ? owner->GetLook().GetCovering() : first->m_Before;
        owner->GetLook().LoadCharacterMatAsset(GetIce());
    }
    void OnExitBuff() override {
        const Ptr<Character> owner = GetOwner();
        if (owner && HasIce() && owner->GetLook().IsCoveredBy(GetIce())) Uncover(owner->GetLook());
        HoldingBuff::OnExitBuff();
        GiveBackInput();
    }
    void Uncover(BodyLook& look) const {
        if (const FrozenBuff* other = FindFirst()) return look.LoadCharacterMatAsset(other->GetIce());
        look.ReSetCharacterMaterials();
        look.SetCharacterMaterials(m_Before.m_Name, m_Before.m_Material.Get());
    }
    const FrozenBuff* FindFirst() const {
        const std::vector<FrozenBuff*> all = FindActive<FrozenBuff>(*m_Manager);
        const auto first = std::ranges::find_if(all, &FrozenBuff::HasIce);
        return first == all.end() ? nullptr : *first;
    }
    bool HasIce() const { return !Text(0).empty(); }
    std::string GetIce() const { return "Assets/Asset/EffectResources/EffectMat/" + Text(0) + ".mat"; }

    BodyLook::Covering m_Before;
};

class SleepBuff final : public HoldingBuff {
public:
    SleepBuff() : HoldingBuff(CharacterHitState::HIT_SLEEP, CHARACTER_STATE::CS_SLEEP) {
        isRemoveBeHit = true;
    }
};

// Runs to and fro, or toward or away from who has charmed it, as far as the picture goes.
class CharmBuff final : public HoldingBuff {
public:
    CharmBuff() : HoldingBuff(CharacterHitState::HIT_CHARM, CHARACTER_STATE::CS_CHARM) {}

private:
    enum Mode : int32_t { Anywhere = 0, Toward = 1, Away = 2 };
    static constexpr float kStep = 1000;  // his goal lies beyond any edge
    static constexpr float kNear = 0.2f;  // to where he can go no further: he turns round

    void OnExecuteBuff() override {
        if (!Hold()) return;
        const Ptr<Character> owner = GetOwner();
        m_StopsInput = owner->IsMainPlayer() && !LevelState::Get().IsStopInput;  // else a level does
        if (m_StopsInput) BGEvent.SendEvent(EVENT_FIGHT_GAME_STOPINPUT, true);
        BGEvent.RegistEvent(EVENT_FIGHT_GAME_STOPINPUT, On(&CharmBuff::OnStopInput, this));
        const Ptr<Character> releaser =
            m_Releaser ? GameEntry::Character->GetCharacterByCharacterID(m_Releaser->CharacterID) : nullptr;
        if (!releaser) return;
        const bool isLeft = owner->GetPosition().x < releaser->GetPosition().x;
        switch (Whole(0)) {
            case Anywhere: m_Step = GameRandom.Int(0, 100) <= 50 ? -kStep : kStep; break;
            case Toward: m_Step = isLeft ? kStep : -kStep; break;
            case Away: m_Step = isLeft ? -kStep : kStep; break;
            default: break;
        }
        if (m_Step != 0) m_End = releaser->GetPosition() + Vec3{m_Step, 0, 0};
    }
    void OnExitBuff() override {
        HoldingBuff::OnExitBuff();
        const Ptr<Character> owner = GetOwner();
        if (std::exchange(m_IsWalking, false) && owner && owner->IsInState(CHARACTER_STATE::CS_MOVE))
            owner->GetAI().SendStateMessage(CHARACTER_STATE::CS_IDLE);
        BGEvent.UnRegistEvent(EVENT_FIGHT_GAME_STOPINPUT, On(&CharmBuff::OnStopInput, this));
        if (!std::exchange(m_StopsInput, false)) return;
        const std::vector<CharmBuff*> others = FindActive<CharmBuff>(*m_Manager);
        if (others.empty()) BGEvent.SendEvent(EVENT_FIGHT_GAME_STOPINPUT, false);
        else others.front()->m_StopsInput = true;
    }
    void OnStopInput(bool stop) {
        const Ptr<Character> owner = GetOwner();
        m_StopsInput = false;  // a film that begins meanwhile gives it back itself, and he is still afraid
        if (stop || !owner || !owner->IsMainPlayer()) return;
        BGEvent.SendEvent(EVENT_FIGHT_GAME_STOPINPUT, true);
        m_StopsInput = true;
    }
    // Each way leads on to the next. Whatever else he does, or is held by, ends first.
    void OnUpdate(float seconds) override {
        const Ptr<Character> owner = GetOwner();
        if (!m_End || !owner || !owner->GetCurBeHitState(m_HitState)) return;
        const bool isOnHisWay = m_IsWalking && owner->IsInState(CHARACTER_STATE::CS_MOVE);
        if (isOnHisWay) return;
        m_IsWalking = m_HasTurned = false;
        HoldingBuff::OnUpdate(seconds);
        if (owner->IsInState(CHARACTER_STATE::CS_CHARM)) Walk();
    }
    void Walk() {
        const Ptr<Character> owner = IsEnabled() ? GetOwner() : nullptr;
        if (!owner) return;
        m_End->x += m_Step;
        owner->MoveToPoint(*m_End, On(&CharmBuff::OnPath, this), false);
    }
    void OnPath(bool found, Vec3 end) {
        const Ptr<Character> owner = IsEnabled() ? GetOwner() : nullptr;
        if (!owner || !owner->IsAvailable()) return;
        if (found && game::Distance(owner->GetPosition(), end) > kNear) {
            if (!owner->IsInState(CHARACTER_STATE::CS_CHARM)) return;
            m_IsWalking = true;
            owner->m_MoveAppear->SetMoveMode(MoveMode::ForwardRun);
            owner->SetCharacterDirection(  // foes would walk backwards
                end.x < owner->GetPosition().x ? CharacterDirection::Left : CharacterDirection::Right);
            return owner->GetAI().SendStateMessage(CHARACTER_STATE::CS_MOVE,
                                                   {static_cast<int32_t>(MoveType::MT_MoveToPos), end, 1.0f});
        }
        if (std::exchange(m_HasTurned, true)) return;
        m_Step = -m_Step;
        m_End = owner->GetPosition();
        Walk();
    }

    std::optional<Vec3> m_End;
    float m_Step = 0;
    bool m_HasTurned = false;  // in this frame
    bool m_IsWalking = false, m_StopsInput = false;
};

class FixedbodyBuff final : public BuffBase {
    void OnExecuteBuff() override { Hold(); }
    void OnExitBuff() override { Hold(); }
    void Hold() {
        if (const Ptr<Character> owner = GetOwner())
            owner->GetCCManager().m_IsCanMove = FindActive<FixedbodyBuff>(*m_Manager).empty();
    }
};

// Of several the strongest counts; one that hastes, only while none slows.
class DecelerationBuff final : public BuffBase {
    void OnExecuteBuff() override {
        const Ptr<Character> owner = GetOwner();
        if (m_IsNet && !(owner && owner->BelongsToPlayer())) return;
        const float level = static_cast<float>(m_Level);
        const float change = Argument(1) * level + Argument(0) * (Argument(2) * level + 1);
        m_Factor = std::max(change * static_cast<float>(GetLayer()) + 1, 0.0f);
        SetSpeed();
    }
    void OnAddBuffLayer() override {
        RefreshBuffEffectShowTime();
        OnExecuteBuff();
    }
    void OnExitBuff() override { SetSpeed(); }
    void SetSpeed() {
        float least = 1, most = 1;
        for (const DecelerationBuff* buff : FindActive<DecelerationBuff>(*m_Manager)) {
            least = std::min(least, buff->m_Factor);
            most = std::max(most, buff->m_Factor);
        }
        GetProperty().ChangeSpeed_Buff = least < 1 ? least : most;
    }

    float m_Factor = 1;
};

class SlientBuff final : public BuffBase {
    void OnExecuteBuff() override {
        const Ptr<Character> owner = GetOwner();
        if (!owner || !owner->GetSkills()) return;
        m_Skills = owner->GetSkills()->GetSkillsOfType(Whole(0));
        Silence(true);
    }
    void OnExitBuff() override {
        Silence(false);
        for (SlientBuff* other : FindActive<SlientBuff>(*m_Manager)) other->Silence(true);
    }
    void Silence(bool isSilent) {
        for (const Shared<Skill>& skill : m_Skills) skill->m_IsInSleepBuff = isSilent;
    }

    SkillController::Skills m_Skills;
};

// Drawn along the ground (1, metres a second) to a distance (0) from who has caught it, or from his shot.
class GraspBuff final : public BuffBase {
    void OnInit() override {
        m_ControlState = CHARACTER_STATE::CS_GRASP;
        if (!m_Attack) return;
        if (m_Attack->AttackBullet) m_Catcher = &m_Attack->AttackBullet->GetObject();
        else if (m_Attack->Attacker) m_Catcher = &m_Attack->Attacker->GetObject();
    }
    void OnUpdate(float seconds) override {
        const Ptr<Character> owner = GetOwner();
        if (!owner || !m_Catcher) return;
        Vec3 way = m_Catcher->GetPosition() - owner->GetPosition();
        way.y = 0;
        const float distance = Length(way);
        if (distance <= 0) return;
        const float step = Argument(1) * seconds, rest = distance - Argument(0);  // below 0: too near
        owner->GetCCManager().Move(way * (std::max(std::min(rest, step), -std::abs(step)) / distance));
    }

    Ref<Object> m_Catcher;
};

}  // namespace

std::span<const BuffKind> ControlBuffs() {
    static constexpr BuffKind kinds[] = {
        {401, MakeBuff<ArmorBuff>},        {501, MakeBuff<DizzyBuff>},  {502, MakeBuff<FixedbodyBuff>},
        {503, MakeBuff<DecelerationBuff>}, {504, MakeBuff<FrozenBuff>}, {505, MakeBuff<SlientBuff>},
        {506, MakeBuff<SleepBuff>},        {507, MakeBuff<GraspBuff>},  {508, MakeBuff<CharmBuff>},
    };
    return kinds;
}

}  // namespace game
