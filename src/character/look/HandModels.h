#pragma once

#include "base/OrderedMap.h"
#include "character/look/ModelTarget.h"
#include "effect/WeaponFireEffect.h"

namespace game {

enum class LoadStatus : uint8_t;

// Gloves and other weapons that are worn: their mesh takes the place of a hand's, they hide some parts of the
// figure and bring effects. After a change of clothes they are put on again.
class HandModels final : public Live {
public:
    struct Request {
        std::string m_Mesh;    // the part below "Model" that takes the mesh
        std::string m_Hidden;  // parts that are hidden meanwhile: "HandL|RingL"
        std::string m_Model;   // ends with the hand's letter
        std::string m_Effect;  // "1@point&template|point&template"; 0: it lies on the layer Default
    };
    void Change(const Request& request, const ChangeHandSkinData& target, bool isOwner);
    // 3 the left hand, 7 the right one; any other: what came first. The effects of both go.
    void TakeOff(int32_t slot, const ChangeHandSkinData& target);
    void Refresh(int32_t entity);
    // Puts on this very asset. It takes the parts that were asked for with the key, or else those of the last
    // one.
    void Wear(const ChangeHandSkinData& target, const std::string& key, Ptr<Object> asset);
    void Clear(int32_t except = 0);  // forgets all but those of this entity; the figures go on wearing them

private:
    struct Hand {
        Request m_Request;
        ChangeHandSkinData m_Target;
        std::string m_Key;
        Ref<Object> m_Asset;  // once it is loaded
        std::vector<Ref<Object>> m_Effects;
        int32_t m_Round = 0;  // of loading them: what an older one brings is dropped
    };
    struct EffectRequest {
        static const ClassOf<EffectRequest> s_Class;
        int32_t m_Slot = 0, m_Round = 0;
        WeaponEffect m_Effect;
    };

    void OnLoaded(const std::string& key, Object& asset, float seconds, const ChangeHandSkinData& target);
    void OnFailed(const std::string& key, LoadStatus status, const std::string& message);
    void LoadEffects(Hand& hand, int32_t slot, Object& model);
    void OnEffectLoaded(const std::string& key, Object& effect, float seconds, const EffectRequest& request);
    static void RemoveEffects(Hand& hand);
    static void Unload(Hand& hand);

    OrderedMap<std::pair<int32_t, int32_t>, Hand> m_Hands;  // by entity and slot
    Request m_Last;                                         // that was put on
    int32_t m_Rounds = 0;
};

}  // namespace game
