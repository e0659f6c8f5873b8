/*
 * Checks which asset path or material a quality setting leads to, and how long a loaded asset
 * lives. The path tests write a setting and compare the returned text at once. The others send an
 * event or a load request and step the world before they look, since answers come with a step.
 */
#include "ShellTest.h"
#include "common/AssetObject.h"
#include "common/AssetUtility.h"
#include "common/Constant.h"
#include "common/GameEvent.h"
#include "common/ResourcesExtension.h"
#include "engine/picture/Renderer.h"
#include "framework/ResourceModule.h"
#include "framework/SettingModule.h"

namespace game {
namespace {

using Assets = ShellTest;

const std::string kEffects = "Assets/Asset/Prefabs/EffectPrefab/";

// The content has the effect Fire plain and as _h, and the weapon Axe plain and as _Low.
TEST_F(Assets, ComeInTheQualityThatThePlayerWantsWhenThereIsOne) {
    // Level 3 alone asks for the _h variant; level 4 is higher but gets the plain effect again, so
    // this is no "3 or more" rule.
    for (const auto& [level, ending] :
         std::initializer_list<std::pair<int, const char*>>{{0, ""}, {1, ""}, {2, ""}, {3, "_h"}, {4, ""}}) {
        GameEntry::Setting->SetInt(Constant::Setting::EffectQualityLevel.m_Key, level);
        EXPECT_EQ(AssetUtility::Effect::GetEffectPrefabPath("Fire"),
                  kEffects + "Fire" + ending + ".template");
    }
    EXPECT_EQ(AssetUtility::Effect::GetBeHitEffectPrefabPath("", true),
              kEffects + "CommonEffect/Effect_Common_Crit.template");
    EXPECT_EQ(AssetUtility::Effect::GetBeHitEffectPrefabPath("Fire", true), kEffects + "Fire.template");

    // A player's own weapon follows the setting, while another's is low even at quality 1.
    const auto weapon = [](int quality, bool isMine) {
        GameEntry::Setting->SetInt(Constant::Setting::ModelQuality.m_Key, quality);
        return AssetUtility::Weapon::GetWeaponAsset("Axe", isMine);
    };
    const std::string plain = "Assets/Asset/Prefabs/WeaponPrefab/Axe.template",
                      low = "Assets/Asset/Prefabs/WeaponPrefab/Axe_Low.template";
    EXPECT_EQ(weapon(1, true), plain);
    EXPECT_EQ(weapon(1, false), low);
    EXPECT_EQ(weapon(0, true), low);
    // Spear is not the player's and would be low, but without a _Low variant the plain path is
    // returned.
    EXPECT_EQ(AssetUtility::Weapon::GetWeaponAsset("Spear", false),
              "Assets/Asset/Prefabs/WeaponPrefab/Spear.template");
}

// The content has Stone_l.mat, Stone_h.mat and Moss_h.mat.
TEST_F(Assets, AMeshWearsTheMaterialsOfAQualityOnceAllAreThere) {
    const auto wear = [this](int level) {
        GameEntry::Setting->SetInt(Constant::Setting::QualityLevel.m_Key, level);
        BGEvent.SendEvent(EVENT_SYS_SceneCharacter_Mat_Change, {});
        BGEvent.SendEvent(EVENT_SYS_SceneCharacter_Mat_Change, {});  // before the first loads have come
        m_World.Step(0.02f);
        std::string names;
        for (const auto& material : m_World.Find("Wall")->Get<Renderer>()->GetSharedMaterials())
            names += material->GetName() + " ";
        return names;
    };
    // Level 9 has no variant, so whatever the wall does on its start leaves Plain.mat on it.
    GameEntry::Setting->SetInt(Constant::Setting::QualityLevel.m_Key, 9);
    Object& wall = Add(
        "name: Wall\n"
        "components:\n"
        "  - Cube: {Materials: [Walls/Plain.mat]}\n"
        "  - MeshQualityPathSetting: {MaterialsPath: [Assets/Asset/Walls/Stone, Assets/Asset/Walls/Moss]}\n");
    EXPECT_EQ(wear(9), "Walls/Plain.mat ");
    EXPECT_EQ(wear(4), "Walls/Stone_h.mat Walls/Moss_h.mat ");
    // Moss has no _l, so only the second slot falls back to Plain.mat, while Stone_l still goes on
    // the first.
    EXPECT_EQ(wear(1), "Walls/Stone_l.mat Walls/Plain.mat ") << "its own where a variant is missing";
    EXPECT_EQ(wear(0), "Walls/Stone_l.mat Walls/Plain.mat ") << "no such quality";
    EXPECT_EQ(wear(5), "Walls/Stone_h.mat Walls/Moss_h.mat ");
    wall.Destroy();
    m_World.Step(0.02f);
    // With the wall gone the event must reach nobody. The log is first taken here, so the missing
    // Moss_l must not have been reported either.
    BGEvent.SendEvent(EVENT_SYS_SceneCharacter_Mat_Change, {});
    EXPECT_EQ(TakeLog(), "");
}

struct Caller : Live {
    void OnLoaded(const std::string& key, const Value& asset) {
        m_Answers += key + (asset ? " loaded. " : " failed. ");
        // Keeps the last answer, and with it a hold on the asset.
        m_Asset = asset;
    }
    std::string m_Answers;
    Value m_Asset;
};

TEST_F(Assets, OneCallbackHearsOfSuccessAndFailure) {
    Caller caller;
    const std::string key = "Assets/Asset/Walls/Plain.mat";
    ResourcesExtension::LoadAsset(key, On(&Caller::OnLoaded, &caller));
    ResourcesExtension::LoadAsset("Assets/Asset/Nothing.mat", On(&Caller::OnLoaded, &caller), 5);
    m_World.Step(0.02f);
    EXPECT_EQ(caller.m_Answers, key + " loaded. Assets/Asset/Nothing.mat failed. ");
    EXPECT_THROW(AssetObject::Create("Nothing", {}), std::invalid_argument);
}

TEST_F(Assets, ArePooledUntilThePoolLetsGo) {
    ObjectPool& pool = GameEntry::ObjectPool->Create("Materials", {});
    Caller caller;
    ResourcesExtension::LoadAsset("Assets/Asset/Walls/Plain.mat", On(&Caller::OnLoaded, &caller));
    m_World.Step(0.02f);
    // This reference does not keep the asset alive, so it can tell when the asset is gone.
    const Ref<Live> asset = caller.m_Asset.ToObject();
    pool.Register(AssetObject::Create("Plain", caller.m_Asset), false);
    // Drops the caller's hold, so that the pool's entry is what keeps the asset through the first
    // release.
    caller.m_Asset = {};
    GameEntry::Resource->ReleaseUnused();
    m_World.Step(0.02f);
    EXPECT_TRUE(asset);
    // The pool must let go first; the other way round, the resource module would still find the
    // asset in use.
    pool.ReleaseUnused();
    GameEntry::Resource->ReleaseUnused();
    m_World.Step(0.02f);
    EXPECT_FALSE(asset);
}

}  // namespace
}  // namespace game
