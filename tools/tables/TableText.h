#pragma once

#include <google/protobuf/dynamic_message.h>
#include <google/protobuf/text_format.h>

#include <map>
#include <memory>
#include <string>
#include <tuple>
#include <vector>

// Reads the config tables that people write: content/tables/NAME.txt, in protobuf's text format.

namespace tables {

// What is wrong with the texts, as compilers say it: "file:line:column: error: ...".
class Faults {
public:
    void Add(const std::string& file, int line, int column, const std::string& fault);  // counted from 0
    bool HasAny() const { return !m_All.empty(); }
    std::string GetAll() const;  // a line each, in the order of the files

private:
    std::map<std::tuple<std::string, int, int>, std::string> m_All;
};

struct Place {
    int m_Line = 0;
    int m_Column = 0;
};

// A row of a table, or a record within one.
struct Row {
    const google::protobuf::Message* m_Record = nullptr;
    const google::protobuf::TextFormat::ParseInfoTree* m_Places = nullptr;
    Place m_Place;

    // Where it says what is in a column; for what it has from another row, where it begins itself.
    Place Find(const google::protobuf::FieldDescriptor& column, int index = -1) const;
};

// A row may begin as a copy of an earlier one, and say only what differs:
//     listInfo { ID: 100101 ANIMATION: "punch1" HIT_LEVEL: 1 }
//     listInfo { like: 100101 ID: 100102 ANIMATION: "punch2" }
// Rows go by their first column there. A column with several values is taken as a whole.
class TableText {
public:
    // The text names its record in a line "# proto-message: BuffConfigInfoList". Without a table in it
    // nothing is read, and the faults tell why.
    TableText(const std::string& file, std::string text, const google::protobuf::DescriptorPool& schema,
              google::protobuf::DynamicMessageFactory& factory, Faults& faults);

    const google::protobuf::Message* GetTable() const { return m_Table.get(); }  // null when it is not right
    const std::string& GetFile() const { return m_File; }
    const std::string& GetName() const { return m_Name; }  // "BuffConfig"
    std::string GetRecord() const { return m_Table ? std::string(m_Table->GetDescriptor()->name()) : ""; }

    // The rows; or the records in their column of this name.
    std::vector<Row> GetRows(const std::string& column = "") const;

private:
    struct Like {
        Place m_Place;
        std::string m_Row;
    };
    static std::vector<Like> TakeLikes(std::string& text);
    void CopyRows(const std::vector<Like>& likes, Faults& faults);

    std::string m_File, m_Name;
    std::unique_ptr<google::protobuf::Message> m_Table;
    google::protobuf::TextFormat::ParseInfoTree m_Places;
};

// What a row has in a column, as texts; nothing for 0 and "".
std::vector<std::string> GetTexts(const google::protobuf::Message& record,
                                  const google::protobuf::FieldDescriptor& column);

}  // namespace tables
