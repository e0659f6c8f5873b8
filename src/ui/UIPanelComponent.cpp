/*
 * Passes calls from the game to the scripts' LuaUtil and loads what the scripts' forms need. A
 * layout comes from the instance pool at once or through an asynchronous load, which is recorded
 * under its serial until it ends. Dropping a load only notes its serial in a second set; when the
 * load ends, EndLoad clears both records and tells whether the result is still wanted. Materials
 * and other panels are kept in maps by path, each entry holding one load that is given back when
 * it is replaced or cleared. OnStart has to create the pool before forms can be loaded.
 */
#include "ui/UIPanelComponent.h"

#include <stdexcept>

#include "base/Text.h"
#include "common/AssetObject.h"
#include "common/Constant.h"
#include "common/GameEntry.h"
#include "common/GameEvent.h"
#include "common/StringUtil.h"
#include "engine/model/MeshRenderer.h"
#include "engine/picture/Camera.h"
#include "framework/ResourceModule.h"
#include "script/Scripts.h"
#include "ui/UIHelpers.h"

namespace game {

// LoadUIPanelAssetAsync is bound to LoadPanelForScript, because a script hands over a function of
// its own that has to be wrapped as a LayoutLoaded first.
const ClassOf<UIPanelComponent, Module> UIPanelComponent::s_Class{
    "UIPanelComponent",
    Function("Singleton", &UIPanelComponent::Singleton),
    Method("CallLuaShowUI", &UIPanelComponent::CallLuaShowUI),
    Method("CallLuaHideUI", &UIPanelComponent::CallLuaHideUI),
    Method("CallLuaShowUITip", &UIPanelComponent::CallLuaShowUITip),
    Method("CallLuaHideUITip", &UIPanelComponent::CallLuaHideUITip),
    Method("CallLuaSetLoadingProgressValue", &UIPanelComponent::CallLuaSetLoadingProgressValue),
    Method("ProcessUIBeforeChangeScene", &UIPanelComponent::ProcessUIBeforeChangeScene),
    Method("CallLuaGetUIMainBattleNodePos", &UIPanelComponent::CallLuaGetUIMainBattleNodePos),
    Method("AllUICannotTouch", &UIPanelComponent::AllUICannotTouch),
    Method("AllUICanTouch", &UIPanelComponent::AllUICanTouch),
    Method("ApplyPickUpObj", &UIPanelComponent::ApplyPickUpObj),
    Method("LoadAssetAsync", &UIPanelComponent::LoadAssetAsync),
    Method("Unspwn", &UIPanelComponent::Unspwn),
    Method("IsLoadingUIForm", &UIPanelComponent::IsLoadingUIForm),
    Method("BIsLoadingUI", &UIPanelComponent::BIsLoadingUI),
    Method("AddUIPanelToReleaseOnLoad", &UIPanelComponent::AddUIPanelToReleaseOnLoad),
    Method("RemoveAllBeingLoadedUI", &UIPanelComponent::RemoveAllBeingLoadedUI),
    Method("CloseLoadingUI", &UIPanelComponent::CloseLoadingUI),
    Method("LoadUIResource", &UIPanelComponent::LoadUIResource),
    Method("HideUIResource", &UIPanelComponent::HideUIResource),
    Method("LoadUIPanelAssetAsync", &UIPanelComponent::LoadPanelForScript),
    Method("ClearOtherUIPanelDic", &UIPanelComponent::ClearOtherUIPanelDic),
    Method("IsInClickCD", &UIPanelComponent::IsInClickCD),
    Method("SetClickBtn", &UIPanelComponent::SetClickBtn),
    Method("TriggerGC", &UIPanelComponent::TriggerGC),
    Method("CallLuaGameMainClearLuaGC", &UIPanelComponent::CallLuaGameMainClearLuaGC),
    Method("ActiveUICamera", &UIPanelComponent::ActiveUICamera),
    Method("ClearUIRelation", &UIPanelComponent::ClearUIRelation),
    Method("ClearOtherUI", &UIPanelComponent::ClearOtherUI),
    Field("m_pRelationship", &UIPanelComponent::m_pRelationship),
};

// The component that the script passes is ignored in favour of GameEntry::UI. A serial below 1 or
// a missing or empty path or name ends the request without an answer.
static void LoadForm(const Value& /*component*/, int32_t serial, std::optional<std::string> path,
                     std::optional<std::string> name, Ptr<UIProperty> property) {
    if (serial > 0 && path && !path->empty() && name && !name->empty())
        GameEntry::UI->LoadAssetAsync(serial, *path, *name, property);
}
const ClassInfo kUIExtension{"UIExtension", nullptr, {Function("LoadAssetAsync", &LoadForm)}};

Ref<UIPanelComponent> UIPanelComponent::m_pInterface;

void UIPanelComponent::OnCreated() {
    m_pInterface = this;
    Hear(EVENT_UI_PROCBEFORECHANGESCENE, &UIPanelComponent::OnBeforeChangeScene);
}

void UIPanelComponent::OnStart() {
    // Without the pool module m_InstancePool stays empty. Unspwn allows for that, while
    // LoadAssetAsync uses the pool unchecked.
    if (ObjectPoolModule* pools = GameEntry::ObjectPool)
        m_InstancePool = &pools->Create("UIForm Asset Pool", {10, 16, 2, 0});
}

void UIPanelComponent::OnUpdate() {
    const Clock& clock = GetWorld().GetClock();
    // Two clocks: the time since the last collection ignores the time scale, while the wait
    // between clicks follows the game's frame time and stops at 0.
    m_LastTriggerGC += clock.m_UnscaledFrameTime;
    m_ClickBtnCDTimer = std::max(m_ClickBtnCDTimer - clock.m_FrameTime, 0.0f);
    const Input& input = GetWorld().GetInput();
    if (input.WentDown(Key::Escape)) BGEvent.SendEvent(EVENT_SYS_KEYCODE_ESCAPE, {});
    if (input.WentDown(Key::Enter)) BGEvent.SendEvent(EVENT_SYS_KEYCODE_RETURN, {});
}

void UIPanelComponent::SetClickBtn() {
    constexpr float kSeconds = 0.3f;
    // Each click starts the wait anew; waits do not add up.
    m_ClickBtnCDTimer = kSeconds;
}

// The scripts

// Before they run and after they have ended nobody is there to hear.
static Value CallScript(World& world, const char* table, const char* function,
                        std::initializer_list<Value> args, Results* all) {
    // The function is looked up by its full name at each call, such as "LuaUtil.AllUICanTouch". If
    // it is not found, the call is lost, the result is an empty Value and all is left as it was.
    Lua* lua = world.Get<Scripts>().GetLua();
    const ScriptRef found = lua ? lua->Find(std::string(table) + "." + function) : ScriptRef();
    return found ? found->Call({args.begin(), args.size()}, all) : Value();
}

Value UIPanelComponent::CallUtil(const char* function, std::initializer_list<Value> args,
                                 Results* all) const {
    return CallScript(GetWorld(), "LuaUtil", function, args, all);
}

Results UIPanelComponent::CallLuaGetUIMainBattleNodePos(Vec3 position) {
    Results results;
    // The script gets the position as one text, x|y|z, not as three numbers. If no script answers,
    // the results stay empty.
    CallUtil("CallLuaGetUIMainBattleNodePos",
             {NumberToText(position.x) + "|" + NumberToText(position.y) + "|" + NumberToText(position.z)},
             &results);
    return results;
}

void UIPanelComponent::CallLuaGameMainClearLuaGC() {
    CallScript(GetWorld(), "GameMain", "OnLevelWasLoaded", {}, nullptr);
}

void UIPanelComponent::TriggerGC() {
    constexpr double kInterval = 60;
    // A call that comes too early is dropped, not put off. The count starts at 0, so calls in the
    // first minute do nothing either.
    if (m_LastTriggerGC < kInterval) return;
    m_LastTriggerGC = 0;
    if (ResourceModule* resources = GameEntry::Resource) resources->ReleaseUnused();
    if (Lua* lua = GetWorld().Get<Scripts>().GetLua()) lua->Collect();
    CallLuaGameMainClearLuaGC();
}

// Forms

void UIPanelComponent::LoadAssetAsync(int32_t serial, const std::string& path, const std::string& name,
                                      Ptr<UIProperty> property) {
    // A pooled layout is answered within this call and never enters m_UIFormsBeingLoaded, so
    // IsLoadingUIForm does not see it.
    if (const Ptr<PooledObject> layout = m_InstancePool->Spawn(path)) {
        CallUtil("ProcessAfterFinishLoadAssetSuccess", {layout->GetTarget(), serial});
        return;
    }
    // The serial is all that ties the answer to its request, so one still in use is refused here,
    // before a second load starts.
    if (!m_UIFormsBeingLoaded.try_emplace(serial, OpenUIFormInfo{name, property}).second)
        throw std::invalid_argument("a form with the serial " + std::to_string(serial) + " loads already");
    GameEntry::Resource->Load<Object>(
        path, Constant::AssetPriority::UIFormAsset,
        {On(&UIPanelComponent::OnFormLoaded, this), On(&UIPanelComponent::OnFormFailed, this)}, serial);
}

// Whether nobody wants the form any more.
bool UIPanelComponent::EndLoad(int32_t serial) {
    // Both records go, whatever became of the load, so the serial is free again before the scripts
    // hear of it. The second erase returns 1 if the load had been dropped, else 0.
    m_UIFormsBeingLoaded.erase(serial);
    return m_UIFormsToReleaseOnLoad.erase(serial) > 0;
}

void UIPanelComponent::OnFormLoaded(const std::string& path, Object& layout, float, int32_t serial) {
    // A dropped load gives its layout back, and the scripts get no answer for it.
    if (EndLoad(serial)) return GameEntry::Resource->Unload(&layout);
    // The pool learns of a layout only when its load ends, so two forms with the same path can
    // both be loading. The first to end registers its layout; the second finds that one here, uses
    // it and gives its own back.
    Ptr<PooledObject> entry = m_InstancePool->Spawn(path);
    if (entry) {  // another load of it was quicker
        GameEntry::Resource->Unload(&layout);
    } else {
        const Shared<AssetObject> loaded = AssetObject::Create(path, &layout);
        m_InstancePool->Register(loaded, true);
        entry = loaded.Get();
    }
    CallUtil("ProcessAfterFinishLoadAssetSuccess", {entry->GetTarget(), serial});
}

void UIPanelComponent::OnFormFailed(const std::string&, const Value&, const std::string&, int32_t serial) {
    // The failure of a dropped load is not reported either.
    if (!EndLoad(serial)) CallUtil("ProcessAfterFinishLoadAssetFailed", {serial});
}

void UIPanelComponent::Unspwn(Ptr<Object> layout) {
    if (layout && m_InstancePool) m_InstancePool->Unspawn(layout);
}

static void CheckName(const std::string& name) {
    if (name.empty()) throw std::invalid_argument("UI name is invalid.");
}

bool UIPanelComponent::IsLoadingUIForm(const std::string& name) const {
    CheckName(name);
    // A dropped load still counts until it ends, as it does for BIsLoadingUI.
    return std::ranges::any_of(m_UIFormsBeingLoaded,
                               [&](const auto& load) { return load.second.m_ShowUIName == name; });
}

template <class Is>
void UIPanelComponent::DropLoads(const Is& isDue) {
    // Only notes the serials; the loads run on and keep their entries. As this is a set, dropping
    // a load twice changes nothing.
    for (const auto& [serial, info] : m_UIFormsBeingLoaded)
        if (isDue(info)) m_UIFormsToReleaseOnLoad.insert(serial);
}

void UIPanelComponent::AddUIPanelToReleaseOnLoad(const std::string& name) {
    CheckName(name);
    DropLoads([&](const OpenUIFormInfo& info) { return info.m_ShowUIName == name; });
}

void UIPanelComponent::RemoveAllBeingLoadedUI() {
    DropLoads([](const OpenUIFormInfo&) { return true; });
}

void UIPanelComponent::CloseLoadingUI(Ptr<UIProperty> sameLayer) {
    if (!sameLayer) return;
    DropLoads([&](const OpenUIFormInfo& info) {
        // Loads that were started without a property match no layer and are kept.
        return info.m_Property && info.m_Property->CameraLayer == sameLayer->CameraLayer;
    });
}

// Materials and other layouts

void UIPanelComponent::LoadUIResource(const std::string& material, Object& target) {
    constexpr int kPriority = 40;
    // An empty entry means that the material is wanted but not here yet. If HideUIResource removes
    // it in the meantime, OnMaterialLoaded finds none and gives the material back. An entry that
    // is already filled keeps its material until the new one comes.
    m_UIMaterialResources.try_emplace(material);
    GameEntry::Resource->Load<Material>(
        material, kPriority,
        {On(&UIPanelComponent::OnMaterialLoaded, this), On(&UIPanelComponent::OnMaterialFailed, this)},
        &target);
}

void UIPanelComponent::OnMaterialLoaded(const std::string& key, Material& material, float,
                                        Ptr<Object> target) {
    const auto use = m_UIMaterialResources.find(key);
    const Ptr<Renderer> renderer = target ? target->Get<Renderer>() : nullptr;
    if (use == m_UIMaterialResources.end() || !renderer) return GameEntry::Resource->Unload(&material);
    // An entry holds one load, so the earlier one of the same key is given back before its place
    // is taken.
    if (use->second) GameEntry::Resource->Unload(use->second);
    use->second = &material;
    // The renderer gets a copy of its own; the loaded material is kept only to be unloaded later.
    const Shared<Material> own = material.Clone();
    // A renderer with materials has only its first one replaced.
    if (renderer->GetMaterialCount() == 0) renderer->SetMaterials({own});
    else renderer->SetMaterial(0, own.Get());
}

void UIPanelComponent::OnMaterialFailed(const std::string& key, const Value&, const std::string&,
                                        Ptr<Object> target) {
    if (target) HideUIResource(key);
}

// True also while the material is still loading, since the entry exists from the request on.
bool UIPanelComponent::HideUIResource(const std::string& material) {
    const auto use = m_UIMaterialResources.find(material);
    if (use == m_UIMaterialResources.end()) return false;
    if (use->second) GameEntry::Resource->Unload(use->second);
    m_UIMaterialResources.erase(use);
    return true;
}

void UIPanelComponent::LoadUIPanelAssetAsync(const std::string& path, const LayoutLoaded& done) {
    const auto known = m_otherUIPanel.find(path);
    // A known layout is answered within the call, with 0 seconds. Otherwise done travels with the
    // load to OnPanelLoaded.
    if (known != m_otherUIPanel.end()) return done(known->second.Get(), path, 0, {});
    GameEntry::Resource->Load<Object>(path, 0, {On(&UIPanelComponent::OnPanelLoaded, this)}, done);
}

void UIPanelComponent::OnPanelLoaded(const std::string& path, Object& layout, float seconds,
                                     const LayoutLoaded& done) {
    // Makes an empty entry for a new path. If two loads of one path overlap, the later one takes
    // the place and the earlier one is given back.
    Ref<Object>& known = m_otherUIPanel[path];
    if (known) GameEntry::Resource->Unload(known);
    known = &layout;
    // Called after the layout is stored, so a request for the same path from within done is
    // answered from the map.
    done(&layout, path, seconds, {});
}

void UIPanelComponent::ClearOtherUIPanelDic() {
    // The map is emptied before the first Unload, so nothing that runs during the loop can find a
    // layout that is being given back.
    for (const auto& [path, layout] : std::exchange(m_otherUIPanel, {})) GameEntry::Resource->Unload(layout);
}

// What lies below it

void UIPanelComponent::ActiveUICamera() {
    // The path starts at this component's own object. Without that child, or a camera on it,
    // nothing happens.
    const Ptr<Object> holder = GetObject().FindChild("UI Root/UICamera_0");
    if (const Ptr<Camera> camera = holder ? holder->Get<Camera>() : nullptr) camera->SetEnabled(true);
}

// A missing child is no error, so clearing twice does no harm.
void UIPanelComponent::DestroyChild(const char* path) {
    if (const Ptr<Object> child = GetObject().FindChild(path)) child->Destroy();
}

}  // namespace game
