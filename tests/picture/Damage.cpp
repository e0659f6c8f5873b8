/*
 * Writes broken shader, material and image files and checks that loading each one logs a line that
 * names the file and the trouble. A table pairs file name and text with the expected line, and the
 * loop writes, loads and compares case by case. The world also reads the common test content,
 * which supplies the sound files that the broken ones refer to.
 */
#include <gtest/gtest.h>

#include <filesystem>

#include "Folders.h"
#include "base/Files.h"
#include "base/Log.h"
#include "engine/World.h"
#include "engine/picture/Classes.h"
#include "engine/picture/Material.h"

namespace game {
namespace {

TEST(Picture, DamagedFilesAreRefusedWithALine) {
    const std::filesystem::path folder = std::filesystem::path(testing::TempDir()) / "damaged-pictures";
    // The broken files are written after this, so the content must find them at loading and not
    // from a list made here.
    World world(PictureClasses(), Content(std::vector<std::string>{folder, CONTENT}));
    const struct {
        // A null m_Line marks a helper file that is written but not loaded itself: Round.glsl has
        // to exist before the case of Round.shader.
        const char *m_File, *m_Text, *m_Line;
    } cases[] = {
        {"NoMap.shader", "- 1", "NoMap.shader: expected name and passes"},
        {"NoPass.shader", "{name: A, passes: []}", "NoPass.shader: expected name and passes"},
        {"Cut.shader", "name: A\npasses: [{code", "Cut.shader: "},
        {"Cull.shader", "name: A\npasses: [{code: Empty.glsl, cull: up}]",
         "Cull.shader: line 2: cull 'up' is unknown"},
        {"Define.shader", "name: A\npasses: [{code: Empty.glsl, define: X}]",
         "Define.shader: line 2: expected a list"},
        {"Name.shader", "name: A\nproperties: {a b: 1}\npasses: [{code: Empty.glsl}]",
         "Name.shader: line 2: 'a b' is no name for a property"},
        {"Lost.shader", "name: A\npasses: [{code: Lost.glsl}]", "Lost.shader: there is no such file"},
        {"Round.glsl", "#include \"Round.glsl\"", nullptr},
        {"Round.shader", "name: A\npasses: [{code: Round.glsl}]", "Round.shader: Round.glsl includes itself"},
        {"NoShader.mat", "_Color: 1", "NoShader.mat: expected a shader and its values"},
        {"Lost.mat", "shader: Nowhere.shader", "Lost.mat: line 1: there is no such shader"},
        {"Kind.mat", "shader: Plain.shader\n_Color: red", "Kind.mat: line 2: expected a number"},
        {"Image.png", "\x89PNG\r\n\x1a\nrubbish", "Image.png: "},
    };
    for (const auto& [file, text, line] : cases) {
        WriteFile(folder / file, text);
        if (!line) continue;
        // Empties the log, so that a line from an earlier case cannot satisfy this one.
        TakeLog();
        const std::string name = file;
        // Shaders and textures must also come back empty; for materials just the logged line is
        // checked.
        if (name.ends_with(".shader")) EXPECT_FALSE(world.GetAssets().Load<Shader>(name)) << name;
        else if (name.ends_with(".png")) EXPECT_FALSE(world.GetAssets().Load<Texture>(name)) << name;
        else world.GetAssets().Load<Material>(name);
        // A part of the line is enough: "Cut.shader: " accepts whatever the parser says after the
        // name.
        EXPECT_NE(TakeLog().find(line), std::string::npos) << name;
    }
    std::filesystem::remove_all(folder);
}

}  // namespace
}  // namespace game
