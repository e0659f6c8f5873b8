#include "packages/Signer.h"

#include <openssl/evp.h>
#include <openssl/pem.h>
#include <sys/stat.h>

#include <stdexcept>

#include "base/Content.h"
#include "base/Files.h"
#include "base/Text.h"
#include "base/packages/Packages.h"
#include "base/records/Codec.h"

namespace game {
namespace {

using Key = std::shared_ptr<EVP_PKEY>;

Key Own(EVP_PKEY* key) {
    if (!key || EVP_PKEY_get_id(key) != EVP_PKEY_ED25519) throw std::runtime_error("no Ed25519 key");
    return Key(key, EVP_PKEY_free);
}

std::string ToText(EVP_PKEY* key) {
    const std::unique_ptr<BIO, decltype(&BIO_free)> memory(BIO_new(BIO_s_mem()), BIO_free);
    PEM_write_bio_PrivateKey(memory.get(), key, nullptr, nullptr, 0, nullptr, nullptr);
    char* text = nullptr;
    const long length = BIO_get_mem_data(memory.get(), &text);
    return std::string(text, static_cast<size_t>(length));
}

Key FromText(const std::string& text) {
    const std::unique_ptr<BIO, decltype(&BIO_free)> memory(
        BIO_new_mem_buf(text.data(), static_cast<int>(text.size())), BIO_free);
    return Own(PEM_read_bio_PrivateKey(memory.get(), nullptr, nullptr, nullptr));
}

}  // namespace

Signer::Signer(const std::filesystem::path& keyFile) {
    if (!std::filesystem::exists(keyFile)) {
        const Key key = Own(EVP_PKEY_Q_keygen(nullptr, nullptr, "ED25519"));
        const mode_t before = umask(077);  // nobody else may read it
        WriteFile(keyFile, ToText(key.get()));
        umask(before);
    }
    m_Key = FromText(ReadFile(keyFile));
}

std::string Signer::Sign(std::string_view purpose, std::string_view content) const {
    const std::string bytes = ToBeSigned(purpose, content);
    const std::unique_ptr<EVP_MD_CTX, decltype(&EVP_MD_CTX_free)> context(EVP_MD_CTX_new(), EVP_MD_CTX_free);
    std::string signature(64, '\0');
    size_t length = signature.size();
    if (EVP_DigestSignInit(context.get(), nullptr, nullptr, nullptr, m_Key.get()) != 1 ||
        EVP_DigestSign(context.get(), reinterpret_cast<unsigned char*>(signature.data()), &length,
                       reinterpret_cast<const unsigned char*>(bytes.data()), bytes.size()) != 1)
        throw std::runtime_error("cannot sign");
    return signature;
}

std::string Signer::Wrap(std::string_view purpose, std::string_view content) const {
    Archives::Signed file;
    file.Content = content;
    file.Signature = Sign(purpose, content);
    std::string bytes;
    EncodeRecord(file, bytes);
    return bytes;
}

std::string Signer::GetPublicKey() const {
    unsigned char key[32];
    size_t length = sizeof key;
    EVP_PKEY_get_raw_public_key(m_Key.get(), key, &length);
    return BytesToDigits({reinterpret_cast<const char*>(key), length});
}

}  // namespace game
