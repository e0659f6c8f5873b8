/*
 * Builds a small content folder under the system's temporary place, packs it into a shipped place
 * and gives tests the keys and paths to open it. The constructor writes the sources, packs them
 * and empties the log, so a test begins with its own log lines. Tests then overwrite sources with
 * Write and pack again, into the shipped place or another, to get content of a different version.
 */
#pragma once

#include <gtest/gtest.h>
#include <unistd.h>

#include "base/Files.h"
#include "base/Log.h"
#include "base/packages/Packages.h"
#include "packages/Pack.h"

namespace game {

// A small content, packed as the build does it, and a player who may have downloaded packages.
struct PackagesTest : testing::Test {
    // The folder is cleared first because a process id can come again, and a killed run leaves its
    // files behind.
    PackagesTest() {
        std::filesystem::remove_all(m_Folder);
        Write("Packages.txt",
              "leave Packages.txt\nbeside Config/*\npackage Music Music Sounds/title.ogg  # the long ones\n"
              "start Assets/Asset/Lua/ Lua/*.lua\n");
        Write("Lua/GameMain.lua", "require 'Beat'");
        Write("Lua/Beat.lua", std::string(5000, '-'));
        Write("Sounds/title.ogg", "la la la");
        Write("Config/Buff.ZemCfg", "rows");
        Write("UI/Bag.template", "name: Bag\nfrom: Cell.template\n");
        Write("UI/Cell.template", "name: Cell");
        Pack();
        TakeLog();
    }
    ~PackagesTest() override {
        std::filesystem::remove_all(m_Folder);
        // The key lies beside the folder, so removing the folder does not reach it.
        std::filesystem::remove(m_Folder.string() + "-key.pem");
    }

    void Write(const std::string& name, const std::string& text) {
        WriteFile(m_Folder / "content" / name, text);
    }
    void Pack() { Pack(m_Places.m_ReadOnly); }
    void Pack(const std::filesystem::path& out) { Pack(out, m_Signer); }
    void Pack(const std::filesystem::path& out, const Signer& signer) {
        PackContent(Content((m_Folder / "content").string()), PackageRules(m_Folder / "content/Packages.txt"),
                    signer, out);
    }

    // The package file that a name begins with.
    static std::filesystem::path FindFile(const std::filesystem::path& place, const std::string& package) {
        // The dash keeps "Lua" from matching a longer package name that begins alike. A place
        // without a package folder makes the iterator throw; a folder without a match gives an
        // empty path.
        for (const auto& entry : std::filesystem::directory_iterator(place / kPackageFolder))
            if (entry.path().filename().string().starts_with(package + "-")) return entry.path();
        return {};
    }

    // The order of these members counts: the signer and the places are built from the folder, and
    // the public key from the signer.
    const std::filesystem::path m_Folder =
        std::filesystem::temp_directory_path() / ("packages" + std::to_string(getpid()));
    const Signer m_Signer{m_Folder.string() + "-key.pem"};
    const PackagePlaces m_Places{m_Folder / "shipped", m_Folder / "player", m_Signer.GetPublicKey()};
};

}  // namespace game
