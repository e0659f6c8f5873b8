#pragma once

#include "action/states/PlainState.h"

namespace game {

using BeHitState = PlainState<CHARACTER_STATE::CS_BE_HIT, &Character::m_BeHitAppear>;
using BeHitToWallState = PlainState<CHARACTER_STATE::CS_BeHitToWall, &Character::m_BeHitToWallAppear>;
using BeHitToWallDownState =
    PlainState<CHARACTER_STATE::CS_BeHitToWallDown, &Character::m_BeHitToWallDownAppear>;
using KnockFlyState = PlainState<CHARACTER_STATE::CS_KNOCKFLY, &Character::m_KnockFlyUpAppear>;
using KnockDownState = PlainState<CHARACTER_STATE::CS_KNOCKDOWN, &Character::m_KnockDownEndAppear>;
using StandUpState = PlainState<CHARACTER_STATE::CS_STANDUP, &Character::m_StandUpAppear>;

}  // namespace game
