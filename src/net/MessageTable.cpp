/*
 * Lists the messages that native code encodes or decodes itself, each with its id, direction,
 * record type and a mark for the clock's frequent ones. A MessageLink given this table makes a
 * sender for each Sent row and subscribes the Received rows, so a new row is enough to carry
 * another record over the bus. CheckIsReceived() searches the same table, so that code waiting for
 * an id can have a missing row reported.
 */
#include "net/MessageTable.h"

#include <algorithm>

#include "base/Log.h"
#include "schema/BGLogin.h"
#include "schema/BGNormalProto.h"
#include "schema/BGProtoBase.h"
#include "schema/BGSkillSys.h"

namespace game {

// Gives a view of a table that is built on the first call and lives until the program ends.
// MessageLink relies on this: it keeps the view, and its senders keep references to single rows,
// which would dangle if the table were local to the call.
std::span<const Message> GameMessages() {
    using namespace BGProtoBase;
    // The record type decides how the bytes are read or written, so it must match what the server
    // uses for that id. Ids are cut to 16 bits, their width in a packet: 65,537 would be stored as
    // 1. Of several Received rows with one id only the first is subscribed, while each Sent row
    // gets its own sender. The last argument, true for the two current-time messages, keeps a
    // message from being announced, and from being printed unless the link's
    // m_EnableDebugSyncProtocol is set.
    static const Message messages[] = {
        Sent<BGLogin::BGGSExitAccountReq>(PTC_C2S_EXITACCOUNT),
        Sent<BGNormalProto::BGGSPingReq>(PTC_C2S_PING_REPLY),
        Sent<BGNormalProto::BGGSSendCurrentTimeReq>(PTC_C2S_SENDCURRENTTIME, true),
        Sent<BGNormalProto::BGGSCreateAOIEntityReq>(PTC_C2S_APPLYCREATEAOIEENTITY),
        Sent<BGNormalProto::BGGSFSMStateReq>(PTC_C2S_FSMSTATE),
        Sent<BGNormalProto::BGGSFSMValueReq>(PTC_C2S_FSMVALUE),
        Sent<BGSkillSys::BGGSFSMState_UseSkillReq>(PTC_C2S_FSMSTATE_USESKILL),
        Sent<BGSkillSys::BGGSSkillDamageReq>(PTC_C2S_APPLYSKILLDAMAGE),
        Sent<BGNormalProto::BGGSClientSendStateIdleReq>(PTC_C2S_SEND_STATE_IDLE),
        Sent<BGNormalProto::BGGSClientSendStateMoveReq>(PTC_C2S_SEND_STATE_MOVE),
        Sent<BGNormalProto::BGGSClientSendStateStopMoveReq>(PTC_C2S_SEND_STATE_STOPMOVE),
        Sent<BGNormalProto::BGGSClientSendStateBornReq>(PTC_C2S_SEND_STATE_BORN),
        Sent<BGNormalProto::BGGSClientSendStateAnimationReq>(PTC_C2S_SEND_STATE_ANIMATION),
        Sent<BGNormalProto::BGGSClientSendStateJumpUpReq>(PTC_C2S_SEND_STATE_JUMPUP),
        Sent<BGNormalProto::BGGSClientSendStateFallDownReq>(PTC_C2S_SEND_STATE_FALLDOWN),
        Sent<BGNormalProto::BGGSClientSendStateLandReq>(PTC_C2S_SEND_STATE_LAND),
        Sent<BGNormalProto::BGGSClientSendStateStandUpReq>(PTC_C2S_SEND_STATE_STANDUP),
        Sent<BGNormalProto::BGGSClientSendStateDodgeReq>(PTC_C2S_SEND_STATE_DODGE),
        Sent<BGNormalProto::BGGSClientSendStateSkillReq>(PTC_C2S_SEND_STATE_SKILL),
        Received<BGNormalProto::BGGSFSMStateResp>(PTC_S2C_FSMSTATE_RET),
        Received<BGNormalProto::BGGSFSMValueResp>(PTC_S2C_FSMVALUE_RET),
        Received<BGSkillSys::BGGSFSMState_UseSkillResp>(PTC_S2C_FSMSTATE_USESKILLRET),
        Received<BGSkillSys::BGGSFSMState_SelfUseSkillResp>(PTC_S2C_FSMSTATE_SELFUSESKILLRET),
        Received<BGSkillSys::BGGSSkillDamageStateResp>(PTC_S2C_SKILLDAMAGE_STATERET),
        Received<BGSkillSys::BGGSSkillDamageValueResp>(PTC_S2C_SKILLDAMAGE_VALUERET),
        Received<BGSkillSys::BGGSBuffAddResp>(PTC_S2C_SYNCBUFFADD),
        Received<BGSkillSys::BGGSBuffRemoveResp>(PTC_S2C_SYNCBUFFREMOVE),
        Received<BGNormalProto::BGGSNotifyClientAirHitProtectRecoverResp>(
            PTC_S2C_NOTIFY_AIRHITPROTECT_RECVOER),
        Received<BGSkillSys::BGGSMinSkillDamageValueResp>(PTC_S2C_MIN_SKILLDAMAGE_VALUERET),
        Received<BGNormalProto::BGGSNotifyClientNpcHitShieldBreakResp>(PTC_S2C_NOTIFY_HITSHIELD_BREAK),
        Received<BGNormalProto::BGGSNotifyClientNpcHitShieldResetResp>(PTC_S2C_NOTIFY_HITSHIELD_RESET),
        Received<BGNormalProto::BGGSNotifyClientNpcHitShieldRecoverResp>(PTC_S2C_NOTIFY_HITSHIELD_RECVOER),
        Received<BGNormalProto::BGGSNotifyObjectStateChangeResp>(PTC_S2C_NOTIFYOBJECTSTATECHANGE),
        Received<BGNormalProto::BGGSServerSyncStateIdleResp>(PTC_S2C_SYNC_STATE_IDLE),
        Received<BGNormalProto::BGGSServerSyncStateMoveResp>(PTC_S2C_SYNC_STATE_MOVE),
        Received<BGNormalProto::BGGSServerSyncStateStopMoveResp>(PTC_S2C_SYNC_STATE_STOPMOVE),
        Received<BGNormalProto::BGGSServerSyncStateBornResp>(PTC_S2C_SYNC_STATE_BORN),
        Received<BGNormalProto::BGGSServerSyncStateAnimationResp>(PTC_S2C_SYNC_STATE_ANIMATION),
        Received<BGNormalProto::BGGSServerSyncStateDieResp>(PTC_S2C_SYNC_STATE_DIE),
        Received<BGNormalProto::BGGSServerSyncStateJumpUpResp>(PTC_S2C_SYNC_STATE_JUMPUP),
        Received<BGNormalProto::BGGSServerSyncStateFallDownResp>(PTC_S2C_SYNC_STATE_FALLDOWN),
        Received<BGNormalProto::BGGSServerSyncStateLandResp>(PTC_S2C_SYNC_STATE_LAND),
        Received<BGNormalProto::BGGSServerSyncStateBeHitResp>(PTC_S2C_SYNC_STATE_BEHIT),
        Received<BGNormalProto::BGGSServerSyncStateKnockFlyResp>(PTC_S2C_SYNC_STATE_KNOCKFLY),
        Received<BGNormalProto::BGGSServerSyncStateKnockDownResp>(PTC_S2C_SYNC_STATE_KNOCKDOWN),
        Received<BGNormalProto::BGGSServerSyncStateStandUpResp>(PTC_S2C_SYNC_STATE_STANDUP),
        Received<BGNormalProto::BGGSServerSyncStateFrozenResp>(PTC_S2C_SYNC_STATE_FROZEN),
        Received<BGNormalProto::BGGSServerSyncStateTractionResp>(PTC_S2C_SYNC_STATE_TRACTION),
        Received<BGNormalProto::BGGSServerSyncStateDizzyResp>(PTC_S2C_SYNC_STATE_DIZZY),
        Received<BGNormalProto::BGGSServerSyncStateSleepResp>(PTC_S2C_SYNC_STATE_SLEEP),
        Received<BGNormalProto::BGGSServerSyncStateFearResp>(PTC_S2C_SYNC_STATE_FEAR),
        Received<BGNormalProto::BGGSServerSyncStateDodgeResp>(PTC_S2C_SYNC_STATE_DODGE),
        Received<BGNormalProto::BGGSServerSyncStateSkillResp>(PTC_S2C_SYNC_STATE_SKILL),
        Received<BGNormalProto::BGGSSendCurrentTimeResp>(PTC_S2C_RESPCURRENTTIME, true),
        Received<BGLogin::BGGSSyncPlayerEndResp>(PTC_S2C_SYNCPLAYEREND),
    };
    return messages;
}

void CheckIsReceived(int32_t id) {
    // The id is compared at its full 32 bits, so a negative one or one above 65,535 matches no row
    // and is reported. The direction counts too: an id listed only as Sent is reported as lacking.
    const auto isIt = [id](const Message& one) {
        return one.m_Id == id && one.m_Way == Message::Way::Received;
    };
    // This only logs; the caller goes on as if the row were there.
    if (std::ranges::none_of(GameMessages(), isIt))
        LogError("MessageTable.cpp lacks message " + std::to_string(id));
}

}  // namespace game
