/*
 * Gives a test an empty temporary folder, makes it the place where IConfig looks for tables, and
 * encodes rows into files there. The process id in the name keeps programs that run side by side
 * apart.
 */
#pragma once

#include <gtest/gtest.h>
#include <unistd.h>

#include "base/Files.h"
#include "base/Log.h"
#include "base/records/Codec.h"
#include "config/ConfigBase.h"

namespace game {

// A folder of its own for table files.
struct TablesTest : testing::Test {
    const std::filesystem::path m_Folder =
        std::filesystem::temp_directory_path() / ("sorvendal-tables-" + std::to_string(getpid()));

    TablesTest() {
        std::filesystem::remove_all(m_Folder);
        IConfig::SetFolder(m_Folder);
        TakeLog();
    }
    ~TablesTest() override { std::filesystem::remove_all(m_Folder); }

    void Write(const std::string& name, const Record& table) {
        std::string bytes;
        // A failure leaves just this function, before the file is written; the caller goes on.
        ASSERT_TRUE(EncodeRecord(table, bytes));
        WriteFile(m_Folder / "Config" / (name + ".ZemCfg"), bytes);
    }

    // Writes a table of these rows, loads and returns it.
    template <class Table>
    Table& Load(std::initializer_list<typename Table::Row> rows,
                List<typename Table::Row> Table::Root::*list) {
        typename Table::Root root;
        root.*list = rows;
        Write(Table::kName, root);
        // New on each call, so the rows of an earlier table are left alone.
        auto& table = *new Table;
        table.LoadConfig();
        return table;
    }
};

}  // namespace game
