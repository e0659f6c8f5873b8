/*
 * Tests how pictures and forms are loaded over several frames and given back. The first group asks
 * for images and looks at what the widget shows and how many textures the pool still holds. The
 * second asks for form layouts and reads the answers from a log written by Lua functions; its last
 * test opens and closes the parts of a form. A load is answered in a later Step unless the asset
 * is already at hand, and an unused asset leaves its pool only after many more.
 */
#include "ui/UIPanelComponent.h"

#include "common/AssetObject.h"
#include "framework/ResourceModule.h"
#include "ui/Texture2DComponent.h"
#include "ui/UIAtlasComponent.h"
#include "ui/UIBase.h"
#include "ui/UiTest.h"

namespace game {
namespace {

constexpr const char* kHero = "Assets/Asset/UI/IconNew/Hero.png";
constexpr const char* kMonk = "Assets/Asset/UI/IconNew/Monk.png";

struct Pictures : UiTest {
    TextureView& m_View = Add("components: [TextureView]").GetOrAdd<TextureView>();
    // Members are set up after the base class, so GameEntry::Texture must be filled by the time
    // UiTest has been built.
    Texture2DComponent& m_Binder = *GameEntry::Texture;

    std::string GetShown() const { return m_View.GetTexture() ? m_View.GetTexture()->GetName() : "none"; }
    int GetLoaded() { return GameEntry::ObjectPool->Find("Texture Asset Pool")->GetCount(); }
};

TEST_F(Pictures, TheLastWishIsShown) {
    // Three wishes are made before any frame runs. Hero is overtaken by Monk, and the repeated
    // wish for Monk must not disturb the result.
    m_Binder.SetImage(m_View, kHero, false);
    m_Binder.SetImage(m_View, kMonk, false);
    m_Binder.SetImage(m_View, kMonk, false);
    EXPECT_EQ(GetShown(), "none");
    Step();
    EXPECT_EQ(GetShown(), "UI/IconNew/Monk.png");
    // Hero was loaded to the end although Monk had overtaken it, so it can appear without another
    // Step.
    m_Binder.SetImage(m_View, kHero, true);  // is still at hand
    EXPECT_EQ(GetShown(), "UI/IconNew/Hero.png");
    EXPECT_GT(m_View.GetSize().x, 100);
    m_Binder.SetTargetImageEmpty(m_View);
    EXPECT_EQ(GetShown(), "none");

    Step(250);  // nobody uses them any more
    EXPECT_EQ(GetLoaded(), 0);
    m_Binder.SetImage(m_View, kMonk, false);
    // Emptying the widget does not call back a load that is under way, so Monk still arrives with
    // the next Step.
    m_Binder.SetTargetImageEmpty(m_View);
    EXPECT_EQ(GetShown(), "none");
    Step();
    EXPECT_EQ(GetShown(), "UI/IconNew/Monk.png") << "that was wished for last";
}

TEST_F(Pictures, AnAtlasMayComeAsALayout) {
    UIAtlasComponent& binder = *Add("components: [UIAtlasComponent]").Get<UIAtlasComponent>();
    Step();
    Object& layout = Add("components: [LayoutAtlas: {Atlas: UI/Atlas/Interface.atlas}]");
    // The layout is put into the pool under the name Own beforehand. SetImage therefore finds it
    // at once, and the sprite has its atlas without a Step.
    GameEntry::ObjectPool->Find("UIAtlas Asset Pool")->Register(AssetObject::Create("Own", &layout), false);
    Sprite& sprite = *Add("components: [Sprite]").Get<Sprite>();
    binder.SetTargetImageEmpty(sprite);
    EXPECT_FALSE(sprite.GetAtlas());
    binder.SetImage(sprite, "Own", false);
    EXPECT_TRUE(sprite.GetAtlas());
}

TEST_F(Pictures, AreGivenBackWhenTheirWidgetIsGone) {
    m_Binder.SetImage(m_View, kHero, false);
    Step();
    // The widget goes without being emptied first, so its picture has to be given back without any
    // call from it. This takes longer than after SetTargetImageEmpty: the texture is still counted
    // after 600 steps and gone after 900 more, where 250 were enough above.
    m_View.GetObject().Destroy();
    Step(600);
    EXPECT_EQ(GetLoaded(), 1);
    Step(900);
    EXPECT_EQ(GetLoaded(), 0);
}

struct Forms : UiTest {
    UIPanelComponent& m_Forms = m_Main->Add<UIPanelComponent>();
    static constexpr const char* kForm = "Assets/Asset/UI/UIPrefab/UILoading/WideButton.template";

    Forms() {
        Step();
        GameEntry::UI = &m_Forms;
        // These Lua functions take the place of the game's. Each answer adds the layout's name, or
        // the word failed, and the serial number to the log, so that a missing, doubled or
        // misplaced answer shows.
        Run("log, LuaUtil = '', {} "
            "function LuaUtil.ProcessAfterFinishLoadAssetSuccess(layout, serial) log = log .. layout.Name .. "
            "serial .. ' ' end "
            "function LuaUtil.ProcessAfterFinishLoadAssetFailed(serial) log = log .. 'failed' .. serial .. ' "
            "' end "
            "function LuaUtil.CallLuaGetUIMainBattleNodePos(at) return at, 2 end");
    }
    // Empties the log while reading it, so each check sees only the answers since the last one.
    std::string TakeScriptLog() { return std::string(Run("local all = log log = '' return all").ToText()); }
};

TEST_F(Forms, EachLoadIsAnsweredOnce) {
    m_Forms.LoadAssetAsync(1, kForm, "Button", nullptr);
    // The same form is wanted twice under different numbers, and each number must get its own
    // answer.
    m_Forms.LoadAssetAsync(2, kForm, "Button", nullptr);
    m_Forms.LoadAssetAsync(3, "Assets/Asset/UI/Nothing.template", "Nothing", nullptr);
    // Number 3 is still being loaded, so it can't be used for a second load, not even for another
    // form.
    EXPECT_THROW(m_Forms.LoadAssetAsync(3, kForm, "Other", nullptr), std::invalid_argument);
    EXPECT_TRUE(m_Forms.IsLoadingUIForm("Nothing"));
    Step();
    EXPECT_EQ(TakeScriptLog(), "WideButton1 WideButton2 failed3 ");
    EXPECT_FALSE(m_Forms.BIsLoadingUI());
    m_Forms.LoadAssetAsync(4, kForm, "Button", nullptr);
    EXPECT_EQ(TakeScriptLog(), "WideButton4 ") << "at once, since the layout is at hand";

    // With its forms the layout goes, a little later.
    const ObjectPool& pool = *GameEntry::ObjectPool->Find("UIForm Asset Pool");
    const Ptr<Object> layout = m_World.LoadTemplate("UI/UIPrefab/UILoading/WideButton.template");
    // Loads 1, 2 and 4 succeeded, so the layout is in use three times and must be given back three
    // times. It has to stay in the pool until the last of them.
    for (int form = 0; form < 3; ++form) {
        EXPECT_EQ(pool.GetCount(), 1);
        m_Forms.Unspwn(layout);
    }
    Step(400);
    EXPECT_EQ(pool.GetCount(), 0);
    TakeLog();
}

TEST_F(Forms, DroppedLoadsLeaveNoTrace) {
    m_Forms.LoadAssetAsync(1, kForm, "Button", nullptr);
    m_Forms.LoadAssetAsync(2, "Assets/Asset/UI/Nothing.template", "Nothing", nullptr);
    // Two ways of dropping a load are mixed here: one form by its name, then everything that is
    // still under way.
    m_Forms.AddUIPanelToReleaseOnLoad("Button");
    m_Forms.RemoveAllBeingLoadedUI();
    // Dropped loads still run to their end, so the component counts as loading until the next
    // Step. After that the scripts must have heard nothing and the pool must be empty.
    EXPECT_TRUE(m_Forms.BIsLoadingUI());
    Step();
    EXPECT_EQ(TakeScriptLog(), "");
    EXPECT_FALSE(m_Forms.BIsLoadingUI());
    EXPECT_EQ(GameEntry::ObjectPool->Find("UIForm Asset Pool")->GetCount(), 0);
    EXPECT_THROW(m_Forms.IsLoadingUIForm(""), std::invalid_argument);
    TakeLog();
}

TEST_F(Forms, ScriptsAreAskedByName) {
    // The Lua function returns its argument first, so the position has gone into the script and
    // back unchanged.
    EXPECT_EQ(m_Forms.CallLuaGetUIMainBattleNodePos({1.5f, 0, -2}).at(0).ToText(), "1.5|0|-2");
    m_Forms.CallLuaShowUI("NobodyHears", {});
    // From here on no script can answer, and both the call and the frame after it must still go
    // through.
    m_World.Get<Scripts>().Close();
    m_Forms.AllUICanTouch();
    Step();
}

TEST_F(Forms, ClicksHaveAPauseOfGameTime) {
    m_Forms.SetClickBtn();
    // The pause still holds after 5 frames and is over after 7, which leaves a little room for
    // where exactly it ends.
    Step(5);
    EXPECT_TRUE(m_Forms.IsInClickCD());
    Step(2);
    EXPECT_FALSE(m_Forms.IsInClickCD());
}

TEST_F(Forms, PartsAreMadeWhenTheyAreOpened) {
    const Ptr<Object> layout = m_World.ReadTemplate(
        "name: Form\n"
        "components:\n"
        "  - UIBase: {m_UISubViews: [{SubViewParent: Body, SubViewName: Keys, SubViewTemp: Part}],"
        " m_GameobjectItemTemps: [Body, Part]}\n"
        "children:\n"
        "  - {name: Body, layer: Camera_3}\n"
        "  - {name: Part, active: false, components: [UISubView]}\n",
        "form");
    Object& form = layout->Copy(m_World.GetRoot());
    UIBase& base = *form.Get<UIBase>();
    // An item is found by its name or by its place in m_GameobjectItemTemps. Body is 0 and Part is
    // 1, so 2 lies past the end and gives nothing.
    EXPECT_EQ(base.GetGameobjectItemTemp("Part"), base.GetGameobjectItemTemp(1));
    EXPECT_FALSE(base.GetGameobjectItemTemp(2));
    EXPECT_FALSE(base.OpenSubView("Nothing"));
    // Closing a part that was never opened must do no harm.
    base.CloseSubView("Keys");

    // The opened part has to hang below Body, lie on Body's layer and be active, although Part is
    // inactive in the layout.
    const Ptr<UISubView> keys = base.OpenSubView("Keys");
    EXPECT_EQ(keys->GetObject().GetParent(), form.FindChild("Body"));
    EXPECT_EQ(keys->GetObject().GetLayer(), form.FindChild("Body")->GetLayer());
    EXPECT_TRUE(keys->GetObject().IsActive());
    // Closing only hides the part, so opening it again gives the same one instead of a second.
    base.CloseSubView("Keys");
    EXPECT_FALSE(keys->GetObject().IsActive());
    EXPECT_EQ(base.OpenSubView("Keys"), keys);
}

}  // namespace
}  // namespace game
