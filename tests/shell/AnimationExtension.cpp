/*
 * Loads a two-row animation table from a temporary folder, then asks for clips by number on a
 * figure whose Model child carries a single clip. Number 1 names that clip, 2 names one the figure
 * lacks and 3 has no row, so the queries must answer with nothing and the play calls must return
 * quietly for the last two.
 */
#include "character/AnimationExtension.h"

#include "ShellTest.h"
#include "base/Files.h"
#include "base/records/Codec.h"
#include "config/tables/CharacterTables.h"

namespace game {
namespace {

struct AnimationIds : ShellTest {
    // The process id keeps test programs that run side by side out of each other's folder.
    const std::filesystem::path m_Folder =
        std::filesystem::temp_directory_path() / ("sorvendal-clips-" + std::to_string(getpid()));

    AnimationIds() {
        ConfigModel::CharacterAnimationInfoList rows;
        for (const auto& [id, clip] : {std::pair(1, "wave"), std::pair(2, "bow")}) {
            ConfigModel::CharacterAnimationInfo row;
            row.ANIMATION_ID = id;
            row.ANIMATION_NAME = clip;
            rows.listInfo.push_back(row);
        }
        std::string bytes;
        EncodeRecord(rows, bytes);
        WriteFile(m_Folder / "Config/CharacterAnimation.ZemCfg", bytes);
        // LoadConfig takes no path, so the file and the folder have to be in place before it.
        IConfig::SetFolder(m_Folder);
        (new DataConfigCharacterAnimationInfoList)->LoadConfig();
    }
    ~AnimationIds() override { std::filesystem::remove_all(m_Folder); }
};

TEST_F(AnimationIds, NameClipsAndDoNothingWhereOneIsMissing) {
    Object& figure = Add("children: [{name: Model, components: [Animation: {Clips: Wave.motion}]}]");
    Animation& player = *figure.GetChild(0)->Get<Animation>();
    EXPECT_TRUE(AnimationExtension::HaveAnimation(player, 1));
    EXPECT_EQ(AnimationExtension::GetLength(player, 1), 0.5f);
    for (const int id : {2, 3}) {  // a row without a clip, and no row
        EXPECT_FALSE(AnimationExtension::HaveAnimation(player, id));
        EXPECT_EQ(AnimationExtension::GetLength(player, id), 0);
        AnimationExtension::Play(player, id);
        AnimationExtension::CrossFade(figure, id, 0.1f);
    }
    EXPECT_FALSE(player.IsPlaying());
    AnimationExtension::PlayModelAnimation(figure, 1);
    EXPECT_TRUE(player.IsPlaying("wave"));
    AnimationExtension::PlayModelAnimation(*m_Main, 1);
}

}  // namespace
}  // namespace game
