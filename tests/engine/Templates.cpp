#include <gtest/gtest.h>

#include <cstdlib>
#include <random>

#include "base/Log.h"
#include "engine/Layers.h"
#include "engine/World.h"

namespace game {
namespace {

enum class Mood { Calm, Angry };
std::span<const EnumName> NamesOf(Mood) {
    static constexpr EnumName names[] = {{"Calm", 0}, {"Angry", 1}};
    return names;
}

struct Part {
    static const ClassOf<Part> s_Class;
    std::string m_Name;
    Ref<Object> m_Place;
};
const ClassOf<Part> Part::s_Class{"Part", Field("Name", &Part::m_Name), Field("Place", &Part::m_Place)};

class Form : public Component {
public:
    static const ClassOf<Form, Component> s_Class;
    std::vector<Part> m_Parts;
    OrderedMap<std::string, Ref<Form>> m_Friends;
    std::map<int32_t, std::vector<float>> m_Rows;
    uint32_t m_Mask = 0;
    int32_t m_Count = 0;
    int64_t m_Big = 0;
    Mood m_Mood = Mood::Calm;
    Color m_Color;
};
const ClassOf<Form, Component> Form::s_Class{
    "Form",
    Field("Parts", &Form::m_Parts),
    Field("Friends", &Form::m_Friends),
    Field("Rows", &Form::m_Rows),
    Field("Mask", &Form::m_Mask),
    Field("Count", &Form::m_Count),
    Field("Big", &Form::m_Big),
    Field("Mood", &Form::m_Mood),
    Field("Color", &Form::m_Color),
};
const ClassInfo* const kClasses[] = {&Form::s_Class, &Part::s_Class};

struct Templates : testing::Test {
    World m_World{kClasses};
    Templates() { TakeLog(); }
};

constexpr const char* kForm = R"(
name: 表单
layer: Wall
euler: [0, 90, 0]
components:
  - Form:
      Parts: [{Name: 头, Place: 左 (1)/Head}, {Place: .}]
      Friends: {b: 左 (1), a: .}
      Rows: {3: [1, 2.5]}
      Mask: [Ground, Camera_9]
      Big: 9007199254740993
      Mood: Angry
      Color: "#ff000080"
children:
  - name: 左 (1)
    euler: [0, 90, 0]
    components: [Form]
    children: [{name: Head}]
)";

TEST_F(Templates, WhatNamesNoLayerLiesOnItsParents) {
    const Ptr<Object> form = m_World.ReadTemplate(R"(
children:
  - {name: A, children: [{name: AA}]}
  - {name: B, layer: Wall, children: [{name: BB}]}
layer: Camera_3
)",
                                                  "form");
    EXPECT_EQ(form->GetName(), "form");
    for (const auto& [path, layer] :
         {std::pair("A", "Camera_3"), {"A/AA", "Camera_3"}, {"B", "Wall"}, {"B/BB", "Wall"}})
        EXPECT_EQ(layers::NameOf(form->FindChild(path)->GetLayer()), layer) << path;
}

TEST_F(Templates, FieldsOfAllKindsLeadIntoTheCopy) {
    const Ptr<Object> original = m_World.ReadTemplate(kForm, "form.template");
    EXPECT_EQ(TakeLog(), "");
    Object& copy = original->Copy(m_World.GetRoot());
    const Form& form = *copy.Get<Form>();
    Object* left = copy.FindChild("左 (1)");
    EXPECT_EQ(copy.GetName() + form.m_Parts[0].m_Name, "表单头");
    EXPECT_EQ(copy.GetLayer(), layers::Wall);
    EXPECT_EQ(left->GetLocalEuler(), (Vec3{0, 90, 0}));
    EXPECT_EQ(form.m_Parts[0].m_Place, left->FindChild("Head"));
    EXPECT_EQ(form.m_Parts[1].m_Place, &copy);
    EXPECT_EQ(form.m_Friends.begin()->second, left->Get<Form>());
    EXPECT_EQ(form.m_Rows.at(3), (std::vector{1.0f, 2.5f}));
    EXPECT_EQ(form.m_Mask, layers::MaskOf(layers::Ground, layers::Tips));
    EXPECT_EQ(form.m_Big, 9007199254740993);
    EXPECT_EQ(form.m_Mood, Mood::Angry);
    EXPECT_EQ(form.m_Color.r, 1);
}

TEST_F(Templates, EveryMistakeIsNamedWithItsLine) {
    const std::pair<const char*, const char*> cases[] = {
        {"a: [", "t:1: end of sequence flow not found"},
        {"[1]", "t: expected an object with name, components, children"},
        {"layer: Sky", "t:1: layer: expected a layer, got 'Sky'"},
        {"position: [1, 2]", "t:1: position: expected 3 numbers"},
        {"active: perhaps", "t:1: active: expected true or false, got 'perhaps'"},
        {"children: 5", "t:1: children: expected a list"},
        {"children:\n  - 5", "t:2: expected an object with name, components, children"},
        {"children:\n  - {from: x.template}",
         "x.template: there is no such file\nt:2: from: cannot copy 'x.template'"},
        {"components:\n  - []", "t:2: expected a component such as `Sprite: {Width: 3}`"},
        {"components:\n  - Part", "t:2: there is no component 'Part'"},
        {"components:\n  - Form: 3", "t:2: expected the fields of Form"},
        {"components:\n  - Form:\n      Rows:\n        3:\n          - x",
         "t:5: Form.Rows: expected a number, got 'x'"},
        {"components:\n  - Form: {Count: 1.5}", "t:2: Form.Count: expected a whole number, got '1.5'"},
        {"components:\n  - Form: {Count: 3000000000}",
         "t:2: Form.Count: expected a smaller number, got '3000000000'"},
        {"components:\n  - Form: {Mood: Glad}", "t:2: Form.Mood: expected a Mood, got 'Glad'"},
        {"components:\n  - Form: {Mask: [Sky]}", "t:2: Form.Mask: expected a layer, got 'Sky'"},
        {"components:\n  - Form: {Parts: [{Size: 3}]}", "t:2: Form.Parts: Part has no member 'Size'"},
        {"components:\n  - Form: {Friends: {a: Nobody}}",
         "t:2: Form.Friends: there is no object 'Nobody' below"},
        {"set: {Nobody: {layer: 3}}", "t:1: Nobody: there is no such object below"},
        {"set: {Form.Count: 3}", "t:1: Form.Count: expected Child/Component.Field"},
        {"&a children: [*a]", "t:1: expected an object with name, components, children"},
    };
    for (const auto& [text, log] : cases) {
        m_World.ReadTemplate(text, "t");
        EXPECT_EQ(TakeLog(), std::string(log) + "\n") << text;
    }
}

TEST_F(Templates, AFileThatHoldsItselfEnds) {
    for (const char* piece : {"[", "{a: ", "- ", "? ", "children: [{"}) {
        std::string deep;
        for (int i = 0; i < 30000; ++i) deep += piece;
        EXPECT_FALSE(m_World.ReadTemplate(deep, "t")) << piece;
    }
    TakeLog();
    m_World.ReadTemplate("&a\nname: x\nchildren: [*a, *a]", "t");
    EXPECT_EQ(TakeLog(), "t: too large or too deep; does it hold itself?\n");
}

// The sanitizers watch. `CHAOS=100000 test-engine --gtest_filter=Templ*` does it for minutes.
TEST_F(Templates, DamagedOnesDoNoHarm) {
    const char* rounds = std::getenv("CHAOS");
    std::mt19937 random(7);
    const auto below = [&](size_t end) { return random() % end; };
    constexpr const char* kPieces[] = {"\n",         "  ",
                                       "- ",         ": ",
                                       "{",          "}",
                                       "[",          "]",
                                       "&a ",        "*a",
                                       "~",          "from: t.template",
                                       "set: ",      "like: x",
                                       "..",         "'",
                                       "\"",         "#",
                                       "\xff",       "<<: *a",
                                       "-1",         "99999999999999999999",
                                       "!!binary ",  "|",
                                       "? ",         "Form: ",
                                       "children: ", "%YAML 9\n",
                                       "---\n"};
    for (int round = rounds ? std::atoi(rounds) : 1000; round > 0; --round) {
        std::string text = kForm;
        for (size_t count = 1 + below(8); count > 0; --count) {
            const size_t at = below(text.size()), size = below(20);
            switch (below(4)) {
                case 0: text.erase(at, size); break;
                case 1: text.insert(at, kPieces[below(std::size(kPieces))]); break;
                case 2: text.insert(at, text.substr(below(text.size()), size * 3)); break;
                case 3: text[at] = static_cast<char>(below(256)); break;
            }
        }
        World world(kClasses);
        if (const Ptr<Object> made = world.ReadTemplate(text, "t")) made->Copy(world.GetRoot());
        world.Step(0.02f);
        TakeLog();
    }
}

}  // namespace
}  // namespace game
