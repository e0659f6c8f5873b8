#include "render/DeveloperWindows.h"

#include <imgui.h>

#include <algorithm>

#include "engine/Settings.h"
#include "engine/picture/Picture.h"

namespace game {
namespace {

constexpr float kTextSize = 18;
constexpr float kAbove = (DeveloperGui::kHeight - kTextSize) / 2;  // a row's text
constexpr char kFont[] = "UI/Fonts/NotoSansCJKsc-Bold.otf";

constexpr std::pair<int, Key> kKeys[] = {
    {ImGuiKey_Tab, Key::Tab},     {ImGuiKey_LeftArrow, Key::Left}, {ImGuiKey_RightArrow, Key::Right},
    {ImGuiKey_UpArrow, Key::Up},  {ImGuiKey_DownArrow, Key::Down}, {ImGuiKey_Home, Key::Home},
    {ImGuiKey_End, Key::End},     {ImGuiKey_Delete, Key::Delete},  {ImGuiKey_Backspace, Key::Backspace},
    {ImGuiKey_Enter, Key::Enter}, {ImGuiKey_Escape, Key::Escape},  {ImGuiKey_KeyPadEnter, Key::KeypadEnter},
};

// Texts of the game are no C strings.
int Resize(ImGuiInputTextCallbackData* data) {
    std::string& text = *static_cast<std::string*>(data->UserData);
    if (data->EventFlag == ImGuiInputTextFlags_CallbackResize) {
        text.resize(static_cast<size_t>(data->BufTextLen));
        data->Buf = text.data();
    }
    return 0;
}

ImU32 ColorOf(bool isBold) { return isBold ? IM_COL32(255, 255, 255, 255) : IM_COL32(214, 208, 232, 255); }

// Takes the next piece off a text that may hold <b>...</b>.
std::string_view TakePiece(std::string_view& text, bool& isBold) {
    for (;;) {
        const std::string_view mark = isBold ? "</b>" : "<b>";
        const size_t at = std::min(text.find(mark), text.size());
        const std::string_view piece = text.substr(0, at);
        if (at > 0) {
            text.remove_prefix(at);
            return piece;
        }
        if (text.empty()) return {};
        text.remove_prefix(mark.size());
        isBold = !isBold;
    }
}

}  // namespace

DeveloperWindows::DeveloperWindows(World& world) : m_World(world), m_Context(ImGui::CreateContext()) {
    ImGuiIO& io = ImGui::GetIO();
    io.IniFilename = nullptr;
    for (const auto& [known, key] : kKeys) io.KeyMap[known] = static_cast<int>(key);
    ImGuiStyle& style = ImGui::GetStyle();
    style.WindowRounding = style.FrameRounding = style.ChildRounding = 6;
    style.FramePadding.y = kAbove;
    style.Colors[ImGuiCol_WindowBg] = {0.10f, 0.07f, 0.20f, 0.92f};
    style.Colors[ImGuiCol_TitleBgActive] = {0.29f, 0.24f, 0.55f, 1};
    style.Colors[ImGuiCol_Button] = {0.29f, 0.24f, 0.55f, 1};
    style.Colors[ImGuiCol_ButtonHovered] = {0.38f, 0.32f, 0.68f, 1};
}

DeveloperWindows::~DeveloperWindows() { ImGui::DestroyContext(m_Context); }

// Letters are drawn when a window is first opened, since there are thousands.
void DeveloperWindows::LoadFont() {
    ImFontAtlas& fonts = *ImGui::GetIO().Fonts;
    const Content& content = m_World.GetAssets().GetContent();
    fonts.Flags |= ImFontAtlasFlags_NoPowerOfTwoHeight;
    std::string font;  // until the letters are drawn
    if (content.Has(kFont)) {
        font = content.Read(kFont);
        ImFontConfig settings;
        settings.FontDataOwnedByAtlas = false;
        fonts.AddFontFromMemoryTTF(font.data(), static_cast<int>(font.size()), kTextSize, &settings,
                                   fonts.GetGlyphRangesChineseSimplifiedCommon());
    }
    unsigned char* alphas = nullptr;
    int width = 0, height = 0;
    fonts.GetTexDataAsAlpha8(&alphas, &width, &height);
    m_Letters->m_Width = width;
    m_Letters->m_Height = height;
    for (int i = 0; i < width * height; ++i)
        m_Letters->m_Pixels.insert(m_Letters->m_Pixels.end(), 4, alphas[i]);
    fonts.ClearTexData();
    fonts.SetTexID(m_Letters.Get());
}

void DeveloperWindows::SendInput() const {
    ImGuiIO& io = ImGui::GetIO();
    Input& input = m_World.GetInput();
    const Vec2 size = m_World.Get<Picture>().GetSize();
    const float scale = settings::kInterfaceHeight / size.y;
    io.DisplaySize = {size.x * scale, settings::kInterfaceHeight};
    io.DeltaTime = std::max(m_World.GetClock().m_UnscaledFrameTime, 0.001f);
    for (const Touch& touch : input.GetAllTouches()) {
        if (touch.m_Finger != 0) continue;
        io.MousePos = {touch.m_At.x * scale, (size.y - touch.m_At.y) * scale};
        if (touch.m_Change != Touch::Change::Move) io.MouseDown[0] = touch.m_Change == Touch::Change::Down;
    }
    for (const auto& [known, key] : kKeys) io.KeysDown[static_cast<int>(key)] = false;
    for (const Typed& typed : input.GetTyped()) {
        if (typed.m_Key != Key::None) io.KeysDown[static_cast<int>(typed.m_Key)] = true;
        io.AddInputCharactersUTF8(typed.m_Text.c_str());
    }
}

void DeveloperWindows::BeginFrame() {
    ImGui::SetCurrentContext(m_Context);
    if (m_IsOpen) ImGui::EndFrame();  // nobody has drawn the last one
    if (m_Letters->m_Pixels.empty()) LoadFont();
    SendInput();
    ImGui::NewFrame();
    m_IsOpen = true;
    m_Scroll = 0;
    m_Id = 0;
}

void DeveloperWindows::BeginWindow(std::string_view title) {
    BeginFrame();
    bool isBold = false;
    const std::string plain(TakePiece(title, isBold));
    ImGui::SetNextWindowPos({20, 20}, ImGuiCond_FirstUseEver);
    ImGui::SetNextWindowSize({820, 480}, ImGuiCond_FirstUseEver);
    ImGui::Begin(plain.c_str());
    m_Groups.assign(1, {Order::Column});
}

void DeveloperWindows::EndWindow() {
    const Vec2 window = m_World.Get<Picture>().GetSize();
    const float scale = window.y / settings::kInterfaceHeight;
    const ImVec2 at = ImGui::GetWindowPos(), size = ImGui::GetWindowSize();
    m_World.GetInput().TakeTouches({{at.x * scale, window.y - (at.y + size.y) * scale},
                                    {(at.x + size.x) * scale, window.y - at.y * scale}});
    ImGui::End();
    if (ImGui::GetIO().WantTextInput) m_World.GetInput().TakeTyping({});
}

void DeveloperWindows::Next() {
    Group& group = m_Groups.back();
    if (group.m_Order == Order::Row && !group.m_IsEmpty) ImGui::SameLine();
    group.m_IsEmpty = false;
}

void DeveloperWindows::Begin(Order order) {
    Next();
    ImGui::BeginGroup();
    m_Groups.push_back({order});
}

void DeveloperWindows::End() {
    m_Groups.pop_back();
    ImGui::EndGroup();
}

void DeveloperWindows::BeginBox() {
    Begin(Order::Column);
    ImGui::Dummy({0, 2});
    ImGui::Indent(8);
}

void DeveloperWindows::EndBox() {
    ImGui::Unindent(8);
    ImGui::Dummy({0, 2});
    End();
    const ImVec2 low = ImGui::GetItemRectMin(), high = ImGui::GetItemRectMax();
    ImGui::GetWindowDrawList()->AddRect(low, {high.x + 8, high.y}, IM_COL32(140, 124, 200, 255), 6);
}

// A position that differs from the one given back last time was set by the game.
Vec2 DeveloperWindows::BeginScroll(Vec2 position, float height) {
    Next();
    ImGui::PushID(++m_Id);
    ImGui::BeginChild("scroll", {0, height}, false, ImGuiWindowFlags_HorizontalScrollbar);
    if (m_Scrolls.size() <= m_Scroll) m_Scrolls.push_back(position);
    Vec2& last = m_Scrolls[m_Scroll++];
    if (position != last) {
        ImGui::SetScrollX(position.x);
        ImGui::SetScrollY(position.y);
        last = position;
    } else {
        last = {ImGui::GetScrollX(), ImGui::GetScrollY()};
    }
    m_Groups.push_back({Order::Column});
    return last;
}

void DeveloperWindows::EndScroll() {
    m_Groups.pop_back();
    ImGui::EndChild();
    ImGui::PopID();
}

void DeveloperWindows::Label(std::string_view text, float width) {
    Next();
    const ImVec2 start = ImGui::GetCursorScreenPos();
    ImVec2 at{start.x, start.y + kAbove};
    float high = kHeight;
    bool isBold = false;
    for (std::string_view piece; !(piece = TakePiece(text, isBold)).empty();) {
        const char* end = piece.data() + piece.size();
        ImDrawList& list = *ImGui::GetWindowDrawList();
        list.AddText(at, ColorOf(isBold), piece.data(), end);
        if (isBold) list.AddText({at.x + 0.7f, at.y}, ColorOf(true), piece.data(), end);
        const ImVec2 size = ImGui::CalcTextSize(piece.data(), end);
        at.x += size.x + (isBold ? 0.7f : 0);
        high = std::max(high, size.y + 2 * kAbove);
    }
    ImGui::Dummy({width > 0 ? width : at.x - start.x, high});
}

bool DeveloperWindows::Button(std::string_view text, const ButtonLook& look) {
    Next();
    if (look.m_Active) {
        ImGui::PushStyleColor(ImGuiCol_Button, {1, 0.82f, 0.35f, 1});
        ImGui::PushStyleColor(ImGuiCol_ButtonHovered, {1, 0.88f, 0.5f, 1});
        ImGui::PushStyleColor(ImGuiCol_Text, {0.16f, 0.1f, 0.3f, 1});
    }
    ImGui::PushID(++m_Id);
    const bool isClicked = ImGui::Button(std::string(text).c_str(), {look.m_Width, look.m_Height});
    ImGui::PopID();
    if (look.m_Active) ImGui::PopStyleColor(3);
    return isClicked;
}

std::string DeveloperWindows::TextField(std::string_view text, float width) {
    Next();
    std::string edited(text);
    ImGui::PushID(++m_Id);
    ImGui::SetNextItemWidth(width > 0 ? width : 240);
    ImGui::InputText("", edited.data(), edited.size() + 1, ImGuiInputTextFlags_CallbackResize, Resize,
                     &edited);
    ImGui::PopID();
    return edited;
}

const DrawList& DeveloperWindows::Draw() {
    m_List.Clear();
    m_List.m_Letters = m_Letters.Get();
    if (!m_IsOpen) return m_List;
    m_IsOpen = false;
    ImGui::SetCurrentContext(m_Context);
    ImGui::Render();
    const ImDrawData& drawn = *ImGui::GetDrawData();
    const Vec2 size = m_World.Get<Picture>().GetSize();
    const float scale = size.y / settings::kInterfaceHeight;
    const auto toWindow = [&](float x, float y) {
        return Vec2{Clamp(x * scale, 0, size.x), size.y - Clamp(y * scale, 0, size.y)};
    };
    for (int i = 0; i < drawn.CmdListsCount; ++i) {
        const ImDrawList& list = *drawn.CmdLists[i];
        const uint32_t first = static_cast<uint32_t>(m_List.m_Vertices.size());
        for (const ImDrawVert& from : list.VtxBuffer) {
            DrawVertex vertex{};
            vertex.m_Position = {from.pos.x * scale, size.y - from.pos.y * scale};
            vertex.m_Uv = {from.uv.x, from.uv.y};
            std::memcpy(&vertex.m_First, &from.col, sizeof from.col);
            m_List.m_Vertices.push_back(vertex);
        }
        for (const ImDrawCmd& command : list.CmdBuffer) {
            const Vec2 left = toWindow(command.ClipRect.x, command.ClipRect.w),
                       right = toWindow(command.ClipRect.z, command.ClipRect.y);
            m_List.Aim(static_cast<const Texture*>(command.GetTexID()), {left, right});
            for (unsigned k = 0; k < command.ElemCount; ++k)
                m_List.m_Indices.push_back(first + command.VtxOffset +
                                           list.IdxBuffer[static_cast<int>(command.IdxOffset + k)]);
            m_List.m_Commands.back().m_IndexCount += command.ElemCount;
        }
    }
    return m_List;
}

}  // namespace game
