// Every record of the schema, filled at random by libprotobuf, goes through all that we do with records.

#include <gtest/gtest.h>

#include <limits>
#include <random>

#include "Reference.h"
#include "base/records/Codec.h"
#include "base/records/Json.h"
#include "base/records/Members.h"

namespace pb = google::protobuf;
using CppType = pb::FieldDescriptor::CppType;

namespace {

class Filler {
public:
    Filler(unsigned seed, bool isTame) : m_Random(seed), m_IsTame(isTame) {}

    void Fill(pb::Message& message) {
        const pb::Descriptor& type = *message.GetDescriptor();
        for (int i = 0; i < type.field_count(); ++i) {
            for (int count = Below(type.field(i)->is_repeated() ? 4 : 2); count > 0; --count)
                Add(message, type.field(i));
        }
        if (!m_IsTame && Below(2)) {
            pb::UnknownFieldSet& unknown = *message.GetReflection()->MutableUnknownFields(&message);
            unknown.AddVarint(9000, m_Random());
            unknown.AddLengthDelimited(9001, "later");
            unknown.AddGroup(9002)->AddFixed64(1, m_Random());
        }
    }

private:
    // Tame values survive JSON: no NaN and no infinity.
    template <class T>
    T Number() {
        using Limits = std::numeric_limits<T>;
        T values[] = {0, 1, 127, 128, 300, Limits::max(), Limits::lowest(), T(-1), T(m_Random()), T(0), T(0)};
        if constexpr (std::is_floating_point_v<T>) {
            values[2] = T(-0.0);
            values[3] = T(0.1);
            if (!m_IsTame) values[4] = Limits::quiet_NaN();
            if (!m_IsTame) values[5] = Limits::infinity();
        }
        return values[Below(std::size(values))];
    }

    std::string Text() {
        const char* const texts[] = {"", "a", "技能|1,0,0",
                                     "a text that is too long to lie in the string itself"};
        return texts[Below(std::size(texts))];
    }

    void Add(pb::Message& message, const pb::FieldDescriptor* field) {
        const pb::Reflection& access = *message.GetReflection();
        const bool many = field->is_repeated();
#define PUT(Type, value) \
    many ? access.Add##Type(&message, field, value) : access.Set##Type(&message, field, value)
        switch (field->cpp_type()) {
            case CppType::CPPTYPE_INT32: PUT(Int32, Number<int32_t>()); break;
            case CppType::CPPTYPE_INT64: PUT(Int64, Number<int64_t>()); break;
            case CppType::CPPTYPE_UINT32: PUT(UInt32, Number<uint32_t>()); break;
            case CppType::CPPTYPE_UINT64: PUT(UInt64, Number<uint64_t>()); break;
            case CppType::CPPTYPE_FLOAT: PUT(Float, Number<float>()); break;
            case CppType::CPPTYPE_DOUBLE: PUT(Double, Number<double>()); break;
            case CppType::CPPTYPE_BOOL: PUT(Bool, Below(2)); break;
            case CppType::CPPTYPE_STRING: PUT(String, Text()); break;
            case CppType::CPPTYPE_ENUM:
                PUT(Enum, field->enum_type()->value(Below(size_t(field->enum_type()->value_count()))));
                break;
            case CppType::CPPTYPE_MESSAGE:
                Fill(*(many ? access.AddMessage(&message, field) : access.MutableMessage(&message, field)));
                break;
        }
#undef PUT
    }

    int Below(size_t limit) { return int(m_Random() % limit); }

    std::mt19937 m_Random;
    bool m_IsTame;
};

std::string Encode(const game::Record& record) {
    std::string bytes;
    EXPECT_TRUE(game::EncodeRecord(record, bytes));
    return bytes;
}

TEST(Records, AgreeWithLibprotobuf) {
    Reference reference;
    ASSERT_FALSE(game::AllRecordTypes().empty());
    for (const game::RecordType* type : game::AllRecordTypes()) {
        for (unsigned seed = 0; seed < 12; ++seed) {
            SCOPED_TRACE(std::string(type->m_Name) + ", seed " + std::to_string(seed));
            const bool isTame = seed % 2 == 0;
            const auto message = reference.Create(type->m_Name);
            Filler(seed, isTame).Fill(*message);

            const game::OwnedRecord record = game::CreateRecord(*type);
            ASSERT_TRUE(game::DecodeRecord(message->SerializeAsString(), *record));
            Reference::DropDefaults(*message);
            const std::string expected = message->SerializeAsString();
            ASSERT_EQ(Encode(*record), expected);

            const game::OwnedRecord copy = game::CreateRecord(*type);
            for (const game::RecordField& field : type->m_Fields) {
                ASSERT_TRUE(game::SetMember(*copy, field, game::GetMember(*record, field))) << field.m_Name;
            }
            copy->Extension() = record->Extension();
            ASSERT_EQ(Encode(*copy), expected);
            if (!isTame) continue;

            ASSERT_TRUE(*copy == *record);
            const game::OwnedRecord fromJson = game::CreateRecord(*type);
            ASSERT_TRUE(game::RecordFromJson(game::RecordToJson(*record), *fromJson));
            ASSERT_EQ(Encode(*fromJson), expected);
        }
    }
}

}  // namespace
