// Packs the game's content, unless nothing has changed since the last time. The list of what the game loads
// at its start also goes into the last of the content's folders, for those who play from them.
#include <lauxlib.h>

#include <algorithm>
#include <cstdio>
#include <memory>
#include <stdexcept>

#include "base/Deployment.h"
#include "base/Files.h"
#include "packages/Pack.h"

namespace game {
namespace {

namespace fs = std::filesystem;

// Of a file, or of all below a folder; a folder changes when a file comes or goes.
fs::file_time_type LastChange(const fs::path& path) {
    fs::file_time_type last = fs::last_write_time(path);
    std::error_code ignored;  // a link to nowhere has no time
    if (fs::is_directory(path))
        for (const auto& entry : fs::recursive_directory_iterator(path))
            last = std::max(last, entry.last_write_time(ignored));
    return last;
}

// Told now, and not when somebody opens the form.
void CheckScripts(const std::vector<fs::path>& folders) {
    std::string faults;
    const std::unique_ptr<lua_State, decltype(&lua_close)> lua(luaL_newstate(), &lua_close);
    for (const fs::path& folder : folders) {
        if (!fs::exists(folder / "Lua")) continue;
        for (const auto& entry : fs::recursive_directory_iterator(folder / "Lua"))
            if (entry.path().extension() == ".lua" && luaL_loadfile(lua.get(), entry.path().c_str()))
                faults += std::string("\n") + lua_tostring(lua.get(), -1);
        lua_settop(lua.get(), 0);
    }
    if (!faults.empty()) throw std::runtime_error("these scripts cannot be read:" + faults);
}

void Run(const fs::path& rulesFile, const fs::path& keyFile, const fs::path& out,
         const std::vector<fs::path>& folders) {
    const fs::path deployment = out / kDeploymentFile;  // written last
    fs::file_time_type last = std::max(LastChange(rulesFile), LastChange("/proc/self/exe"));
    for (const fs::path& folder : folders) last = std::max(last, LastChange(folder));
    if (fs::exists(deployment) && fs::exists(keyFile) && last < LastChange(deployment)) return;

    CheckScripts(folders);
    const PackageRules rules(rulesFile);
    const Signer signer(keyFile);
    const Content content(std::vector<std::string>(folders.begin(), folders.end()));
    WriteFile(folders.back() / "Config/PathCollection.txt", rules.ListStartPaths(content.List("")));
    PackContent(content, rules, signer, out);
    WriteFile(deployment, std::string(kPublicKey) + " " + signer.GetPublicKey() + "\n");
}

}  // namespace
}  // namespace game

int main(int count, char** words) {
    if (count < 5) {
        std::fputs("pack RULES KEYFILE OUT CONTENT...\n", stderr);
        return 2;
    }
    try {
        game::Run(words[1], words[2], words[3], {words + 4, words + count});
        return 0;
    } catch (const std::exception& error) {
        std::fprintf(stderr, "pack: %s\n", error.what());
        return 1;
    }
}
