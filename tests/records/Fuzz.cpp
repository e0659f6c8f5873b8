// Any bytes, read as any record. What is accepted must mean the same to libprotobuf, and survive JSON and the
// dump. fuzz.sh builds and runs it.

#include <google/protobuf/stubs/logging.h>

#include <cstdlib>
#include <iostream>

#include "Reference.h"
#include "base/records/Codec.h"
#include "base/records/Dump.h"
#include "base/records/Json.h"
#include "base/records/Members.h"

using namespace game;

namespace {

void Expect(bool holds, const char* what, const Record& record) {
    if (holds) return;
    std::cerr << what << "\n" << DumpRecord(record);
    std::abort();
}

// libprotobuf keeps undeclared values of enumerations aside, config rows hold them.
bool MayDiffer(const RecordType& type) {
    for (const RecordField& field : type.m_Fields) {
        if (field.m_Enumeration && !field.m_Enumeration->m_Closed) return true;
        if (field.m_Record && MayDiffer(*field.m_Record)) return true;
    }
    return false;
}

}  // namespace

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    static Reference reference;
    google::protobuf::SetLogHandler(nullptr);  // it complains about every text that is not UTF-8
    if (size < 2) return 0;
    const auto types = AllRecordTypes();
    const RecordType& type = *types[(data[0] | data[1] << 8) % types.size()];
    const std::string_view bytes(reinterpret_cast<const char*>(data) + 2, size - 2);

    const OwnedRecord record = CreateRecord(type);
    if (!DecodeKeptRecord(bytes, *record)) {
        Expect(*record == *CreateRecord(type), "a refused record is not as new", *record);
        return 0;
    }
    std::string written;
    Expect(EncodeRecord(*record, written), "read but not written", *record);

    const auto expected = reference.Create(type.m_Name);
    const auto actual = reference.Create(type.m_Name);
    if (!MayDiffer(type) && expected->ParseFromArray(bytes.data(), int(bytes.size()))) {
        Reference::DropDefaults(*expected);
        Expect(actual->ParseFromString(written), "written but not readable", *record);
        Expect(actual->SerializeAsString() == expected->SerializeAsString(), "another meaning", *record);
    }

    const OwnedRecord copy = CreateRecord(type);
    for (const RecordField& field : type.m_Fields) {
        Expect(SetMember(*copy, field, GetMember(*record, field)), "a member that does not fit", *record);
    }
    Expect(RecordFromJson(RecordToJson(*record), *copy), "JSON that does not return", *record);
    RecordFromJson(bytes, *copy);
    return 0;
}
