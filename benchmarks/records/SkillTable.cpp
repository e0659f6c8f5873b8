#include <google/protobuf/arena.h>

#include <random>

#include "Rows.h"
#include "base/records/Codec.h"
#include "reference.pb.h"
#include "schema/ConfigModel.h"

using namespace game;
using google::protobuf::Arena;

namespace {

using Table = ConfigModel::SkillStageInfoInfoList;
using ReferenceTable = Reference::SkillStageInfoInfoList;

// 5,000 skill stages, filled as such tables are: of 148 members some 40 are set, a dozen of them short texts.
std::string MakeTable() {
    constexpr const char* kTexts[] = {"attack_01",           "0.35|0.7", "1,0,0", "101&3|102&5",
                                      "Effect/Hit/sword_03", "Spine1",   "30",    "0|0|1.5"};
    std::mt19937 random(7);
    ReferenceTable table;
    for (int i = 0; i < 5000; ++i) {
        auto& row = *table.add_listinfo();
        const auto* access = row.GetReflection();
        int number = 0, text = 0;
        for (int k = 0; k < row.GetDescriptor()->field_count(); ++k) {
            const auto* field = row.GetDescriptor()->field(k);
            const bool isText = field->type() == google::protobuf::FieldDescriptor::TYPE_STRING;
            const bool isUsed = isText ? text++ % 4 == 0 : number++ % 3 == 0;
            if (!isUsed || random() % 10 == 0) continue;
            if (isText) access->SetString(&row, field, kTexts[random() % std::size(kTexts)]);
            else if (field->type() == google::protobuf::FieldDescriptor::TYPE_FLOAT)
                access->SetFloat(&row, field, static_cast<float>(random() % 1000 + 1) / 100);
            else access->SetInt32(&row, field, static_cast<int>(random() % 2000 + 1));
        }
    }
    return table.SerializeAsString();
}

}  // namespace

void BenchRecords(Rows& rows) {
    const std::string bytes = MakeTable();

    const auto decodeOurs = [&] {
        Table table;
        DecodeKeptRecord(bytes, table);
    };
    const auto decodeTheirs = [&] {
        Arena arena;
        Arena::CreateMessage<ReferenceTable>(&arena)->ParseFromString(bytes);
    };
    rows.push_back({"reading a table of 5,000 rows, against protoc's code with its arena",
                    Ratio(61, decodeTheirs, decodeOurs), "times as fast", 2});

    Table table;
    DecodeKeptRecord(bytes, table);
    Arena arena;
    auto& reference = *Arena::CreateMessage<ReferenceTable>(&arena);
    reference.ParseFromString(bytes);
    std::string ours, theirs;
    const auto encodeOurs = [&] { EncodeRecord(table, ours); };
    const auto encodeTheirs = [&] { reference.SerializeToString(&theirs); };
    rows.push_back({"writing it", Ratio(61, encodeTheirs, encodeOurs), "times as fast", 1});
    if (ours != bytes) throw std::logic_error("the table was written differently");
}
