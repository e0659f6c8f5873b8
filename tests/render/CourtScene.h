#pragma once

#include "Folders.h"
#include "app/Classes.h"
#include "base/Log.h"
#include "engine/Layers.h"
#include "engine/motion/Animation.h"
#include "engine/picture/Picture.h"

namespace game {

// The court as the game shows it, in a window of the given size.
struct CourtScene {
    World m_World{AllClasses(), Content(std::vector<std::string>{GAME_CONTENT, MADE_CONTENT})};
    Ptr<Object> m_Rig;  // of the camera

    CourtScene(float width, float height) {
        m_World.Get<Picture>().SetSize({width, height});
        TakeLog();
        m_World.ReadTemplate("components: [GameEntry, SettingModule]", "options")->Copy(m_World.GetRoot());
        m_World.Step(0.01f);  // places ask for options as soon as they come
        m_World.Spawn("Scenes/Court.scene");
        m_Rig = m_World.Spawn("Scenes/BattleCamera.template");
    }
    void SpawnHero() {  // in the middle
        Object& hero = *m_World.Spawn("Figures/hero.glb");
        hero.SetTreeLayer(layers::Player);
        hero.SetEuler({0, 120, 0});
        hero.Get<Animation>()->Play("idle");
    }
};

}  // namespace game
