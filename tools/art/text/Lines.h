#pragma once

#include <filesystem>
#include <map>
#include <stdexcept>
#include <string>
#include <vector>

#include "art/base/Maths.h"

namespace art {

// One line of a description, without its comment, and where a person finds it.
struct Line {
    std::string text;
    std::string where;  // "hero.fig:12"
};

// A fault in a description; the message begins with file and line.
class TextError : public std::runtime_error {
public:
    TextError(const Line& line, const std::string& what) : std::runtime_error(line.where + ": " + what) {}
};

// The lines that say something.
std::vector<Line> ReadLines(const std::filesystem::path& path);

std::vector<std::string> SplitWords(const std::string& text);

float ParseNumber(const Line& line, const std::string& text);
// "x", "x,y" or "x,y,z"; what is missing stays 0.
vec3 ParseVector(const Line& line, const std::string& text);
vec3 ParseColour(const Line& line, const std::string& text);  // "#ff8440"

// A line as plain words followed by name=value options. Finish() refuses what nobody asked for, so a
// misspelt option is not silently ignored.
class Statement {
public:
    explicit Statement(const Line& line);

    const Line& Source() const { return m_Line; }
    size_t Count() const { return m_Words.size(); }
    const std::string& Word(size_t index, const char* meaning);
    float Number(size_t index, const char* meaning);
    float Number(size_t index, const char* meaning, float otherwise);
    vec3 Vector(size_t index, const char* meaning);

    bool Has(const std::string& option) const { return m_Options.contains(option); }
    std::string Option(const std::string& name, const std::string& otherwise);
    float Option(const std::string& name, float otherwise);
    vec3 Option(const std::string& name, vec3 otherwise);
    const std::map<std::string, std::string>& TakeOptions();

    void Finish() const;

private:
    Line m_Line;
    std::vector<std::string> m_Words;
    std::map<std::string, std::string> m_Options;
    std::map<std::string, bool> m_Asked;
    size_t m_Read = 1;
};

}  // namespace art
