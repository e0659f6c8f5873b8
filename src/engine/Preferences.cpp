#include "engine/Preferences.h"

#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

#include "base/Files.h"
#include "base/Log.h"
#include "base/Text.h"

namespace game {
namespace {

constexpr double kWriteDelay = 2;   // seconds; some sliders change their value in every frame
constexpr double kRetryDelay = 10;  // the disk may be full

// One line a value: kind, key and value between tabs. Tabs, line ends and backslashes inside are escaped.
std::string Escape(std::string_view text) {
    std::string escaped;
    for (const char c : text) {
        if (c == '\\') escaped += "\\\\";
        else if (c == '\t') escaped += "\\t";
        else if (c == '\n') escaped += "\\n";
        else if (c == '\r') escaped += "\\r";
        else escaped += c;
    }
    return escaped;
}

std::string Unescape(std::string_view escaped) {
    std::string text;
    for (size_t i = 0; i < escaped.size(); ++i) {
        if (escaped[i] != '\\' || i + 1 == escaped.size()) {
            text += escaped[i];
            continue;
        }
        const char c = escaped[++i];
        text += c == 't' ? '\t' : c == 'n' ? '\n' : c == 'r' ? '\r' : c;
    }
    return text;
}

}  // namespace

const ClassOf<Preferences> Preferences::s_Class{
    "Preferences",
    Method("Has", &Preferences::Has),
    Method("GetInt", Overload<const std::string&>(&Preferences::GetInt)),
    Method("GetInt", Overload<const std::string&, int32_t>(&Preferences::GetInt)),
    Method("GetFloat", Overload<const std::string&>(&Preferences::GetFloat)),
    Method("GetFloat", Overload<const std::string&, float>(&Preferences::GetFloat)),
    Method("GetText", Overload<const std::string&>(&Preferences::GetText)),
    Method("GetText", Overload<const std::string&, const std::string&>(&Preferences::GetText)),
    Method("SetInt", &Preferences::SetInt),
    Method("SetFloat", &Preferences::SetFloat),
    Method("SetText", &Preferences::SetText),
    Method("Remove", &Preferences::Remove),
    Method("Refresh", &Preferences::Refresh),
    Method("Save", &Preferences::Save),
};

Preferences::Preferences(World& world) : System(world, {Phase::End}) { m_Class = &s_Class; }
Preferences::~Preferences() { Write(); }

// While it lives, no other game reads or writes the files of a folder.
class FolderLock {
public:
    explicit FolderLock(const std::filesystem::path& folder)
        : m_Folder(open(folder.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC)) {
        if (m_Folder >= 0) flock(m_Folder, LOCK_EX);
    }
    ~FolderLock() {
        if (m_Folder >= 0) close(m_Folder);
    }
    FolderLock(const FolderLock&) = delete;

private:
    const int m_Folder;
};

// What a killed game has left.
static void RemoveHalfWritten(const std::filesystem::path& file) {
    std::error_code ignored;
    const std::string start = file.filename().string() + ".";
    for (const auto& entry : std::filesystem::directory_iterator(file.parent_path(), ignored))
        if (const std::string name = entry.path().filename();
            name.starts_with(start) && name.ends_with(".new"))
            std::filesystem::remove(entry, ignored);
}

void Preferences::Open(const std::filesystem::path& file) {
    Write();
    m_File = file;
    const FolderLock lock(file.parent_path());
    RemoveHalfWritten(file);
    m_Values = Read(file).value_or(Entries());
}

std::optional<Preferences::Entries> Preferences::Read(const std::filesystem::path& file) {
    std::error_code ignored;  // who may not look into the folder plays without
    if (!std::filesystem::exists(file, ignored)) return std::nullopt;
    std::string text;
    try {
        text = ReadFile(file);
    } catch (const std::exception& error) {
        LogError(error.what());
        return std::nullopt;
    }
    Entries values;
    int number = 0;
    for (size_t start = 0; start < text.size(); ++number) {
        const size_t end = std::min(text.find('\n', start), text.size());
        const std::string_view line = std::string_view(text).substr(start, end - start);
        start = end + 1;
        const size_t first = line.find('\t'), second = line.find('\t', first + 1);
        const std::string_view kind = line.substr(0, first);
        const std::string_view value = second == line.npos ? line : line.substr(second + 1);
        const std::optional<double> plain = TextToNumber(value);
        const std::string key =
            second == line.npos ? "" : Unescape(line.substr(first + 1, second - first - 1));
        if (second != line.npos && kind == "text") values[key] = Unescape(value);
        else if (second != line.npos && kind == "int" && plain) values[key] = Value(*plain).As<int32_t>();
        else if (second != line.npos && kind == "float" && plain) values[key] = static_cast<float>(*plain);
        else LogWarning(file.string() + ":" + std::to_string(number + 1) + ": left out a damaged line");
    }
    return values;
}

std::optional<std::string> Preferences::FindText(const std::string& key) const {
    const auto found = m_Values.find(key);
    if (found == m_Values.end() || !std::holds_alternative<std::string>(found->second)) return std::nullopt;
    return std::get<std::string>(found->second);
}

void Preferences::Set(const std::string& key, const Entry& value) {
    const auto [entry, isNew] = m_Values.try_emplace(key, value);
    if (!isNew && entry->second == value) return;
    entry->second = value;
    if (m_Changes.empty()) m_WriteTime = GetWorld().GetClock().m_RealTime + kWriteDelay;
    m_Changes[key] = value;
}

void Preferences::Remove(const std::string& key) {
    if (m_Values.erase(key)) m_Changes[key] = std::nullopt;
}

void Preferences::Refresh(const std::string& start) {
    const std::optional<Entries> written = m_File.empty() ? std::nullopt : Read(m_File);
    if (!written) return;
    const auto isOthers = [&](const auto& entry) {
        return entry.first.starts_with(start) && !m_Changes.contains(entry.first);
    };
    std::erase_if(m_Values, isOthers);
    for (const auto& entry : *written)
        if (isOthers(entry)) m_Values.insert(entry);
}

void Preferences::Save() { m_WriteTime = 0; }

void Preferences::Run(Phase) {
    if (!m_Changes.empty() && GetWorld().GetClock().m_RealTime >= m_WriteTime) Write();
}

// What he may not read is not replaced.
static void PutAside(const std::filesystem::path& file) {
    std::error_code error;
    if (!std::filesystem::is_regular_file(file, error)) return;
    std::filesystem::path old = file;
    do old += ".old";
    while (std::filesystem::exists(old, error));  // an earlier one may hold more
    std::filesystem::rename(file, old, error);
    if (!error) LogWarning(file.string() + " cannot be read, and is kept as " + old.string());
}

void Preferences::Write() {
    if (m_File.empty()) m_Changes.clear();
    if (m_Changes.empty()) return;
    std::error_code ignored;
    std::filesystem::create_directories(m_File.parent_path(), ignored);
    const FolderLock lock(m_File.parent_path());
    const std::optional<Entries> written = Read(m_File);
    if (!written) PutAside(m_File);
    Entries values = written.value_or(m_Values);
    for (const auto& [key, value] : m_Changes)
        if (value) values[key] = *value;
        else values.erase(key);
    std::string text;
    for (const auto& [key, value] : values) {
        if (const auto* whole = std::get_if<int32_t>(&value))
            text += "int\t" + Escape(key) + "\t" + std::to_string(*whole);
        else if (const auto* number = std::get_if<float>(&value))
            text += "float\t" + Escape(key) + "\t" + NumberToText(*number);
        else text += "text\t" + Escape(key) + "\t" + Escape(std::get<std::string>(value));
        text += '\n';
    }
    try {
        WriteFile(m_File, text);
        m_Changes.clear();
        m_IsLost = false;
    } catch (const std::exception& error) {
        LogError(error.what());
        m_IsLost = true;
        m_WriteTime = GetWorld().GetClock().m_RealTime + kRetryDelay;
    }
}

}  // namespace game
