#pragma once

#include "engine/Routine.h"
#include "hud/BuffRow.h"
#include "hud/HUDInfo.h"

namespace game {

class Character;
class CharacterData;
class ProgressBar;
class Sprite;

// What stands over a fighter's head: his life, with a pale rest that shows for a moment what a blow took, his
// buffs, and how heavy hits in the air have made him. UIHUDManager makes it; the kinds add what differs.
class CharacterHud : public Component {
public:
    static const ClassOf<CharacterHud, Component> s_Class;

    virtual void Init(Character& owner, HUDInfo& info, const Value& userData);
    void OnActive();  // each time that it is shown
    void PlayFade();

    Ptr<Character> GetOwner() const { return m_Owner.Get(); }
    Ptr<HUDInfo> GetHUDInfo() const { return m_HUDInfo.Get(); }
    Ptr<Object> GetHeadPoint() const;

protected:
    virtual void FindParts();  // in the layout
    void OnEnabled() override;
    void OnUpdate() override;
    void OnLateUpdate() override { Follow(); }
    void OnDisabled() override;

    virtual void ShowAll();       // as it stands now
    virtual void ShowCamp() = 0;  // the colour of his life
    bool Follow();                // whether he is in the picture
    bool IsOwner(int32_t entity) const;

    Ref<Character> m_Owner;
    Ref<Object> m_Main;  // hidden while he is out of the picture
    Ref<Sprite> m_HPColor;
    Ref<ProgressBar> m_HPBar, m_Residual;

private:
    void OnHandleCharacterPropertyChange(int32_t entity);
    void OnHandleCharacterCampChange(const Value& payload);
    void OnHandleRefreshBuff(const Value& payload);
    void OnHandleAirHitMassChange(int32_t entity);
    void HPBackGroundValue(float waitTime, float toValue, float duration);
    Routine HPBackValue(float waitTime, float toValue, float duration);

    Shared<HUDInfo> m_HUDInfo;
    RoutineRef m_Backing;
    bool m_IsBacking = false;  // the rest waits or runs; a further blow lets it run at once

    Ref<Object> m_BuffItem;  // the layout's slot for a buff
    BuffRow m_Buffs;
    Ref<Object> m_AirHitMassPart;
    Ref<Sprite> m_AirHitMassSpr;
};

}  // namespace game
