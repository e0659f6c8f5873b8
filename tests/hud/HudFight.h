/*
 * Sets up a fight that can be watched and opens screen layouts over it, so that tests can read
 * what the labels and bars show. Members are initialised in the order they are declared:
 * AddLayers() builds the camera and the layer carrying the UIHUDManager, and the singleton is
 * taken after that. The constructor then hands the manager its prefabs, so a test can open layouts
 * and spawn characters at once.
 */
#pragma once

#include "Folders.h"
#include "common/GameEvent.h"
#include "fight/Fight.h"
#include "hud/UIHUDManager.h"
#include "widget/Label.h"
#include "widget/Root.h"
#include "widget/Screen.h"
#include "widget/Sprite.h"

namespace game {

// A fight with what stands over it, seen by a camera 12 metres away.
struct HudFight : Fight {
    Object& m_Layers = AddLayers();
    UIHUDManager& m_Hud = *UIHUDManager::Singleton();

    HudFight() {
        for (const std::string folder : {"DamagePrefab/", "UIFightUnit/"}) {
            const std::string path = "UI/UIPrefab/UIUnit/" + folder;
            for (const auto& file :
                 std::filesystem::directory_iterator(std::filesystem::path(GAME_CONTENT) / path)) {
                const std::string name = path + file.path().filename().string();
                if (!name.ends_with(".template")) continue;
                // The manager's key has "Assets/Asset/" in front, while LoadTemplate takes the
                // same path without it.
                m_Hud.SetDamagePrefab("Assets/Asset/" + name, *GetWorld().LoadTemplate(name));
            }
        }
        m_Hud.SetHPChangePrefab(*GetWorld().LoadTemplate("UI/UIPrefab/UIUnit/HPChange.template"));
    }

    Object& Open(const std::string& layout) {
        World& world = GetWorld();
        const Ptr<Object> original = world.LoadTemplate("UI/UIPrefab/UIHUD/" + layout + ".template");
        // A layout with a WidgetRoot of its own hangs under the world; one without is put below
        // m_Layers, which has one.
        Object& screen = original->Copy(original->Get<WidgetRoot>() ? world.GetRoot() : m_Layers);
        Step();
        return screen;
    }
    void Hit(Character& victim, double life) {  // sets what is left of it
        // Taken before the new value is set, else the victim would seem to have lost nothing.
        victim.BeAttackedBeforeHP = static_cast<int32_t>(victim.GetProperty().GetCurHP());
        victim.GetProperty().SetCurHP(life);
    }
    static std::string TextOf(const Object& object, const char* path) {
        return object.FindChild(path)->Get<Label>()->GetText();
    }
    static float FillOf(const Object& object, const char* path) {
        return object.FindChild(path)->Get<Sprite>()->GetFill();
    }

private:
    Object& AddLayers() {
        World& world = GetWorld();
        world.ReadTemplate("{position: [0, 1, -12], components: [Camera: {Main: true}]}", "eye")
            ->Copy(world.GetRoot());
        return world
            .ReadTemplate(
                "layer: Camera_8\n"
                "components: [WidgetRoot, UIHUDManager]\n"
                "children:\n"
                "  - name: UICamera\n"
                "    components: [WidgetCamera]\n"
                "    children: [{name: Anchor, children: [{name: HUD}, {name: Damage}]}]\n",
                "hud")
            ->Copy(world.GetRoot());
    }
};

}  // namespace game
