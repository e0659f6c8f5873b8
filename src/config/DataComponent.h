#pragma once

#include <memory>
#include <typeinfo>

#include "framework/Module.h"

namespace game {

// State of the running game that has one object for the whole run.
class DataBase : public Live {
public:
    ~DataBase() override = default;
    virtual void Init() = 0;  // once, when it has been made
    virtual void Clear() = 0;
    virtual void OnUpdate(float /*seconds*/, float /*unscaledSeconds*/) {}
    virtual void Shutdown() {}
};

// Holds these objects and finds them by their class; a new one gets a line in OnCreated.
class DataComponent final : public Module {
public:
    static const ClassOf<DataComponent, Module> s_Class;

    template <class T>
    T& Add() {
        const auto& data = m_Datas.emplace_back(std::make_unique<T>());
        data->Init();
        return static_cast<T&>(*data);
    }

    template <class T>
    T& GetData() const {
        return static_cast<T&>(Find(typeid(T)));
    }

    // For scripts, by the class's name.
    DataBase& GetDataByName(const std::string& name) const;
    std::vector<DataBase*> GetDatas() const;

    void Clear();
    void Shutdown();  // from now on they are only found, neither updated nor cleared

private:
    void OnCreated() override;
    void OnUpdate() override;
    DataBase& Find(const std::type_info& type) const;  // throws when there is none

    std::vector<std::unique_ptr<DataBase>> m_Datas;
    bool m_IsShutDown = false;
};

}  // namespace game
