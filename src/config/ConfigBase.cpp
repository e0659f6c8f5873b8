#include "config/ConfigBase.h"

#include "base/Files.h"
#include "base/Log.h"
#include "base/records/Codec.h"
#include "script/Lua.h"

namespace game {
namespace {

std::filesystem::path Folder;

Record& Keep(OwnedRecord record) {
    static auto& kept = *new std::vector<OwnedRecord>;
    return *kept.emplace_back(std::move(record));
}

}  // namespace

const ClassOf<IConfig> IConfig::s_Class{
    "IConfig",
    Property("Name", &IConfig::GetName),
    Method("LoadConfig", &IConfig::LoadConfig),
    Method("Clear", &IConfig::Clear),
};

IConfig::IConfig() {
    static auto& kept = *new std::vector<IConfig*>;
    kept.push_back(this);
    Lua::s_RowsWritten = [](const Record& written) {
        for (IConfig* table : kept) table->OnRowsWritten(written);
    };
}

void IConfig::SetFolder(const std::filesystem::path& folder) { Folder = folder; }
const std::filesystem::path& IConfig::GetFolder() { return Folder; }

void IConfig::LogRepeated(std::string_view key) const {
    LogError("Config/" + GetName() + ": " + std::string(key) +
             " stands there twice; rows from there on are not found");
}

Record* AnalyConfig(std::string_view name, const RecordType& type) {
    const std::string file = "Config/" + std::string(name) + ".ZemCfg";
    if (!StaysInside(file) || !std::filesystem::exists(Folder / file)) return nullptr;
    const std::string_view bytes = KeepBytes(ReadFile(Folder / file));
    if (bytes.empty()) return nullptr;
    OwnedRecord record = CreateRecord(type);
    if (DecodeKeptRecord(bytes, *record)) return &Keep(std::move(record));
    LogError(file + " is damaged: it holds no " + std::string(type.m_Name));
    return nullptr;
}

Record* KeepRecord(const Record& record) {
    OwnedRecord copy = CreateRecord(record.GetType());
    CopyRecord(record, *copy);
    return &Keep(std::move(copy));
}

}  // namespace game
