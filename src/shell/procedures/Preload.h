#pragma once

#include "shell/procedures/StartStep.h"

namespace game {

class Object;
class TextAsset;

// Reads which assets the start loads, and for what: lines "start path|asset", which end with CR LF.
class ProcedureInitStartPath final : public StartStep {
public:
    static const ClassOf<ProcedureInitStartPath, Procedure> s_Class;

private:
    void Begin() override;
    void GoOn(ProcedureModule& machine) override;
    void OnListLoaded(const std::string& key, TextAsset& list);
};

// Loads what has to be there before any script runs: config tables, shaders, and the interface's templates.
class ProcedurePreload final : public StartStep {
public:
    static const ClassOf<ProcedurePreload, Procedure> s_Class;

private:
    void Begin() override;
    void GoOn(ProcedureModule& machine) override;

    template <class T>
    void Load(const std::string& key, void (ProcedurePreload::*onLoaded)(const std::string&, T&));

    void OnUIRelation(const std::string& key, Object& relation);
    void OnConfig(bool isWhole, const std::string& tables);
    void OnUIMask(const std::string& key, Object& mask);
    void OnOtherUI(const std::string& key, Object& other);
    void OnShader(const std::string& key, Asset& shader);
    void OnDamagePrefab(const std::string& key, Object& prefab);
    void OnHPChangePrefab(const std::string& key, Object& prefab);
};

}  // namespace game
