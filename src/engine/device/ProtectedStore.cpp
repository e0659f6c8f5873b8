#include "engine/device/ProtectedStore.h"

#include <dlfcn.h>
#include <libsecret/secret.h>

#include "base/Log.h"

namespace game {
namespace {

// The desktop's library, if this machine has it.
struct Keyring {
    decltype(&secret_password_store_sync) m_Store = nullptr;
    decltype(&secret_password_lookup_sync) m_Find = nullptr;
    decltype(&secret_password_clear_sync) m_Clear = nullptr;
    decltype(&secret_password_free) m_Free = nullptr;
    decltype(&g_error_free) m_FreeError = nullptr;

    static const Keyring& Get() {
        static const Keyring keyring;
        return keyring;
    }
    bool IsThere() const { return m_Store && m_Find && m_Clear && m_Free && m_FreeError; }

    // Says why the service refused, which never holds the secret.
    bool Check(GError* error) const {
        if (!error) return true;
        LogWarning(std::string("the desktop keeps no secrets: ") + error->message);
        m_FreeError(error);
        return false;
    }

private:
    Keyring() {
        void* library = dlopen("libsecret-1.so.0", RTLD_NOW | RTLD_LOCAL);
        if (!library) return;
        Find(library, "secret_password_store_sync", m_Store);
        Find(library, "secret_password_lookup_sync", m_Find);
        Find(library, "secret_password_clear_sync", m_Clear);
        Find(library, "secret_password_free", m_Free);
        Find(library, "g_error_free", m_FreeError);
    }
    template <class F>
    static void Find(void* library, const char* name, F& function) {
        function = reinterpret_cast<F>(dlsym(library, name));
    }
};

const SecretSchema* Schema() {
    static const SecretSchema schema = [] {
        SecretSchema made{};
        made.name = "sorvendal.Secret";
        made.attributes[0] = {"key", SECRET_SCHEMA_ATTRIBUTE_STRING};
        return made;
    }();
    return &schema;
}

}  // namespace

void ProtectedStore::OpenKeyring() { m_HasKeyring = Keyring::Get().IsThere(); }

std::optional<std::string> ProtectedStore::Get(const std::string& key) {
    if (const auto found = m_Secrets.find(key); found != m_Secrets.end()) return found->second;
    if (!m_HasKeyring) return std::nullopt;
    const Keyring& keyring = Keyring::Get();
    GError* error = nullptr;
    char* secret = keyring.m_Find(Schema(), nullptr, &error, "key", key.c_str(), nullptr);
    m_HasKeyring = keyring.Check(error);
    if (!secret) return std::nullopt;
    const std::string found = m_Secrets[key] = secret;
    keyring.m_Free(secret);
    return found;
}

bool ProtectedStore::Set(const std::string& key, const std::string& secret) {
    m_Secrets[key] = secret;
    if (!m_HasKeyring) return false;
    const Keyring& keyring = Keyring::Get();
    GError* error = nullptr;
    keyring.m_Store(Schema(), "default", ("Sorvendal: " + key).c_str(), secret.c_str(), nullptr, &error,
                    "key", key.c_str(), nullptr);
    return m_HasKeyring = keyring.Check(error);
}

void ProtectedStore::Erase(const std::string& key) {
    m_Secrets.erase(key);
    if (!m_HasKeyring) return;
    const Keyring& keyring = Keyring::Get();
    GError* error = nullptr;
    keyring.m_Clear(Schema(), nullptr, &error, "key", key.c_str(), nullptr);
    m_HasKeyring = keyring.Check(error);
}

}  // namespace game
