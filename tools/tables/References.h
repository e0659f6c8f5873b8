#pragma once

#include <filesystem>
#include <map>
#include <optional>
#include <set>
#include <string>
#include <vector>

#include "TableText.h"

// Checks that tables hold what content/tables/References.txt says of them; that file tells how it is written.

namespace tables {

class References {
public:
    // Files are looked for in these folders.
    References(const std::string& file, const std::string& text, std::vector<std::filesystem::path> content,
               Faults& faults);

    void Check(const std::vector<std::unique_ptr<TableText>>& tables);

private:
    // How a text looks: parts with "|", ";" or "&" between them, or one part alone.
    struct Shape {
        std::string m_Text;
        char m_Between = 0;
        std::vector<Shape> m_Parts;
        bool m_GoesOn = false;  // with more of the last part
    };
    struct Condition {
        std::string m_Column;
        std::set<std::string> m_Values;
    };
    struct Rule {
        int m_Line = 0;
        std::string m_Table, m_List, m_Column;  // the list is empty for the rows themselves
        bool m_Must = false, m_Unique = false, m_First = false;
        std::optional<Shape> m_Shape;
        std::optional<Condition> m_When, m_Only;
        std::string m_SameCount, m_Same;
    };

    static Shape ReadShape(const std::string& text);
    std::optional<Rule> ReadRule(const std::string& line, int number);

    void CheckRule(const Rule& rule, const TableText& table);
    void CheckRow(const Rule& rule, const TableText& table, const Row& row);
    // What is wrong with a text; empty when nothing is.
    std::string CheckText(const Rule& rule, const Row& row, const Shape& shape, const std::string& text);
    std::string CheckPart(const Rule& rule, const Row& row, const std::string& part, const std::string& text);
    std::string FindRow(const Rule& rule, const Row& row, const std::string& reference,
                        const std::string& text);
    static std::string NameSame(const Rule& rule);  // " and the same COLUMN", for the end of a fault
    std::string FindFile(const std::string& pattern, const std::string& name);
    std::string FindClip(const std::string& name);
    const google::protobuf::FieldDescriptor* FindColumn(const Rule& rule, const Row& row,
                                                        const std::string& name);

    std::string m_File;
    std::vector<std::filesystem::path> m_Content;
    Faults& m_Faults;
    std::vector<Rule> m_Rules;
    const std::vector<std::unique_ptr<TableText>>* m_Tables = nullptr;
    const TableText* m_Table = nullptr;                    // the one that is being checked
    std::map<std::string, std::set<std::string>> m_Known;  // what columns hold, names in files, clips
};

}  // namespace tables
