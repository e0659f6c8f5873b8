#pragma once

#include <memory>
#include <optional>
#include <set>

#include "action/ActionState.h"
#include "combat/Attack.h"
#include "schema/ConfigModel/BuffConfigInfo.h"

// clang-format off
// What immunity and dispelling go by: the column Is_DeBuff.
#define BUFF_RESULT_TYPES(X) \
    X(Unknown, 0) X(AddBuff, 1) X(Debuff, 2) X(AddHp, 3) X(Damage, 4) X(Armor, 5) X(Control, 6) X(Immune, 7) \
    X(Scatter, 8) X(Suicide, 9) X(NotScatter, 10) X(NotImmune, 11) X(NotScatterAndImmune, 12)
// How it ends in time.
#define BUFF_DURATION_TYPES(X) X(Unknown, 0) X(Forever, 1) X(Once, 2) X(Duration, 3)
// clang-format on

namespace game {

class BuffManager;
class Character;
class CharacterData;
class CharacterProperty;

NAMED_ENUM(BuffResultType, BUFF_RESULT_TYPES)
NAMED_ENUM(BuffDurationType, BUFF_DURATION_TYPES)

// One buff on one fighter. It executes when its bearer is on view, some kinds again and again, and is undone
// when it ends. The kinds (kinds/) say what that means; what they call may end the buff, so ask IsEnabled()
// afterwards.
class BuffBase : public Counted {
public:
    static const ClassOf<BuffBase> s_Class;
    static constexpr bool kIsNeverNone = true;  // among somebody's buffs
    using Row = ConfigModel::BuffConfigInfo;

    struct Start {
        BuffManager& m_Manager;
        int32_t m_Index;
        Ptr<game::CharacterData> m_Releaser, m_Target;
        const Row& m_Row;
        Value m_UserData;
        float m_Seconds;
        int32_t m_Level = 0, m_Layer = 1;
        bool m_IsNet = false;  // the server ends it
    };
    void Init(const Start& start);
    void Update(float seconds, float unscaledSeconds);
    bool BeginEnding() { return m_IsEnabled && !std::exchange(m_IsEnding, true); }  // false: it does already
    void Shutdown();
    void StopBuff();  // takes it from its bearer

    bool IsEnabled() const { return m_IsEnabled; }
    bool IsEnding() const { return m_IsEnding; }  // what it brings last can neither end nor refresh it
    const Row& GetBuffInfo() const { return *m_Row; }
    const Row* GetRow() const { return m_Row; }  // for scripts, who are not to get a copy
    int32_t GetBuffIndex() const { return m_Index; }
    int32_t GetBuffType() const { return m_Type; }
    int32_t GetBuffResultType() const { return m_IsEnabled ? m_Row->Is_DeBuff : 0; }
    BuffDurationType GetBuffTimeType() const { return m_TimeType; }
    bool IsNetBuff() const { return m_IsNet; }
    int32_t GetLayer() const { return m_Layer; }
    Ptr<game::CharacterData> GetTarget() const { return m_Target.Get(); }
    Ptr<game::CharacterData> GetReleaser() const { return m_Releaser.Get(); }
    Ptr<Character> GetOwner();  // the bearer; none while it is not on view
    Ptr<Character> GetKnownOwner() const { return m_Owner.Get(); }
    float GetDurationTime() const { return m_Duration; }
    float GetRemoveBuffTime() const { return m_Seconds - m_Duration; }
    float GetRemoveBuffRadio() const { return m_Duration / m_Seconds; }  // how much has passed

    // What happens when the same buff comes again.
    bool AddBuffLayer(const Value& userData);  // whether it has all of them
    void RefreshBuffLayer(int32_t layer);
    void RefreshBuffTime(float seconds);
    void RefreshBuffLv(int32_t level) { m_SkillLv = level; }
    void RefreshBuffEffectShowTime();

    // Takes its bearer over as soon as he is free, for the kinds that hold him in a state; and lets him go.
    virtual void CheckHitState() {}
    void ExitHitState();
    void InitEffect();

    bool isRemoveBeHit = false;  // a blow ends it

protected:
    BuffBase();
    ~BuffBase() override;

    virtual void OnInit() {}  // its bearer may not be on view yet
    virtual void OnUpdate(float /*seconds*/) {}
    virtual void OnExecuteBuff() {}
    virtual void OnExitBuff() {}
    virtual void OnAddBuffLayer() {}
    virtual void OnAddBlow(const AttackInfo& /*attack*/) {}  // that has brought a further layer

    void ExecuteBuff();
    void InfectionBuff();  // it spreads to who stands near
    double Now() const;    // game time

    // The row's arguments; what is missing is 0 or empty.
    float Argument(size_t index) const;
    int32_t Whole(size_t index) const;
    std::string Text(size_t index) const;
    std::vector<int32_t> List(size_t index) const;
    CharacterProperty& GetProperty() const;
    double GetGrowingAmount(double whole) const;  // by the first six of them; see BuffBase.cpp
    static void ShowNumber(Character& on, DamageResultType type, const std::string& text);
    std::string GetPrefixed(double amount) const;  // with the row's word for its damage

    Ref<BuffManager> m_Manager;
    std::optional<AttackInfo> m_Attack;  // that has brought it
    Shared<game::CharacterData> m_Releaser, m_Target;
    int32_t m_Level = 0;  // of the skill whose blow has brought it
    int32_t m_Layer = 1;
    bool m_IsNet = false;
    double m_LastTriggerTime = 0;
    CHARACTER_STATE m_ControlState{};  // in which it holds its bearer

private:
    void ShowEffect(std::string_view effect, int32_t followType, int32_t point, bool isScaled, float seconds);
    bool IsOver() const;

    const Row* m_Row = nullptr;
    int32_t m_Index = 0, m_Type = 0;
    int32_t m_SkillLv = 0;  // the same as m_Level, or what the server tells
    Value m_UserData;
    BuffDurationType m_TimeType = BuffDurationType::Unknown;
    float m_Seconds = 0, m_Duration = 0;  // in all, and so far
    bool m_IsEnabled = false, m_IsExecuted = false, m_IsEnding = false;
    std::shared_ptr<std::set<int64_t>> m_Reached;  // by character id, whom this fire has leapt to
    Ref<Character> m_Owner;
};

}  // namespace game
