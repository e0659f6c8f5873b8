#pragma once

#include "common/NamedEnum.h"

// clang-format off
// What a fighter does. The numbers travel to servers and stand in tables.
#define CHARACTER_STATES(X) \
    X(CS_Null, 0) X(CS_IDLE, 1) X(CS_MOVE, 2) X(CS_STOPMOVE, 3) X(CS_PLAYANIMATION, 4) X(CS_SKILL, 5) \
    X(CS_PICKUP, 6) X(CS_BE_HIT, 7) X(CS_DIE, 8) X(CS_WIN, 9) X(CS_BORN, 10) X(CS_Dodge, 11) \
    X(CS_BeHitToWallDown, 12) X(CS_BeHitToWall, 13) X(CS_DIZZY, 14) X(CS_FROZEN, 15) X(CS_SLEEP, 16) \
    X(CS_CHARM, 17) X(CS_GRASP, 18) X(CS_KNOCKFLYDOWN, 19) X(CS_DASH, 20) X(CS_JUMPUP, 28) X(CS_FALLDOWN, 29) \
    X(CS_LAND, 30) X(CS_KNOCKFLY, 32) X(CS_KNOCKDOWN, 33) X(CS_STANDUP, 34) X(CS_GoIntoVehicle, 35) \
    X(CS_StayVehicle, 36) X(CS_GoOutVehicle, 37) X(CS_DriveVehicle, 38) X(CS_INTERACTION, 39)

// Clips that every figure may have, as rows of the table CharacterAnimation.
#define APPEAR_STATES(X) \
    X(IdleEnter, 10001) X(IdleSpecial, 10011) X(Idle, 10101) X(IdleMain, 10102) X(IdleMainSpecial, 10112) \
    X(Move, 10201) X(MoveBack, 10202) X(RunStop, 10300) X(Run, 10301) X(RunStopMain, 10303) X(RunWeapon1, 10311) \
    X(RunWeapon2, 10312) X(RunWeapon3, 10313) X(JumpUp, 10401) X(JumpDown, 10402) X(JumpLand, 10403) \
    X(RunJumpUp, 10404) X(RunJumpDown, 10405) X(RunJumpLand, 10406) X(Hit1, 10501) X(Hit2, 10502) \
    X(HitAirUp, 10601) X(HitAirUp2, 10611) X(HitAirUp3, 10621) X(HitAirDown, 10602) X(HitAirLand, 10701) \
    X(Stand, 10702) X(Die, 10801) X(Stun, 10901) X(Pick, 11001) X(Action, 11101) X(Win, 11201) X(WinIdle, 11202) \
    X(BornEnter, 11301) X(Dodge, 12001) X(HitAirDown2, 10612) X(HitAirLand2, 10711) X(MoveAttackWeapon3, 20213)

// Where a move leads: along a way to a place or a character, in a direction, or after the server's word.
#define MOVE_TYPES(X) X(MT_Null, 0) X(MT_MoveToPos, 1) X(MT_MoveToTarget, 2) X(MT_MoveToDir, 3) X(MT_TransToPos, 4)

// How one moves. Null stands for the present mode.
#define MOVE_MODES(X) X(Null, 0) X(Forward, 1) X(ForwardRun, 2) X(Back, 3) X(BackRun, 4) X(Jump, 5) X(JumpRun, 6)
// clang-format on

namespace game {

NAMED_ENUM(CHARACTER_STATE, CHARACTER_STATES)
NAMED_ENUM(AppearState, APPEAR_STATES)
NAMED_ENUM(MoveType, MOVE_TYPES)
NAMED_ENUM(MoveMode, MOVE_MODES)

}  // namespace game
