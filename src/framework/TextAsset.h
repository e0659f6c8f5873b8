#pragma once

#include "engine/Asset.h"

namespace game {

// A file's bytes as they are: texts, lists, scripts, tables.
class TextAsset final : public Asset {
public:
    static const ClassOf<TextAsset, Asset> s_Class;

    const std::string& GetText() const { return m_Text; }

private:
    void Read(const std::string& bytes, Assets&) override { m_Text = bytes; }

    std::string m_Text;
};

}  // namespace game
