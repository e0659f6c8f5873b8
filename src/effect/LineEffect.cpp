/*
 * Draws a beam between two characters, and shows whether the player may pass a wall of the level.
 * The beam's Place sets both ends and the line points from the fighters' hit points, and hides the
 * beam once either fighter is gone. A wall with a LockPlayerCheck is asked once and then heard
 * through events; for one with a TriggerTag instead, each update compares the player's side. Both
 * ways end in SetOpen, whose result ShowTouch also uses.
 */
#include "effect/LineEffect.h"

#include "character/Character.h"
#include "character/CharacterManager.h"
#include "character/look/HangingEffects.h"
#include "common/GameEntry.h"
#include "common/GameEvent.h"
#include "engine/picture/Line.h"
#include "scene/SceneDataManager.h"

namespace game {

const ClassOf<LineEffectData, DurationEffectData> LineEffectData::s_Class{
    "LineEffectData",
    Field("Target", &LineEffectData::Target),
    Field("OwnerPoint", &LineEffectData::OwnerPoint),
    Field("TargetPoint", &LineEffectData::TargetPoint),
};
const ClassOf<LightingEffectData, LineEffectData> LightingEffectData::s_Class{"LightingEffectData"};
const ClassOf<WallEffectData, EffectData> WallEffectData::s_Class{
    "WallEffectData",
    Field("WallId", &WallEffectData::WallId),
    Field("IsGreen", &WallEffectData::IsGreen),
};
const ClassOf<LineEffect, DurationEffect> LineEffect::s_Class{"LineEffect"};
const ClassOf<LightingEffect, LineEffect> LightingEffect::s_Class{"LightingEffect"};
const ClassOf<WallEffect, EffectBase> WallEffect::s_Class{"WallEffect"};

void LineEffect::OnShow(const Value& data) {
    DurationEffect::OnShow(data);
    m_Data = data.Find<LineEffectData>();
    m_Start = GetObject().FindChild("1");
    m_End = GetObject().FindChild("3");
    // Must come before Place, which uses the data and both ends unchecked.
    if (!m_Data || !m_Start || !m_End) return HideSelf();
    // With a negative duration, time does not end the beam.
    m_HasEnd = m_Duration >= 0;
    GetObject().SetPosition({});
    Place();
}

void LineEffect::OnHide(bool isShutdown, const Value& userData) {
    DurationEffect::OnHide(isShutdown, userData);
    // The data is null if OnShow found none, and either fighter may be gone by now. A beam that
    // was not listed has no entry to clear.
    if (m_Data && m_Data->IsListed && m_Data->Owner && m_Data->Target)
        GetCharacter()->GetEffects().ClearLineEffect(m_Data->Target->GetId(), false);
}

void LineEffect::Place() {
    const Character* target = m_Data->Target;
    if (!IsOwnerShown() || !target || !target->IsAvailable()) return HideSelf();
    // A target without that hit point is met at its own position.
    const Ptr<Object> end = target->GetHitPoint(m_Data->TargetPoint);
    m_Start->SetPosition(GetOwnerPoint(m_Data->OwnerPoint).GetPosition());
    m_End->SetPosition(end ? end->GetPosition() : target->GetPosition());
    for (Line* line : GetObject().GetAllBelow<Line>(false)) {
        line->SetPosition(0, m_Start->GetPosition());
        line->SetPosition(1, m_End->GetPosition());
    }
}

void WallEffect::OnShow(const Value& data) {
    EffectBase::OnShow(data);
    m_Data = data.Find<WallEffectData>();
    if (m_Data) m_Wall = GameEntry::SceneData->GetNodeLock(m_Data->WallId);
    if (!m_Wall) return HideSelf();
    GetObject().SetPosition(m_Wall->GetPosition());
    GetObject().SetRotation(m_Wall->GetRotation());
    GetObject().SetScale({1, 1, 1});
    const Ptr<LockPlayerCheck> gate = m_Wall->Get<LockPlayerCheck>();
    if (!gate) return;
    // The events tell of later changes, so the state at the start has to be asked for.
    SetOpen(m_Data->WallId, gate->CanWalk());
    Hear(EVENT_FIGHT_NODE_LOCKPLAYER, &WallEffect::OnLock);
    Hear(EVENT_FIGHT_NODE_NOTLOCKPLAYER, &WallEffect::OnUnlock);
}

void WallEffect::OnUpdate(float, float) {
    if (!m_Wall) return HideSelf();
    const Ptr<TriggerTag> side = m_Wall->Get<TriggerTag>();  // it holds who comes from one side
    const Ptr<Character> player = GameEntry::Character->GetMainPlayer();
    if (side && player && !m_Wall->Get<LockPlayerCheck>()) {
        const bool isOnLeft = player->GetPosition().x < m_Wall->GetPosition().x;
        // With CheckCollisionOnLeft set, a player at x 3 before a wall at x 5 is on the left, so
        // the wall counts as open.
        SetOpen(m_Data->WallId, isOnLeft == side->CheckCollisionOnLeft);
    }
    ShowTouch();
}

// From straight ahead a wall is a line: a ring tells who runs against it what holds him.
void WallEffect::ShowTouch() {
    const Ptr<Object> ring = GetObject().FindChild("Touch");
    if (!ring) return;
    constexpr float kChest = 1, kReach = 0.15f;
    const Ptr<Character> player = GameEntry::Character->GetMainPlayer();
    const Vec3 wall = m_Wall->GetPosition();
    // Measured between the centres along x: a radius of 0.4 and a wall 0.6 thick give 0.4 + 0.3 +
    // 0.15 = 0.85.
    const float reach = player ? player->GetProperty().Radius + m_Wall->GetScale().x * 0.5f + kReach : 0;
    ring->SetActive(m_IsShown && player && std::abs(player->GetPosition().x - wall.x) < reach);
    if (player) ring->SetPosition({wall.x, player->GetPosition().y + kChest, player->GetPosition().z});
}

void WallEffect::SetOpen(int32_t wall, bool isOpen) {
    // The events name one wall but reach the effects of others too.
    if (wall != m_Data->WallId) return;
    // A green effect shows while the wall is open, the other kind while it is closed; with one of
    // each on a wall, one is seen at a time.
    m_IsShown = isOpen == m_Data->IsGreen;
    // The ring is left out, because ShowTouch decides about it by the player's distance.
    for (Object* child : GetObject().GetChildren())
        if (child->GetName() != "Touch") child->SetActive(m_IsShown);
}

}  // namespace game
