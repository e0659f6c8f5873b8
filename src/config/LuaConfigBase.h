#pragma once

#include <unordered_map>

#include "core/Class.h"

namespace game {

class LuaTable : public Live {
public:
    virtual void Clear() = 0;
    static void ClearAll();  // new scripts fill them anew

protected:
    LuaTable();
};

// A table whose rows scripts add, one by one. Like the others, tables and rows live until the program ends.
//     local row = PetInformationInfo()
//     row.Pet_ID = 7
//     DataConfigPetInformationInfoList.Singleton():AddInfo(7, row)
template <class Self, class Info>
class LuaConfigBase : public LuaTable {
public:
    // The one that was made last.
    static Self& Singleton() {
        if (!s_Instance) new Self;
        return static_cast<Self&>(*s_Instance);
    }

    void AddInfo(int32_t id, Info& row) {  // the first row of an id is the one that is found
        static auto& kept = *new std::vector<Shared<Info>>;
        kept.push_back(&row);
        m_Info.push_back(&row);
        m_InfoDics.emplace(id, &row);
    }
    const std::vector<Shared<Info>>& GetAllInfo() const { return m_Info; }  // as they were added
    static Member ListForScripts() {  // GetAllInfo: they change the list where it lies
        Member list = Field("GetAllInfo", &LuaConfigBase::m_Info);
        list.m_Sort = Member::Sort::Method;
        return list;
    }
    Info* GetInfoById(int32_t id) const {
        const auto found = m_InfoDics.find(id);
        return found == m_InfoDics.end() ? nullptr : found->second;
    }
    void Clear() override {
        m_Info.clear();
        m_InfoDics.clear();
    }

protected:
    LuaConfigBase() {
        if constexpr (detail::HasTable<Self>) m_Class = &Self::s_Class;
        s_Instance = this;
    }

private:
    static inline LuaConfigBase* s_Instance = nullptr;

    std::vector<Shared<Info>> m_Info;
    std::unordered_map<int32_t, Info*> m_InfoDics;
};

}  // namespace game
