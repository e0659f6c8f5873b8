/*
 * Runs a whole online session in one process: the servers, a bot and a game that joins them, all
 * moved by the same hand-kept clock. The constructor brings up the servers, then the game, then
 * the bot, and waits until the game knows both fighters. From there a test moves everything on
 * with Step or Reaches.
 */
#pragma once

#include <gtest/gtest.h>

#include "BattleServer.h"
#include "Bot.h"
#include "ChatServer.h"
#include "Folders.h"
#include "app/Game.h"
#include "app/Options.h"
#include "base/Log.h"
#include "character/Character.h"
#include "character/CharacterManager.h"
#include "common/GameEntry.h"

namespace game {

// A game that has joined a battle in this program.
struct Joined {
    // Members are destroyed from the last to the first, so the game and the bot go before the
    // servers they talk to.
    std::optional<server::BattleServer> m_Battle;
    std::optional<server::ChatServer> m_Chat;
    std::optional<server::Bot> m_Bot;
    std::optional<Game> m_Game;
    double m_Now = 0;
    bool m_IsSilent = false;  // the battle

    explicit Joined(const server::Line& line = {}) {
        server::LoadTables(MADE_CONTENT);
        while (!m_Chat) {  // behind the next port, unless somebody has it
            m_Battle.emplace(0, line);
            LogErrors("the chat", [this] { m_Chat.emplace(m_Battle->GetPort() + 1); });
        }
        TakeLog();
        Options options;
        options.m_Developer = true;
        options.m_Join = "127.0.0.1:" + std::to_string(m_Battle->GetPort());
        m_Game.emplace(options);
        EXPECT_TRUE(Reaches([] { return GameEntry::Character && GameEntry::Character->GetMainPlayer(); }));
        m_Bot.emplace("ben", m_Battle->GetPort());
        EXPECT_TRUE(Reaches([&] { return GetBen() && !GameEntry::Character->GetAllMonsters().empty(); }));
    }
    Ptr<Character> GetBen() const {
        return GameEntry::Character->GetCharacterByCharacterID(static_cast<int64_t>(m_Bot->GetId()));
    }
    bool Sees(const std::string& panel) {
        const Ptr<Object> found = m_Game->GetWorld().Find(panel);
        return found && found->IsActive();
    }
    void Step() {
        m_Now += 1 / 60.0;
        // A silent battle is no longer updated, while the clock runs on for the others.
        if (m_Battle && !m_IsSilent) m_Battle->Update(m_Now);
        if (m_Chat) m_Chat->Update(m_Now);
        if (m_Bot) m_Bot->Update(m_Now);
        m_Game->Step(1 / 60.0f, {1280, 720});
    }
    template <class F>
    bool Reaches(const F& happened) {
        // Waits at most 60 seconds of m_Now, about 3600 steps, not of real time.
        for (const double end = m_Now + 60; m_Now < end && !happened();) Step();
        return happened();
    }
};

}  // namespace game
