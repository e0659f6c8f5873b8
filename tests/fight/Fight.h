/*
 * Builds a small running game for tests: a world with the modules a fight needs, the config
 * tables, a place and the scripts. The constructor brings these up in a fixed order and leaves the
 * fighters idle. The Spawn methods fill in a request, hand it to the character manager and step
 * the world until the new model is there, so spawning takes game time. Tests then move time
 * forward with Step, Run or RunUntil; nothing happens between those calls by itself.
 */
#pragma once

#include <gtest/gtest.h>

#include "Folders.h"
#include "app/Classes.h"
#include "base/Log.h"
#include "base/Random.h"
#include "character/CharacterManager.h"
#include "character/CreateCharacterData.h"
#include "character/kinds/Kinds.h"
#include "common/GameEntry.h"
#include "config/ConfigBase.h"
#include "config/LuaTables.h"
#include "config/Tables.h"
#include "scene/SceneDataManager.h"
#include "script/Scripts.h"
#include "shell/Classes.h"

namespace game {

// The court with all that a fight needs, up at once and without a picture.
//     Fight fight;
//     Character& imp = fight.Spawn(2001, CampType::Enemy, {2, 0, 0});
//     fight.Run(1.5);
class Fight {
public:
    // The seed comes first, so that whatever is drawn from GameRandom during the setup can be
    // repeated too.
    explicit Fight(uint64_t seed = 1, const std::string& place = "Scenes/Court.scene") {
        GameRandom.Seed(seed);
        IConfig::SetFolder(MADE_CONTENT);
        // The tables are read once per process, after the folder is set, and shared by every later
        // Fight. A test that changes a row must restore it.
        static const bool kTables = [] {
            for (const TableKind& kind : AllTables()) kind.m_Make()->LoadConfig();
            return true;
        }();
        (void)kTables;
        // The events are made ready before the modules below come to life in the world.
        BGEvent.Init();
        m_World
            .ReadTemplate(
                "components: [GameEntry, BaseModule, EventModule, ResourceModule, SceneModule, EntityModule, "
                "ObjectPoolModule, SettingModule, DataComponent, BattleManager, BulletComponent, "
                "CharacterManager, EffectManager, SceneDataManager, TarnSoundComponent, WeaponComponent, "
                "GameRealTimeComponent, Texture2DComponent]\n"
                "children: [{name: Camera, components: [CameraComponent]}]",
                "fight")
            ->Copy(m_World.GetRoot());
        m_World.Step(0.01f);  // places ask for options as soon as they come
        m_World.Spawn(place);
        // The shell's names are added before the config scripts run, so the scripts can count on
        // them.
        Lua& lua = m_World.Get<Scripts>().Open();
        AddShellNames(lua);
        for (const char* table : {"Properties", "Monsters", "Roles"})
            lua.Run("require 'Config." + std::string(table) + "'", "fight");
        // Gives the place and its modules a few steps to settle before the game counts as started.
        Run(0.1);
        GameEntry::SceneData->IsGameStart = true;
        LetThemAct(false);
    }

    // Monsters and the player's fighter act by themselves.
    void LetThemAct(bool all = true) {
        // The two flags have opposite senses: the first stops the monsters, the second starts the
        // player's fighter. Setting them together keeps both sides alike.
        GameEntry::SceneData->IsStopAllAI = !all;
        GameEntry::SceneData->AutoFight = all;
    }

    World& GetWorld() { return m_World; }

    // A monster, ready to fight. It looks to the right.
    Character& Spawn(int32_t monster, CampType camp, Vec3 place) {
        const Shared<CreateCharacterData> request = NewRequest();
        request->nConfigId = monster;
        request->campType = camp;
        request->nLevel = 1;
        request->fPos_X = place.x;
        request->fPos_Z = place.z;
        // This works on the request, so the monster's id and level must be in it already, and it
        // must be done before the spawn. Of the place only x and z are used; the height is
        // dropped, as in the other Spawn methods.
        DataConfigMonsterLevelPropertyInfoList::Singleton().SetSingleMonsterAttr(*request, false, nullptr);
        GameEntry::Character->SpawnMonster(*request);
        return Show();
    }

    // Who does not fight.
    Character& SpawnPerson(int32_t person, Vec3 place) {
        // No camp, level or attributes are set here, unlike for a monster.
        const Shared<CreateCharacterData> request = NewRequest();
        request->nConfigId = person;
        request->fPos_X = place.x;
        request->fPos_Z = place.z;
        GameEntry::Character->SpawnNpc(*request);
        return Show();
    }

    // With its master, who must be there.
    CharacterPet& SpawnPet(int32_t pet, const Character& master) {
        const Shared<CreateCharacterData> request = NewRequest();
        request->nConfigId = pet;
        request->campType = master.GetCharacterData()->CampType;
        // The pet is tied to its master by this id, takes his camp and starts at his feet.
        request->nMasterID = static_cast<int32_t>(master.GetCharacterData()->CharacterID);
        request->fPos_X = master.GetPosition().x;
        request->fPos_Z = master.GetPosition().z;
        GameEntry::Character->SpawnPet(*request);
        // The cast is to a reference, so a character of another kind throws std::bad_cast instead
        // of passing unnoticed.
        return dynamic_cast<CharacterPet&>(Show());
    }

    // The player's own fighter.
    CharacterPlayer& SpawnPlayer(Vec3 place, int32_t profession = 1,
                                 const std::string& skills = "1001|1003|1004|1002|1006|1009|1010|1008") {
        const Shared<CreateCharacterData> request = NewRequest();
        // A fixed id, which tests may use to find or hide the player.
        request->dwNpcId = 1;
        request->bIsOwner = true;
        request->nProfressionId = profession;
        request->campType = CampType::Player;
        request->nLevel = 1;
        request->fPos_X = place.x;
        request->fPos_Z = place.z;
        // The player's values are given here and not read from a table. Health, MP and Ammu start
        // full, since each current value equals its maximum.
        for (const auto& [type, value] :
             std::initializer_list<std::pair<AttrType_t, double>>{{AttrType_t::HPMax, 2900},
                                                                  {AttrType_t::CurrentHP, 2900},
                                                                  {AttrType_t::MaxMP, 100},
                                                                  {AttrType_t::CurrentMP, 100},
                                                                  {AttrType_t::Ammu_Max, 60},
                                                                  {AttrType_t::Ammu_Current, 60},
                                                                  {AttrType_t::Atk, 300},
                                                                  {AttrType_t::Defence, 60},
                                                                  {AttrType_t::CritDam, 1.5}})
            request->AddAttribData(static_cast<int32_t>(type), value);
        // The skills are ids parted by bars. A test that needs another skill has to pass its own
        // list, while the jump attack is added in any case.
        request->SetSkillInfo(SkillDataType::BaseSkill, skills);
        request->SetSkillInfo(SkillDataType::JumpAttackSkill, 1005, 1);
        GameEntry::Character->SpawnPlayer(*request);
        return dynamic_cast<CharacterPlayer&>(Show());
    }

    void Step() { m_World.Step(1 / 60.0f); }
    void Run(double seconds) {
        // Time is taken from the game clock, so that clock must be moving or the loop would not
        // end. Steps are whole, so 0.04 s takes three of them, 0.05 s. The small tolerance keeps
        // rounding from adding a step when the sum falls just short of the end.
        for (const double end = Now() + seconds; Now() < end - 1e-4;) Step();
    }
    // Whether it has come to pass within that time.
    template <class F>
    bool RunUntil(const F& happened, double longest = 10) {
        // The condition is asked before each step and once more at the end, so something already
        // true costs no time, and what the last step brings still counts.
        for (const double end = Now() + longest; Now() < end;) {
            if (happened()) return true;
            Step();
        }
        return happened();
    }
    double Now() const { return m_World.GetClock().m_GameTime; }

private:
    static Shared<CreateCharacterData> NewRequest() { return new CreateCharacterData; }

    // The one that was asked for last, once its model has come.
    Character& Show() {
        // Relies on the manager adding the data of a new character at the end of its list during
        // the spawn call, before the model exists. The wait steps the whole world, so everyone
        // already there moves on as well.
        const int64_t id = GameEntry::Character->GetAllCharacterDatas().back()->CharacterID;
        RunUntil([&] { return GameEntry::Character->GetCharacterByCharacterID(id) != nullptr; }, 1);
        return *GameEntry::Character->GetCharacterByCharacterID(id);
    }

    // Built before the constructor's body runs, which uses it at once. The world looks for content
    // in both folders, while the config is read from MADE_CONTENT alone.
    World m_World{AllClasses(), Content(std::vector<std::string>{GAME_CONTENT, MADE_CONTENT})};
};

}  // namespace game
