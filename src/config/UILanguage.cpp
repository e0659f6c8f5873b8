/*
 * Finds the texts of the current language by key, through an index that all UILanguage objects
 * share.
 */
#include "config/UILanguage.h"

#include "common/StringUtil.h"

namespace game {

std::span<const EnumName> NamesOf(LanguageType) {
    static constexpr EnumName names[] = {{"English", 1}, {"SimplifiedChinese", 2}};
    return names;
}

const ClassOf<UILanguage, IConfig> UILanguage::s_Class{
    "UILanguage",
    Function("GetText", &UILanguage::GetText),
    Property(
        "m_LanguageType", +[] { return UILanguage::m_LanguageType; },
        +[](LanguageType language) { UILanguage::m_LanguageType = language; }),
};

std::string UILanguage::GetText(const std::string& key) {
    const Row* row = s_Texts.Find(key);
    if (!row) return key;
    switch (m_LanguageType) {
        // The table writes a line break as a backslash and an n; players get a real one.
        case LanguageType::English: return StringUtil::Replace(std::string(row->English), "\\n", "\n");
        case LanguageType::SimplifiedChinese:
            return StringUtil::Replace(std::string(row->SChinese), "\\n", "\n");
    }
    return key;
}

void UILanguage::Clear() {
    ConfigBase::Clear();
    // The index points into the rows, so it must go with them.
    s_Texts.Clear();
}

void UILanguage::Index() {
    List<Row>* rows = GetRows();
    if (!rows) return;
    s_Texts.Reset(rows->size());
    // Of equal keys the first stays, as Add refuses the rest.
    for (Row& row : *rows)
        if (!row.Key.empty()) s_Texts.Add(row.Key, &row);
}

}  // namespace game
