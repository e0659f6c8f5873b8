#pragma once

#include "buff/BuffAOIInfo.h"
#include "core/Class.h"

namespace game {

class CharacterData;

// A character's buffs.
class BuffManager final : public Counted {
public:
    static const ClassOf<BuffManager> s_Class;
    explicit BuffManager(CharacterData& owner);

    bool AddBuff(int32_t buff, Ptr<CharacterData> releaser, Ptr<CharacterData> target,
                 const Value& userData = {});
    bool IsHaveBuff(int32_t buff) const;
    bool IsHaveBuffType(int32_t type) const;
    void RemoveBuff(int32_t buff);  // the first one that does the same
    void RemoveBeHitBuff();         // those that a blow ends
    void AddBuffNet(const BuffAOIInfo& buff);
    void Update(float seconds, float unscaledSeconds);
    void Shutdown();

private:
    Ref<CharacterData> m_Owner;
};

}  // namespace game
