#include <thread>

#include "EffectTest.h"
#include "ErrorOf.h"
#include "base/records/Codec.h"
#include "config/tables/SceneTables.h"
#include "effect/sound/SoundExtension.h"
#include "engine/sound/Sounds.h"
#include "framework/EventModule.h"
#include "framework/SettingModule.h"
#include "script/Lua.h"

namespace game {
namespace {

struct SoundModule : EffectTest {
    SoundModule() { GameEntry::Event->Subscribe(kPlaySoundFailure, On(&Failures::OnFailure, &m_Failures)); }
    struct Failures : Live {
        void OnFailure(const PlaySoundFailure& failure) {
            m_Errors.push_back(failure.m_Error);
            m_Message = failure.m_Message;
        }
        std::vector<PlaySoundError> m_Errors;
        std::string m_Message;
    } m_Failures;

    int32_t Play(const std::string& name, const std::string& group = "Sound", int32_t priority = 0) {
        PlaySoundParams params;
        params.m_Priority = priority;
        return m_Sound.PlaySound("Assets/Asset/Sounds/" + name + ".ogg", group, 0, params, Vec3{}, {});
    }
    // The agent that has this sound and plays it; none when it has ended.
    Ptr<SoundAgent> Find(int32_t id) {
        for (SoundAgent* agent : m_World.All<SoundAgent>())
            if (agent->GetSerialId() == id && agent->GetSource().GetClip()) return agent;
        return nullptr;
    }

    void LoadTable(const ConfigModel::SoundInfoList& table) const {
        IConfig::SetFolder(m_Folder);
        std::string bytes;
        ASSERT_TRUE(EncodeRecord(table, bytes));
        WriteFile(m_Folder / "Config/Sound.ZemCfg", bytes);
        (new DataConfigSoundInfoList)->LoadConfig();
    }

    TarnSoundComponent& m_Sound = *GameEntry::Sound;
};

TEST_F(SoundModule, TakesTheLeastImportantPlace) {
    const int32_t first = Play("a"), second = Play("b");
    Step();
    EXPECT_TRUE(Find(first) && Find(second));
    const int32_t third = Play("c");
    Step();
    EXPECT_FALSE(Find(first));  // the older one of the same priority
    EXPECT_TRUE(Find(second) && Find(third));

    const int32_t unheard = Play("a", "Sound", -1);
    m_Sound.GetSoundGroup("Sound")->m_AvoidBeingReplacedBySamePriority = true;
    const int32_t refused = Play("a");
    const int32_t urgent = Play("a", "Sound", 5);
    Step(0.1f);
    EXPECT_FALSE(Find(unheard) || Find(refused));
    EXPECT_TRUE(Find(urgent));
    using enum PlaySoundError;
    EXPECT_EQ(m_Failures.m_Errors, (std::vector{IgnoredDueToLowPriority, IgnoredDueToLowPriority}));

    m_Sound.PauseSound(second);
    const int32_t last = Play("b");
    Step();
    EXPECT_TRUE(Find(last));  // a paused one gives its place away
    Step(1.2f);
    EXPECT_FALSE(Find(last));
    EXPECT_TRUE(m_Sound.StopSound(last));  // its agent still has the number
    EXPECT_FALSE(m_Sound.StopSound(0));
}

TEST_F(SoundModule, TellsOfFailures) {
    Play("a", "Nothing");
    Step();
    EXPECT_EQ(m_Failures.m_Message, "Sound group 'Nothing' is not exist.");
    const int32_t missing = Play("missing");
    EXPECT_TRUE(m_Sound.IsLoadingSound(missing));
    Step(0.1f);
    EXPECT_FALSE(m_Sound.IsLoadingSound(missing));
    m_Sound.PlaySound("Assets/Asset/Prefabs/Dummy.template", "Sound", 0, {}, Vec3{}, {});
    Step(0.1f);
    using enum PlaySoundError;
    EXPECT_EQ(m_Failures.m_Errors, (std::vector{SoundGroupNotExist, LoadAssetFailure, SetSoundAssetFailure}));
    EXPECT_EQ(ErrorOf([&] { m_Sound.PauseSound(42); }), "Can not find sound '42'.");
    EXPECT_EQ(ErrorOf([&] { Play("a", ""); }), "Sound group name is invalid.");
}

TEST_F(SoundModule, FadesAlsoWhileTheGameStandsAndComesBackAfterAPause) {
    PlaySoundParams params;
    params.m_Loop = true;
    params.m_VolumeInSoundGroup = 0.8f;
    params.m_FadeInSeconds = 1;
    const int32_t id = m_Sound.PlaySound("Assets/Asset/Sounds/a.ogg", "Sound", 0, params, Vec3{}, {});
    const auto volume = [&] { return Find(id)->GetSource().GetVolume(); };
    m_Sound.GetSoundGroup("Sound")->SetVolume(0.5f);
    Step();
    const float start = volume();
    Step(0.5f);
    EXPECT_NEAR(volume() - start, 0.2f, 0.01f);
    Step(1);
    EXPECT_NEAR(volume(), 0.4f, 0.001f);

    Find(id)->Play(0.2f);
    EXPECT_EQ(volume(), 0);
    Step(0.3f);
    m_Sound.ResumeSound(id);  // never paused: nothing happens
    EXPECT_NEAR(volume(), 0.4f, 0.001f);
    m_Sound.PauseSound(id, 0.2f);
    Step(0.3f);
    EXPECT_FALSE(Find(id)->IsPlaying());
    m_Sound.PauseSound(id, 0.2f);
    m_Sound.ResumeSound(id);
    EXPECT_TRUE(Find(id)->IsPlaying());
    EXPECT_NEAR(volume(), 0.4f, 0.001f);

    m_World.SetSpeed(0.5f);
    m_Sound.PauseSound(id, 0.2f);
    Step(0.3f);
    EXPECT_TRUE(Find(id)->IsPlaying()) << "it takes as long as the game does";
    Step(0.2f);
    EXPECT_FALSE(Find(id)->IsPlaying());
    m_Sound.ResumeSound(id);

    m_World.SetSpeed(0);
    m_Sound.StopSound(id, 0.2f);
    Step(0.1f);
    EXPECT_TRUE(Find(id));
    Step(0.2f);
    EXPECT_FALSE(Find(id));
}

TEST_F(SoundModule, FollowsAnEntityUntilItGoes) {
    Entity& hero = ShowDummy({3, 0, 0});
    const auto play = [&](float delay) {
        return m_Sound.PlaySound("Assets/Asset/Sounds/a.ogg", "Sound", delay, 0, {}, &hero, {});
    };
    const int32_t bound = play(0);
    Step(0.1f);
    hero.GetObject().SetPosition({4, 0, 0});
    Step();
    EXPECT_EQ(Find(bound)->GetObject().GetPosition(), (Vec3{4, 0, 0}));
    const int32_t late = play(0.2f), stopped = play(0.2f);
    EXPECT_TRUE(m_Sound.StopSound(stopped));
    EntityExtension::TryHideEntity(hero.GetId());
    Step(0.4f);
    EXPECT_FALSE(Find(bound) || Find(late) || Find(stopped));
    EXPECT_TRUE(m_Failures.m_Errors.empty());
}

TEST_F(SoundModule, StreamsFilesInTheirOrder) {
    m_Sound.GetClass()->Find("UseStreamingAssetsPath")->Set(&m_Sound, true);
    const auto play = [&](const std::string& name) {
        return m_Sound.PlaySound((m_Folder / "Sounds" / name).string(), "Sound", 0, {}, Vec3{}, {});
    };
    const int32_t first = play("a.ogg"), stopped = play("missing.ogg"), third = play("b.ogg"),
                  missing = play("none.ogg");
    m_Sound.StopSound(stopped);
    for (int i = 0; i < 200 && m_Sound.IsLoadingSound(missing); ++i) {
        std::this_thread::sleep_for(std::chrono::milliseconds(5));
        m_World.Step(0);
    }
    m_World.Step(0);
    EXPECT_TRUE(Find(first) && Find(third));
    EXPECT_EQ(m_Failures.m_Errors, (std::vector{PlaySoundError::LoadAssetFailure}));
}

TEST_F(SoundModule, VariantsOfOneSoundTakeTurns) {
    const struct {
        int32_t m_Id;
        const char* m_Name;
        float m_Volume;
    } rows[] = {{5, "land_1", 0.1f},
                {1005, "land_2", 0.2f},
                {2005, "land_3", 0.3f},
                {6, "title", 0.4f},
                {1006, "boss", 0.5f}};
    ConfigModel::SoundInfoList table;
    for (const auto& [id, name, volume] : rows) {
        ConfigModel::SoundInfo& row = table.listInfo.emplace_back();
        row.SOUND_ID = id, row.SOUND_NAME = name, row.SOUND_VOLUME = volume;
    }
    LoadTable(table);
    const auto play = [&](int32_t id) {
        const int32_t sound = SoundExtension::PlaySound(m_Sound, id);
        Step(0.1f);
        return std::lround(Find(sound)->GetVolumeInSoundGroup() * 10);
    };
    for (const int expected : {1, 2, 3, 1}) EXPECT_EQ(play(5), expected);
    for (int i = 0; i < 2; ++i) EXPECT_EQ(play(6), 4) << "another tune is no variant";
    EXPECT_EQ(play(1006), 5);
}

TEST_F(SoundModule, PlaysRowsOfTheTable) {
    ConfigModel::SoundInfoList table;
    table.listInfo.resize(2);
    table.listInfo[0].SOUND_ID = 7001;
    table.listInfo[0].SOUND_NAME = "a";
    table.listInfo[0].SOUND_VOLUME = 0.5f;
    table.listInfo[0].LOOP = 1;
    table.listInfo[0].SPATIAL_BLEND = 1;
    table.listInfo[1].SOUND_ID = 7002;
    table.listInfo[1].SOUND_NAME = "b";
    table.listInfo[1].SOUND_VOLUME = 1;
    LoadTable(table);

    const int32_t first = *SoundExtension::PlayMusic(m_Sound, 7001);
    Step();
    EXPECT_TRUE(Find(first)->GetSource().IsLooping());
    const int32_t second = *SoundExtension::PlayMusic(m_Sound, 7002);
    Step(0.5f);
    EXPECT_NEAR(Find(first)->GetSource().GetVolume(), 0.25f, 0.03f);
    EXPECT_TRUE(Find(second));
    EXPECT_FALSE(SoundExtension::PlayMusic(m_Sound, 1));
    Step(0.6f);
    EXPECT_FALSE(Find(first));

    EXPECT_EQ(SoundExtension::PlaySound(m_Sound, 1), 0);
    EXPECT_EQ(SoundExtension::PlaySound(m_Sound, "7001"), 0);
    const int32_t now = SoundExtension::PlaySound(m_Sound, "7002|0");
    const int32_t later = SoundExtension::PlaySound(m_Sound, "7002|0.5");
    const int32_t button = SoundExtension::PlayUISound(m_Sound, 7001);
    Step(0.1f);
    EXPECT_TRUE(Find(now));
    EXPECT_FALSE(Find(later));
    EXPECT_FALSE(Find(button)->GetSource().IsLooping());
    EXPECT_EQ(Find(button)->GetSource().GetSpatialBlend(), 0);
    Step(0.5f);
    EXPECT_TRUE(Find(later));

    Lua lua(AllClasses());
    lua.Set("sound", &m_Sound);
    const Value scripted = lua.Run(R"(SoundExtension.PlayUISound(sound, 7002)
        sound:PlaySound("Assets/Asset/Sounds/a.ogg", "Sound", 3)
        SoundExtension.PlaySound(sound, "7002|0", nil, nil)
        sound:PlaySound(7002, 0.5, nil)
        sound:StopMusic()
        sound:PlayUISound(7002, true)
        return SoundExtension.PlaySound(sound, 7002, nil))",
                                   "test");
    EXPECT_EQ(scripted.ToInt(), button + 6);
    Step();
    EXPECT_TRUE(Find(button + 5)->GetSource().IsLooping());
    for (const char* form : {"0.5, 30, nil, nil, nil", "30, nil, nil, nil", "30, nil, nil", "30, nil"})
        EXPECT_GT(
            lua.Run(std::string("return sound:PlaySound('Assets/Asset/Sounds/a.ogg', 'Sound', ") + form + ")",
                    "test")
                .ToInt(),
            button + 6)
            << form;

    SoundExtension::SetVolume(m_Sound, "Music", 0.3f);
    SoundExtension::Mute(m_Sound, "Music", true, false);
    SoundExtension::Mute(m_Sound, "Nothing", true, true);
    EXPECT_TRUE(SoundExtension::IsMuted(m_Sound, "Music") && SoundExtension::IsMuted(m_Sound, "Nothing"));
    EXPECT_FLOAT_EQ(GameEntry::Setting->GetFloat("Setting.MusicVolume", 1), 0.3f);
    EXPECT_FALSE(GameEntry::Setting->GetBool("Setting.MusicMuted", false));
    EXPECT_FALSE(GameEntry::Setting->GetBool("Setting.NothingMuted", false));
}

}  // namespace
}  // namespace game
