#pragma once

#include "action/states/PlainState.h"

namespace game {

using GoIntoVehicleState = PlainState<CHARACTER_STATE::CS_GoIntoVehicle, &Character::m_GoIntoVehicleAppear>;
using StayVehicleState = PlainState<CHARACTER_STATE::CS_StayVehicle, &Character::m_StayVehicleAppear>;
using GoOutVehicleState = PlainState<CHARACTER_STATE::CS_GoOutVehicle, &Character::m_GoOutVehicleAppear>;
using DriveVehicleState = PlainState<CHARACTER_STATE::CS_DriveVehicle, &Character::m_DriveVehicleAppear>;

}  // namespace game
