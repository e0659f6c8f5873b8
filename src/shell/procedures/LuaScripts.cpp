#include "shell/procedures/LuaScripts.h"

#include "common/BuiltinDataComponent.h"
#include "common/Constant.h"
#include "common/GameEntry.h"
#include "common/StringUtil.h"
#include "framework/BaseModule.h"
#include "shell/InitForm.h"
#include "shell/lua/LuaComponent.h"
#include "shell/procedures/ProcedureMain.h"

namespace game {

const ClassOf<ProcedureLoadLuaScripts, Procedure> ProcedureLoadLuaScripts::s_Class{"ProcedureLoadLuaScripts"};
const ClassOf<ProcedureExecLuaScripts, Procedure> ProcedureExecLuaScripts::s_Class{"ProcedureExecLuaScripts"};

void ProcedureLoadLuaScripts::Begin() {
    InitForm::ShowProgress("正在加载脚本", 90);
    LuaComponent& lua = *GameEntry::Lua;
    lua.Init();
    if (GameEntry::Base->IsDeveloperResourceMode()) return;
    const std::string folder = LuaComponent::GetLuaAssetPathPrefix();
    for (const std::string& asset : GameEntry::Builtin->GetAllAsset(folder)) {
        const std::string file =
            StringUtil::Replace(asset.substr(folder.size()), LuaComponent::LuaAssetExtInBundle, "");
        Expect(file);
        lua.LoadFile(asset, file, On(&ProcedureLoadLuaScripts::OnLoaded, this),
                     On(&ProcedureLoadLuaScripts::OnLoadFailed, this));
    }
}

void ProcedureLoadLuaScripts::GoOn(ProcedureModule& machine) { machine.ChangeTo<ProcedureExecLuaScripts>(); }

void ProcedureExecLuaScripts::Begin() {
    InitForm::ShowProgress("正在执行脚本", 100);
    GameEntry::Lua->StartLuaVM();
    GameEntry::Lua->StartMain();
    if (!GameEntry::Lua->GetTable("ProcedureLogin"))
        throw std::runtime_error("the scripts have no table ProcedureLogin");
}

void ProcedureExecLuaScripts::GoOn(ProcedureModule& machine) {
    if (const Ptr<InitForm> screen = InitForm::Instance()) screen->DestroySelf();
    machine.SetData(Constant::ProcedureData::NextProcedureId, "ProcedureLogin");
    machine.SetData(Constant::ProcedureData::NextLevelId, 0);
    machine.ChangeTo<ProcedureMain>();
}

}  // namespace game
