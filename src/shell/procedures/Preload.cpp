/*
 * Runs two steps of the start, one after the other. ProcedureInitStartPath reads a text list,
 * groups its asset paths by start path and hands the groups to GameEntry::Builtin;
 * ProcedurePreload then asks there for the shaders and prefabs of certain start paths, and loads
 * them along with the interface templates and the config tables. Each piece of work is announced
 * with Expect under a key, and its callback settles that same key. GoOn leads from the first step
 * to the second, and from there to the Lua scripts.
 */
#include "shell/procedures/Preload.h"

#include "base/OrderedMap.h"
#include "common/AssetUtility.h"
#include "common/BuiltinDataComponent.h"
#include "common/GameEntry.h"
#include "common/StringUtil.h"
#include "config/ConfigComponent.h"
#include "framework/BaseModule.h"
#include "framework/ResourceModule.h"
#include "hud/UIHUDManager.h"
#include "shell/ApplyTables.h"
#include "shell/InitForm.h"
#include "shell/procedures/LuaScripts.h"
#include "ui/UIHelpers.h"
#include "ui/UIPanelComponent.h"
#include "ui/UIPrefabLoader.h"

namespace game {

const ClassOf<ProcedureInitStartPath, Procedure> ProcedureInitStartPath::s_Class{"ProcedureInitStartPath"};
const ClassOf<ProcedurePreload, Procedure> ProcedurePreload::s_Class{"ProcedurePreload"};

static constexpr const char* kStartPathList = "Assets/Asset/Config/PathCollection.txt";

void ProcedureInitStartPath::Begin() {
    GameEntry::Base->SetIsNeedInitStart(false);
    GameEntry::Builtin->ClearStartAssetInfo();
    // The key is announced before the load is asked for, so that the callback finds it expected
    // however soon it comes.
    Expect(kStartPathList);
    GameEntry::Resource->Load<TextAsset>(
        kStartPathList, 0,
        {On(&ProcedureInitStartPath::OnListLoaded, this), On(&ProcedureInitStartPath::OnLoadFailed, this)});
}

void ProcedureInitStartPath::OnListLoaded(const std::string& key, TextAsset& list) {
    // The lines of one start path need not stand together: "a|x", "b|y", "a|z" become a with x and
    // z, and b with y, and each start path is handed over once with its whole list.
    OrderedMap<std::string, std::vector<std::string>> groups;
    for (const std::string& line : StringUtil::SplitRemoveEmpty(list.GetText(), "\r\n")) {
        const std::vector<std::string> entry = StringUtil::Split(line, "|");
        // A line with more or fewer than two fields is passed over without a message, as "a|b|c"
        // would be.
        if (entry.size() == 2) groups[entry[0]].push_back(entry[1]);
    }
    for (const auto& [startPath, assets] : groups) GameEntry::Builtin->SetStartAssetInfos(startPath, assets);
    // The groups hold their own strings and have been handed over by now, so the text is no longer
    // needed.
    GameEntry::Resource->Unload(&list);
    Finish(key);
}

void ProcedureInitStartPath::GoOn(ProcedureModule& machine) { machine.ChangeTo<ProcedurePreload>(); }

// An asset that two lists name is loaded once.
template <class T>
void ProcedurePreload::Load(const std::string& key,
                            void (ProcedurePreload::*onLoaded)(const std::string&, T&)) {
    if (!Expect(key)) return;
    // T follows from the callback's second parameter, so callers need not name it. Each callback
    // has to settle the key it is given.
    GameEntry::Resource->Load(key, 0, {On(onLoaded, this), On(&ProcedurePreload::OnLoadFailed, this)});
}

void ProcedurePreload::Begin() {
    InitForm::ShowProgress("正在预加载资源中", 70);
    GameEntry::UI->ClearUIRelation();
    Load(AssetUtility::UI::GetUIRelationPath(), &ProcedurePreload::OnUIRelation);

    // This key is no asset path: LoadConfig reports once for the tables together, and OnConfig
    // settles the key.
    Expect("Config");
    GameEntry::Config->Clear();
    GameEntry::Config->LoadConfig(On(&ProcedurePreload::OnConfig, this));

    Load(AssetUtility::UI::GetUIMaskRootPath(), &ProcedurePreload::OnUIMask);
    GameEntry::UI->ClearOtherUI();
    Load(AssetUtility::UI::GetOtherUIPath(), &ProcedurePreload::OnOtherUI);

    constexpr const char* kShaders = "Assets/Asset/Shader/CharacterShader/Mat";
    // These two join the group before it is read below, so the same loop loads them even if the
    // path list leaves them out.
    for (const char* shader : {"AlphaTest-Diffuse_DoubleFace.shader", "DynamicGrass.shader"})
        GameEntry::Builtin->AddStartAsset(kShaders, std::string("Assets/Asset/Shader/SceneShader/") + shader);
    for (const std::string& shader : GameEntry::Builtin->GetAllAsset(kShaders))
        if (shader.ends_with(".shader")) Load(shader, &ProcedurePreload::OnShader);
}

void ProcedurePreload::OnUIRelation(const std::string& key, Object& relation) {
    // The copy is what gets the name and the pose, and m_pRelationship comes from the copy too,
    // not from the loaded asset.
    Object& copy = relation.Copy(GameEntry::UI->GetObject());
    copy.SetName("UIRelation");
    copy.SetLocalPose({}, {}, {1, 1, 1});
    GameEntry::UI->m_pRelationship = copy.Get<UIRelationship>();
    Finish(key);
}

void ProcedurePreload::OnConfig(bool isWhole, const std::string& tables) {
    // Runs even when the tables are not whole, and before the key is settled, so that whatever
    // follows the last key finds them applied.
    ApplyTables();
    isWhole ? Finish("Config") : Fail("Config", tables);
}

void ProcedurePreload::OnUIMask(const std::string& key, Object& mask) {
    UIPrefabLoader::Singleton().SetMaskRoot(&mask);
    Finish(key);
}

void ProcedurePreload::OnOtherUI(const std::string& key, Object& other) {
    other.Copy(*GameEntry::UI->GetObject().FindChild("UI Root")).SetName("OtherUI");
    for (const char* startPath :
         {"Assets/Asset/UI/UIPrefab/UIUnit/DamagePrefab", "Assets/Asset/UI/UIPrefab/UIUnit/UIFightUnit"})
        for (const std::string& prefab : GameEntry::Builtin->GetAllAsset(startPath))
            Load(prefab, &ProcedurePreload::OnDamagePrefab);
    // The prefabs' keys must be expected before this one is settled below. The other way round,
    // nothing might be left to wait for, and the step could go on without them.
    Load(AssetUtility::UI::GetHPChangePrefabPath(), &ProcedurePreload::OnHPChangePrefab);
    Finish(key);
}

void ProcedurePreload::OnShader(const std::string& key, Asset& shader) {
    UIPrefabLoader::Singleton().SetShader(key, shader);
    Finish(key);
}

void ProcedurePreload::OnDamagePrefab(const std::string& key, Object& prefab) {
    // Without a HUD the prefab is not passed on, but its key is still settled, so the step does
    // not wait for it.
    if (const Ptr<UIHUDManager> hud = UIHUDManager::Singleton()) hud->SetDamagePrefab(key, prefab);
    Finish(key);
}

void ProcedurePreload::OnHPChangePrefab(const std::string& key, Object& prefab) {
    if (const Ptr<UIHUDManager> hud = UIHUDManager::Singleton()) hud->SetHPChangePrefab(prefab);
    Finish(key);
}

void ProcedurePreload::GoOn(ProcedureModule& machine) { machine.ChangeTo<ProcedureLoadLuaScripts>(); }

}  // namespace game
