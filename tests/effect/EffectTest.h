#pragma once

#include <gtest/gtest.h>
#include <unistd.h>

#include "Folders.h"
#include "app/Classes.h"
#include "base/Files.h"
#include "common/Classes.h"
#include "common/GameEntry.h"
#include "effect/EffectManager.h"
#include "framework/Module.h"

namespace game {

// Somebody on whom effects can be shown and sounds be bound.
class Dummy final : public Entity {
public:
    static const ClassOf<Dummy, Entity> s_Class;
};

// The game's modules with what it ships, and files of the test's own.
struct EffectTest : testing::Test {
    EffectTest() {
        Put("Prefabs/Dummy.template", "children: [{name: Hand, position: [1, 1, 0]}]");
        for (const char* name : {"a", "b", "c"}) Put(std::string("Sounds/") + name + ".ogg", MakeTone());
        m_World
            .ReadTemplate(R"(components:
  - GameEntry
  - BaseModule
  - EventModule
  - ResourceModule
  - EntityModule
  - ObjectPoolModule
  - SettingModule
  - WebRequestModule
  - EffectManager
  - TarnSoundComponent: {SoundGroups: [{Name: Music, AgentHelperCount: 2}, {Name: Sound, AgentHelperCount: 2},
      {Name: UISound}]})",
                          "main")
            ->Copy(m_World.GetRoot());
        Step();
        TakeLog();
    }
    ~EffectTest() override { std::filesystem::remove_all(m_Folder); }

    void Put(const std::string& file, std::string_view text) { WriteFile(m_Folder / file, text); }
    void Step(float seconds = kFrame) {
        for (float time = 0; time < seconds - kFrame / 2; time += kFrame) m_World.Step(kFrame);
    }
    Entity& ShowDummy(Vec3 place = {}) {
        const int32_t id = EntityExtension::GenerateSerialId();
        GameEntry::Entity->Show(id, Dummy::s_Class, "Assets/Asset/Prefabs/Dummy.template", "Role", 90, true);
        Step();
        Entity& dummy = static_cast<Entity&>(*GameEntry::Entity->Find(id));
        dummy.GetObject().SetPosition(place);
        return dummy;
    }

    // A second of sound at 1,000 samples a second, as a WAV file.
    static std::string MakeTone() {
        const auto number = [](uint32_t value, size_t size) {
            return std::string(reinterpret_cast<const char*>(&value), size);
        };
        return "RIFF" + number(2036, 4) + "WAVEfmt " + number(16, 4) + number(1, 2) + number(1, 2) +
               number(1000, 4) + number(2000, 4) + number(2, 2) + number(16, 2) + "data" + number(2000, 4) +
               std::string(2000, '\x10');
    }

    static constexpr float kFrame = 0.05f;
    const std::filesystem::path m_Folder =
        std::filesystem::temp_directory_path() / ("sorvendal-effect-" + std::to_string(getpid()));
    World m_World{AllClasses(), Content({m_Folder, GAME_CONTENT, MADE_CONTENT})};
};

}  // namespace game
