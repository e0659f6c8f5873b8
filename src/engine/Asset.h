#pragma once

#include <map>
#include <memory>

#include "base/Content.h"
#include "core/Class.h"

namespace game {

class Assets;
class Workers;

// What is read from a file of the content and shared by all who use it: a texture, a model, a sound.
// Hold it by Shared<T>. In a template its field is the file's name:
//     - MeshRenderer: {Materials: [CharacterResources/Stone.mat]}
class Asset : public Counted {
public:
    static const ClassOf<Asset> s_Class;

    const std::string& GetName() const { return m_Name; }  // empty when it was not read from a file

protected:
    std::string m_Name;

private:
    friend class Assets;
    // The two halves of reading a file; both throw when it is damaged. The first may run on another thread:
    // it touches nothing but this asset's own plain data. The second can ask for other assets.
    virtual void Decode(const std::string& /*bytes*/) {}
    virtual void Read(const std::string& /*bytes*/, Assets& /*assets*/) {}
};

// Reads each file once, and keeps it until Release() finds it unused.
class Assets {
public:
    explicit Assets(Content content);
    ~Assets();

    // None, and one line in the log, when the file is missing or damaged. It is not tried again then.
    template <class T>
    Shared<T> Load(const std::string& name) {
        return static_cast<T*>(Load(T::s_Class, name).Get());
    }
    Shared<Asset> Load(const ClassInfo& kind, const std::string& name);
    void Release();

    // Lets another thread decode a file that will be loaded soon. True when that load would not have to wait.
    bool Prepare(const ClassInfo& kind, const std::string& name);

    const Content& GetContent() const { return m_Content; }
    void SetContent(Content content);  // whoever holds an asset keeps it; the next loads read anew

private:
    class Reading;
    using Key = std::pair<std::string, const ClassInfo*>;
    void DropPrepared();

    Content m_Content;
    std::map<Key, Shared<Asset>> m_Loaded;
    std::map<Key, std::shared_ptr<Reading>> m_Prepared;  // and not loaded yet
    std::unique_ptr<Workers> m_Workers;
};

}  // namespace game
