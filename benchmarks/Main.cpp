/*
 * Runs the chosen measurements in the table's order; each appends its rows to one list, which is
 * then printed with every figure beside its bound. The exit code is 0 only if all rows keep their
 * bounds and the log is empty.
 */
#include <cstdio>
#include <cstring>

#include "Rows.h"
#include "base/Log.h"

// `bench` measures everything, `bench events scripts` only what is named.
int main(int count, char** names) {
    constexpr struct {
        const char* m_Name;
        void (*m_Run)(Rows&);
    } kAll[] = {
        {"tables", BenchTables},  // first: it needs memory that nobody has used
        {"events", BenchEvents},   {"scripts", BenchScripts}, {"records", BenchRecords},
        {"moves", BenchMoves},     {"frames", BenchFrames},   {"court", BenchCourt},
        {"packets", BenchPackets}, {"start", BenchStart},     {"stretch", BenchStretch},
        {"brawl", BenchBrawl},     {"online", BenchOnline},
    };
    Rows rows;
    for (const auto& [name, run] : kAll) {
        // The order of the arguments does not matter, and a name given twice runs once.
        bool wanted = count == 1;
        for (int i = 1; i < count; ++i) wanted |= !std::strcmp(names[i], name);
        if (wanted) run(rows);
    }
    bool all = true;
    for (const Row& row : rows) {
        // The bound itself passes both ways: 4.00 is ok for "at least 4" and for "at most 4".
        const bool least = row.m_Bound == Row::Bound::AtLeast;
        const bool ok = least ? row.m_Figure >= row.m_Target : row.m_Figure <= row.m_Target;
        all &= ok;
        std::printf("%-64s %6.2f %s (at %s %.2f)  %s\n", row.m_Name, row.m_Figure, row.m_Unit,
                    least ? "least" : "most", row.m_Target, ok ? "ok" : "short");
    }
    return all && game::TakeLog().empty() ? 0 : 1;  // what failed measured something else
}
