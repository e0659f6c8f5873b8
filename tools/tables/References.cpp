#include "References.h"

#include <algorithm>
#include <cstring>
#include <nlohmann/json.hpp>
#include <sstream>

#include "base/Files.h"
#include "base/Text.h"

namespace tables {

using google::protobuf::FieldDescriptor;

namespace {

std::vector<std::string> Split(const std::string& text, char between) {
    std::vector<std::string> parts(1);
    for (const char letter : text) {
        if (letter == between) parts.emplace_back();
        else parts.back() += letter;
    }
    return parts;
}

// Those of a glTF file: its JSON stands behind two headers, and the first word of the second tells its
// length.
std::set<std::string> GetClips(const std::string& model) {
    constexpr size_t kLength = 12, kStart = 20;
    std::set<std::string> names;
    if (model.size() < kStart) return names;
    uint32_t length = 0;
    std::memcpy(&length, &model[kLength], sizeof length);
    const nlohmann::json json = nlohmann::json::parse(model.substr(kStart, length), nullptr, false);
    if (json.is_object())
        for (const auto& clip : json.value("animations", nlohmann::json::array()))
            names.insert(clip.value("name", ""));
    return names;
}

// Of those that the row has there, the first.
std::string GetText(const Row& row, const std::string& column) {
    const FieldDescriptor* field = row.m_Record->GetDescriptor()->FindFieldByName(column);
    const std::vector<std::string> texts =
        field ? GetTexts(*row.m_Record, *field) : std::vector<std::string>();
    return texts.empty() ? "" : texts[0];
}

bool IsWhole(double number) { return number == static_cast<double>(static_cast<long long>(number)); }

std::string Quote(const std::string& text) { return "\"" + text + "\""; }

}  // namespace

References::References(const std::string& file, const std::string& text,
                       std::vector<std::filesystem::path> content, Faults& faults)
    : m_File(file), m_Content(std::move(content)), m_Faults(faults) {
    std::istringstream lines(text);
    std::string line;
    for (int number = 0; std::getline(lines, line); ++number)
        if (std::optional<Rule> rule = ReadRule(line.substr(0, line.find('#')), number))
            m_Rules.push_back(std::move(*rule));
}

References::Shape References::ReadShape(const std::string& text) {
    Shape shape;
    shape.m_Text = text;
    for (const char between : {'|', ';', '&'}) {
        if (text.find(between) == text.npos) continue;
        shape.m_Between = between;
        for (const std::string& part : Split(text, between)) {
            if (part == "...") shape.m_GoesOn = true;
            else shape.m_Parts.push_back(ReadShape(part));
        }
        break;
    }
    return shape;
}

std::optional<References::Rule> References::ReadRule(const std::string& line, int number) {
    std::istringstream words(line);
    std::string word;
    if (!(words >> word)) return std::nullopt;
    Rule rule;
    rule.m_Line = number;
    const std::vector<std::string> names = Split(word, '.');
    if (names.size() < 2 || names.size() > 3) {
        m_Faults.Add(m_File, number, 0, "begins with no TABLE.COLUMN");
        return std::nullopt;
    }
    rule.m_Table = names.front();
    if (names.size() == 3) rule.m_List = names[1];
    rule.m_Column = names.back();

    const auto condition = [&words] {
        std::string text;
        words >> text;
        const std::vector<std::string> sides = Split(text + "=", '=');
        const std::vector<std::string> values = Split(sides[1], ',');
        return Condition{sides[0], {values.begin(), values.end()}};
    };
    while (words >> word) {
        if (word == "must") rule.m_Must = true;
        else if (word == "unique") rule.m_Unique = true;
        else if (word == "first") rule.m_First = true;
        else if (word == "when") rule.m_When = condition();
        else if (word == "only") rule.m_Only = condition();
        else if (word == "as-many-as") words >> rule.m_SameCount;
        else if (word == "same") words >> rule.m_Same;
        else if (!rule.m_Shape) rule.m_Shape = ReadShape(word);
        else m_Faults.Add(m_File, number, 0, "what does " + Quote(word) + " mean?");
    }
    return rule;
}

void References::Check(const std::vector<std::unique_ptr<TableText>>& tables) {
    m_Tables = &tables;
    for (const Rule& rule : m_Rules) {
        bool found = false;
        for (const auto& table : tables) {
            if (table->GetName() != rule.m_Table && table->GetRecord() != rule.m_Table) continue;
            found = true;
            m_Table = table.get();
            CheckRule(rule, *table);
        }
        if (!found) m_Faults.Add(m_File, rule.m_Line, 0, "there is no table " + rule.m_Table);
    }
}

void References::CheckRule(const Rule& rule, const TableText& table) {
    std::set<std::string> seen;
    for (const Row& row : table.GetRows(rule.m_List)) {
        const FieldDescriptor* column = FindColumn(rule, row, rule.m_Column);
        if (!column) return;
        CheckRow(rule, table, row);
        if (!rule.m_Unique) continue;
        for (const std::string& text : GetTexts(*row.m_Record, *column)) {
            const Place place = row.Find(*column);
            if (!seen.insert(text + " " + GetText(row, rule.m_Same)).second)
                m_Faults.Add(table.GetFile(), place.m_Line, place.m_Column,
                             "another row has " + rule.m_Column + " " + text + NameSame(rule) + " already");
        }
    }
}

void References::CheckRow(const Rule& rule, const TableText& table, const Row& row) {
    const FieldDescriptor& column = *FindColumn(rule, row, rule.m_Column);
    const auto holds = [&](const std::optional<Condition>& condition) {
        if (!condition) return true;
        const FieldDescriptor* other = FindColumn(rule, row, condition->m_Column);
        if (!other) return false;
        const std::vector<std::string> texts = GetTexts(*row.m_Record, *other);
        if (condition->m_Values.contains("text")) return !texts.empty();
        return condition->m_Values.contains(texts.empty() ? "0" : texts[0]);
    };
    if (!holds(rule.m_When)) return;
    const std::vector<std::string> texts = GetTexts(*row.m_Record, column);
    const auto complain = [&](const std::string& fault, int index = -1) {
        const Place place = row.Find(column, index);
        m_Faults.Add(table.GetFile(), place.m_Line, place.m_Column, rule.m_Column + ": " + fault);
    };
    if (texts.empty()) {
        if (rule.m_Must) complain("is missing");
        return;
    }
    if (!holds(rule.m_Only)) complain("nobody reads it in a row of this kind");
    const size_t checked = !rule.m_Shape ? 0 : rule.m_First ? 1 : texts.size();
    for (size_t i = 0; i < checked; ++i)
        if (const std::string fault = CheckText(rule, row, *rule.m_Shape, texts[i]); !fault.empty())
            complain(fault, static_cast<int>(i));
    if (rule.m_SameCount.empty()) return;
    if (const FieldDescriptor* other = FindColumn(rule, row, rule.m_SameCount)) {
        const std::vector<std::string> others = GetTexts(*row.m_Record, *other);
        const size_t count = Split(texts[0], '|').size();
        if (count != (others.empty() ? 0 : Split(others[0], '|').size()))
            complain("has not as many parts as " + rule.m_SameCount);
    }
}

std::string References::CheckText(const Rule& rule, const Row& row, const Shape& shape,
                                  const std::string& text) {
    if (!shape.m_Between) return CheckPart(rule, row, shape.m_Text, text);
    const std::vector<std::string> parts = Split(text, shape.m_Between);
    const size_t count = shape.m_Parts.size();
    const auto needed = static_cast<size_t>(
        std::ranges::count_if(shape.m_Parts, [](const Shape& part) { return !part.m_Text.ends_with('?'); }));
    if (parts.size() < needed || (parts.size() > count && !shape.m_GoesOn))
        return Quote(text) + " does not look like " + Quote(shape.m_Text);
    for (size_t i = 0; i < parts.size(); ++i)
        if (std::string fault = CheckText(rule, row, shape.m_Parts[std::min(i, count - 1)], parts[i]);
            !fault.empty())
            return fault;
    return "";
}

std::string References::CheckPart(const Rule& rule, const Row& row, const std::string& part,
                                  const std::string& text) {
    if (part.ends_with('?'))
        return text.empty() ? "" : CheckPart(rule, row, part.substr(0, part.size() - 1), text);
    if (part == "text") return text.empty() ? "a part is empty" : "";
    if (part == "clip") return FindClip(text);
    if (part.find('/') != part.npos) return FindFile(part, text);
    const std::optional<double> number = game::TextToNumber(text);
    if (part == "number") return number ? "" : Quote(text) + " is no number";
    if (part == "whole") return number && IsWhole(*number) ? "" : Quote(text) + " is no whole number";
    if (const size_t to = part.find(".."); to != part.npos) {
        const bool within = number && *number >= game::TextToNumber(part.substr(0, to)).value_or(0) &&
                            *number <= game::TextToNumber(part.substr(to + 2)).value_or(0);
        return within ? "" : Quote(text) + " does not lie in " + part;
    }
    if (part.find('.') != part.npos) return FindRow(rule, row, part, text);
    const std::vector<std::string> choices = Split(part, ',');
    return std::ranges::find(choices, text) != choices.end() ? "" : Quote(text) + " is none of " + part;
}

std::string References::NameSame(const Rule& rule) {
    return rule.m_Same.empty() ? "" : " and the same " + rule.m_Same;
}

// "Table.COLUMN", ".COLUMN" of the same table, or "{COLUMN}.COLUMN" of the table that the row names.
std::string References::FindRow(const Rule& rule, const Row& row, const std::string& reference,
                                const std::string& text) {
    const size_t dot = reference.find('.');
    std::string table = reference.substr(0, dot);
    const std::string column = reference.substr(dot + 1);
    if (table.starts_with('{')) {
        const std::string naming = table.substr(1, table.size() - 2);
        table = FindColumn(rule, row, naming) ? GetText(row, naming) : "";
    }
    const std::string key = (table.empty() ? m_Table->GetFile() : table) + "." + column + " " + rule.m_Same;
    const auto [found, isNew] = m_Known.try_emplace(key);
    if (isNew) {
        for (const auto& other : *m_Tables) {
            if (table.empty() ? other.get() != m_Table : other->GetName() != table) continue;
            for (const Row& line : other->GetRows())
                if (const FieldDescriptor* field = line.m_Record->GetDescriptor()->FindFieldByName(column))
                    for (const std::string& value : GetTexts(*line.m_Record, *field))
                        found->second.insert(value + " " + GetText(line, rule.m_Same));
        }
    }
    if (found->second.contains(text + " " + GetText(row, rule.m_Same))) return "";
    return "no row of " + (table.empty() ? "this table" : table) + " has " + column + " " + text +
           NameSame(rule);
}

// "Prefabs/*.template", or a file whose lines begin with the names it holds.
std::string References::FindFile(const std::string& pattern, const std::string& name) {
    const size_t star = pattern.find('*');
    if (star != pattern.npos) {
        const std::string file = pattern.substr(0, star) + name + pattern.substr(star + 1);
        const bool there = std::ranges::any_of(
            m_Content, [&](const auto& folder) { return std::filesystem::exists(folder / file); });
        return there ? "" : "there is no " + file;
    }
    const auto [found, isNew] = m_Known.try_emplace(pattern);
    if (isNew)
        for (const std::filesystem::path& folder : m_Content) {
            if (!std::filesystem::exists(folder / pattern)) continue;
            std::istringstream lines(game::ReadFile(folder / pattern));
            for (std::string line; std::getline(lines, line);)
                found->second.insert(line.substr(0, line.find(' ')));
        }
    return found->second.contains(name) ? "" : pattern + " has no " + Quote(name);
}

std::string References::FindClip(const std::string& name) {
    const auto [found, isNew] = m_Known.try_emplace("clips");
    if (isNew)
        for (const std::filesystem::path& folder : m_Content) {
            if (!std::filesystem::exists(folder / "Figures")) continue;
            for (const auto& file : std::filesystem::directory_iterator(folder / "Figures"))
                if (file.path().extension() == ".glb") found->second.merge(GetClips(game::ReadFile(file)));
        }
    const bool isKnown = name == "null" || found->second.contains(name);
    return isKnown ? "" : "no figure has a clip " + Quote(name);
}

const FieldDescriptor* References::FindColumn(const Rule& rule, const Row& row, const std::string& name) {
    const FieldDescriptor* column = row.m_Record->GetDescriptor()->FindFieldByName(name);
    const std::string fault = rule.m_Table + " has no column " + name;
    if (!column && m_Known["faults"].insert(fault).second) m_Faults.Add(m_File, rule.m_Line, 0, fault);
    return column;
}

}  // namespace tables
