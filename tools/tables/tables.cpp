#include <google/protobuf/compiler/importer.h>
#include <google/protobuf/dynamic_message.h>
#include <google/protobuf/io/zero_copy_stream_impl_lite.h>
#include <google/protobuf/text_format.h>

#include <filesystem>
#include <iostream>
#include <map>

#include "base/Digest.h"
#include "base/Files.h"
#include "base/records/Codec.h"
#include "base/records/FieldTable.h"

// tables SCHEMA VERSION OUTPUT FILE...
// Turns config tables that people write into those that the game reads: OUTPUT/Config/NAME.ZemCfg for each
// NAME.txt, and OUTPUT/ConfigVersion.xml, which lists them with their digests. A file names its record in a
// line
// "# proto-message: BuffConfigInfoList".

namespace {

namespace fs = std::filesystem;
using namespace google::protobuf;

bool HasFailed = false;

void Complain(const std::string& file, int line, int column, const std::string& fault) {
    std::cerr << file << ":" << line + 1 << ":" << column + 1 << ": error: " << fault << "\n";
    HasFailed = true;
}

struct SchemaErrors : compiler::MultiFileErrorCollector {
    void AddError(const std::string& file, int line, int column, const std::string& fault) override {
        Complain(file, line, column, fault);
    }
};

struct TableErrors : io::ErrorCollector {
    explicit TableErrors(const std::string& file) : m_File(file) {}
    void AddError(int line, int column, const std::string& fault) override {
        Complain(m_File, line, column, fault);
    }
    void AddWarning(int line, int column, const std::string& fault) override {
        AddError(line, column, fault);
    }
    std::string m_File;
};

std::string RecordOf(const std::string& text) {
    constexpr std::string_view kMark = "# proto-message:";
    const size_t mark = text.find(kMark);
    if (mark == text.npos) return {};
    const size_t first = text.find_first_not_of(' ', mark + kMark.size());
    return text.substr(first, text.find_first_of(" \r\n", first) - first);
}

// The bytes of one table; nothing, and a complaint, when the text is not right.
std::string Encode(const std::string& file, const DescriptorPool& schema, DynamicMessageFactory& factory) {
    const std::string text = game::ReadFile(file);
    const std::string name = "ConfigModel." + RecordOf(text);
    const Descriptor* type = schema.FindMessageTypeByName(name);
    if (!type) {
        Complain(file, 0, 0, "the line \"# proto-message: ...\" names no record of the schema");
        return {};
    }
    const std::unique_ptr<Message> table(factory.GetPrototype(type)->New());
    TableErrors errors(file);
    TextFormat::Parser parser;
    parser.RecordErrorsTo(&errors);
    io::ArrayInputStream stream(text.data(), static_cast<int>(text.size()));
    if (!parser.Parse(&stream, table.get())) return {};

    // Written by the game's own encoder, which leaves out what is 0 or empty.
    const game::OwnedRecord record = game::CreateRecord(*game::FindRecordType(name));
    std::string bytes;
    if (!game::DecodeRecord(table->SerializeAsString(), *record) || !game::EncodeRecord(*record, bytes))
        Complain(file, 0, 0, "the game cannot read this table");
    return bytes;
}

}  // namespace

int main(int count, char** arguments) {
    if (count < 5) {
        std::cerr << "tables SCHEMA VERSION OUTPUT FILE...\n";
        return 2;
    }
    const fs::path schemaFile = arguments[1], output = arguments[3];
    compiler::DiskSourceTree folders;
    folders.MapPath("", schemaFile.parent_path());
    SchemaErrors schemaErrors;
    compiler::Importer importer(&folders, &schemaErrors);
    if (!importer.Import(schemaFile.filename())) return 1;
    DynamicMessageFactory factory;

    std::string list;
    const auto add = [&](const std::string& name, const std::string& place, const std::string& bytes) {
        list += "  <FileVersion name=\"" + name + "\" file=\"" + place + "\" md5=\"" + game::Md5(bytes) +
                "\" size=\"" + std::to_string((bytes.size() + 1023) / 1024) + "\"/>\r\n";
    };
    for (int i = 4; i < count; ++i) {
        const std::string name = fs::path(arguments[i]).stem();
        const std::string bytes = Encode(arguments[i], *importer.pool(), factory);
        const std::string place = "/Config/" + name + ".ZemCfg";
        game::WriteFile(output / place.substr(1), bytes);
        add(name, place, bytes);
    }
    if (HasFailed) return 1;
    for (const auto& entry : fs::directory_iterator(output / "Config"))  // code patches travel with them
        if (const std::string name = entry.path().filename(); name.ends_with(".patch.bytes"))
            add(name, "/Config/" + name, game::ReadFile(entry.path()));
    game::WriteFile(output / "ConfigVersion.xml",
                    "<?xml version=\"1.0\" encoding=\"utf-8\"?>\r\n<Root ClientVersion=\"" +
                        std::string(arguments[2]) + "\">\r\n" + list + "</Root>\r\n");
}
