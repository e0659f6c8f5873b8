#pragma once

#include "base/Content.h"
#include "packages/Rules.h"
#include "packages/Signer.h"

namespace game {

// Writes all of the content as packages into `out`, with their list, as a server has them and as the game
// ships. What has not changed is left alone; when anything has, the version rises by one.
void PackContent(const Content& content, const PackageRules& rules, const Signer& signer,
                 const std::filesystem::path& out);

// The files of a content that this one names.
std::vector<std::string> FindNeeds(const std::string& name, std::string_view bytes, const Content& content);

}  // namespace game
