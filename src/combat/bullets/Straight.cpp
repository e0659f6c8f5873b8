/*
 * Moves shots along a direction fixed when they are shown, and serves as the base for bombs, arms
 * and jumping shots too. HorizontalBullet sets speed and direction in OnShow and moves in
 * OnUpdate; the classes below it differ in whom they hit and how often. Contacts lead to Hit for
 * characters and BeAttack for units, while the area shot strikes on a beat instead. With a net
 * owner, contacts hurt nobody here.
 */
#include <algorithm>

#include "base/Random.h"
#include "character/Character.h"
#include "combat/RowNumbers.h"
#include "combat/bullets/Bullets.h"
#include "common/GlobalCacheValueManager.h"
#include "scene/units/Crush.h"
#include "schema/ConfigModel/ProjectileInfoInfo.h"

// Shots that fly straight on.

namespace game {

const ClassOf<HorizontalBullet, BulletBase> HorizontalBullet::s_Class{"HorizontalBullet"};
const ClassOf<HoriOnceBullet, HorizontalBullet> HoriOnceBullet::s_Class{"HoriOnceBullet"};
const ClassOf<HoriThroughBullet, HorizontalBullet> HoriThroughBullet::s_Class{"HoriThroughBullet"};
const ClassOf<AreaDurationBullet, HorizontalBullet> AreaDurationBullet::s_Class{"AreaDurationBullet"};

float HorizontalBullet::DrawSpeed() const {
    // "8|12" gives a speed between 8 and 12, and each call draws a new one.
    const auto [least, most] = ReadNumbers<2>(GetRow().LAUNCH_MOVE_PARAM);
    return GameRandom.Float(least, most);
}

void HorizontalBullet::OnShow(const Value& userData) {
    BulletBase::OnShow(userData);
    if (!Owner) return;
    // A speed that came with the shot goes before a drawn one; 0 or less means that there is none.
    m_HorMoveSpeed = m_BulletData->Speed > 0 ? m_BulletData->Speed : DrawSpeed();
    m_MoveDir = Normalized(m_BulletData->MoveDir);
    m_YSpeed = GetRow().MOVE_FLY;
    // Makes up for the time already lost: at speed 10 a delay of 0.2 seconds puts it 2 ahead.
    GetObject().Translate(m_MoveDir * (m_HorMoveSpeed * m_BulletData->DelayTime));
}

void HorizontalBullet::OnUpdate(float seconds, float unscaledSeconds) {
    // The step comes first, as the base update may end the shot. Callers must ask IsAvailable
    // afterwards.
    GetObject().Translate(m_MoveDir * (m_HorMoveSpeed * seconds));
    BulletBase::OnUpdate(seconds, unscaledSeconds);
}

void HorizontalBullet::Rise(float gravity, float seconds) {
    // The speed changes before the step: from 5 with gravity 10, a frame of 0.1 seconds gives 4
    // and a rise of 0.4. Without gravity in the row, the climb stays even.
    if (GetRow().IS_GRAVITY == 1) m_YSpeed -= gravity * seconds;
    if (m_YSpeed != 0) GetObject().Translate({0, m_YSpeed * seconds, 0});
}

// ---- the first one that it touches ----

void HoriOnceBullet::OnContact(Collider& other) {
    if (!HasOwner()) return HideSelf();
    if (m_HasHit || IsNetOwner()) return;
    const Ptr<Character> victim = FindVictim(other, Dead::AndInvalidAreSpared);
    if (victim && IsRival(*victim, RelationType::Hostile)) {
        m_HasHit = true;  // the attack counts it, and that ends the shot; online a little later
        // It stays where it struck until the counted hit ends it.
        m_HorMoveSpeed = 0;
        Hit({victim});
    } else if (const Ptr<SceneUnit_Crush> unit = FindUnit(other)) {
        m_HasHit = true;
        unit->BeAttack(*this);
        HideSelf();
    }
}

// ---- all on its way ----

bool HoriThroughBullet::Takes(EntityLogic& victim) {
    // Characters and units share one list, so both count towards the limit. Online with a limit of
    // 2, a third victim is refused, while the first two may still be hit again if HitsAgain allows
    // it.
    const bool isNew =
        std::ranges::none_of(m_Hit, [&](const Ref<EntityLogic>& old) { return old.Is(&victim); });
    const auto most = static_cast<size_t>(std::max(m_BulletData->MaxHitCount, 0));
    // Online the attack's count comes late, and meanwhile it flies on.
    if (isNew && IsOnline() && most > 0 && m_Hit.size() >= most) return false;
    if (isNew) m_Hit.push_back(&victim);
    return isNew || m_BulletData->HitsAgain();
}

void HoriThroughBullet::OnContact(Collider& other) {
    if (!HasOwner()) return HideSelf();
    if (IsNetOwner()) return;
    const Ptr<Character> victim = FindVictim(other, Dead::AndInvalidAreSpared);
    if (victim && IsRival(*victim, GetRelation()) && Takes(*victim)) Hit({victim});
    // Hit may have ended the shot, so it is checked again before a unit is looked for.
    const Ptr<SceneUnit_Crush> unit = IsAvailable() && HasOwner() ? FindUnit(other) : nullptr;
    if (unit && Takes(*unit)) unit->BeAttack(*this);
}

// ---- all around it ----

void AreaDurationBullet::OnShow(const Value& userData) {
    HorizontalBullet::OnShow(userData);
    if (!Owner) return;
    m_Beat.Start(GetRow().HIT_INTERVAL);
}

void AreaDurationBullet::OnUpdate(float seconds, float unscaledSeconds) {
    if (HasOwner() && !IsOver() && m_Beat.IsDue(seconds)) {  // first: a long frame may also hold its end
        // Unless victims may be hit again, the same list goes along on each beat.
        AreaDetetion(m_BulletData->HitsAgain() ? nullptr : &m_Hurt);
        m_IsTriggerHurt = false;
    }
    if (IsAvailable()) HorizontalBullet::OnUpdate(seconds, unscaledSeconds);
    // Falls with its owner's own gravity, unlike bombs, which use the global one.
    if (IsAvailable() && HasOwner()) Rise(Owner->GetCCManager().Gravity, seconds);
}

}  // namespace game
