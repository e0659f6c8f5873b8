#pragma once

#include "action/states/PlainState.h"

namespace game {

using DashState = PlainState<CHARACTER_STATE::CS_DASH, &Character::m_DashAppear>;
using DodgeState = PlainState<CHARACTER_STATE::CS_Dodge, &Character::m_DodgeAppear>;
using JumpUpState = PlainState<CHARACTER_STATE::CS_JUMPUP, &Character::m_JumpUpApper>;
using FallDownState = PlainState<CHARACTER_STATE::CS_FALLDOWN, &Character::m_FallDownAppear>;
using LandState = PlainState<CHARACTER_STATE::CS_LAND, &Character::m_LandAppear>;

}  // namespace game
