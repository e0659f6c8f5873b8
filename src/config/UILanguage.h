#pragma once

#include "config/ConfigBase.h"
#include "schema/ConfigModel/Language.h"

namespace game {

enum class LanguageType : int32_t { English = 1, SimplifiedChinese = 2 };
std::span<const EnumName> NamesOf(LanguageType);

// All texts that players read, by key.
class UILanguage final : public ConfigBase<UILanguage, &ConfigModel::Language::LanguageInfoList> {
public:
    static const ClassOf<UILanguage, IConfig> s_Class;
    static constexpr const char* kName = "Language";

    static inline LanguageType m_LanguageType = LanguageType::SimplifiedChinese;

    // A key that the table lacks comes back as it is: it may be a text already.
    static std::string GetText(const std::string& key);
    void Clear() override;

private:
    void Index() override;

    static inline RowIndex<std::string_view, Row> s_Texts;  // stays when a later load finds no file
};

}  // namespace game
