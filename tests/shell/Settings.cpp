/*
 * Tests the player's stored settings and the helpers that scripts see. GlobalValueManager works on
 * the Preferences handed to Open and answers with defaults until something is set. The script test
 * registers the shell's names, opens one Lua state and runs short pieces of code in it, comparing
 * their results as text.
 */
#include <gtest/gtest.h>

#include "common/GlobalCacheValueManager.h"
#include "common/GlobalConst.h"
#include "common/GlobalValueManager.h"
#include "script/Scripts.h"
#include "shell/Classes.h"

namespace game {
namespace {

struct Settings : testing::Test {
    // Has to stand before m_Preferences, which refers into it. The constructor body runs after
    // both, so Open gets Preferences that exist.
    World m_World{GameClasses()};
    Preferences& m_Preferences = m_World.Get<Preferences>();
    Settings() { GlobalValueManager::Open(m_Preferences, "10.0.0.1"); }
};

TEST_F(Settings, ReadTheirOwnDefaultsUntilTheyAreSet) {
    EXPECT_EQ(GlobalValueManager::GetIP(), "10.0.0.1");
    EXPECT_EQ(GlobalValueManager::GetPort(), "4001");
    EXPECT_EQ(GlobalValueManager::GetAccount(), "Dunmor_001");
    EXPECT_EQ(GlobalValueManager::GetActivityPush(), std::nullopt);
    EXPECT_FALSE(m_Preferences.Has("CONFIGURE_PORT")) << "reading writes nothing";
    // The account "0" counts as none, so the default comes back.
    GlobalValueManager::SetAccount("0");
    EXPECT_EQ(GlobalValueManager::GetAccount(), "Dunmor_001");

    // Three states share one number: 2 while nothing is set, and 0 once strangers' messages are
    // allowed.
    EXPECT_EQ(GlobalValueManager::GetIsReceiveStrangerMsg(), 2);
    GlobalValueManager::SetIsReceiveStrangerMsg(true);
    EXPECT_EQ(GlobalValueManager::GetIsReceiveStrangerMsg(), 0);

    // Both are stored as 2, yet the two getters read it differently. Changing either test to match
    // the other would turn stored values around.
    m_Preferences.SetInt("CONFIGURE_CONNECT", 2);
    m_Preferences.SetInt("CONFIG_HAD_MOVE_ABS", 2);
    EXPECT_FALSE(GlobalValueManager::GetConnect()) << "only 1 is true";
    EXPECT_TRUE(GlobalValueManager::GetHadMoveABs()) << "anything above 0 is true";

    // The number is the fourth part of the version; a version with fewer parts gives 0.
    for (const auto& [version, number] : std::initializer_list<std::pair<const char*, uint32_t>>{
             {"2.5.0.0", 0}, {"2.5.0.17", 17}, {"2.5", 0}}) {
        GlobalValueManager::SetClientVersion(version);
        EXPECT_EQ(GlobalValueManager::GetVersionRes(), number) << version;
    }
}

// This machine has no keyring: one of an older version stays where it is, or it would be lost with the run.
TEST_F(Settings, PasswordsAreNotKeptInTheClear) {
    // Opens the same Preferences again with a default password, which is the answer as long as
    // none is stored.
    GlobalValueManager::Open(m_Preferences, "", "guest");
    EXPECT_EQ(GlobalValueManager::GetPSW(), "guest");
    // Written past the manager, as plain text. Reading it must not remove it.
    m_Preferences.SetText("CONFIGURE_PSW", "of an older version");
    EXPECT_EQ(GlobalValueManager::GetPSW(), "of an older version");
    EXPECT_TRUE(m_Preferences.Has("CONFIGURE_PSW"));
    // Setting a new password removes the plain entry, and the new one can still be read in this
    // run.
    GlobalValueManager::SetPSW("new");
    EXPECT_EQ(GlobalValueManager::GetPSW(), "new");
    EXPECT_FALSE(m_Preferences.Has("CONFIGURE_PSW"));
}

TEST_F(Settings, AndHelpersAreKnownToScripts) {
    Scripts& scripts = m_World.Get<Scripts>();
    // The names have to be registered before Open, which builds the state with them.
    scripts.Prepare(AddShellNames);
    // The address in Constant is put together while the state opens. The host is therefore set
    // before Open and can be cleared right after it; the address read below still has it.
    GlobalConst::ResourceHost = "game.example";
    Lua& lua = scripts.Open();
    GlobalConst::ResourceHost.clear();
    // OtherTool.SplitToInt turns empty or unreadable pieces into 0, so '3||x|5' gives 3 0 0 5,
    // while StringUtil.SplitToInt raises an error for 'x'. SetBit counts bits from 1: clearing bit
    // 1 of -1 gives -2, and setting bit 32 of 0 gives the negative -2147483648. GetLayerBits wraps
    // at 32, so layers 0 and 33 set bits 0 and 1, together 3. All pieces run in the same state, so
    // what one stores in the cache is there for the next.
    for (const auto& [code, result] : std::initializer_list<std::pair<const char*, const char*>>{
             {"return table.concat(OtherTool.SplitToInt('3||x|5', '|'), ' ')", "3 0 0 5"},
             {"return tostring(OtherTool.SplitToInt('', '|'))", "nil"},
             {"return tostring(OtherTool.SplitToString(nil, '|'))", "nil"},
             {"return tostring(OtherTool.GetStringTextInVertical(nil))", "nil"},
             {"return OtherTool.SetBit(-1, 1, 0) .. ' ' .. OtherTool.SetBit(1 << 31, 1, 1)", "-2 2147483649"},
             {"return OtherTool.SetBit(0, 32, 1) .. ' ' .. CommonFunction.CheckStringIsNew(nil, '')",
              "-2147483648 -1"},
             {"return StringUtil.ToInt(nil) .. tostring(StringUtil.IsNullOrEmpty(nil))", "0true"},
             {"return tostring(pcall(StringUtil.SplitToInt, '1|x', '|'))", "false"},
             {"return OtherTool.GetFormatStringText('%s1 of %s2', {3, 'five'})", "3 of five"},
             {"return OtherTool.GetFormatStringText('%s1', nil)", "%s1"},
             {"return OtherTool.GetFormatStringText('%s1', {})", "%s1"},
             {"return tostring(OtherTool.GetFormatStringText(nil, nil))", "nil"},
             {"return tostring(AssetUtility.UI.SetScreen())", "nil"},
             {"return OtherTool.ConvertColorToWidgetColor(255, 0, 16, 255)", "[FF0010FF]"},
             {"return Constant.Setting.MusicVolume", "Setting.MusicVolume"},
             {"return Constant.ExtraResourceSourceUrl.DownLoadUrl", "http://game.example:8008/devops"},
             {"return Constant.Leyer.Ground .. Constant.Leyer.GetLayerBits({0, 33})", "Ground3"},
             {"return tostring(Constant.Leyer.GetLayerBits({Constant.Leyer.GroundId}) == 1 << "
              "Constant.Leyer.GroundId)",
              "true"},
             {"GlobalValueManager.SetSoundVolume(0.5) return tostring(GlobalValueManager.GetSoundVolume())",
              "0.5"},
             {"return GlobalValueManager.CONFIGURE_IP .. tostring(GlobalValueManager.GetActivityPush())",
              "CONFIGURE_IPnil"},
             {"GlobalCacheValueManager.userName = 'Ann' return GlobalCacheValueManager.userName", "Ann"},
             {"local cache = GlobalCacheValueManager; cache.Token_ChannelG = not cache.Token_ChannelG and "
              "'x' "
              "return cache.Token_ChannelG",
              "x"},
             {"local cache = GlobalCacheValueManager; cache.token = '' cache.Phone_IMei = nil "
              "cache.m_CurEquipMedicine = nil "
              "return #cache.token .. tostring(cache.Phone_IMei) .. tostring(cache.ip)",
              "0nilnil"},
             {"return AssetUtility.Scene.GetSceneAsset('Court')", "Assets/Asset/Scenes/Court.scene"},
             {"return tostring(OtherTool.GetAngle(Vec3(0, 0, 1), Vec3(1, 0, 0)) > 89)", "true"},
         })
        EXPECT_EQ(lua.Run(code, "test").ToText(), result) << code;
    // The script writes the C++ variable itself, which IsOnline then reads.
    lua.Run("GlobalCacheValueManager.m_CanSync = true", "test");
    EXPECT_TRUE(IsOnline());
    // The variable is static and outlives this world, so it is put back for the tests that follow.
    GlobalCacheValueManager::m_CanSync = false;
}

}  // namespace
}  // namespace game
