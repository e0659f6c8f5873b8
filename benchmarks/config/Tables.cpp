/*
 * Writes a made-up set of config tables to a temporary folder, then times two loaders on the same
 * files: the game's ConfigComponent and protobuf's generated messages. The writing and each round
 * of either loader run in a forked child, and the times come back through an array in shared
 * memory. The parent divides them table by table and reports the largest ratio. Position i has to
 * mean the same table in the list, in the times and in the order in which the game loads.
 */
#include <google/protobuf/arena.h>
#include <google/protobuf/descriptor.h>
#include <google/protobuf/message.h>
#include <malloc.h>
#include <sys/mman.h>
#include <sys/wait.h>
#include <unistd.h>

#include <filesystem>
#include <functional>
#include <random>

#include "Rows.h"
#include "base/Files.h"
#include "common/Classes.h"
#include "common/GameEntry.h"
#include "config/ConfigComponent.h"
#include "config/Tables.h"
#include "engine/World.h"
#include "framework/EventModule.h"

// Loads all config tables of a game that has been out for years, one a frame, beside protoc's code for the
// same bytes.

using namespace game;
using google::protobuf::Arena;
using google::protobuf::FieldDescriptor;
using google::protobuf::Message;

namespace {

const std::filesystem::path kFolder = std::filesystem::temp_directory_path() / "sorvendal-bench-tables";

std::filesystem::path FileOf(const std::string& table) { return kFolder / "Config" / (table + ".ZemCfg"); }

// The fixed seed makes each run write the same tables. Only the child that writes draws from it.
std::mt19937 Numbers(7);

// Every third number and every fourth text are set, as in such tables, and all translations. The first column
// is the row's own, the second is shared by five.
void Fill(Message& row, int id) {
    constexpr const char* kTexts[] = {"attack_01", "0.35|0.7", "1,0,0", "101&3|102&5", "Effect/Hit/sword_03"};
    constexpr const char* kSentence = "黄昏时分，庭院里的小恶鬼又开始闹腾了。";
    const bool isLanguage = row.GetDescriptor()->name() == "LanguageInfo";
    const auto* access = row.GetReflection();
    // Texts and numbers are counted apart and anew for each message, without the first column, so
    // every row of a table has the same fields set.
    int texts = 0, numbers = 0;
    for (int i = 0; i < row.GetDescriptor()->field_count(); ++i) {
        const FieldDescriptor* field = row.GetDescriptor()->field(i);
        const bool isText = field->type() == FieldDescriptor::TYPE_STRING;
        if (field->type() == FieldDescriptor::TYPE_MESSAGE) {
            // A repeated message gets three entries with ids 1 to 3; a single one stays unset, as
            // the loop does not start. A record that repeated itself would recurse without end.
            for (int k = 0; field->is_repeated() && k < 3; ++k) Fill(*access->AddMessage(&row, field), k + 1);
        } else if (field->is_repeated() || field->type() == FieldDescriptor::TYPE_ENUM) {
            continue;
        } else if (i == 0) {
            if (isText) access->SetString(&row, field, "NAME_OF_" + std::to_string(id));
            else access->SetInt32(&row, field, id);
        } else if (isLanguage) {
            access->SetString(&row, field, kSentence);
        } else if (isText ? texts++ % 4 == 0 : numbers++ % 3 == 0) {
            // An integer in the second column is set in each row, being the first number counted:
            // ids 5 to 9 all get 2. Other integers run from 1 to 2000 and floats from 0.01 to 10,
            // so a set number is not 0.
            if (isText) access->SetString(&row, field, kTexts[Numbers() % std::size(kTexts)]);
            else if (field->type() == FieldDescriptor::TYPE_FLOAT)
                access->SetFloat(&row, field, static_cast<float>(Numbers() % 1000 + 1) / 100);
            else access->SetInt32(&row, field, i == 1 ? id / 5 + 1 : static_cast<int>(Numbers() % 2000 + 1));
        }
    }
}

// Finds a message type compiled into the program by its name. The factory owns the result, so
// callers make their own messages from it with New().
const Message& Prototype(const std::string& record) {
    const auto* type =
        google::protobuf::DescriptorPool::generated_pool()->FindMessageTypeByName("Reference." + record);
    if (!type) throw std::logic_error("protoc made no " + record);
    return *google::protobuf::MessageFactory::generated_factory()->GetPrototype(type);
}

// Field 0 of the record must be the repeated message field that holds the rows. Ids start at 1.
void Write(const std::filesystem::path& file, const std::string& record, int count) {
    const std::unique_ptr<Message> table(Prototype(record).New());
    for (int i = 1; i <= count; ++i)
        Fill(*table->GetReflection()->AddMessage(table.get(), table->GetDescriptor()->field(0)), i);
    WriteFile(file, table->SerializeAsString());
}

// Also gives the number of script list files, so that WriteTables and LoadTheirs agree on 300 of
// them.
int CountOf(const std::string& name) {
    return name == "SkillStageInfo"                                  ? 20'000
           : name == "CharacterInfo"                                 ? 5'000
           : name == "Language"                                      ? 30'000
           : name == "LevelScriptGroup" || name == "SceneDetailData" ? 300
                                                                     : 3'000;
}

// Each side loads into new memory, as a game does: what somebody has used and freed, be it the bytes of the
// file before, would favour one of them.
void RunInChild(const std::function<void()>& run) {
    // Emptied before the fork, or the child would hold a copy of the waiting text.
    std::fflush(stdout);
    const pid_t child = fork();
    if (child == 0) {
        // Setting the threshold also stops glibc from raising it when large blocks are freed.
        mallopt(M_MMAP_THRESHOLD, 128 << 10);  // more than that goes back to the system
        run();
        // Leaves without the destructors and exit handlers that belong to the parent.
        _exit(0);
    }
    int status = 0;
    if (child < 0 || waitpid(child, &status, 0) != child || status != 0)
        throw std::runtime_error("the tables' process has failed");
}

struct Table {
    std::string m_Name, m_Record;  // of the file, and what it holds
};

// The shortest of all rounds, which others on the machine have disturbed least.
struct Times {
    // Plain numbers, since they lie in memory shared by processes. The huge start loses to the
    // first measured time.
    double m_Ours = 1e9, m_Theirs = 1e9;
};

void WriteTables(const std::vector<Table>& tables) {
    for (const auto& [name, record] : tables) Write(FileOf(name), record, CountOf(name));
    for (int i = 1; i <= CountOf("LevelScriptGroup"); ++i)
        Write(FileOf("NAME_OF_" + std::to_string(i)), "LevelScriptInfoList", 50);
}

void LoadOurs(std::span<Times> times) {
    World world(ConfigClasses());
    world.GetRoot().AddChild("Entry").Add<GameEntry>();
    world.GetRoot().AddChild("Events").Add<EventModule>();
    ConfigComponent& config = world.GetRoot().AddChild("Config").Add<ConfigComponent>();
    for (size_t i = 0; i < times.size(); ++i) {
        // LoadConfig is charged to table 0 and each following step to the next table.
        const double seconds = ThreadSeconds([&] {
            if (i == 0) config.LoadConfig({});
            else world.Step(0.02f);
        });
        times[i].m_Ours = std::min(times[i].m_Ours, seconds);
    }
}

void LoadTheirs(const std::vector<Table>& tables, std::span<Times> times) {
    Arena arena;  // keeps all, as the game does
    const auto read = [&](const std::string& name, const std::string& record) {
        Message* table = Prototype(record).New(&arena);
        table->ParseFromString(ReadFile(FileOf(name)));
    };
    for (size_t i = 0; i < tables.size(); ++i) {
        const auto& [name, record] = tables[i];
        const double seconds = ThreadSeconds([&] {
            read(name, record);
            // The 300 script lists count towards their group's time; for other tables the
            // condition fails at once.
            for (int k = 1; name == "LevelScriptGroup" && k <= CountOf(name); ++k)
                read("NAME_OF_" + std::to_string(k), "LevelScriptInfoList");
        });
        times[i].m_Theirs = std::min(times[i].m_Theirs, seconds);
    }
}

}  // namespace

void BenchTables(Rows& rows) {
    constexpr int kRounds = 20;
    std::vector<Table> tables;
    // The prefix has 12 characters. What remains is looked up under "Reference." by Prototype.
    for (const TableKind& kind : AllTables())  // "ConfigModel." is not theirs
        tables.push_back({std::string(kind.m_Name), std::string(kind.m_Type->m_Name.substr(12))});
    const size_t size = tables.size() * sizeof(Times);
    // With private pages the children's results would not reach the parent.
    void* const shared = mmap(nullptr, size, PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0);
    if (shared == MAP_FAILED) throw std::runtime_error("no memory to share");
    const std::span times(new (shared) Times[tables.size()], tables.size());
    // Set before the first fork, so that every child inherits it.
    IConfig::SetFolder(kFolder);
    RunInChild([&] { WriteTables(tables); });
    for (int round = 0; round < kRounds; ++round) {
        RunInChild([&] { LoadOurs(times); });
        RunInChild([&] { LoadTheirs(tables, times); });
    }
    std::filesystem::remove_all(kFolder);

    double worst = 0;
    for (size_t i = 0; i < tables.size(); ++i) {
        // 0.8 means that the game needs 80 % of protobuf's time for this table.
        const double ratio = times[i].m_Ours / times[i].m_Theirs;
        if (std::getenv("BENCH_ALL")) std::printf("%-30s %.2f\n", tables[i].m_Name.c_str(), ratio);
        worst = std::max(worst, ratio);
    }
    munmap(shared, size);
    rows.push_back({"loading 45 tables, the frame nearest to protoc's code", worst, "of its time", 1,
                    Row::Bound::AtMost});
}
