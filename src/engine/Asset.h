#pragma once

#include <map>
#include <memory>

#include "base/Files.h"
#include "core/Class.h"

namespace game {

class Assets;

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
    virtual void Read(const std::string& bytes, Assets& assets) = 0;  // throws when the file is damaged
};

// Reads each file once, and keeps it until Release() finds it unused.
class Assets {
public:
    explicit Assets(Content content) : m_Content(std::move(content)) {}

    // None, and one line in the log, when the file is missing or damaged. It is not tried again then.
    template <class T>
    Shared<T> Load(const std::string& name) {
        return static_cast<T*>(Load(T::s_Class, name).Get());
    }
    Shared<Asset> Load(const ClassInfo& kind, const std::string& name);
    void Release();

    const Content& GetContent() const { return m_Content; }
    void SetContent(Content content);  // whoever holds an asset keeps it; the next loads read anew

private:
    Content m_Content;
    std::map<std::pair<std::string, const ClassInfo*>, Shared<Asset>> m_Loaded;
};

}  // namespace game
