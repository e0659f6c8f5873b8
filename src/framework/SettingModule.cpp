/*
 * Lists the settings module's methods by name for its class description; the work itself is done
 * inline in the header.
 */
#include "framework/SettingModule.h"

namespace game {

using Name = const std::string&;

// Each getter stands twice under one name, with and without a fallback, and Overload picks the one
// by its parameter types. The getters that take an Option are not listed.
const ClassOf<SettingModule, Module> SettingModule::s_Class{
    "SettingModule",
    Method("GetBool", Overload<Name>(&SettingModule::GetBool)),
    Method("GetBool", Overload<Name, bool>(&SettingModule::GetBool)),
    Method("GetInt", Overload<Name>(&SettingModule::GetInt)),
    Method("GetInt", Overload<Name, int>(&SettingModule::GetInt)),
    Method("GetFloat", Overload<Name>(&SettingModule::GetFloat)),
    Method("GetFloat", Overload<Name, float>(&SettingModule::GetFloat)),
    Method("GetText", Overload<Name>(&SettingModule::GetText)),
    Method("GetText", Overload<Name, const std::string&>(&SettingModule::GetText)),
    Method("SetBool", &SettingModule::SetBool),
    Method("SetInt", &SettingModule::SetInt),
    Method("SetFloat", &SettingModule::SetFloat),
    Method("SetText", &SettingModule::SetText),
    Method("Has", &SettingModule::Has),
    Method("Remove", &SettingModule::Remove),
    Method("Refresh", &SettingModule::Refresh),
    Method("Save", &SettingModule::Save),
};

}  // namespace game
