/*
 * Leads an NPC through a repeating list of actions (wait, walk, play a clip, teleport), lets it
 * chat by chance, and turns it to the player for a talk. OnShow starts the first action; after
 * that UpdateAction asks for the next whenever a wait is over or a walk has arrived. A walk goes
 * from ChooseNextPoint through the path search to OnWay, which alone starts the movement.
 * ShowNPCFunction sets m_IsTalking, which holds up the rounds until OnUpdate finds that the player
 * has no target any more.
 */
#include "action/appears/Idle.h"
#include "action/appears/Move.h"
#include "base/Random.h"
#include "character/CharacterManager.h"
#include "character/kinds/Kinds.h"
#include "common/GameEntry.h"
#include "common/GameEvent.h"
#include "common/Geometry.h"
#include "effect/sound/SoundExtension.h"
#include "hud/TopUnits.h"
#include "hud/UIHUDManager.h"
#include "schema/ConfigModel/CharacterInfoInfo.h"
#include "ui/UIPanelComponent.h"

namespace game {

using CS = CHARACTER_STATE;

// What an NPC's day consists of: the column MoveAction.
enum Action { kIdle, kMove, kOwnAnimation, kTeleport };

const ClassOf<CharacterNpc, Character> CharacterNpc::s_Class{
    "CharacterNpc",
    Property("NpcData", &CharacterNpc::GetNpcData),
    Method("ShowNPCFunction", &CharacterNpc::ShowNPCFunction),
    Method("IsReachMinDistance", &CharacterNpc::IsReachMinDistance),
};
const ClassOf<CharacterMount, Character> CharacterMount::s_Class{"CharacterMount"};

CharacterNpcData& CharacterNpc::GetNpcData() const {
    return dynamic_cast<CharacterNpcData&>(*m_CharacterData);
}

void CharacterNpc::InitData() {
    Character::InitData();
    const CharacterNpcData& data = GetNpcData();
    const ConfigModel::CharacterInfoInfo& row = GetRow();
    // Both idle states get the same animation, and it comes from the NPC's own data, not from the
    // character row, which here only gives the run and the backward move.
    m_IdleAppear = MakeAppear<IdleAppear>(data.m_IdleAnimationID, data.m_IdleAnimationID);
    m_MoveAppear = MakeAppear<NpcMoveAppear>(data.m_MoveAnimationID, row.RUN_ANIMATION, row.IS_BACKMOVE == 1);
    GetAI().SendStateMessage(CS::CS_IDLE);
}

void CharacterNpc::OnShow(const Value& userData) {
    Character::OnShow(userData);
    GetObject().SetEuler(m_CharacterData->Rotation);
    if (const Ptr<UIHUDManager> hud = UIHUDManager::Singleton()) hud->AddNpcHud(*this);
    const CharacterNpcData& data = GetNpcData();
    // An NPC without actions leaves here, before its first chat is timed. As Chat does nothing
    // while m_NextChat is unset, such an NPC never chats, even if it has chat ids.
    if (!data.IsNeedAction || data.MoveAction.empty()) return;
    SetActionNPCState(data.MoveAction[0]);
    if (!data.m_ChatID.empty()) m_NextChat = GameRandom.Int(data.m_MinChatCDTime, data.m_MaxChatCDTime);
}

void CharacterNpc::OnUpdate(float seconds, float unscaledSeconds) {
    Character::OnUpdate(seconds, unscaledSeconds);
    if (!IsAvailable()) return;
    GetAI().Update();
    if (GetNpcData().IsNeedAction) {
        const Ptr<Character> player = GameEntry::Character->GetMainPlayer();
        if (!m_IsTalking) {
            // Rounds stand still during a talk, so neither the wait nor the arrival is looked at
            // until it ends.
            UpdateAction(unscaledSeconds);
        } else if (!player || !player->GetMyCurrentTarget()) {  // he has turned away
            m_IsTalking = false;
            m_FaceDir.reset();
        }
    }
    // The chat clock runs only while the NPC is visible; time out of sight does not bring the next
    // line closer.
    if (IsVisible()) Chat(unscaledSeconds);
    // Set anew each frame for as long as the talk lasts, so that the state it is in cannot turn it
    // away from the player.
    if (m_FaceDir) SetFaceDir(*m_FaceDir);
}

// ---- its rounds ----

void CharacterNpc::UpdateAction(float unscaledSeconds) {
    if (IsInState(CS::CS_IDLE)) {
        m_IdleTime += unscaledSeconds;
        if (m_IdleTime >= m_RandomIdleTime) {
            // With both at 0 the next idle frame moves on at once, unless the new action is a wait
            // and draws a new time. So an action that leaves the NPC idle, such as a teleport or a
            // walk without a route, holds the rounds up for one frame only.
            m_IdleTime = m_RandomIdleTime = 0;
            NextAction();
        }
    }
    if (IsInState(CS::CS_MOVE) && game::Distance(GetPosition(), m_EndPos) <= GetNpcData().StopDis)
        NextAction();
}

void CharacterNpc::NextAction() {
    const std::vector<int32_t>& actions = GetNpcData().MoveAction;
    // An empty list has to end here, as the remainder below would divide by zero. With three
    // actions the index goes 0, 1, 2 and back to 0.
    if (actions.empty()) return;
    m_ActionIndex = (m_ActionIndex + 1) % actions.size();
    SetActionNPCState(actions[m_ActionIndex]);
}

void CharacterNpc::SetActionNPCState(int32_t action) {
    const CharacterNpcData& data = GetNpcData();
    switch (action) {
        case kIdle:
            m_RandomIdleTime = static_cast<float>(GameRandom.Int(data.m_MinIdleTime, data.m_MaxIdleTime));
            m_IdleTime = 0;
            return GetAI().SendStateMessage(CS::CS_IDLE);
        case kMove: {
            // Without a route the action does nothing, and the NPC keeps the state it had.
            if (!ChooseNextPoint()) return;
            // Scatters the goal around the route point, so that the NPC does not tread the same
            // spots each round. With a range of 2, an x of 10 becomes something from 8 to 12.
            // Where no ground is found, the route point itself is kept.
            const float range = data.RangePoint;
            const auto [isGround, beside] = OtherTool::GetPointOnGround(
                m_EndPos.x + GameRandom.Float(-range, range), m_EndPos.z + GameRandom.Float(-range, range));
            if (isGround) m_EndPos = beside;
            return MoveToPoint(m_EndPos, On(&CharacterNpc::OnWay, this), true);
        }
        case kOwnAnimation: return SendAnimation(data.m_AnimationID);
        case kTeleport:
            if (ChooseNextPoint()) GetObject().SetPosition(m_EndPos);
            return;
        default: return;
    }
}

// The next one of its route, unless it has not come to the last one yet.
bool CharacterNpc::ChooseNextPoint() {
    constexpr float kNear = 0.2f;
    const CharacterNpcData& data = GetNpcData();
    if (data.MovePoint.empty()) return false;
    // The route moves on only if the NPC stands near its last goal; otherwise the same point is
    // tried again. With RangePoint 2 and StopDis 0.5 it counts as near up to 2.7.
    if (game::Distance(GetPosition(), m_EndPos) <= data.RangePoint + data.StopDis + kNear)
        m_MoveIndex = (m_MoveIndex + 1) % data.MovePoint.size();
    m_EndPos = data.MovePoint[std::min(m_MoveIndex, data.MovePoint.size() - 1)];
    return true;
}

// Called with the result of the path search. If no way was found no state is sent, and
// UpdateAction goes on from the state the NPC is in.
void CharacterNpc::OnWay(bool isFound, Vec3 end) {
    if (isFound)
        GetAI().SendStateMessage(CS::CS_MOVE, {MoveType::MT_MoveToPos, end, 1.0f, GetNpcData().StopDis});
}

void CharacterNpc::SendAnimation(int32_t animation) {
    GetAI().SendStateMessage(CS::CS_PLAYANIMATION, {animation});
}

// ---- talk ----

void CharacterNpc::Chat(float unscaledSeconds) {
    m_ChatTime += unscaledSeconds;
    if (!m_NextChat || m_ChatTime < static_cast<float>(*m_NextChat)) return;
    const CharacterNpcData& data = GetNpcData();
    if (data.m_ChatID.empty()) return;
    // The clock starts again and a new pause is drawn for each line, so the lines do not come at a
    // fixed beat.
    m_ChatTime = 0;
    m_NextChat = GameRandom.Int(data.m_MinChatCDTime, data.m_MaxChatCDTime);
    const int line = GameRandom.Int(0, static_cast<int>(data.m_ChatID.size()) - 1);
    UITalkHud::Create(this, "TalkPrefabs", data.m_ChatID[static_cast<size_t>(line)], 1, 0.1f);
}

// Measures the gap between the two bodies, not between their centres. With centres 3 apart and
// radii of 0.5 each the gap is 2, which a MinDistance of 2 still reaches.
bool CharacterNpc::IsReachMinDistance(const Character& character) const {
    return GetNpcData().MinDistance >= game::Distance(character.GetPosition(), GetPosition()) -
                                           character.GetProperty().Radius - GetProperty().Radius;
}

void CharacterNpc::ShowNPCFunction() {
    const Ptr<Character> player = GameEntry::Character->GetMainPlayer();
    // Checked before input is stopped, so a player too far away loses no control.
    if (!player || !IsReachMinDistance(*player)) return;
    const CharacterNpcData& data = GetNpcData();
    BGEvent.SendEvent(EVENT_FIGHT_GAME_STOPINPUT, true);
    m_IsTalking = true;
    // Without a talk animation the NPC is brought to idle, so that one who was walking stops for
    // the talk.
    if (data.m_TalkAnimationID != 0) SendAnimation(data.m_TalkAnimationID);
    else if (!IsInState(CS::CS_IDLE)) GetAI().SendStateMessage(CS::CS_IDLE);
    // The direction is taken once, at the start; OnUpdate holds it and drops it when the talk
    // ends.
    m_FaceDir = Normalized(player->GetPosition() - GetPosition());
    SetFaceDir(*m_FaceDir);
    GameEntry::UI->CallLuaShowUI("UIStoryPanel", "2|" + std::to_string(data.NpcInfo->NPC_ID));
    if (data.NpcSound.empty()) return;
    const int sound = GameRandom.Int(0, static_cast<int>(data.NpcSound.size()) * 100) / 100;
    SoundExtension::PlayUISound(*GameEntry::Sound, data.NpcSound[static_cast<size_t>(sound)]);
}

}  // namespace game
