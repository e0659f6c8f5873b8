#pragma once

#include <map>
#include <set>

#include "core/Callback.h"
#include "framework/ObjectPoolModule.h"
#include "ui/UIProperty.h"

namespace game {

class Material;
class UIRelationship;

// The way to the scripts' forms. Whoever wants one shown asks here, and the scripts' LuaUtil does it:
//     GameEntry::UI->CallLuaShowUI("UIBattleEndWinPanel", {});
// In turn it loads the layouts that the scripts ask for, each load known by a number of theirs, and keeps
// them for a while, so that a form opens again at once.
class UIPanelComponent final : public Module {
public:
    static const ClassOf<UIPanelComponent, Module> s_Class;
    static Ptr<UIPanelComponent> Singleton() { return m_pInterface.Get(); }

    // Forms, by the scripts
    void CallLuaShowUI(const std::string& panel, const Value& parameter) {
        CallUtil("CallLuaShowUI", {panel, parameter});
    }
    void CallLuaHideUI(const std::string& panel) { CallUtil("CallLuaHideUI", {panel}); }
    void CallLuaShowUITip(const std::string& panel, const Value& parameter) {
        CallUtil("CallLuaShowUITip", {panel, parameter});
    }
    void CallLuaHideUITip(const std::string& panel) { CallUtil("CallLuaHideUITip", {panel}); }
    void CallLuaSetLoadingProgressValue(int32_t progress) {
        CallUtil("CallLuaSetLoadingProgressValue", {progress});
    }
    void ProcessUIBeforeChangeScene(int32_t nextLevelId) {
        CallUtil("OnHandleUIProcBeforeChangeScene", {nextLevelId});
    }
    Results CallLuaGetUIMainBattleNodePos(Vec3 position);
    void AllUICannotTouch() { CallUtil("AllUICannotTouch", {}); }
    void AllUICanTouch() { CallUtil("AllUICanTouch", {}); }
    void CallSendGMMsg(const std::string& command) { CallUtil("CallSendGMMsg", {command}); }
    void ApplyPickUpObj(int32_t index) { CallUtil("ApplyPickUpObj", {index}); }

    // Layouts of forms. The answer is LuaUtil.ProcessAfterFinishLoadAssetSuccess(layout, serial), within the
    // call when the layout is at hand, or ...Failed(serial).
    void LoadAssetAsync(int32_t serial, const std::string& path, const std::string& name,
                        Ptr<UIProperty> property);
    void Unspwn(Ptr<Object> layout);  // a form made from it is gone
    bool IsLoadingUIForm(const std::string& name) const;
    bool BIsLoadingUI() const { return !m_UIFormsBeingLoaded.empty(); }
    // These loads still run, and then come to nothing.
    void AddUIPanelToReleaseOnLoad(const std::string& name);
    void RemoveAllBeingLoadedUI();
    void CloseLoadingUI(Ptr<UIProperty> sameLayer);

    // Materials and other layouts
    void LoadUIResource(const std::string& material, Object& target);
    bool HideUIResource(const std::string& material);
    using LayoutLoaded = Callback<Value, std::string_view, float, Value>;  // layout, path, seconds, nothing
    void LoadUIPanelAssetAsync(const std::string& path, const LayoutLoaded& done);
    void LoadPanelForScript(const std::string& path, const ScriptRef& done) {
        LoadUIPanelAssetAsync(path, On(done));
    }
    void ClearOtherUIPanelDic();

    // Between two clicks there is some time.
    bool IsInClickCD() const { return m_ClickBtnCDTimer > 0; }
    void SetClickBtn();

    void TriggerGC();  // of scripts and assets, at most once a minute
    void CallLuaGameMainClearLuaGC();

    void ActiveUICamera();
    void ClearUIRelation() { DestroyChild("UIRelation"); }
    void ClearOtherUI() { DestroyChild("UI Root/OtherUI"); }

    Ref<UIRelationship> m_pRelationship;

private:
    struct OpenUIFormInfo {
        std::string m_ShowUIName;
        Ref<UIProperty> m_Property;
    };

    void OnCreated() override;
    void OnStart() override;
    void OnUpdate() override;

    Value CallUtil(const char* function, std::initializer_list<Value> args, Results* all = nullptr) const;
    template <class Is>
    void DropLoads(const Is& isDue);
    bool EndLoad(int32_t serial);
    void OnFormLoaded(const std::string& key, Object& layout, float seconds, int32_t serial);
    void OnFormFailed(const std::string& key, const Value& status, const std::string& message,
                      int32_t serial);
    void OnMaterialLoaded(const std::string& key, Material& material, float seconds, Ptr<Object> target);
    void OnPanelLoaded(const std::string& key, Object& layout, float seconds, const LayoutLoaded& done);
    void OnMaterialFailed(const std::string& key, const Value& status, const std::string& message,
                          Ptr<Object> target);
    void OnBeforeChangeScene() { CallUtil("OnHandleUIProcBeforeChangeScene", {}); }
    void DestroyChild(const char* path);

    static Ref<UIPanelComponent> m_pInterface;

    Ref<ObjectPool> m_InstancePool;
    std::map<int32_t, OpenUIFormInfo> m_UIFormsBeingLoaded;  // by serial
    std::set<int32_t> m_UIFormsToReleaseOnLoad;
    std::map<std::string, Ref<Object>> m_otherUIPanel;
    std::map<std::string, Ref<Material>> m_UIMaterialResources;  // none while it loads
    double m_LastTriggerGC = 0;                                  // seconds since then
    float m_ClickBtnCDTimer = 0;
};

extern const ClassInfo kUIExtension;  // for scripts

}  // namespace game
