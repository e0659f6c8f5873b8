#pragma once

#include <array>

#include "engine/Routine.h"

namespace game {

class CharacterData;
class Label;
class ServerWeaponData;
class Sprite;
class TextureView;

// The main weapons: a fire button for each, which fires as long as it is held. Pressing that of the other
// weapon changes to it, and bars the first one for a moment.
class UIWeaponPanel final : public Component {
public:
    static const ClassOf<UIWeaponPanel, Component> s_Class;
    int32_t GetCurrentWeaponUIState() const { return m_Current; }
    void SetCurrentWeaponUIState(int32_t point) { m_Current = point; }

    void OnClickWeapon(Object& button, bool isPress);
    void OnClickChange();
    void RefreshWeaponShow();

private:
    struct Point {
        Ref<Object> m_Object;
        Ref<TextureView> m_Icon;
        Ref<Sprite> m_Frame, m_LockMask;
        Ref<Label> m_LockTime, m_Tag;
        Ref<Object> m_NoFire;
        Ref<ServerWeaponData> m_Weapon;
        float m_Lock = -1;  // seconds left
    };

    void OnCreated() override;
    void OnStart() override;
    void OnUpdate() override;
    void OnHandleDie(Ptr<CharacterData> character);
    void OnHandlePause() { m_Pressed = nullptr; }
    void OnHandleWeaponChange();
    bool IsHeldByKey() const;
    void PressWaiting();
    bool HasOtherWeapons() const;
    void ShowFireGroup();
    void ShowPoint(int32_t slot);
    bool IsFiring() const;
    bool Take(const Object& button);
    void Change();
    void Fire();
    void SendFire(bool isPress, bool isHeld, bool isWeapon);
    void UpdateLock(Point& point, float seconds);
    void ShowAmmunition();
    Routine PlayFull();

    std::array<Point, 2> m_Points;  // of slots 1 and 2
    Ref<Object> m_FireGroup, m_ChangeButton, m_OneWeapon, m_NoWeapon;
    Ref<Object> m_Cartridges;  // the ring around the first one
    Ref<Label> m_Ammunition;
    Ref<Sprite> m_AmmunitionFill;
    Ref<Object> m_FullEffect;

    int32_t m_Current = 0;  // the slot in use; 0 until weapons are shown
    float m_LockTime = 0;
    int32_t m_Next = 0;     // the slot to change to as soon as the weapon in use has fired; 0: none
    Ref<Object> m_Pressed;  // the button that fires
    bool m_HasFired = false, m_IsDriving = false;
    bool m_WasHeldByKey = false;
    double m_TapTime = -1;  // game time of the last tap on a weapon that was not in the hand yet
    int32_t m_PressedSkill = 0;
};

}  // namespace game
