#include <google/protobuf/arena.h>
#include <google/protobuf/descriptor.h>
#include <google/protobuf/message.h>

#include <filesystem>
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

std::mt19937 Numbers(7);

// Every third number and every fourth text are set, as in such tables, and all translations. The first column
// is the row's own, the second is shared by five.
void Fill(Message& row, int id) {
    constexpr const char* kTexts[] = {"attack_01", "0.35|0.7", "1,0,0", "101&3|102&5", "Effect/Hit/sword_03"};
    constexpr const char* kSentence = "黄昏时分，庭院里的小恶鬼又开始闹腾了。";
    const bool isLanguage = row.GetDescriptor()->name() == "LanguageInfo";
    const auto* access = row.GetReflection();
    int texts = 0, numbers = 0;
    for (int i = 0; i < row.GetDescriptor()->field_count(); ++i) {
        const FieldDescriptor* field = row.GetDescriptor()->field(i);
        const bool isText = field->type() == FieldDescriptor::TYPE_STRING;
        if (field->type() == FieldDescriptor::TYPE_MESSAGE) {
            for (int k = 0; field->is_repeated() && k < 3; ++k) Fill(*access->AddMessage(&row, field), k + 1);
        } else if (field->is_repeated() || field->type() == FieldDescriptor::TYPE_ENUM) {
            continue;
        } else if (i == 0) {
            if (isText) access->SetString(&row, field, "NAME_OF_" + std::to_string(id));
            else access->SetInt32(&row, field, id);
        } else if (isLanguage) {
            access->SetString(&row, field, kSentence);
        } else if (isText ? texts++ % 4 == 0 : numbers++ % 3 == 0) {
            if (isText) access->SetString(&row, field, kTexts[Numbers() % std::size(kTexts)]);
            else if (field->type() == FieldDescriptor::TYPE_FLOAT)
                access->SetFloat(&row, field, static_cast<float>(Numbers() % 1000 + 1) / 100);
            else access->SetInt32(&row, field, i == 1 ? id / 5 + 1 : static_cast<int>(Numbers() % 2000 + 1));
        }
    }
}

const Message& Prototype(const std::string& record) {
    const auto* type =
        google::protobuf::DescriptorPool::generated_pool()->FindMessageTypeByName("Reference." + record);
    if (!type) throw std::logic_error("protoc made no " + record);
    return *google::protobuf::MessageFactory::generated_factory()->GetPrototype(type);
}

void Write(const std::filesystem::path& file, const std::string& record, int count) {
    const std::unique_ptr<Message> table(Prototype(record).New());
    for (int i = 1; i <= count; ++i)
        Fill(*table->GetReflection()->AddMessage(table.get(), table->GetDescriptor()->field(0)), i);
    WriteFile(file, table->SerializeAsString());
}

int CountOf(const std::string& name) {
    return name == "SkillStageInfo"     ? 20'000
           : name == "CharacterInfo"    ? 5'000
           : name == "Language"         ? 30'000
           : name == "LevelScriptGroup" ? 300
                                        : 3'000;
}

}  // namespace

void BenchTables(Rows& rows) {
    const std::filesystem::path folder = std::filesystem::temp_directory_path() / "sorvendal-bench-tables";
    std::vector<std::pair<std::string, std::string>> tables;  // file, record
    for (const TableKind& kind : AllTables()) {
        const IConfig& table = *kind.m_Make();
        tables.emplace_back(table.GetName(),
                            std::string(table.GetRootType().m_Name.substr(12)));  // ConfigModel.
        Write(folder / "Config" / (tables.back().first + ".ZemCfg"), tables.back().second,
              CountOf(table.GetName()));
    }
    for (int i = 1; i <= CountOf("LevelScriptGroup"); ++i)
        Write(folder / ("Config/NAME_OF_" + std::to_string(i) + ".ZemCfg"), "LevelScriptInfoList", 50);
    IConfig::SetFolder(folder);

    World world(ConfigClasses());
    world.GetRoot().AddChild("Entry").Add<GameEntry>();
    world.GetRoot().AddChild("Events").Add<EventModule>();
    ConfigComponent& config = world.GetRoot().AddChild("Config").Add<ConfigComponent>();
    std::vector<std::vector<double>> ratios(tables.size());
    for (int round = 0; round < 5; ++round) {
        Arena arena;  // keeps all, as the game does
        const auto readTheirs = [&](const std::string& name, const std::string& record) {
            Message* table = Prototype(record).New(&arena);
            table->ParseFromString(ReadFile(folder / "Config" / (name + ".ZemCfg")));
        };
        config.Clear();
        for (size_t i = 0; i < tables.size(); ++i) {
            const auto& [name, record] = tables[i];
            const double ours = ThreadSeconds([&] {
                if (i == 0) config.LoadConfig({});
                else world.Step(0.02f);
            });
            const double theirs = ThreadSeconds([&] {
                readTheirs(name, record);
                for (int k = 1; name == "LevelScriptGroup" && k <= CountOf(name); ++k)
                    readTheirs("NAME_OF_" + std::to_string(k), "LevelScriptInfoList");
            });
            ratios[i].push_back(ours / theirs);
        }
        world.Step(0.02f);
    }
    std::filesystem::remove_all(folder);

    double worst = 0;
    for (size_t i = 0; i < tables.size(); ++i) {
        const double ratio = Median(ratios[i]);
        if (std::getenv("BENCH_ALL")) std::printf("%-30s %.2f\n", tables[i].first.c_str(), ratio);
        worst = std::max(worst, ratio);
    }
    rows.push_back({"loading 45 tables, the frame nearest to protoc's code", worst, "of its time", 1,
                    Row::Bound::AtMost});
}
