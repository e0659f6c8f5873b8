#pragma once

#include "scene/LevelScriptBase.h"

// Everything that a level's scripts can do, by the number in the column `Type`.
namespace game {

struct ScriptKind {
    int32_t m_Id;
    const char* m_Name;
    std::unique_ptr<LevelScriptBase> (*m_Make)();  // none: nothing starts
};

std::span<const ScriptKind> ScriptKinds();
const ScriptKind* FindScriptKind(int32_t id);

// The maker of a kind that lasts: Lasting<ScriptMove>.
template <class T>
std::unique_ptr<LevelScriptBase> Lasting() {
    return std::make_unique<T>();
}

// That of a kind that acts once and lets the next stages begin: Once<ShowGoTip>.
//     void ShowGoTip(const LevelScriptBase& script);
template <void (*Act)(const LevelScriptBase&)>
std::unique_ptr<LevelScriptBase> Once() {
    struct ActOnce final : LevelScriptBase {
        void OnEnter() override {
            Act(*this);
            ChangeToNext();
        }
    };
    return std::make_unique<ActOnce>();
}

}  // namespace game
