#include "base/Digest.h"

#include <openssl/evp.h>

#include <array>
#include <charconv>
#include <fstream>
#include <memory>
#include <optional>
#include <stdexcept>
#include <vector>

#include "base/Text.h"

namespace game {

static const unsigned char* Raw(std::string_view bytes) {
    return reinterpret_cast<const unsigned char*>(bytes.data());
}

// A digest of bytes that arrive piece by piece.
class Digest {
public:
    explicit Digest(const EVP_MD* kind) : m_Context(EVP_MD_CTX_new(), EVP_MD_CTX_free) {
        Check(m_Context && EVP_DigestInit_ex(m_Context.get(), kind, nullptr));
    }

    void Add(std::string_view bytes) { Check(EVP_DigestUpdate(m_Context.get(), bytes.data(), bytes.size())); }

    std::string Take() {
        std::array<unsigned char, EVP_MAX_MD_SIZE> digest{};
        unsigned size = 0;
        Check(EVP_DigestFinal_ex(m_Context.get(), digest.data(), &size));
        return BytesToDigits({reinterpret_cast<const char*>(digest.data()), size});
    }

private:
    static void Check(bool good) {
        if (!good) throw std::runtime_error("this machine's libcrypto refuses the digest");
    }

    std::unique_ptr<EVP_MD_CTX, decltype(&EVP_MD_CTX_free)> m_Context;
};

static std::string OfBytes(const EVP_MD* kind, std::string_view bytes) {
    Digest digest(kind);
    digest.Add(bytes);
    return digest.Take();
}

static std::string OfFile(const EVP_MD* kind, const std::filesystem::path& path) {
    std::ifstream file(path, std::ios::binary);
    if (!file || std::filesystem::is_directory(path))
        throw std::runtime_error("cannot read " + path.string());
    Digest digest(kind);
    std::vector<char> piece(1 << 16);
    while (file) {
        file.read(piece.data(), static_cast<std::streamsize>(piece.size()));
        digest.Add({piece.data(), static_cast<size_t>(file.gcount())});
    }
    if (file.bad()) throw std::runtime_error("cannot read " + path.string());
    return digest.Take();
}

std::string Md5(std::string_view bytes) { return OfBytes(EVP_md5(), bytes); }
std::string Sha256(std::string_view bytes) { return OfBytes(EVP_sha256(), bytes); }
std::string Md5OfFile(const std::filesystem::path& path) { return OfFile(EVP_md5(), path); }
std::string Sha256OfFile(const std::filesystem::path& path) { return OfFile(EVP_sha256(), path); }

static std::optional<std::array<unsigned char, 32>> ReadKey(std::string_view digits) {
    std::array<unsigned char, 32> key{};
    if (digits.size() != 2 * key.size()) return std::nullopt;
    for (size_t i = 0; i < key.size(); ++i) {
        const char* first = digits.data() + 2 * i;
        if (std::from_chars(first, first + 2, key[i], 16).ptr != first + 2) return std::nullopt;
    }
    return key;
}

bool IsSignedBy(std::string_view publicKey, std::string_view bytes, std::string_view signature) {
    const auto key = ReadKey(publicKey);
    if (!key || signature.size() != 64) return false;
    const std::unique_ptr<EVP_PKEY, decltype(&EVP_PKEY_free)> owner(
        EVP_PKEY_new_raw_public_key(EVP_PKEY_ED25519, nullptr, key->data(), key->size()), EVP_PKEY_free);
    const std::unique_ptr<EVP_MD_CTX, decltype(&EVP_MD_CTX_free)> check(EVP_MD_CTX_new(), EVP_MD_CTX_free);
    return owner && check && EVP_DigestVerifyInit(check.get(), nullptr, nullptr, nullptr, owner.get()) == 1 &&
           EVP_DigestVerify(check.get(), Raw(signature), signature.size(), Raw(bytes), bytes.size()) == 1;
}

}  // namespace game
