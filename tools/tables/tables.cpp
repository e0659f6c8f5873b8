/*
 * Runs the whole conversion in steps: load the schema, read the tables, check them against the
 * rules, encode and write them, then write the list. The steps share one Faults object that
 * collects everything wrong, so one run can report faults from several tables. Old tables are
 * removed and the list is written only when no fault has turned up.
 */
#include <google/protobuf/compiler/importer.h>

#include <algorithm>
#include <filesystem>
#include <iostream>

#include "base/Digest.h"
#include "base/Files.h"
#include "base/records/Codec.h"
#include "base/records/FieldTable.h"
#include "tables/References.h"
#include "tables/TableText.h"

// tables SCHEMA VERSION OUTPUT CONTENT
// Turns config tables that people write into those that the game reads: OUTPUT/Config/NAME.ZemCfg for each
// CONTENT/tables/NAME.txt, and OUTPUT/ConfigVersion.xml, which lists them with their digests. Refuses them
// when they do not hold what References.txt says.

namespace {

namespace fs = std::filesystem;
using namespace google::protobuf;
using namespace tables;

struct SchemaFaults : compiler::MultiFileErrorCollector {
    explicit SchemaFaults(Faults& faults) : m_Faults(faults) {}
    void AddError(const std::string& file, int line, int column, const std::string& fault) override {
        m_Faults.Add(file, line, column, fault);
    }
    Faults& m_Faults;
};

// Returns 1 so that main can pass it on as the exit code; wrong usage gives 2.
int Complain(const Faults& faults) {
    std::cerr << faults.GetAll();
    return 1;
}

// Written by the game's own encoder, which leaves out what is 0 or empty.
std::string Encode(const TableText& table, Faults& faults) {
    // The table must have been parsed, or this pointer is null; main stops before this point if
    // any text had a fault.
    const Message& rows = *table.GetTable();
    const game::OwnedRecord record =
        game::CreateRecord(*game::FindRecordType(std::string(rows.GetDescriptor()->full_name())));
    std::string bytes;
    // The message goes through protobuf's bytes into the game's own record and from there into the
    // output. If either half fails, the fault keeps main from writing the bytes.
    if (!game::DecodeRecord(rows.SerializeAsString(), *record) || !game::EncodeRecord(*record, bytes))
        faults.Add(table.GetFile(), 0, 0, "the game cannot read this table");
    return bytes;
}

std::vector<std::string> ListTexts(const fs::path& folder) {
    std::vector<std::string> files;
    for (const auto& entry : fs::directory_iterator(folder))
        if (entry.path().extension() == ".txt") files.push_back(entry.path().string());
    // A directory is iterated in no particular order; sorting makes tables follow each other the
    // same way in every run.
    std::ranges::sort(files);
    return files;
}

// Tables that have no text any more.
void RemoveOthers(const std::vector<std::unique_ptr<TableText>>& tables, const fs::path& folder) {
    // Starts with all encoded tables in the folder and strikes out those that still have a text.
    // Deleting waits until the iteration is over, so the folder does not change under it.
    std::set<fs::path> files;
    for (const auto& entry : fs::directory_iterator(folder))
        if (entry.path().extension() == ".ZemCfg") files.insert(entry.path());
    for (const auto& table : tables) files.erase(folder / (table->GetName() + ".ZemCfg"));
    for (const fs::path& file : files) fs::remove(file);
}

}  // namespace

int main(int count, char** arguments) {
    if (count != 5) {
        std::cerr << "tables SCHEMA VERSION OUTPUT CONTENT\n";
        return 2;
    }
    const fs::path schemaFile = arguments[1], output = arguments[3], content = arguments[4];
    const std::string references = (content / "tables/References.txt").string();
    Faults faults;
    compiler::DiskSourceTree folders;
    // Makes the schema's folder the root, so the schema is imported by its bare file name and its
    // own imports are looked up from there.
    folders.MapPath("", schemaFile.parent_path());
    SchemaFaults schemaFaults(faults);
    compiler::Importer importer(&folders, &schemaFaults);
    if (!importer.Import(schemaFile.filename())) return Complain(faults);
    // Declared before the tables so that it is destroyed after them, as their messages need it.
    DynamicMessageFactory factory;

    std::vector<std::unique_ptr<TableText>> tables;
    for (const std::string& file : ListTexts(content / "tables"))
        if (file != references)
            tables.push_back(
                std::make_unique<TableText>(file, game::ReadFile(file), *importer.pool(), factory, faults));
    if (faults.HasAny()) return Complain(faults);
    References(references, game::ReadFile(references), {content, output}, faults).Check(tables);

    std::string list;
    const auto add = [&](const std::string& name, const std::string& place, const std::string& bytes) {
        // The size is in units of 1024 bytes, rounded up: 1024 bytes give 1, 1025 give 2.
        list += "  <FileVersion name=\"" + name + "\" file=\"" + place + "\" md5=\"" + game::Md5(bytes) +
                "\" size=\"" + std::to_string((bytes.size() + 1023) / 1024) + "\"/>\r\n";
    };
    for (const auto& table : tables) {
        const std::string bytes = Encode(*table, faults);
        // After a fault, also one from the check, nothing more is written, but the remaining
        // tables are still encoded so that their faults are reported too.
        if (faults.HasAny()) continue;
        const std::string place = "/Config/" + table->GetName() + ".ZemCfg";
        // The leading slash has to go, since joining an absolute path would discard the output
        // folder.
        game::WriteFile(output / place.substr(1), bytes);
        add(table->GetName(), place, bytes);
    }
    if (faults.HasAny()) return Complain(faults);
    RemoveOthers(tables, output / "Config");
    // These files are only listed, under their full names, while tables are listed without an
    // extension.
    for (const auto& entry : fs::directory_iterator(output / "Config"))  // code patches travel with them
        if (const std::string name = entry.path().filename(); name.ends_with(".patch.bytes"))
            add(name, "/Config/" + name, game::ReadFile(entry.path()));
    game::WriteFile(output / "ConfigVersion.xml",
                    "<?xml version=\"1.0\" encoding=\"utf-8\"?>\r\n<Root ClientVersion=\"" +
                        std::string(arguments[2]) + "\">\r\n" + list + "</Root>\r\n");
}
