/*
 * Supplies a small game component and its records for the script tests, with fields and methods of
 * many different types, so that each conversion between Lua and C++ has something to work on. The
 * methods are simple enough that their results can be told in advance.
 */
#pragma once

#include <optional>
#include <tuple>

#include "engine/Object.h"

namespace game {

enum class Camp { Red, Blue };
std::span<const EnumName> NamesOf(Camp);

struct Ware {
    static const ClassOf<Ware> s_Class;
    std::string m_Name;
    int32_t m_Price = 0;
    std::vector<int32_t> m_Sizes;
    Ref<Object> m_Place;
    // A ware may hold wares, so a Lua table that contains itself would never end when converted;
    // the conversion has to limit the depth.
    std::vector<Ware> m_Parts;
};

// Lives as long as somebody holds it.
class Ticket : public Counted {
public:
    static const ClassOf<Ticket> s_Class;
    // The number of tickets now alive, which shows when Lua or C++ has let go of one.
    static inline int s_Count = 0;
    Ticket() : Counted(&s_Class) { ++s_Count; }
    ~Ticket() override { --s_Count; }
    int32_t m_Number = 0;
};

// Has a member of every sort that scripts can reach.
class Shop : public Component {
public:
    static const ClassOf<Shop, Component> s_Class;

    std::string Hide(Camp camp) { return camp == Camp::Blue ? "blue ones" : "red ones"; }
    // Camp.Blue and 1 share a number, so the differing texts show which overload was chosen.
    std::string Hide(int32_t id) { return "number " + std::to_string(id); }
    // Reaches Lua as two results, not as one table.
    std::tuple<bool, std::string> Ask(int32_t number) const { return {number > 0, "answer"}; }
    int32_t Sum(const std::vector<int32_t>& numbers) const;
    std::string Describe(const Ware& ware) const { return ware.m_Name + NumberOf(ware); }
    // No number in gives none out: 3 becomes 1.5, nil stays nil.
    std::optional<float> Half(std::optional<float> number) const {
        return number ? std::optional(*number / 2) : std::nullopt;
    }
    std::vector<Object*> GetAll() const { return GetObject().GetChildren(); }
    Shared<Ticket> Sell() const { return new Ticket; }
    std::string KindOf(const Value& value) const { return value ? value.GetType()->Name() : "nothing"; }

    std::vector<int32_t> m_Prices;
    std::vector<Ware> m_Wares;
    Ware m_Best;
    std::vector<Ref<Object>> m_Guests;
    OrderedMap<int32_t, std::string> m_Names;
    std::map<std::string, std::vector<int32_t>> m_Groups;
    uint32_t m_Mask = 0;
    int64_t m_Big = 0;
    uint64_t m_Huge = 0;
    int32_t m_Small = 0;
    std::optional<int32_t> m_Limit;
    ScriptRef m_Sold;
    Camp m_Camp = Camp::Red;

    static int32_t GetOpen() { return s_Open; }
    static void SetOpen(int32_t open) { s_Open = open; }

private:
    static std::string NumberOf(const Ware& ware) { return " " + std::to_string(ware.m_Price); }
    // Belongs to the class, so a value set by one test is still there in the next.
    static inline int32_t s_Open = 0;
};

std::span<const ClassInfo* const> ShopClasses();

}  // namespace game
