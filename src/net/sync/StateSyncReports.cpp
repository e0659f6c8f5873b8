// What the player's own fighters do, as messages to the server.

#include <charconv>

#include "character/Character.h"
#include "combat/Skill.h"
#include "net/sync/StateSyncManager.h"
#include "net/sync/SyncVector.h"
#include "schema/BGNormalProto.h"
#include "schema/BGProtoBase.h"
#include "schema/BGSkillSys.h"

namespace game {
namespace {

using namespace BGGameBase;
using namespace BGNormalProto;
using namespace BGProtoBase;

struct Report {
    uint64_t m_Character;
    Vec3 m_Position, m_Face, m_Velocity;
    int32_t m_Mode = Move_Mode_Type_Forward_Walk;
    int32_t m_Animation = 0;
    float m_Seconds = 0;
};

// Fills whichever fields the message type T has; the requires tests drop the others at compile
// time. An id, a position and a face direction are a must. A value that T has no field for is lost
// silently: a mode does not reach a message without eMoveMode.
template <class T, ProtocolID id>
void Send(const Report& report) {
    T request;
    request.dwNpcId = report.m_Character;
    request.stDestPos = ToSyncVector(report.m_Position);
    request.stFaceDir = ToSyncVector(report.m_Face);
    if constexpr (requires { request.stMoveDir; }) request.stMoveDir = ToSyncVector(report.m_Velocity);
    if constexpr (requires { request.eMoveMode; })
        request.eMoveMode = static_cast<PlayerMoveMode_t>(report.m_Mode);
    if constexpr (requires { request.nAnimateId; }) request.nAnimateId = report.m_Animation;
    if constexpr (requires { request.nTime; }) request.nTime = Truncate(report.m_Seconds * 1000);
    BGEvent.SendValue(id, request);
}
// Not the same as a null entry in the table: null lets the general message go out, this one keeps
// the change from being sent at all.
void SendNothing(const Report&) {}

// States without a message of their own go as the general one.
struct StateReport {
    CHARACTER_STATE m_State;
    // Null in either pointer means that the general message is used: BGGSFSMStateReq for changes,
    // BGGSFSMValueReq for movement samples.
    void (*m_OfChange)(const Report&);
    void (*m_OfMove)(const Report&);
};

const StateReport* FindReport(CHARACTER_STATE state) {
    using enum CHARACTER_STATE;
    constexpr auto idle = &Send<BGGSClientSendStateIdleReq, PTC_C2S_SEND_STATE_IDLE>;
    constexpr auto move = &Send<BGGSClientSendStateMoveReq, PTC_C2S_SEND_STATE_MOVE>;
    constexpr auto stop = &Send<BGGSClientSendStateStopMoveReq, PTC_C2S_SEND_STATE_STOPMOVE>;
    constexpr auto animation = &Send<BGGSClientSendStateAnimationReq, PTC_C2S_SEND_STATE_ANIMATION>;
    constexpr auto skill = &Send<BGGSClientSendStateSkillReq, PTC_C2S_SEND_STATE_SKILL>;
    constexpr auto born = &Send<BGGSClientSendStateBornReq, PTC_C2S_SEND_STATE_BORN>;
    constexpr auto dodge = &Send<BGGSClientSendStateDodgeReq, PTC_C2S_SEND_STATE_DODGE>;
    constexpr auto jump = &Send<BGGSClientSendStateJumpUpReq, PTC_C2S_SEND_STATE_JUMPUP>;
    constexpr auto fall = &Send<BGGSClientSendStateFallDownReq, PTC_C2S_SEND_STATE_FALLDOWN>;
    constexpr auto land = &Send<BGGSClientSendStateLandReq, PTC_C2S_SEND_STATE_LAND>;
    constexpr auto standUp = &Send<BGGSClientSendStateStandUpReq, PTC_C2S_SEND_STATE_STANDUP>;
    // A dodge or an animation has its own message when it begins, but its samples go as general
    // ones; a skill is the other way round. A fall is not reported when it begins, only by its
    // samples or by SendClientSyncStateFallDown.
    static constexpr StateReport reports[] = {
        {CS_IDLE, idle, idle},
        {CS_MOVE, move, move},
        {CS_STOPMOVE, stop, stop},
        {CS_PLAYANIMATION, animation, nullptr},
        {CS_SKILL, nullptr, skill},
        {CS_BORN, born, born},
        {CS_Dodge, dodge, nullptr},
        {CS_JUMPUP, jump, jump},
        {CS_FALLDOWN, SendNothing, fall},
        {CS_LAND, land, land},
        {CS_STANDUP, standUp, standUp},
    };
    for (const StateReport& report : reports)
        if (report.m_State == state) return &report;
    return nullptr;
}

// Speed comes apart because a Report has none: a state change passes 1, a sample its own flSpeed.
// Animation and seconds are not carried over; FSMValueChange adds the time itself.
BGGameBase::BGGSFSMBaseData ToGeneral(const Report& report, CHARACTER_STATE state, float speed) {
    BGGameBase::BGGSFSMBaseData data;
    data.nIndexID = report.m_Character;
    data.nStateId = static_cast<int32_t>(state);
    data.nStateStep = 1;
    data.fPosX = report.m_Position.x;
    data.fPosY = report.m_Position.y;
    data.fPosZ = report.m_Position.z;
    data.fFaceDirX = report.m_Face.x;
    data.fFaceDirY = report.m_Face.y;
    data.fFaceDirZ = report.m_Face.z;
    data.fVelocityX = report.m_Velocity.x;
    data.fVelocityY = report.m_Velocity.y;
    data.fVelocityZ = report.m_Velocity.z;
    data.fSpeed = speed;
    data.eMoveMode = static_cast<PlayerMoveMode_t>(report.m_Mode);
    return data;
}

// Takes place, facing and velocity as they are now. Mode, animation and time keep their defaults
// until the caller sets them. The values follow the order of Report's fields, so reordering those
// breaks this.
Report ReportOf(const Character& character) {
    return {static_cast<uint64_t>(character.GetCharacterData()->CharacterID), character.GetPosition(),
            character.GetObject().GetForward(), character.m_Velocity};
}

uint64_t Milliseconds(const Component& component) {
    return Truncate<uint64_t>(component.GetWorld().GetClock().m_RealTime * 1000);
}

// As servers read it back: at most seven digits.
std::string SecondsToText(float seconds) {
    // to_chars writes no closing zero, so the string is built from the two ends. With seven digits
    // the longest results, such as -1.234567e-38, have 13 characters and fit in the 32.
    char text[32];
    return {text, std::to_chars(text, std::end(text), seconds, std::chars_format::general, 7).ptr};
}

// What is of another kind than wanted counts as nothing.
int32_t WholeOf(const Value& param, int32_t fallback) {
    // A Bool can pass IsNumber too, so it is sorted out here; otherwise true would be taken for a
    // whole number.
    const bool isNumber = param.IsNumber() && param.GetType()->m_Kind != Kind::Bool;
    return isNumber ? param.As<int32_t>() : fallback;
}

// How one moves in a state that has a mode of its own.
int32_t ModeOf(CHARACTER_STATE state, const Value& param) {
    // What param means depends on the state: for CS_MOVE a whole number is the mode, for jumps and
    // landings a Bool tells running from walking. A value of the wrong kind ends up as walking.
    const bool isYes = param.IsNumber() && param.GetType()->m_Kind == Kind::Bool && param.ToBool();
    switch (state) {
        case CHARACTER_STATE::CS_MOVE: return WholeOf(param, Move_Mode_Type_Forward_Walk);
        case CHARACTER_STATE::CS_Dodge: return Move_Mode_Type_Dodge_Forward;
        case CHARACTER_STATE::CS_JUMPUP:
        case CHARACTER_STATE::CS_LAND:
            return isYes ? Move_Mode_Type_Jump_Run_Forward : Move_Mode_Type_Jump_Walk_Forward;
        default: return Move_Mode_Type_Forward_Walk;
    }
}

}  // namespace

// Reports that a state begins, and is silent while IsCanSyncBattle is off. The state's own message
// is taken if the table has one; otherwise the general record goes out with the time.
void StateSyncManager::FSMStateChange(Ptr<Character> character, CHARACTER_STATE state, const Value& param) {
    if (!IsCanSyncBattle || !character) return;
    Report report = ReportOf(*character);
    report.m_Mode = ModeOf(state, param);
    if (state == CHARACTER_STATE::CS_PLAYANIMATION) report.m_Animation = WholeOf(param, 0);
    const StateReport* own = FindReport(state);
    if (own && own->m_OfChange) return own->m_OfChange(report);
    BGGSFSMStateReq request;
    request.stFsmBaseData = ToGeneral(report, state, 1);
    request.nTime = Milliseconds(*this);
    BGEvent.SendValue(PTC_C2S_FSMSTATE, request);
}

// Does not ask IsCanSyncBattle, and bypasses the table, where the change to falling sends nothing.
void StateSyncManager::SendClientSyncStateFallDown(Ptr<Character> character, int32_t eMoveMode) {
    if (!character) return;
    Report report = ReportOf(*character);
    report.m_Mode = eMoveMode;
    Send<BGGSClientSendStateFallDownReq, PTC_C2S_SEND_STATE_FALLDOWN>(report);
}

void StateSyncManager::SendClientSyncStateSkill(Ptr<Character> character, int32_t eMoveMode, float time) {
    if (!character) return;
    Report report = ReportOf(*character);
    report.m_Mode = eMoveMode;
    report.m_Seconds = time;
    Send<BGGSClientSendStateSkillReq, PTC_C2S_SEND_STATE_SKILL>(report);
}

void StateSyncManager::FSMValueChange(Ptr<Character> character, CHARACTER_STATE state,
                                      const SyncMoveInfo& move) {
    if (!character) return;
    // Apart from the id, the values come from the sample and not from the fighter, who may have
    // moved on since it was taken.
    const Report report{static_cast<uint64_t>(character->GetCharacterData()->CharacterID),
                        move.vec3Pos,
                        move.vec3Dir,
                        move.vec3Velocity,
                        move.nMoveMode,
                        0,
                        move.flTime};
    const StateReport* own = FindReport(state);
    if (own && own->m_OfMove) return own->m_OfMove(report);
    BGGSFSMValueReq request;
    request.stFsmBaseData = ToGeneral(report, state, move.flSpeed);
    // The time travels as text in the extra data, and a zero leaves that field unset.
    if (move.flTime != 0) request.stFsmBaseData->byFsmExData = SecondsToText(move.flTime);
    request.nTime = Milliseconds(*this);
    BGEvent.SendValue(PTC_C2S_FSMVALUE, request);
}

void StateSyncManager::FSMUseSkill(Ptr<Character> character, Ptr<Skill> skill, int32_t stage,
                                   int32_t comboLastSkill) {
    if (!IsCanSyncBattle || !character || !skill) return;
    const bool isCombo = comboLastSkill > 0;
    const bool looksRight = character->GetCharacterDirection() == CharacterDirection::Right;
    BGSkillSys::BGGSFSMState_UseSkillReq request;
    // A comboLastSkill above 0 marks a combo step: skill 101 after 100 goes out as nSkillID 100
    // and nGenId 101, a single cast of 101 as nSkillID 101 and nGenId 0. FindSkill and
    // StartCoolDown rely on this pairing when the answer comes.
    request.nSkillID = isCombo ? comboLastSkill : skill->GetSkillID();
    request.nGenId = isCombo ? skill->GetSkillID() : 0;
    request.nSkillStageID = stage;
    request.nStateStep = 1;
    request.dwNpcId = static_cast<uint64_t>(character->GetCharacterData()->CharacterID);
    request.stDestPos = ToSyncVector(character->GetPosition());
    // Facing is reduced to right or left, 1 or -1 along x, whatever way the model is turned.
    request.stFaceDir = ToSyncVector({looksRight ? 1.0f : -1.0f, 0, 0});
    request.stMoveDir = ToSyncVector(character->m_Velocity);
    BGEvent.SendValue(PTC_C2S_FSMSTATE_USESKILL, request);
}

// Reports a bullet's creation or a hit, told apart by eState. A creation carries the bullet's id
// and lifetime but no targets; other states list the targets if an Attacker is set. Without one
// the message still goes out, with no target positions.
void StateSyncManager::FSMSkillHitCharacters(const game::BGGSFSMBaseData& hit) {
    if (!IsCanSyncBattle) return;
    BGSkillSys::BGGSSkillDamageReq request;
    request.nSkillID = hit.nSkillID;
    request.nSubSkillID = hit.nSubSkillID;
    request.nSkillStageID = hit.nSkillStageID;
    request.nTime = Milliseconds(*this);
    request.nSkillDamageIndex = static_cast<uint64_t>(hit.nIndexID);
    request.nSkillDamageStageIndex = hit.nDamageIndex;
    BGGSSkillDamageParam& param = request.stParam.emplace();
    param.dwBulletIndex = static_cast<uint64_t>(hit.nBulletIndex);
    param.nAmmuCost = hit.nAmmuCost;
    param.fFaceDirX = hit.fFaceDirX;
    param.fFaceDirY = hit.fFaceDirY;
    param.fFaceDirZ = hit.fFaceDirZ;
    param.fPosX = hit.fPosX;
    param.fPosY = hit.fPosY;
    param.fPosZ = hit.fPosZ;
    param.fSkillRate = hit.fSkillRate;
    param.fDamageRate = hit.fDamageRate;
    param.eState = static_cast<BEGSSkillBulletState>(hit.eState);
    param.nProgressCount = hit.nProgressCount;
    param.nProgressStageId = hit.nProgressStageId;
    if (hit.eState == SKILLBULLET_STATE_CREATE) {
        param.nBulletId = hit.nProjectileID;
        param.nDestroyCount = hit.nDestroyCount;
        // Negative times become 0 before the cast to unsigned, and rounding comes before the cut,
        // so that 1.2999 gives 1300 and not 1299.
        param.ullBulletDestroyTime = Truncate<uint64_t>(std::round(std::max(0.0f, hit.nDestroyTime) * 1000));
    } else if (hit.Attacker) {
        for (const Character* target : hit.Targets) {
            if (!target) continue;
            const Vec3 place = target->GetPosition();
            BGSkillSys::DamagePosPacket& packet = request.stDamagePosPackets.emplace_back();
            packet.nIndexID = static_cast<uint64_t>(target->GetCharacterData()->CharacterID);
            packet.fPosX = place.x;
            packet.fPosY = place.y;
            packet.fPosZ = place.z;
        }
    }
    BGEvent.SendValue(PTC_C2S_APPLYSKILLDAMAGE, request);
}

}  // namespace game
