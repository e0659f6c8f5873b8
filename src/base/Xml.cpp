#include "base/Xml.h"

#include <algorithm>
#include <stdexcept>
#include <string>

namespace game {

pugi::xml_document ReadXml(std::string_view text) {
    pugi::xml_document document;
    const pugi::xml_parse_result result =
        document.load_buffer(text.data(), text.size(), pugi::parse_default, pugi::encoding_utf8);
    if (result) return document;
    const auto place = std::min(static_cast<size_t>(result.offset), text.size());
    const auto line = 1 + std::count(text.begin(), text.begin() + static_cast<ptrdiff_t>(place), '\n');
    throw std::runtime_error("line " + std::to_string(line) + ": " + result.description());
}

}  // namespace game
