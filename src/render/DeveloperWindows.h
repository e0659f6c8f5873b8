#pragma once

#include "engine/DeveloperGui.h"
#include "engine/World.h"
#include "widget/DrawList.h"

struct ImGuiContext;

namespace game {

// Shows the developer windows: give it to DebuggerModule::SetGui() and to the Painter.
class DeveloperWindows final : public DeveloperGui {
public:
    explicit DeveloperWindows(World& world);
    ~DeveloperWindows() override;

    const DrawList& Draw();  // what was asked for since the last call; good until the next one

    void BeginWindow(std::string_view title) override;
    void EndWindow() override;
    void BeginRow() override { Begin(Order::Row); }
    void EndRow() override { End(); }
    void BeginColumn() override { Begin(Order::Column); }
    void EndColumn() override { End(); }
    void BeginBox() override;
    void EndBox() override;
    Vec2 BeginScroll(Vec2 position, float height) override;
    void EndScroll() override;
    void Label(std::string_view text, float width) override;
    bool Button(std::string_view text, const ButtonLook& look) override;
    std::string TextField(std::string_view text, float width) override;

private:
    enum class Order : uint8_t { Column, Row };
    struct Group {
        Order m_Order;
        bool m_IsEmpty = true;
    };
    void BeginFrame();
    void SendInput() const;
    void LoadFont();
    void Next();  // moves to where the next thing stands
    void Begin(Order order);
    void End();

    World& m_World;
    ImGuiContext* m_Context;
    bool m_IsOpen = false;  // a frame has begun
    std::vector<Group> m_Groups;
    std::vector<Vec2> m_Scrolls;  // where each scroll view of the last frame stood, in order
    size_t m_Scroll = 0;
    int m_Id = 0;
    Shared<Texture> m_Letters{new Texture};
    DrawList m_List;
};

}  // namespace game
