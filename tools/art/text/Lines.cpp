#include "art/text/Lines.h"

#include <algorithm>
#include <charconv>
#include <sstream>

#include "art/base/Files.h"

namespace art {

std::vector<Line> ReadLines(const std::filesystem::path& path) {
    std::istringstream in(ReadFile(path));
    std::vector<Line> lines;
    std::string text;
    for (int number = 1; std::getline(in, text); number++) {
        text = text.substr(0, text.find("//"));
        if (text.find_first_not_of(" \t\r") != std::string::npos)
            lines.push_back({text, path.filename().string() + ":" + std::to_string(number)});
    }
    return lines;
}

std::vector<std::string> SplitWords(const std::string& text) {
    std::istringstream in(text);
    std::vector<std::string> words;
    for (std::string word; in >> word;) words.push_back(word);
    return words;
}

float ParseNumber(const Line& line, const std::string& text) {
    float value = 0;
    const char* end = text.data() + text.size();
    const auto [stop, error] = std::from_chars(text.data(), end, value);
    if (error != std::errc() || stop != end) throw TextError(line, "'" + text + "' is not a number");
    return value;
}

vec3 ParseVector(const Line& line, const std::string& text) {
    vec3 value(0);
    size_t from = 0;
    for (int axis = 0; axis < 3; axis++) {
        const size_t comma = text.find(',', from);
        value[axis] = ParseNumber(line, text.substr(from, comma - from));
        if (comma == std::string::npos) return value;
        from = comma + 1;
    }
    throw TextError(line, "'" + text + "' has more than three numbers");
}

vec3 ParseColour(const Line& line, const std::string& text) {
    unsigned value = 0;
    const char* end = text.data() + text.size();
    if (text.size() != 7 || text[0] != '#' || std::from_chars(text.data() + 1, end, value, 16).ptr != end)
        throw TextError(line, "'" + text + "' is not a colour like #ff8440");
    return vec3(value >> 16, value >> 8 & 255, value & 255) / 255.f;
}

Statement::Statement(const Line& line) : m_Line(line) {
    for (const std::string& word : SplitWords(line.text)) {
        const size_t equals = word.find('=');
        if (equals == std::string::npos) m_Words.push_back(word);
        else if (!m_Options.emplace(word.substr(0, equals), word.substr(equals + 1)).second)
            throw TextError(line, "two values for " + word.substr(0, equals));
    }
    if (m_Words.empty()) throw TextError(line, "options without a word before them");
}

const std::string& Statement::Word(size_t index, const char* meaning) {
    if (index >= m_Words.size()) throw TextError(m_Line, m_Words[0] + " needs " + meaning);
    m_Read = std::max(m_Read, index + 1);
    return m_Words[index];
}

float Statement::Number(size_t index, const char* meaning) {
    return ParseNumber(m_Line, Word(index, meaning));
}

float Statement::Number(size_t index, const char* meaning, float otherwise) {
    return index < m_Words.size() ? Number(index, meaning) : otherwise;
}

vec3 Statement::Vector(size_t index, const char* meaning) {
    return vec3(Number(index, meaning), Number(index + 1, meaning), Number(index + 2, meaning));
}

std::string Statement::Option(const std::string& name, const std::string& otherwise) {
    m_Asked[name] = true;
    const auto found = m_Options.find(name);
    return found == m_Options.end() ? otherwise : found->second;
}

float Statement::Option(const std::string& name, float otherwise) {
    const std::string text = Option(name, std::string());
    return text.empty() ? otherwise : ParseNumber(m_Line, text);
}

vec3 Statement::Option(const std::string& name, vec3 otherwise) {
    const std::string text = Option(name, std::string());
    return text.empty() ? otherwise : ParseVector(m_Line, text);
}

const std::map<std::string, std::string>& Statement::TakeOptions() {
    for (const auto& [name, value] : m_Options) m_Asked[name] = true;
    return m_Options;
}

void Statement::Finish() const {
    if (m_Read < m_Words.size())
        throw TextError(m_Line, m_Words[0] + " does not take '" + m_Words[m_Read] + "'");
    for (const auto& [name, value] : m_Options)
        if (!m_Asked.contains(name)) throw TextError(m_Line, m_Words[0] + " knows no option " + name);
}

}  // namespace art
