#pragma once

#include "action/states/PlainState.h"

namespace game {

using BornState = PlainState<CHARACTER_STATE::CS_BORN, &Character::m_BornAppear>;
using WinState = PlainState<CHARACTER_STATE::CS_WIN, &Character::m_WinAppear>;
using PickUpState = PlainState<CHARACTER_STATE::CS_PICKUP, &Character::m_PickUpAppear>;
using PlayAnimationState = PlainState<CHARACTER_STATE::CS_PLAYANIMATION, &Character::m_PlayAnimationAppear>;
using InteractionState = PlainState<CHARACTER_STATE::CS_INTERACTION, &Character::m_InteractionAppear>;

}  // namespace game
