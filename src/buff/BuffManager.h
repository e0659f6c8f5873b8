#pragma once

#include "buff/BuffAOIInfo.h"
#include "core/Class.h"

namespace ConfigModel {
struct BuffConfigInfo;
}

namespace game {

class BuffBase;
class CharacterData;

// A character's buffs, by the rows of BuffConfig. Offline everybody adds them; online only the server does.
//     character.GetBuffs().AddBuff(2011, healer, character.GetCharacterData());
class BuffManager final : public Counted {
public:
    static const ClassOf<BuffManager> s_Class;
    explicit BuffManager(CharacterData& owner);
    ~BuffManager() override;
    using Buffs = std::vector<Shared<BuffBase>>;

    // An AttackInfo among the data tells which blow has brought it. False: it is refused.
    bool AddBuff(int32_t buff, Ptr<CharacterData> releaser, Ptr<CharacterData> target,
                 const Value& userData = {});
    int32_t AddOwnBuff(int32_t buff);  // its index, by which just this one can be ended; 0: none is new
    void RemoveOwnBuff(int32_t buff, int32_t index);  // or the same one that has taken its place
    void AddBuffNet(int32_t buff, int32_t index, float seconds, int32_t level, int32_t layer, float exValue,
                    int64_t releaser);
    void AddBuffNet(const BuffAOIInfo& buff);

    void RemoveBuff(BuffBase& buff);
    void RemoveBuff(int32_t buff);  // the first one that does the same
    void RemoveBuffByIndex(int32_t index);
    void RemoveBeHitBuff();  // those that a blow ends, but for what it has just brought

    bool IsHaveBuff(int32_t buff) const { return IsHaveBuff(buff, 0); }
    bool IsHaveBuff(int32_t buff, int32_t layers) const;  // at least so many
    bool IsHaveBuffType(int32_t type) const;
    const Buffs& GetAllBuffs() const { return m_Active; }  // the oldest first

    void Update(float seconds, float unscaledSeconds);
    void EndAll();
    void Shutdown();  // its fighter has gone: none comes any more

    // What is refused, by result type and by number.
    std::vector<int32_t> ImmuneBuffTypes, ImmuneBuffIDs;

private:
    using Row = ConfigModel::BuffConfigInfo;
    const Row* GetBuffConfigInfo(int32_t buff) const;
    bool Refresh(BuffBase& active, const Row& row, const Value& userData, bool& isNewWanted);
    static Shared<BuffBase> Make(const Row& row);
    void TellAdded(BuffBase& buff);
    void HideEffects(BuffBase& buff) const;

    Ref<CharacterData> m_Owner;
    Buffs m_Active;
    int32_t m_LocalBuffIndex = 1000;
    bool m_IsShutdown = false;
};

}  // namespace game
