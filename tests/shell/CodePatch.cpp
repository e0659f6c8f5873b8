/*
 * Starts the game with various patch files in its folder and looks at the version text, which
 * tells whether the patched code is running, and at the log. Refused patches must leave the game
 * to start as usual. The accepted one is played in a process of its own and has to work on the
 * variables the game already has.
 */
#include "framework/CodePatch.h"

#include "StartTest.h"
#include "base/Files.h"
#include "common/BuiltinDataComponent.h"
#include "framework/ResourceModule.h"
#include "packages/Signer.h"
#include "shell/procedures/ProcedureMain.h"

namespace game {

extern std::string PatchedState;
// Stands outside the unnamed namespace, so that it has external linkage and the patch can be bound
// to it by name.
std::string PatchedState = "as at the start";  // the patch has one of this name too

namespace {

struct CodePatchTest : StartTest {
    ~CodePatchTest() override { std::filesystem::remove(m_KeyFile); }

    void Start() {
        Begin(false, "ProcedureLoadHotFix");
        // The module exists only after Begin, and the places must be known before the steps below
        // look for a patch.
        FindModule<ResourceModule>(*m_World)->SetPlaces({{}, m_Folder, m_Signer.GetPublicKey()});
        ASSERT_TRUE(RunTo<ProcedureMain>()) << "a patch never holds up the start";
    }

    // The key's path must be declared before m_Signer, since members are initialised in this
    // order.
    const std::string m_File = "Config/game_code_windows.patch.bytes",
                      m_KeyFile = m_Folder.string() + "-key.pem";
    const Signer m_Signer{m_KeyFile};
    const std::string m_Library = ReadFile(PATCHED_CODE);
};

TEST_F(CodePatchTest, RefusesWhatIsNotOurs) {
    EXPECT_EQ(GetBuildId().size(), 40u);
    std::string damaged = m_Signer.Wrap(kForCode, PackCodePatch(GetBuildId(), m_Library));
    // One flipped bit keeps the length and spoils the content.
    damaged[damaged.size() / 2] ^= 1;
    const std::string strangersKey = m_KeyFile + ".other";
    const std::pair<std::string, const char*> patches[] = {
        {"", ""},
        {"nonsense", "damaged"},
        {damaged, "not signed"},
        {PackCodePatch(GetBuildId(), m_Library), "not signed"},
        {Signer(strangersKey).Wrap(kForCode, PackCodePatch(GetBuildId(), m_Library)), "not signed"},
        {m_Signer.Wrap("packages", PackCodePatch(GetBuildId(), m_Library)), "not signed"},
        {m_Signer.Wrap(kForCode, PackCodePatch("0123", m_Library)), "another build"},
        {m_Signer.Wrap(kForCode, PackCodePatch(GetBuildId(), "no library")), "patch"},
    };
    std::filesystem::remove(strangersKey);
    for (const auto& [bytes, fault] : patches) {
        Put(m_File, bytes);
        Start();
        EXPECT_EQ(GameEntry::Builtin->GetVersionFormat(), "1.0.0.1.");
        const std::string log = TakeLog();
        EXPECT_NE(log.find(fault), log.npos) << fault << " / " << log;
        // An empty file passes in silence; any other refusal is logged.
        EXPECT_EQ(log.empty(), bytes.empty());
    }
}

// In a program of its own, since a patch cannot be taken back. That also has to end well.
TEST_F(CodePatchTest, ReplacesFunctionsAndKeepsVariables) {
    const auto play = [&] {
        // Set before the patch is loaded, so the version text shows whether the patch reads this
        // variable or a copy of its own.
        PatchedState = "what the game has done since it began";
        Put(m_File, m_Signer.Wrap(kForCode, PackCodePatch(GetBuildId(), m_Library)));
        Start();
        EXPECT_EQ(GameEntry::Builtin->GetVersionFormat(), "1 patched, what the game has done since it began");
        GameEntry::Procedure->ChangeToNamed("ProcedureUpdateResource");
        EXPECT_EQ(PatchedState, "entered");
        EXPECT_TRUE(RunTo<ProcedureMain>());
        EXPECT_EQ(TakeLog(), "");
        // Hands failed expectations to the parent process, which sees only the exit code.
        std::exit(HasFailure());
    };
    EXPECT_EXIT(play(), testing::ExitedWithCode(0), "");
}

}  // namespace
}  // namespace game
