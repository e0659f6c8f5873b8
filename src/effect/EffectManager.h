#pragma once

#include <set>

#include "core/Callback.h"
#include "effect/EffectData.h"
#include "engine/Routine.h"
#include "framework/ObjectPoolModule.h"
#include "schema/ConfigModel/Names.h"

namespace game {

class AIAnimationEffectData;
class AnimationEffectData;
class BeHitEffectData;
class BuffEffectData;
class Character;
class DropRewardEffectData;
class LineEffectData;
class ServerWeapon;
class Skill;
class SkillEffectData;
class Weapon;

// Shows and hides all effects of the fight. Each is an entity, known by the id that its show gives:
//     const int32_t ring = GameEntry::Effect->ShowCommonFollowEffect(key, hero, -1, nullptr, 3);
//     GameEntry::Effect->HideEffect(ring);
// Where `asset` stands, pass a whole key, such as AssetUtility::Effect::GetEffectPrefabPath gives. Durations
// are seconds of game time. Nothing is shown on a fighter who hides his effects; the id is given all the
// same.
class EffectManager final : public Module {
public:
    static const ClassOf<EffectManager, Module> s_Class;

    // At a place; a negative duration has no end.
    int32_t ShowCommonEffect(const std::string& asset, float duration, Vec3 position, Vec3 rotation,
                             Vec3 scale, bool setAlpha = false, bool isHideInDie = false,
                             Ptr<Entity> owner = nullptr);
    // On an entity, or a part of it; the same holds for the duration. The label is for clearing it away.
    int32_t ShowCommonFollowEffect(const std::string& asset, Entity& owner, float duration,
                                   Ptr<Object> parent = nullptr, int32_t label = 0, bool isHideInDie = false,
                                   bool isInGround = false);
    int32_t ShowSpeicalFollowEffect(const std::string& asset, Entity& owner, float height,
                                    Ptr<Object> parent = nullptr, int32_t label = 0);
    int32_t ShowArmorEffect(const std::string& asset, Entity& owner, float duration, Ptr<Object> parent);

    // What a fighter's own row names.
    void ShowRoleRingEffect(Character& character);
    void ShowDashEffect(Ptr<Character> character);
    void ShowRollingEffect(Ptr<Character> character);
    void ShowDieEffect(Ptr<Character> character);

    // Of skills, blows, buffs and clips. Their data says on whom, where and for how long.
    void ShowBeHitEffect(const std::string& asset, const Shared<BeHitEffectData>& data);
    void ShowSkillStageEffect(int32_t id, const std::string& asset, const Shared<SkillEffectData>& data);
    void ShowBuffEffect(const std::string& asset, const Shared<BuffEffectData>& data);
    void ShowAnimationEffect(const std::string& asset, const Shared<AnimationEffectData>& data);
    int32_t ShowAIAnimationEffect(const std::string& asset, const Shared<AIAnimationEffectData>& data);

    // Between the hit points of two fighters: one line at a time from owner to target, or a flash.
    void ShowLineEffect(const std::string& asset, Character& owner, Character& target, int32_t ownerPoint,
                        int32_t targetPoint);
    void ShowConnetTargetLineEffect(const std::string& asset, Character& owner, Character& target,
                                    int32_t ownerPoint, int32_t targetPoint);
    void ShowLightingEffect(const std::string& asset, Ptr<Character> owner, Ptr<Character> target,
                            int32_t ownerPoint, int32_t targetPoint);

    // Where a skill stage will strike; 0 when it gives no warning.
    int32_t ShowSkillWarningEffect(const ConfigModel::SkillStageInfoInfo& stage, Character& owner,
                                   float duration);
    // Where a skill is aimed: 1 a line, 2 a sector, 3 a point, 4 its range. Stays until it is hidden.
    int32_t ShowIndicatorEffect(const std::string& asset, Entity& owner, int32_t type, Ptr<Skill> skill);
    void ShowWallEffect(int32_t wall, const std::string& effectName, bool isGreen = false);

    void ShowWeaponFireEffect(Ptr<Weapon> weapon, int32_t wear = 1);  // of this shot
    void ShowMainWeaponFireEffect(Character& character, Skill& skill);

    // Loot hops out, shows its label and flies to the owner. The colour is "[ffcc00]" or "ffcc00".
    void ShowDropRewardEffect(Vec3 position, Character& owner, const std::string& effectName,
                              const std::string& hudAssetName, const std::string& hudInfo,
                              const std::string& color);
    void ShowDropRewardEffect(const std::string& effectName, const Shared<DropRewardEffectData>& data);

    void HideEffect(int32_t id);  // unknown ids do nothing
    void HideEffectDelay(int32_t id, float seconds);
    void HideAllEffect();
    void HideBeHitEffect(Character& character);
    void HideBuffEffect(Character& character, int32_t buff);
    void ResetBuffEffectElapseSeconds(Character& character, int32_t buff);  // all their time from now on

    // Hit effects that were asked for and have not been seen yet. Nobody asks for more than HIT_MAX_NUM.
    int32_t m_beHitEffectCount = 0;

    // A layout's effect, which stays loaded as long as the object for which it was asked. The callback gets
    // the template to copy, its key and the data; it is not called when the object has gone or nothing is
    // there.
    using AssetDone = Callback<Value, std::string_view, Value>;
    void LoadAutoReleaseUIEffectAssetAsync(const std::string& asset, Ptr<Object> root, const Value& userData,
                                           const AssetDone& done);
    void LoadAssetForScript(const std::string& asset, Ptr<Object> root, const Value& userData,
                            const ScriptRef& done) {
        LoadAutoReleaseUIEffectAssetAsync(asset, root, userData, On(done));
    }
    // Once, for scripts: (asset, key, seconds that it took, nothing).
    void LoadUIEffectAssetAsync(const std::string& asset, const ScriptRef& done);

private:
    friend class BeHitEffect;
    friend class EffectBase;
    struct AssetRequest {
        Ref<Object> m_Root;
        Value m_UserData;
        AssetDone m_Done;
    };
    struct AssetHolder {
        Ref<Object> m_Root;
        std::map<std::string, Shared<PooledObject>> m_Assets;
    };

    void OnStart() override;
    void OnUpdate() override;
    int32_t Show(const ClassInfo& kind, const std::string& asset, const Shared<EffectData>& data);
    bool ShowEffect(int32_t id, const ClassInfo& kind, const std::string& asset,
                    const Shared<EffectData>& data);
    void Forget(int32_t id);
    void EndPendingHit(int32_t id) { m_beHitEffectCount -= static_cast<int32_t>(m_PendingHits.erase(id)); }
    Routine HideLater(int32_t id, float seconds);
    template <class F>
    std::vector<int32_t> FindAll(const F& isWanted) const;
    void ShowOwnEffect(Character& character, std::string_view text, size_t partWithSeconds, int32_t point);
    void ShowFire(std::string_view effects, Ptr<Weapon> weapon, Ptr<ServerWeapon> mainWeapon);
    int32_t ShowLine(const ClassInfo& kind, const Shared<LineEffectData>& data, const std::string& asset,
                     Character& owner, Character& target, int32_t ownerPoint, int32_t targetPoint);
    void OnAssetLoaded(const std::string& key, Object& asset, float seconds, const AssetRequest& request);
    void Deliver(PooledObject& asset, const AssetRequest& request);
    void OnUIAssetLoaded(const std::string& key, Object& asset, float seconds, const ScriptRef& done);
    void ReleaseAssets();

    std::map<int32_t, Shared<EffectData>> m_EffectDatas;  // of those that load or are shown
    std::set<int32_t> m_PendingHits;
    Ref<ObjectPool> m_AssetPool;  // of layouts
    std::vector<AssetHolder> m_AssetHolders;
    float m_LastRelease = 0;  // seconds ago, in real time
};

}  // namespace game
