#include "base/Deployment.h"

#include <sstream>

#include "base/Files.h"

namespace game {

Deployment::Deployment(const std::filesystem::path& file) {
    std::istringstream lines(ReadFile(file));
    std::string line;
    while (std::getline(lines, line)) {
        std::istringstream words(line);
        std::string name, value;
        if (words >> name >> value) m_Values[name] = value;
    }
}

std::string Deployment::Get(const std::string& name) const {
    const auto value = m_Values.find(name);
    return value == m_Values.end() ? "" : value->second;
}

}  // namespace game
