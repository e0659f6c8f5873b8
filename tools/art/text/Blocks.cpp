#include "art/text/Blocks.h"

#include <cctype>

namespace art {
namespace {

std::string Fill(const Line& line, Statement& use) {
    const std::string& text = line.text;
    std::string out;
    for (size_t i = 0; i < text.size();) {
        if (text[i] != '$') {
            out += text[i++];
            continue;
        }
        size_t end = i + 1;
        while (end < text.size() && std::isalnum(uint8_t(text[end]))) end++;
        const std::string name = text.substr(i + 1, end - i - 1);
        std::string value;
        bool known = use.Has(name);
        if (end < text.size() && text[end] == '|') {
            const size_t from = end + 1;
            end = std::min(text.find(' ', from), text.size());
            value = text.substr(from, end - from);
            known = true;
        }
        if (!known) throw TextError(line, "no value for $" + name);
        out += use.Option(name, value);
        i = end;
    }
    return out;
}

}  // namespace

std::vector<Line> Blocks::Expand(const std::vector<Line>& lines) {
    std::vector<Line> out;
    std::vector<Line>* block = nullptr;
    for (const Line& line : lines) {
        const std::vector<std::string> words = SplitWords(line.text);
        if (words[0] == "def") {
            if (words.size() != 2) throw TextError(line, "def needs one name");
            block = &m_Blocks[words[1]];
            block->clear();
        } else if (words[0] == "end") {
            block = nullptr;
        } else if (block) {
            block->push_back(line);
        } else {
            Put(line, 0, out);
        }
    }
    if (block) throw TextError(lines.back(), "the last def has no end");
    return out;
}

void Blocks::Put(const Line& line, int depth, std::vector<Line>& out) const {
    if (SplitWords(line.text)[0] != "use") {
        out.push_back(line);
        return;
    }
    Statement use(line);
    const auto block = m_Blocks.find(use.Word(1, "the name of a block"));
    if (block == m_Blocks.end()) throw TextError(line, "no block " + use.Word(1, ""));
    if (depth > 20) throw TextError(line, "a block uses itself");
    for (const Line& inner : block->second) {
        const Line placed{inner.text, inner.where + " (used by " + line.where + ")"};
        Put({Fill(placed, use), placed.where}, depth + 1, out);
    }
    use.Finish();
}

}  // namespace art
