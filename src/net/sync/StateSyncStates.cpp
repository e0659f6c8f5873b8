// The server's state messages, as what the fighters do.

#include "character/Character.h"
#include "character/CharacterManager.h"
#include "common/GameEntry.h"
#include "common/StringUtil.h"
#include "net/MessageTable.h"
#include "net/sync/StateSyncManager.h"
#include "net/sync/SyncVector.h"
#include "schema/BGNormalProto.h"
#include "schema/BGProtoBase.h"

namespace game {

struct StateMessage {
    enum class Speed : uint8_t { Told, One, OfFace };  // the last: the length of the direction is the speed
    enum class Way : uint8_t {
        Change,    // a new state, or news within the one that it is in
        Hit,       // the same, for what a blow does to it
        EachHit,   // a new hit each time
        MoveOnly,  // never a new state
    };

    BGProtoBase::ProtocolID m_Id;
    CHARACTER_STATE m_State;
    Speed m_Speed;
    bool m_HasUnitFace;
    Way m_Way;
    std::optional<BGGSFSMBaseData> (*m_Read)(const Value& message);
};

namespace {

using namespace BGNormalProto;
using namespace BGProtoBase;

// What messages of all kinds share. Nothing when a vector is missing.
template <class T>
std::optional<BGGSFSMBaseData> Read(const Value& message) {
    const auto* told = message.Find<const T>();
    if (!told || !told->stDestPos || !told->stFaceDir) return {};
    BGGSFSMBaseData data;
    data.nIndexID = static_cast<int64_t>(told->dwNpcId);
    data.nStateStep = 1;
    data.SetPosition(FromSyncVector(*told->stDestPos));
    data.SetFaceDir(FromSyncVector(*told->stFaceDir));
    if constexpr (requires { told->stMoveDir; }) {
        if (!told->stMoveDir) return {};
        data.SetVelocity(FromSyncVector(*told->stMoveDir));
    }
    if constexpr (requires { told->eMoveMode; }) data.nMoveMode = told->eMoveMode;
    if constexpr (requires { told->nAnimateId; }) data.nAnimID = told->nAnimateId;
    if constexpr (requires { told->nSkillId; }) {
        data.nSkillID = told->nSkillId;
        data.nSkillStageID = told->nSkillStage;
    }
    if constexpr (requires { told->nTime; }) data.nTime = static_cast<float>(told->nTime) / 1000;
    if constexpr (requires { told->nHitTime; }) data.nTime = static_cast<float>(told->nHitTime) / 1000;
    if constexpr (requires { told->nMoveSpeed; }) data.fSpeed = static_cast<float>(told->nMoveSpeed) / 10'000;
    if constexpr (requires { told->bStart; }) data.bStart = told->bStart;
    return data;
}

std::span<const StateMessage> StateMessages() {
    using enum CHARACTER_STATE;
    using enum StateMessage::Speed;
    using enum StateMessage::Way;
    static constexpr StateMessage messages[] = {
        {PTC_S2C_SYNC_STATE_IDLE, CS_IDLE, Told, false, Change, Read<BGGSServerSyncStateIdleResp>},
        {PTC_S2C_SYNC_STATE_MOVE, CS_MOVE, OfFace, true, Change, Read<BGGSServerSyncStateMoveResp>},
        {PTC_S2C_SYNC_STATE_STOPMOVE, CS_STOPMOVE, OfFace, true, Change,
         Read<BGGSServerSyncStateStopMoveResp>},
        {PTC_S2C_SYNC_STATE_BORN, CS_BORN, One, true, Change, Read<BGGSServerSyncStateBornResp>},
        {PTC_S2C_SYNC_STATE_ANIMATION, CS_PLAYANIMATION, One, true, Change,
         Read<BGGSServerSyncStateAnimationResp>},
        {PTC_S2C_SYNC_STATE_DIE, CS_DIE, Told, true, Change, Read<BGGSServerSyncStateDieResp>},
        {PTC_S2C_SYNC_STATE_JUMPUP, CS_JUMPUP, OfFace, true, Change, Read<BGGSServerSyncStateJumpUpResp>},
        {PTC_S2C_SYNC_STATE_FALLDOWN, CS_FALLDOWN, OfFace, true, Change,
         Read<BGGSServerSyncStateFallDownResp>},
        {PTC_S2C_SYNC_STATE_LAND, CS_LAND, OfFace, true, Change, Read<BGGSServerSyncStateLandResp>},
        {PTC_S2C_SYNC_STATE_BEHIT, CS_BE_HIT, One, false, EachHit, Read<BGGSServerSyncStateBeHitResp>},
        {PTC_S2C_SYNC_STATE_KNOCKFLY, CS_KNOCKFLY, One, false, Hit, Read<BGGSServerSyncStateKnockFlyResp>},
        {PTC_S2C_SYNC_STATE_KNOCKDOWN, CS_KNOCKDOWN, Told, false, Hit,
         Read<BGGSServerSyncStateKnockDownResp>},
        {PTC_S2C_SYNC_STATE_STANDUP, CS_STANDUP, One, false, Change, Read<BGGSServerSyncStateStandUpResp>},
        {PTC_S2C_SYNC_STATE_FROZEN, CS_FROZEN, One, false, Change, Read<BGGSServerSyncStateFrozenResp>},
        {PTC_S2C_SYNC_STATE_TRACTION, CS_GRASP, One, false, Change, Read<BGGSServerSyncStateTractionResp>},
        {PTC_S2C_SYNC_STATE_DIZZY, CS_DIZZY, One, false, Change, Read<BGGSServerSyncStateDizzyResp>},
        {PTC_S2C_SYNC_STATE_SLEEP, CS_SLEEP, One, false, Change, Read<BGGSServerSyncStateSleepResp>},
        {PTC_S2C_SYNC_STATE_FEAR, CS_CHARM, One, false, Change, Read<BGGSServerSyncStateFearResp>},
        {PTC_S2C_SYNC_STATE_DODGE, CS_Dodge, One, false, Change, Read<BGGSServerSyncStateDodgeResp>},
        {PTC_S2C_SYNC_STATE_SKILL, CS_SKILL, One, false, MoveOnly, Read<BGGSServerSyncStateSkillResp>},
    };
    return messages;
}

// The general record: plain numbers, and a text whose sense depends on the state.
BGGSFSMBaseData FromGeneral(const BGGameBase::BGGSFSMBaseData& told) {
    BGGSFSMBaseData data;
    data.nIndexID = static_cast<int64_t>(told.nIndexID);
    data.nStateId = told.nStateId;
    data.nStateStep = told.nStateStep;
    data.SetPosition({told.fPosX, told.fPosY, told.fPosZ});
    data.SetFaceDir({told.fFaceDirX, told.fFaceDirY, told.fFaceDirZ});
    data.SetVelocity({told.fVelocityX, told.fVelocityY, told.fVelocityZ});
    data.fSpeed = told.fSpeed;
    data.nMoveMode = told.eMoveMode;
    data.byFsmExData = told.byFsmExData.value_or("");
    const auto state = static_cast<CHARACTER_STATE>(told.nStateId);
    if (state == CHARACTER_STATE::CS_PLAYANIMATION) data.nAnimID = StringUtil::ToInt(data.byFsmExData);
    if (state == CHARACTER_STATE::CS_SKILL) data.nTime = StringUtil::ToFloat(data.byFsmExData);
    return data;
}

// To the fighter, or to its data when it is not on view yet: it will begin from there.
template <class F>
void Deliver(const BGGSFSMBaseData& data, const F& toFighter) {
    if (const Ptr<Character> fighter = GameEntry::Character->GetCharacterByCharacterID(data.nIndexID))
        toFighter(*fighter);
    else if (const auto known = GameEntry::Character->GetCharacterDataByCharacterID(data.nIndexID))
        known->m_NetPackage = data;
}

}  // namespace

void StateSyncManager::HearStates() {
    Hear(Event<Value>{PTC_S2C_FSMSTATE_RET}, &StateSyncManager::OnState);
    Hear(Event<Value>{PTC_S2C_FSMVALUE_RET}, &StateSyncManager::OnMoves);
    for (const StateMessage& message : StateMessages()) {
        CheckIsReceived(message.m_Id);
        StateHandler& handler = m_StateHandlers.emplace_back(*this, message);
        Hear(static_cast<uint32_t>(message.m_Id), On(&StateHandler::OnMessage, &handler));
    }
}

void StateSyncManager::OnState(const Value& message) {
    const auto* told = message.Find<const BGGSFSMStateResp>();
    if (!told || !told->stFsmBaseData) return;
    const BGGSFSMBaseData data = FromGeneral(*told->stFsmBaseData);
    Deliver(data, [&](Character& fighter) { fighter.ChangeStateNet(data); });
}

void StateSyncManager::OnMoves(const Value& message) {
    const auto* told = message.Find<const BGGSFSMValueResp>();
    if (!told) return;
    for (const BGGameBase::BGGSFSMBaseData& one : told->stFsmBaseData) {
        const BGGSFSMBaseData data = FromGeneral(one);
        Deliver(data, [&](Character& fighter) { fighter.ChangeValueNet(data, CHARACTER_STATE::CS_Null); });
    }
}

void StateSyncManager::FetchLost(Character& fighter, const BGGSFSMBaseData& told) {
    constexpr float kLost = 3;  // metres
    if (fighter.IsInState(CHARACTER_STATE::CS_DIE)) return;
    const Vec3 here = fighter.GetPosition(), there = told.GetPosition();
    if (!fighter.BelongsToPlayer() && Distance(here, {there.x, here.y, there.z}) >= kLost)
        fighter.ResetToNetTransform(told, false);
}

void StateSyncManager::ApplyState(const StateMessage& kind, const Value& message) {
    std::optional<BGGSFSMBaseData> data = IsCanSyncBattle ? kind.m_Read(message) : std::nullopt;
    if (!data) return;
    data->nStateId = static_cast<int32_t>(kind.m_State);
    const Vec3 face = data->GetFaceDir();
    if (kind.m_Speed == StateMessage::Speed::OfFace) data->fSpeed = Length(face);
    if (kind.m_Speed == StateMessage::Speed::One) data->fSpeed = 1;
    if (kind.m_HasUnitFace) data->SetFaceDir(Normalized(face));
    if (kind.m_State == CHARACTER_STATE::CS_STOPMOVE)
        data->nMoveMode = BGGameBase::Move_Mode_Type_Forward_Walk;
    if (kind.m_State == CHARACTER_STATE::CS_BE_HIT)
        data->nDamageType = static_cast<int32_t>(CharacterHitState::HIT_Back);
    if (kind.m_State == CHARACTER_STATE::CS_KNOCKFLY)
        data->nDamageType = static_cast<int32_t>(CharacterHitState::HIT_Fly);
    // The fighter gets nothing that his state does not use.
    if (kind.m_State == CHARACTER_STATE::CS_Dodge || kind.m_State == CHARACTER_STATE::CS_SKILL)
        data->nMoveMode = 0;
    using enum StateMessage::Way;
    const bool begins = data->bStart;
    data->bStart = begins && kind.m_Way == EachHit;
    Deliver(*data, [&](Character& fighter) {
        if (kind.m_State == CHARACTER_STATE::CS_MOVE) FetchLost(fighter, *data);
        const bool goesOn = kind.m_Way != EachHit && fighter.IsInState(kind.m_State) && !begins;
        if (goesOn || kind.m_Way == MoveOnly) fighter.ChangeValueNet(*data, CHARACTER_STATE::CS_Null);
        else if (kind.m_Way == Change) fighter.ChangeStateNet(*data);
        else fighter.PushDamageStateNet(false, *data);
    });
}

}  // namespace game
