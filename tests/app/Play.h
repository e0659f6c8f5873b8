#pragma once

#include "app/Game.h"
#include "app/Options.h"
#include "base/Random.h"
#include "character/Character.h"
#include "character/CharacterManager.h"
#include "common/GameEntry.h"
#include "common/GameEvent.h"
#include "script/Scripts.h"

namespace game {

// What the game remembers of somebody who has won so many levels.
inline std::string RememberLevels(int won) {
    std::string text;
    for (int level = 1; level <= won; ++level)
        text += "int\tProgress.Stars" + std::to_string(1000 + level) + "\t3\n";
    return text;
}

// A level, played by its own fighter.
struct Play {
    explicit Play(int level, uint64_t seed, const std::filesystem::path& preferences = {}) {
        GameRandom.Seed(seed);
        Options options;
        options.m_Level = level;
        options.m_Preferences = preferences;
        m_Game.emplace(options);
        BGEvent.SendEvent(EVENT_FIGHT_UIINPUT_AUTO_BATTLE, true);
    }
    // A number that two courses of play hardly share.
    double Step() {
        m_Game->Step(1 / 30.0f, {1280, 720});
        double sum = 0;
        for (const Ref<Character>& fighter : GameEntry::Character->GetAllCharacters())
            sum = sum * 0.7 + fighter->GetPosition().x + fighter->GetProperty().GetCurHP();
        return sum;
    }
    bool IsWon() { return m_Game->GetWorld().Find("UIBattleEndWinPanel"); }

    // Within so many seconds.
    bool Wins(int longest) {
        for (int frame = 0; frame < 30 * longest && !IsWon(); ++frame) Step();
        return IsWon();
    }

    Value Run(const std::string& script) {
        return m_Game->GetWorld().Get<Scripts>().GetLua()->Run(script, "test");
    }

    std::optional<Game> m_Game;
};

}  // namespace game
