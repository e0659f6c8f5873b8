#pragma once

#include <pugixml.hpp>
#include <string_view>

namespace game {

// Reads a UTF-8 text. Throws with the line and the fault when it is no XML.
//     const pugi::xml_document list = ReadXml(text);
//     for (const pugi::xml_node file : list.document_element().children("File"))
//     Add(file.attribute("md5").value());
pugi::xml_document ReadXml(std::string_view text);

}  // namespace game
