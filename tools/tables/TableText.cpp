/*
 * Turns a table's text into a protobuf message whose type is looked up at run time, and keeps the
 * places of its values so that faults can point at them. The constructor blanks the "like" parts,
 * parses what is left, then fills the rows that had such a part; the order matters, since copying
 * needs parsed rows. Likes and rows are matched by their places in the text, so the blanking must
 * not shift anything. GetRows and GetTexts hand out rows and values, and the copying relies on
 * them too.
 */
#include "TableText.h"

#include <google/protobuf/io/tokenizer.h>
#include <google/protobuf/io/zero_copy_stream_impl_lite.h>

#include <cctype>
#include <filesystem>

#include "base/Text.h"

namespace tables {

using namespace google::protobuf;

namespace {

struct ParserFaults : io::ErrorCollector {
    ParserFaults(const std::string& file, Faults& faults) : m_File(file), m_Faults(faults) {}
    void AddError(int line, int column, const std::string& fault) override {
        m_Faults.Add(m_File, line, column, fault);
    }
    // A warning counts as a fault too, so HasAny turns true even when the parse itself succeeds.
    void AddWarning(int line, int column, const std::string& fault) override {
        AddError(line, column, fault);
    }
    // Only a reference is held, so the name must outlive the parse; the constructor passes its own
    // m_File.
    const std::string& m_File;
    Faults& m_Faults;
};

// Takes the word behind the mark, up to a space or the end of the line: "# proto-message:
// BuffConfigInfoList" gives "BuffConfigInfoList". Without the mark the name is empty, and the
// constructor's lookup in the schema then fails.
std::string RecordOf(const std::string& text) {
    constexpr std::string_view kMark = "# proto-message:";
    const size_t mark = text.find(kMark);
    if (mark == text.npos) return {};
    const size_t first = text.find_first_not_of(' ', mark + kMark.size());
    return text.substr(first, text.find_first_of(" \r\n", first) - first);
}

// The column that holds a table's rows.
const FieldDescriptor& RowsOf(const Message& table) { return *table.GetDescriptor()->field(0); }

bool IsBefore(const Place& a, const Place& b) {
    return a.m_Line != b.m_Line ? a.m_Line < b.m_Line : a.m_Column < b.m_Column;
}

// What the row says itself stays, the rest comes from the other.
void CompleteRow(Message& row, const Message& from) {
    // The row is overwritten as a whole next, so its own content has to be set aside first. The
    // other row must be a different one.
    const std::unique_ptr<Message> own(row.New());
    own->CopyFrom(row);
    row.CopyFrom(from);
    std::vector<const FieldDescriptor*> said;
    own->GetReflection()->ListFields(*own, &said);
    // MergeFrom appends to a repeated column instead of replacing it. Without the clearing, a row
    // that says [3] over one with [1, 2] would end up with [1, 2, 3].
    for (const FieldDescriptor* column : said) row.GetReflection()->ClearField(&row, column);
    row.MergeFrom(*own);
}

}  // namespace

void Faults::Add(const std::string& file, int line, int column, const std::string& fault) {
    m_All[{file, line, column}] +=
        file + ":" + std::to_string(line + 1) + ":" + std::to_string(column + 1) + ": error: " + fault + "\n";
}

std::string Faults::GetAll() const {
    std::string all;
    for (const auto& [place, fault] : m_All) all += fault;
    return all;
}

Place Row::Find(const FieldDescriptor& column, int index) const {
    if (!m_Places) return m_Place;
    // A fresh location has line -1, which means not found. For a repeated column an index of 0 or
    // -1 leaves it so, and the lookup of value 0 further down answers for both.
    TextFormat::ParseLocation place;
    if (!column.is_repeated()) place = m_Places->GetLocation(&column, -1);
    else if (index > 0) place = m_Places->GetLocation(&column, index);
    if (column.is_repeated() && place.line < 0) place = m_Places->GetLocation(&column, 0);  // of "[1, 2]"
    return place.line < 0 ? m_Place : Place{place.line, place.column};
}

TableText::TableText(const std::string& file, std::string text, const DescriptorPool& schema,
                     DynamicMessageFactory& factory, Faults& faults)
    : m_File(file), m_Name(std::filesystem::path(file).stem()) {
    const Descriptor* type = schema.FindMessageTypeByName("ConfigModel." + RecordOf(text));
    if (!type) {
        faults.Add(file, 0, 0, "the line \"# proto-message: ...\" names no record of the schema");
        return;
    }
    // Must come before the parse, because it changes the text and "like" is no column of the
    // schema.
    const std::vector<Like> likes = TakeLikes(text);
    // The message depends on the factory that made its prototype, so the factory must outlive this
    // table.
    m_Table.reset(factory.GetPrototype(type)->New());
    ParserFaults errors(m_File, faults);
    TextFormat::Parser parser;
    parser.RecordErrorsTo(&errors);
    parser.WriteLocationsTo(&m_Places);
    io::ArrayInputStream stream(text.data(), static_cast<int>(text.size()));
    if (parser.Parse(&stream, m_Table.get())) CopyRows(likes, faults);
    else m_Table.reset();
}

std::vector<Row> TableText::GetRows(const std::string& column) const {
    std::vector<Row> rows;
    if (!m_Table) return rows;
    // Appends the records of one list. A record without a place of its own, such as one copied
    // from another row, gets no place tree and takes the place passed in, so its faults point at
    // the row that copied it.
    const auto add = [&rows](const Message& of, const TextFormat::ParseInfoTree* places,
                             const FieldDescriptor& list, const Place& otherwise) {
        for (int i = 0; i < of.GetReflection()->FieldSize(of, &list); ++i) {
            Row row{&of.GetReflection()->GetRepeatedMessage(of, &list, i), nullptr, otherwise};
            if (places && places->GetLocation(&list, i).line >= 0) {
                row.m_Places = places->GetTreeForNested(&list, i);
                row.m_Place = {places->GetLocation(&list, i).line, places->GetLocation(&list, i).column};
            }
            rows.push_back(row);
        }
    };
    add(*m_Table, &m_Places, RowsOf(*m_Table), {});
    if (column.empty()) return rows;
    std::vector<Row> whole;
    // The helper appends to rows, so the outer rows move out first and only the nested records are
    // returned.
    whole.swap(rows);
    // Records without a column of this name add nothing. Where it exists it must be a repeated
    // column of records, as the reflection calls demand.
    for (const Row& row : whole)
        if (const FieldDescriptor* list = row.m_Record->GetDescriptor()->FindFieldByName(column))
            add(*row.m_Record, row.m_Places, *list, row.m_Place);
    return rows;
}

// Finds "like: ROW" and puts spaces there, so that the parser sees only columns, and each in its place.
std::vector<TableText::Like> TableText::TakeLikes(std::string& text) {
    std::vector<Like> likes;
    struct : io::ErrorCollector {
        void AddError(int, int, const std::string&) override {}  // the parser finds them again
    } errors;
    // The tokenizer reads from this copy while the text is being changed. Each replacement keeps
    // the length, so offsets found here hold there too.
    const std::string whole = text;
    io::ArrayInputStream stream(whole.data(), static_cast<int>(whole.size()));
    io::Tokenizer words(&stream, &errors);
    words.set_comment_style(io::Tokenizer::SH_COMMENT_STYLE);
    int line = 0;
    size_t start = 0;  // where the line begins
    while (words.Next()) {
        // A copy, since the next call of Next replaces the current token.
        const io::Tokenizer::Token name = words.current();
        if (name.text != "like" || !words.Next() || words.current().text != ":" || !words.Next()) continue;
        const io::Tokenizer::Token& row = words.current();
        // A key on another line than its "like" is not taken and stays in the text for the parser.
        if (row.line != name.line) continue;
        // Likes come in the order of the text, so the search for the line's beginning goes on from
        // the last one.
        for (; line < name.line; ++line) start = whole.find('\n', start) + 1;
        std::string key = row.text;
        // Removes quotes and escapes, so that the key compares equal to what GetTexts returns.
        if (row.type == io::Tokenizer::TYPE_STRING) io::Tokenizer::ParseString(row.text, &key);
        likes.push_back({{name.line, name.column}, key});
        // In "listInfo { like: 100101 ID: 100102 }" the part runs from column 11 up to 23, so 12
        // characters become spaces and ID stays at column 24.
        text.replace(start + static_cast<size_t>(name.column),
                     static_cast<size_t>(row.end_column - name.column),
                     static_cast<size_t>(row.end_column - name.column), ' ');
    }
    return likes;
}

// Goes through the likes in the order of the text, so a row that copies from a row that is itself
// a copy finds that one already complete.
void TableText::CopyRows(const std::vector<Like>& likes, Faults& faults) {
    const Reflection& table = *m_Table->GetReflection();
    const FieldDescriptor& list = RowsOf(*m_Table);
    const std::vector<Row> rows = GetRows();
    for (const Like& like : likes) {
        // Ends at the last row that does not begin after the like, or stays -1 when there is none,
        // which leads to the fault below.
        int last = -1;  // the row in which it stands
        while (last + 1 < static_cast<int>(rows.size()) &&
               !IsBefore(like.m_Place, rows[static_cast<size_t>(last + 1)].m_Place))
            ++last;
        const Message* from = nullptr;
        // Only rows above are searched, so a row cannot copy itself. With two rows and the like in
        // the second, last is 1 and only row 0 is compared. The first match wins.
        for (int i = 0; i < last && !from; ++i) {
            const Message& row = table.GetRepeatedMessage(*m_Table, &list, i);
            const std::vector<std::string> key = GetTexts(row, *row.GetDescriptor()->field(0));
            if (!key.empty() && key[0] == like.m_Row) from = &row;
        }
        if (from) CompleteRow(*table.MutableRepeatedMessage(m_Table.get(), &list, last), *from);
        else
            faults.Add(m_File, like.m_Place.m_Line, like.m_Place.m_Column,
                       "there is no row " + like.m_Row + " above");
    }
}

std::vector<std::string> GetTexts(const Message& record, const FieldDescriptor& column) {
    const Reflection& data = *record.GetReflection();
    std::vector<std::string> texts;
    // A single column is read once even when it is not set; its default is dropped at the end.
    const int count = column.is_repeated() ? data.FieldSize(record, &column) : 1;
    for (int i = 0; i < count; ++i) {
        const bool list = column.is_repeated();
        switch (column.cpp_type()) {
            case FieldDescriptor::CPPTYPE_INT32:
                texts.push_back(std::to_string(list ? data.GetRepeatedInt32(record, &column, i)
                                                    : data.GetInt32(record, &column)));
                break;
            case FieldDescriptor::CPPTYPE_FLOAT:
                texts.push_back(game::NumberToText(list ? data.GetRepeatedFloat(record, &column, i)
                                                        : data.GetFloat(record, &column)));
                break;
            case FieldDescriptor::CPPTYPE_STRING:
                texts.push_back(list ? data.GetRepeatedString(record, &column, i)
                                     : data.GetString(record, &column));
                break;
            // Columns of other types yield no texts.
            default: break;
        }
    }
    // Only single columns lose their 0 or empty value. A repeated [0, 5] keeps both texts, so
    // their indices match those in the record, and a string "0" stays as well.
    if (!column.is_repeated() && texts.size() == 1 &&
        (texts[0].empty() || (texts[0] == "0" && column.cpp_type() != FieldDescriptor::CPPTYPE_STRING)))
        texts.clear();
    return texts;
}

}  // namespace tables
