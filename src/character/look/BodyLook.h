#pragma once

#include "character/Enumerations.h"
#include "engine/Routine.h"
#include "engine/picture/Material.h"

namespace game {

class Character;
class EntityLogic;
class Renderer;

// What a fighter's body shows beyond its clips: other materials, the flash of a hit, the pulse of one whom
// nothing makes flinch, and how it blinks away. Its materials are its own, so that a flash touches nobody
// else.
class BodyLook final : public Component {
public:
    static const ClassOf<BodyLook, Component> s_Class;

    void InitBodyRender();
    void RefreshMat();  // the model's parts have changed
    const std::vector<Ref<Renderer>>& GetBodyMesh() const { return m_Parts; }

    void SetMaterial(Color hitColor, float rim, bool changesOutline, Color lineColor, bool isLerp);
    void SetOwnMaterials(Renderer& part, const std::vector<Shared<Material>>& materials);
    // In place of its own.
    void SetCharacterMaterials(const std::string& name, Ptr<Material> material);
    void ReSetCharacterMaterials();
    void OnWeapon(const EntityLogic& thing);  // it hangs on the fighter now, or no longer, if it is one
    void ShowOwnWeapon() const;               // or what he has taken up, whichever he strikes with
    struct Covering {
        std::string m_Name;
        Shared<Material> m_Material;
    };
    Covering GetCovering() const { return {m_OtherMaterial, m_CoveringMaterial}; }
    bool IsCoveredBy(const std::string& name) const {  // or soon will be
        return name == m_OtherMaterial || name == m_WantedMaterial;
    }
    // The same, once it is loaded: a material of characters, or any one by its key.
    void ChangeCharacterMat(const std::string& name);
    void LoadCharacterMatAsset(const std::string& key);

    void StartSetCharacterMaterial(HitMaterialsType type, float seconds);  // the flash of a hit
    void StopRim();
    void StartSetImmuneStraightMaterial(float seconds);
    void StopImmuneStraightMaterialCoroutine();

    void HideCharacter(float delay);     // it blinks first
    void DestroyCharacter(float delay);  // the same, and then it is gone
    bool StopBlinking();                 // whether it did
    void StopLeaving() { m_Leaving.Stop(); }
    bool Settle();  // it goes out of sight now. True: it was about to be gone, and shall be

private:
    void OnCreated() override;
    void OnEnabled() override;
    void OnUpdate() override;
    void OnMaterialLoaded(std::string_view key, const Value& asset);
    void EndGlow(bool ofPulse);
    void Cover();
    void ShowOutlines() const;
    Routine Flash(HitMaterialsType type, float seconds);
    Routine Pulse(float seconds);
    Routine Blink(float delay, bool isDestroyed);

    Ref<Character> m_Owner;
    std::vector<Ref<Renderer>> m_Parts;
    std::vector<std::vector<Shared<Material>>> m_Materials;  // its own, for each part
    std::string m_OtherMaterial, m_WantedMaterial;           // that covers them, now and soon
    Shared<Material> m_CoveringMaterial;
    RoutineRef m_Flash, m_Pulse, m_Blinking, m_Leaving;
    bool m_IsPulsing = false, m_IsBright = false;
};

}  // namespace game
