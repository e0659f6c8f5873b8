/*
 * Describes the test classes to the script layer: which names Lua sees and which C++ members stand
 * behind them. ShopClasses gathers the descriptions, and the tests hand them to a World when they
 * build it. A member that is not listed here cannot be reached by name from a script.
 */
#include "script/Shop.h"

#include <numeric>

#include "script/ScriptTable.h"

namespace game {

std::span<const EnumName> NamesOf(Camp) {
    // Static, because the span only points to the names. The numbers must match the order of the
    // enumerators in Camp.
    static constexpr EnumName names[] = {{"Red", 0}, {"Blue", 1}};
    return names;
}

const ClassOf<Ware> Ware::s_Class{
    "Ware",
    Field("Name", &Ware::m_Name),
    Field("Price", &Ware::m_Price),
    Field("Sizes", &Ware::m_Sizes),
    Field("Place", &Ware::m_Place),
    Field("Parts", &Ware::m_Parts),
};

const ClassOf<Ticket> Ticket::s_Class{"Ticket", Field("Number", &Ticket::m_Number)};

// Hide is listed twice under one name; the arguments of a call decide which of the two runs.
const ClassOf<Shop, Component> Shop::s_Class{
    "Shop",
    Method("Hide", Overload<Camp>(&Shop::Hide)),
    Method("Hide", Overload<int32_t>(&Shop::Hide)),
    Method("Ask", &Shop::Ask),
    Method("Sum", &Shop::Sum),
    Method("Describe", &Shop::Describe),
    Method("Half", &Shop::Half),
    Method("GetAll", &Shop::GetAll),
    Method("Sell", &Shop::Sell),
    Method("KindOf", &Shop::KindOf),
    Field("Prices", &Shop::m_Prices),
    Field("Wares", &Shop::m_Wares),
    Field("Best", &Shop::m_Best),
    Field("Guests", &Shop::m_Guests),
    Field("Names", &Shop::m_Names),
    Field("Groups", &Shop::m_Groups),
    Field("Mask", &Shop::m_Mask),
    Field("Big", &Shop::m_Big),
    Field("Huge", &Shop::m_Huge),
    Field("Small", &Shop::m_Small),
    Field("Limit", &Shop::m_Limit),
    Field("Sold", &Shop::m_Sold),
    Field("Camp", &Shop::m_Camp),
    Property("Open", &Shop::GetOpen, &Shop::SetOpen),
};

int32_t Shop::Sum(const std::vector<int32_t>& numbers) const {
    // An empty list gives 0.
    return std::accumulate(numbers.begin(), numbers.end(), 0);
}

std::span<const ClassInfo* const> ShopClasses() {
    // Static for the same reason as the names: the caller receives a view, not a copy.
    static const ClassInfo* const classes[] = {&Ware::s_Class, &Ticket::s_Class, &Shop::s_Class,
                                               &ScriptTable::s_Class};
    return classes;
}

}  // namespace game
