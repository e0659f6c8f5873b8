#pragma once

#include <filesystem>
#include <memory>
#include <string>

using EVP_PKEY = struct evp_pkey_st;

namespace game {

// Signs what players' machines shall believe.
class Signer {
public:
    explicit Signer(const std::filesystem::path& keyFile);  // makes a key there when there is none yet

    std::string Wrap(std::string_view purpose, std::string_view content) const;  // for ReadSigned()
    std::string Sign(std::string_view purpose, std::string_view content) const;  // for ReadSignedFile()
    std::string GetPublicKey() const;  // as the deployment settings name it

private:
    std::shared_ptr<EVP_PKEY> m_Key;
};

}  // namespace game
