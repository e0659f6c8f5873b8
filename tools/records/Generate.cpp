// Turns the schema into C++. For each package: a header with its enumerations and plain structs (for the
// tables: one for each struct), and a source with their field tables. For all together: Schema.cpp, which
// lists the types.

#include <google/protobuf/compiler/importer.h>
#include <google/protobuf/descriptor.h>

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <iostream>
#include <map>
#include <set>
#include <sstream>
#include <stdexcept>

namespace pb = google::protobuf;

namespace {

using Type = pb::FieldDescriptor::Type;

struct KindInfo {
    Type type;
    const char* kind;
    const char* cppType;
};

constexpr KindInfo kKinds[] = {
    {Type::TYPE_INT32, "Int32", "int32_t"},     {Type::TYPE_INT64, "Int64", "int64_t"},
    {Type::TYPE_UINT32, "UInt32", "uint32_t"},  {Type::TYPE_UINT64, "UInt64", "uint64_t"},
    {Type::TYPE_FLOAT, "Float", "float"},       {Type::TYPE_DOUBLE, "Double", "double"},
    {Type::TYPE_BOOL, "Bool", "bool"},          {Type::TYPE_STRING, "Text", "std::string"},
    {Type::TYPE_BYTES, "Bytes", "std::string"}, {Type::TYPE_ENUM, "Enum", ""},
    {Type::TYPE_MESSAGE, "Record", ""},
};

[[noreturn]] void Refuse(const std::string& name, const std::string& why) {
    throw std::runtime_error(name + ": " + why);
}

// The rows of the config tables view their texts in the file's bytes and take any enumeration value.
bool HoldsTables(const pb::FileDescriptor& file) { return file.package() == "ConfigModel"; }

std::string Identifier(const std::string& name) {
    static const std::set<std::string> keywords = {
        "alignas",     "alignof",  "and",        "and_eq",    "asm",       "auto",         "bitand",
        "bitor",       "bool",     "break",      "case",      "catch",     "char",         "char16_t",
        "char32_t",    "char8_t",  "class",      "co_await",  "co_return", "co_yield",     "compl",
        "concept",     "const",    "const_cast", "consteval", "constexpr", "constinit",    "continue",
        "decltype",    "default",  "delete",     "do",        "double",    "dynamic_cast", "else",
        "enum",        "explicit", "export",     "extern",    "false",     "float",        "for",
        "friend",      "goto",     "if",         "inline",    "int",       "long",         "mutable",
        "namespace",   "new",      "noexcept",   "not",       "not_eq",    "nullptr",      "operator",
        "or",          "or_eq",    "private",    "protected", "public",    "register",     "reinterpret_cast",
        "requires",    "return",   "short",      "signed",    "sizeof",    "static",       "static_assert",
        "static_cast", "struct",   "switch",     "template",  "this",      "thread_local", "throw",
        "true",        "try",      "typedef",    "typeid",    "typename",  "union",        "unsigned",
        "using",       "virtual",  "void",       "volatile",  "wchar_t",   "while",        "xor",
        "xor_eq"};
    return keywords.count(name) ? name + "_" : name;
}

template <class Descriptor>
std::string CppName(const Descriptor& type) {
    return type.file()->package() + "::" + Identifier(type.name());
}

const KindInfo& KindOf(const pb::FieldDescriptor& field) {
    const auto kind = std::find_if(std::begin(kKinds), std::end(kKinds),
                                   [&](const KindInfo& info) { return info.type == field.type(); });
    if (kind == std::end(kKinds)) Refuse(field.full_name(), "records have no such type");
    return *kind;
}

std::string ValueType(const pb::FieldDescriptor& field) {
    if (field.message_type()) return CppName(*field.message_type());
    if (field.enum_type()) return CppName(*field.enum_type());
    if (field.type() == Type::TYPE_STRING && HoldsTables(*field.file())) return "game::LastingText";
    return KindOf(field).cppType;
}

bool IsOptional(const pb::FieldDescriptor& field) {
    return !field.is_repeated() && (field.message_type() || field.type() == Type::TYPE_BYTES);
}

void Check(const pb::FieldDescriptor& field) {
    if (field.is_required() || field.containing_oneof() || field.is_map()) {
        Refuse(field.full_name(), "members are optional or repeated");
    }
    if (field.has_default_value() && !field.enum_type()) {
        Refuse(field.full_name(), "only enumerations have a default of their own");
    }
    if (field.number() > UINT16_MAX) Refuse(field.full_name(), "tags end at 65535");
}

std::string Member(const pb::FieldDescriptor& field) {
    const std::string type = ValueType(field);
    const std::string name = Identifier(field.name());
    if (field.is_repeated()) return "game::List<" + type + "> " + name + ";";
    if (IsOptional(field)) return "std::optional<" + type + "> " + name + ";";
    if (field.type() == Type::TYPE_STRING) return type + " " + name + ";";
    // Each member begins a word of its own: that is how the encoder finds those that are set.
    if (field.type() == Type::TYPE_BOOL) return "alignas(4) bool " + name + " = false;";
    if (!field.enum_type()) return type + " " + name + " = 0;";
    return type + " " + name + " = " + field.enum_type()->file()->package() +
           "::" + Identifier(field.default_value_enum()->name()) + ";";
}

// The order of the members in memory, too: the encoder goes through a record from front to back.
std::vector<const pb::FieldDescriptor*> ByTag(const pb::Descriptor& record) {
    std::vector<const pb::FieldDescriptor*> fields;
    for (int i = 0; i < record.field_count(); ++i) fields.push_back(record.field(i));
    std::sort(fields.begin(), fields.end(), [](auto* a, auto* b) { return a->number() < b->number(); });
    return fields;
}

// A struct holds others by value, so those come first.
class Order {
public:
    explicit Order(const pb::FileDescriptor& file) : m_File(file) {
        for (int i = 0; i < file.message_type_count(); ++i) Visit(*file.message_type(i));
    }
    std::vector<const pb::Descriptor*> m_Records;

private:
    void Visit(const pb::Descriptor& record) {
        if (record.file() != &m_File || m_Done.count(&record)) return;
        if (!m_Open.insert(&record).second) Refuse(record.full_name(), "a record cannot hold itself");
        if (record.nested_type_count() + record.enum_type_count() > 0) {
            Refuse(record.full_name(), "types are declared outside of records");
        }
        for (int i = 0; i < record.field_count(); ++i) {
            if (const auto* nested = record.field(i)->message_type()) Visit(*nested);
        }
        m_Done.insert(&record);
        m_Records.push_back(&record);
    }

    const pb::FileDescriptor& m_File;
    std::set<const pb::Descriptor*> m_Open, m_Done;
};

void DeclareEnumerations(std::ostream& out, const pb::FileDescriptor& file) {
    for (int i = 0; i < file.enum_type_count(); ++i) {
        const pb::EnumDescriptor& enumeration = *file.enum_type(i);
        out << "\nenum " << Identifier(enumeration.name()) << " : int32_t {\n";
        for (int k = 0; k < enumeration.value_count(); ++k) {
            out << "    " << Identifier(enumeration.value(k)->name()) << " = "
                << enumeration.value(k)->number() << ",\n";
        }
        out << "};\n"
            << "extern const game::Enumeration " << enumeration.name() << "Names;\n";
    }
}

void DeclareRecord(std::ostream& out, const pb::Descriptor& record) {
    const std::string name = Identifier(record.name());
    out << "\nstruct " << name << " : game::Record {\n"
        << "    static const game::RecordType s_Type;\n"
        << "    " << name << "();\n";
    if (record.field_count() > 0) out << "\n";
    for (const pb::FieldDescriptor* field : ByTag(record)) {
        Check(*field);
        out << "    " << Member(*field) << "\n";
    }
    out << "};\n";
}

// A header's text: what it includes, and what it declares in the package.
std::string Header(const pb::FileDescriptor& file, const std::string& includes, const std::string& declared) {
    return "// Made from schema/" + file.name() + "; change it there.\n#pragma once\n\n" + includes +
           (declared.empty() ? ""
                             : "\nnamespace " + file.package() + " {\n" + declared + "\n}  // namespace " +
                                   file.package() + "\n");
}

std::string HeaderOfAll(const pb::FileDescriptor& file) {
    std::ostringstream includes, declared;
    includes << "#include \"base/records/Record.h\"\n";
    for (int i = 0; i < file.dependency_count(); ++i) {
        includes << "#include \"schema/" << file.dependency(i)->package() << ".h\"\n";
    }
    DeclareEnumerations(declared, file);
    for (const pb::Descriptor* record : Order(file).m_Records) DeclareRecord(declared, *record);
    return Header(file, includes.str(), declared.str());
}

void WriteEnumeration(std::ostream& out, const pb::EnumDescriptor& enumeration) {
    std::vector<const pb::EnumValueDescriptor*> values;
    for (int i = 0; i < enumeration.value_count(); ++i) values.push_back(enumeration.value(i));
    std::stable_sort(values.begin(), values.end(),
                     [](auto* a, auto* b) { return a->number() < b->number(); });
    out << "\nconstexpr game::Enumeration::Entry " << enumeration.name() << "Entries[] = {\n";
    for (const auto* value : values) out << "    {" << value->number() << ", \"" << value->name() << "\"},\n";
    out << "};\n"
        << "constinit const game::Enumeration " << enumeration.name() << "Names = {\""
        << enumeration.full_name() << "\", " << enumeration.name() << "Entries, "
        << (HoldsTables(*enumeration.file()) ? "false" : "true") << "};\n";
}

void WriteField(std::ostream& out, const pb::FieldDescriptor& field) {
    const std::string record = Identifier(field.containing_type()->name());
    const bool isLasting = field.type() == Type::TYPE_STRING && HoldsTables(*field.file());
    out << "    {.m_Name = \"" << field.name() << "\", .m_Tag = " << field.number()
        << ", .m_Kind = game::FieldKind::" << (isLasting ? "LastingText" : KindOf(field).kind);
    if (field.is_repeated()) out << ", .m_Repeated = true";
    out << ", .m_Offset = offsetof(" << record << ", " << Identifier(field.name()) << ")";
    if (field.enum_type()) out << ", .m_Initial = " << field.default_value_enum()->number();
    if (field.is_repeated()) out << ", .m_Container = &game::kListOf<" << ValueType(field) << ">";
    if (IsOptional(field)) out << ", .m_Container = &game::kOptionalOf<" << ValueType(field) << ">";
    if (field.message_type()) out << ", .m_Record = &" << CppName(*field.message_type()) << "::s_Type";
    if (field.enum_type()) out << ", .m_Enumeration = &" << CppName(*field.enum_type()) << "Names";
    out << "},\n";
}

void WriteRecord(std::ostream& out, const pb::Descriptor& record) {
    const std::string name = Identifier(record.name());
    if (record.field_count() > 0) {
        out << "\nconstexpr game::RecordField " << name << "Fields[] = {\n";
        for (const auto* field : ByTag(record)) WriteField(out, *field);
        out << "};";
    }
    out << "\nconstinit const game::RecordType " << name << "::s_Type = game::Describe<" << name << ", "
        << (record.field_count() > 0 ? name + "Fields" : "game::kNoFields") << ">(\"" << record.full_name()
        << "\", " << (HoldsTables(*record.file()) ? "true" : "false") << ");\n"
        << name << "::" << name << "() : Record(s_Type) {}\n";
}

std::string Source(const pb::FileDescriptor& file) {
    std::ostringstream out;
    out << "// Made from schema/" << file.name() << "; change it there.\n"
        << "#include \"schema/" << file.package() << ".h\"\n\n#include \"base/records/Describe.h\"\n"
        << "\nnamespace " << file.package() << " {\n";
    for (int i = 0; i < file.enum_type_count(); ++i) WriteEnumeration(out, *file.enum_type(i));
    for (int i = 0; i < file.message_type_count(); ++i) WriteRecord(out, *file.message_type(i));
    out << "\n}  // namespace " << file.package() << "\n";
    return out.str();
}

void WriteTypes(std::ostream& out, const std::string& type, const std::string& function,
                const std::map<std::string, std::string>& names) {
    out << "\nstd::span<const " << type << "* const> " << function << "() {\n"
        << "    static constexpr const " << type << "* types[] = {\n";
    for (const auto& [fullName, constant] : names) out << "        &" << constant << ",\n";
    out << "    };\n    return types;\n}\n";
}

// The types of all packages, for those who know no more than a name.
std::string Registry(const std::vector<const pb::FileDescriptor*>& files) {
    std::map<std::string, std::string> records, enumerations;
    std::ostringstream out;
    out << "#include \"base/records/FieldTable.h\"\n";
    for (const pb::FileDescriptor* file : files) {
        out << "#include \"schema/" << file->package() << ".h\"\n";
        for (int i = 0; i < file->message_type_count(); ++i) {
            const pb::Descriptor& record = *file->message_type(i);
            records[record.full_name()] = CppName(record) + "::s_Type";
        }
        for (int i = 0; i < file->enum_type_count(); ++i) {
            const pb::EnumDescriptor& enumeration = *file->enum_type(i);
            enumerations[enumeration.full_name()] = file->package() + "::" + enumeration.name() + "Names";
        }
    }
    out << "\nnamespace game {\n";
    WriteTypes(out, "RecordType", "AllRecordTypes", records);
    WriteTypes(out, "Enumeration", "AllEnumerations", enumerations);
    out << "\n}  // namespace game\n";
    return out.str();
}

// A file that stays as it was keeps its date, and what includes it is not built again.
void Write(const std::filesystem::path& path, const std::string& text) {
    std::ostringstream old;
    old << std::ifstream(path).rdbuf();
    if (old.str() != text) std::ofstream(path) << text;
}

// The tables have a header for each record, so that a new column concerns only who reads that table; Names.h
// is enough for pointers to rows.
void WriteTables(const std::filesystem::path& out, const pb::FileDescriptor& file) {
    const std::string folder = "schema/" + file.package() + "/";
    std::ostringstream names, all;
    DeclareEnumerations(names, file);
    names << "\n";
    for (const pb::Descriptor* record : Order(file).m_Records) {
        names << "struct " << Identifier(record->name()) << ";\n";
        all << "#include \"" << folder << record->name() << ".h\"\n";

        std::set<std::string> parts;
        for (int i = 0; i < record->field_count(); ++i) {
            if (const auto* nested = record->field(i)->message_type()) parts.insert(nested->name());
        }
        std::ostringstream includes, declared;
        includes << "#include \"base/records/Record.h\"\n#include \"" << folder << "Names.h\"\n";
        for (const std::string& part : parts) includes << "#include \"" << folder << part << ".h\"\n";
        DeclareRecord(declared, *record);
        Write(out / file.package() / (record->name() + ".h"), Header(file, includes.str(), declared.str()));
    }
    Write(out / file.package() / "Names.h",
          Header(file, "#include \"base/records/FieldTable.h\"\n", names.str()));
    Write(out / (file.package() + ".h"), Header(file, all.str(), ""));
}

struct ErrorPrinter : pb::compiler::MultiFileErrorCollector {
    void AddError(const std::string& file, int line, int column, const std::string& message) override {
        std::cerr << file << ":" << line + 1 << ":" << column + 1 << ": " << message << "\n";
    }
};

}  // namespace

int main(int argc, char** argv) try {
    if (argc < 3) throw std::runtime_error("usage: generate-records OUT_FOLDER SCHEMA_FILE...");
    const std::filesystem::path out = argv[1];
    const std::vector<std::filesystem::path> paths(argv + 2, argv + argc);
    pb::compiler::DiskSourceTree folder;
    folder.MapPath("", paths[0].parent_path());
    ErrorPrinter errors;
    pb::compiler::Importer importer(&folder, &errors);

    std::vector<const pb::FileDescriptor*> files;
    for (const std::filesystem::path& path : paths) {
        const pb::FileDescriptor* const file = importer.Import(path.filename());
        if (!file) return 1;
        if (path.stem() != file->package()) Refuse(path, "a schema file is named after its package");
        files.push_back(file);
        if (HoldsTables(*file)) WriteTables(out, *file);
        else Write(out / (file->package() + ".h"), HeaderOfAll(*file));
        Write(out / (file->package() + ".cpp"), Source(*file));
    }
    Write(out / "Schema.cpp", Registry(files));
} catch (const std::exception& error) {
    std::cerr << error.what() << "\n";
    return 1;
}
