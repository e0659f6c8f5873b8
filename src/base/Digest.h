#pragma once

#include <filesystem>
#include <string>
#include <string_view>

// Digests tell whether a file is whole, signatures whether it is ours.

namespace game {

// As lower-case hexadecimal digits: 32 and 64 of them.
std::string Md5(std::string_view bytes);
std::string Sha256(std::string_view bytes);
// Of a file, without ever holding the whole of it. Throw when it cannot be read.
std::string Md5OfFile(const std::filesystem::path& path);
std::string Sha256OfFile(const std::filesystem::path& path);

// Whether the owner of an Ed25519 key signed exactly these bytes. The public key comes as 64 hexadecimal
// digits, the signature as 64 raw bytes; with anything else the answer is no.
bool IsSignedBy(std::string_view publicKey, std::string_view bytes, std::string_view signature);

}  // namespace game
