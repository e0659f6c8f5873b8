/*
 * Turns the run of a level script into a short text that a test can compare. Rows made by Tell()
 * raise an event with their group, Heard writes down the last two digits of it, and Run() returns
 * what has been written. Make() and Wait() build the other rows.
 */
#pragma once

#include "SceneTest.h"

namespace game {

// Stages that only tell of themselves are of kind 303, which raises its row's group.
struct ScriptTest : SceneTest {
    ScriptTest() { BGEvent.RegistEvent(EVENT_FIGHT_ScriptGroupFinish, On(&Heard::OnStage, &m_Heard)); }

    static Row Tell(int stage, const char* next = "", float delay = 0) {
        Row row = Make(stage, 303, {}, next, delay);
        // Stage 2 gets group 102, which OnStage() writes as "2 "; a row with no group of its own
        // is written as "0 ".
        row.ScriptGroupId = 100 + stage;
        return row;
    }
    static Row Make(int stage, int kind, std::initializer_list<const char*> parameters, const char* next = "",
                    float delay = 0) {
        Row row;
        row.ScriptStage = stage, row.Type = kind, row.NextStage = next, row.DelayTime = delay;
        LastingText Row::*const members[] = {&Row::Num1, &Row::Num2, &Row::Num3,
                                             &Row::Num4, &Row::Num5, &Row::Num6};
        // There are six places to fill, so a caller may pass six parameters at most.
        size_t i = 0;
        for (const char* text : parameters) row.*members[i++] = text;
        return row;
    }
    // Waits for a table that there is not, until it is stopped.
    static Row Wait(int stage, const char* next = "") { return Make(stage, 301, {"Nothing"}, next); }

    std::string Run(const std::vector<Row>& rows, int frames = 0) {
        m_Heard.m_Stages.clear();
        PutScripts({{"Table", rows}});
        Level().ClearData();
        Level().DoLevelScriptGroup("Table", 0);
        // With no frames the result holds just what ran inside DoLevelScriptGroup() itself.
        Step(frames);
        return m_Heard.m_Stages;
    }

    struct Heard : Live {
        void OnStage(int group) { m_Stages += std::to_string(group % 100) + " "; }
        std::string m_Stages;
    } m_Heard;
};

}  // namespace game
