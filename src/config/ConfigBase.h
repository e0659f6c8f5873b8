#pragma once

#include <filesystem>
#include <optional>
#include <string>

#include "base/records/FieldTable.h"
#include "config/RowIndex.h"
#include "core/Class.h"

namespace game {

// What all config tables have in common. Tables and rows live until the program ends, also those of earlier
// loads, so everybody may keep plain pointers to rows.
class IConfig : public Live {
public:
    static const ClassOf<IConfig> s_Class;

    virtual std::string GetName() const = 0;  // that of its file
    virtual const RecordType& GetRootType() const = 0;
    virtual void LoadConfig() = 0;  // reads the file and indexes its rows
    virtual void Clear() = 0;       // what the file held is no longer to be seen; rows are still found

    // The folder that holds "Config/BuffConfig.ZemCfg" and its like.
    static void SetFolder(const std::filesystem::path& folder);
    static const std::filesystem::path& GetFolder();

protected:
    IConfig();
    void LogRepeated(std::string_view key) const;

    // Scripts have written into a table's record or a row: the index of that table is made anew.
    virtual void OnRowsWritten(const Record& written) = 0;
    bool m_IsWritten = false;  // by scripts: a repeated key is left out then, whatever the table's rule is
};

// The table file of that name as a record; none when it is missing, empty or damaged.
Record* AnalyConfig(std::string_view name, const RecordType& type);
template <class Root>
Root* AnalyConfig(std::string_view name) {
    return static_cast<Root*>(AnalyConfig(name, Root::s_Type));
}

Record* KeepRecord(const Record& record);  // a copy that lives as long

namespace detail {

template <class M>
struct RowsOf;
template <class RootRecord, class RowRecord>
struct RowsOf<List<RowRecord> RootRecord::*> {
    using Root = RootRecord;
    using Row = RowRecord;
};

template <class T>
std::string TextOf(const T& key) {
    if constexpr (std::is_integral_v<T>) return std::to_string(key);
    else return std::string(key);
}

}  // namespace detail

// The base of every table: Self is the table's own class, which names its file in kName; Rows is the list in
// the file's record.
template <class Self, auto Rows>
class ConfigBase : public IConfig {
public:
    using Root = typename detail::RowsOf<decltype(Rows)>::Root;
    using Row = typename detail::RowsOf<decltype(Rows)>::Row;

    // The table that was made last, thus of the newest load: ask each time, keep only rows. Before the first
    // load it is empty and finds nothing.
    static Self& Singleton() {
        if (!s_Instance) new Self;
        return static_cast<Self&>(*s_Instance);
    }

    std::string GetName() const final { return Self::kName; }
    const RecordType& GetRootType() const final { return Root::s_Type; }
    void LoadConfig() override {
        m_IsWritten = false;
        m_Data = AnalyConfig<Root>(Self::kName);
        Index();
    }
    void Clear() override { m_Data = nullptr; }

    // The file's record; none before loading and when there is none.
    Root* GetData() const { return m_Data; }
    void SetData(const Value& data) {  // by scripts; what is not a table's own record is copied
        const auto* record = data.As<const Root*>();
        m_Data =
            static_cast<Root*>(record && !data.IsLasting() ? KeepRecord(*record) : const_cast<Root*>(record));
        if (m_Data) OnRowsWritten(*m_Data);
    }

protected:
    ConfigBase() {
        if constexpr (detail::HasTable<Self>) m_Class = &Self::s_Class;
        s_Instance = this;
    }

    virtual void Index() {}
    void OnRowsWritten(const Record& written) final {
        const List<Row>* rows = GetRows();
        const bool isRow = rows && &written >= rows->begin() && &written < rows->end();
        if (&written != m_Data && !isRow) return;
        m_IsWritten = true;
        Index();
    }

    // All rows in the file's order; none without a file.
    List<Row>* GetRows() const { return m_Data ? &(m_Data->*Rows) : nullptr; }

    Root* m_Data = nullptr;

private:
    static inline ConfigBase* s_Instance = nullptr;
};

// What becomes of a row whose key an earlier row has: it ends the index there, or it is left out.
enum class Repeated { EndsIndex, IsLeftOut };

// A table whose rows are found by one column; with a kKeepsIndex also after a load that reads nothing.
template <class Self, auto Rows, auto Key, Repeated Rule = Repeated::EndsIndex>
class KeyedConfig : public ConfigBase<Self, Rows> {
public:
    using Row = typename ConfigBase<Self, Rows>::Row;
    using Column = std::remove_cvref_t<decltype(std::declval<Row&>().*Key)>;
    using KeyType = std::conditional_t<std::is_integral_v<Column>, Column, std::string_view>;

    Row* GetInfoById(KeyType key) const { return m_Infos.Find(key); }  // none when there is no such row
    bool IsWhole() const { return m_IsWhole; }                         // all rows are in the index

protected:
    void Index() override {
        List<Row>* rows = this->GetRows();
        if constexpr (requires { Self::kKeepsIndex; })
            if (!rows) return;
        m_Infos.Reset(rows ? rows->size() : 0);
        if (!rows) return;
        for (Row& row : *rows) {
            if (m_Infos.Add(row.*Key, &row) || Rule == Repeated::IsLeftOut || this->m_IsWritten) continue;
            this->LogRepeated(detail::TextOf(row.*Key));
            m_IsWhole = false;
            return;
        }
        m_IsWhole = true;
    }

    RowIndex<KeyType, Row> m_Infos;

private:
    bool m_IsWhole = false;
};

}  // namespace game
