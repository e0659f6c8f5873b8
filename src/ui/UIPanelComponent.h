#pragma once

#include "framework/Module.h"

namespace game {

// The way to the scripts' forms. A stand-in until forms are loaded here: it calls the scripts and clears its
// own children.
class UIPanelComponent final : public Module {
public:
    static const ClassOf<UIPanelComponent, Module> s_Class;

    void AllUICannotTouch() { CallLua("AllUICannotTouch", {}); }
    void AllUICanTouch() { CallLua("AllUICanTouch", {}); }
    void ProcessUIBeforeChangeScene(int levelId) { CallLua("OnHandleUIProcBeforeChangeScene", {levelId}); }
    void CallLuaSetLoadingProgressValue(int progress) {
        CallLua("CallLuaSetLoadingProgressValue", {progress});
    }
    void CallLuaHideUI(const std::string& panel) { CallLua("CallLuaHideUI", {panel}); }
    void TriggerGC();  // of scripts and assets, at most once a minute

    void ActiveUICamera();
    void ClearUIRelation() { DestroyChild("UIRelation"); }
    void ClearOtherUI() { DestroyChild("UI Root/OtherUI"); }

private:
    void CallLua(const char* function, std::initializer_list<Value> args);
    void DestroyChild(const char* path);

    double m_LastCollection = 0;
};

}  // namespace game
