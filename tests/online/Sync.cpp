// What fighters tell a server, and what they do at its word.

#include "../fight/Attacks.h"
#include "base/records/Codec.h"
#include "buff/BuffBase.h"
#include "combat/BulletComponent.h"
#include "combat/SkillController.h"
#include "combat/weapons/ServerWeapon.h"
#include "common/AssetUtility.h"
#include "common/GlobalCacheValueManager.h"
#include "net/GameRealTimeComponent.h"
#include "net/MessageTable.h"
#include "net/sync/CharacterSyncMove.h"
#include "net/sync/SyncVector.h"
#include "scene/CameraComponent.h"
#include "schema/BGNormalProto.h"
#include "schema/BGProtoBase.h"
#include "schema/BGSkillSys.h"

namespace game {
namespace {

using namespace BGNormalProto;
using namespace BGProtoBase;
using namespace BGSkillSys;
using enum CHARACTER_STATE;

// Collects what the game sends, so that a test can drive m_Sync directly or by events and then
// compare the records. Live and m_Fight are built before m_Sync binds to the component, so that
// must exist by then.
struct Sync : Live, testing::Test {
    Fight m_Fight;
    GameRealTimeComponent& m_Sync = *GameEntry::GameRealTimeComp;
    std::vector<Value> m_Sent;

    Sync() {
        // Each message that goes out gets a listener, so its records land in m_Sent in the order
        // in which they are raised, and received ones stay out.
        for (const Message& message : GameMessages())
            if (message.m_Way == Message::Way::Sent)
                BGEvent.RegistEvent(Event<Value>{message.m_Id}, On(&Sync::OnSent, this));
        m_Sync.SetCanSyncBattle(true);
    }
    void OnSent(const Value& record) { m_Sent.push_back(record); }

    // Plays the server: raises the answer to a cast as if it had arrived. Place and way are
    // present but left at their defaults; the facing goes out in ten-thousandths, so {1, 0, 0}
    // becomes 10000, 0, 0.
    static void TellCast(uint64_t who, int32_t skill, Vec3 ahead) {
        BGGSFSMState_UseSkillResp cast;
        cast.dwNpcId = who;
        cast.nSkillID = skill;
        cast.nSkillStageID = 1;
        cast.stDestPos.emplace();
        cast.stMoveDir.emplace();
        cast.stFaceDir = ToSyncVector(ahead);
        BGEvent.SendValue(PTC_S2C_FSMSTATE_USESKILLRET, cast);
    }

    // What was sent, as one line: the record's name and its members that are set.
    std::string Sent() {
        std::string all;
        // Takes the list and leaves an empty one, so each call tells only what came since the
        // last. Checks that look into m_Sent have to come before it.
        for (const Value& one : std::exchange(m_Sent, {})) {
            const Record& record = one.As<const Record&>();
            std::string_view name = record.GetType().m_Name;
            // Cuts off everything up to the first dot. Without a dot find gives npos, npos + 1
            // wraps to 0, and the whole name stays.
            all += name.substr(name.find('.') + 1);
            for (const RecordField& field : record.GetType().m_Fields)
                if (field.m_Name == "eMoveMode" || field.m_Name == "nAnimateId" || field.m_Name == "nTime")
                    all += " " + std::string(field.m_Name) + "=" +
                           std::to_string(LoadAs<int32_t>(field.In(record)));
            all += "\n";
        }
        return all;
    }
};

// Sends the states through both ways of reporting: OnStateChange when one begins, OnValueChange
// while it lasts. The expected lines pin down the kind of record and the mode it carries.
TEST_F(Sync, EachStateHasItsReport) {
    Character& player = m_Fight.SpawnPlayer({1.23456f, 0, 0});
    m_Sent.clear();
    // In m_OfChange the mode follows from the parameter and its type: CS_MOVE gives 1 without one
    // and 4 for the number 4, while CS_JUMPUP gives 6 for true but 5 for the number 1. In m_OfMove
    // it is the sample's own mode 2. CS_FALLDOWN says nothing when it begins and is told by
    // samples alone.
    const struct {
        CHARACTER_STATE m_State;
        Value m_Param;
        const char* m_OfChange;
        const char* m_OfMove;  // of a sample with mode 2 that takes half a second
    } cases[] = {
        {CS_IDLE, {}, "BGGSClientSendStateIdleReq\n", "BGGSClientSendStateIdleReq\n"},
        {CS_MOVE, {}, "BGGSClientSendStateMoveReq eMoveMode=1\n", "BGGSClientSendStateMoveReq eMoveMode=2\n"},
        {CS_MOVE, 4, "BGGSClientSendStateMoveReq eMoveMode=4\n", "BGGSClientSendStateMoveReq eMoveMode=2\n"},
        {CS_STOPMOVE, {}, "BGGSClientSendStateStopMoveReq\n", "BGGSClientSendStateStopMoveReq\n"},
        {CS_BORN, {}, "BGGSClientSendStateBornReq\n", "BGGSClientSendStateBornReq\n"},
        {CS_JUMPUP, true, "BGGSClientSendStateJumpUpReq eMoveMode=6\n",
         "BGGSClientSendStateJumpUpReq eMoveMode=2\n"},
        {CS_JUMPUP, 1, "BGGSClientSendStateJumpUpReq eMoveMode=5\n",
         "BGGSClientSendStateJumpUpReq eMoveMode=2\n"},
        {CS_FALLDOWN, {}, "", "BGGSClientSendStateFallDownReq eMoveMode=2\n"},
        {CS_LAND, {}, "BGGSClientSendStateLandReq eMoveMode=5\n", "BGGSClientSendStateLandReq eMoveMode=2\n"},
        {CS_STANDUP, {}, "BGGSClientSendStateStandUpReq\n", "BGGSClientSendStateStandUpReq\n"},
    };
    SyncMoveInfo move;
    move.nMoveMode = 2;
    move.flTime = 0.5f;
    for (const auto& [state, param, ofChange, ofMove] : cases) {
        m_Sync.OnStateChange(&player, state, param);
        EXPECT_EQ(Sent(), ofChange) << static_cast<int>(state);
        m_Sync.OnValueChange(&player, state, move);
        EXPECT_EQ(Sent(), ofMove) << static_cast<int>(state);
    }
    // The number 12 becomes the animation's id, a dodge has mode 9 of its own, and the sample's
    // 0.5 seconds go out as 500 milliseconds.
    m_Sync.OnStateChange(&player, CS_PLAYANIMATION, 12);
    m_Sync.OnStateChange(&player, CS_Dodge, {});
    m_Sync.OnValueChange(&player, CS_SKILL, move);
    EXPECT_EQ(Sent(),
              "BGGSClientSendStateAnimationReq nAnimateId=12\nBGGSClientSendStateDodgeReq eMoveMode=9\n"
              "BGGSClientSendStateSkillReq eMoveMode=2 nTime=500\n");

    // CS_WIN has no record of its own, so both ways fall back to the general ones. These carry the
    // state as a number, the position as plain floats and the time as text.
    m_Sync.OnStateChange(&player, CS_WIN, {});
    m_Sync.OnValueChange(&player, CS_WIN, move);
    ASSERT_EQ(m_Sent.size(), 2u);
    const auto& change = m_Sent[0].As<const BGGSFSMStateReq&>().stFsmBaseData;
    EXPECT_EQ(change->nStateId, 9);
    EXPECT_EQ(change->fPosX, player.GetPosition().x);
    EXPECT_EQ(change->fSpeed, 1);
    EXPECT_EQ(m_Sent[1].As<const BGGSFSMValueReq&>().stFsmBaseData->byFsmExData, "0.5");
    m_Sent.clear();

    m_Sync.SetCanSyncBattle(false);
    m_Sync.OnStateChange(&player, CS_IDLE, {});
    m_Sync.OnSkillHitCharacters({});
    m_Sync.OnValueChange(nullptr, CS_IDLE, move);
    EXPECT_EQ(Sent(), "");
    m_Sync.OnValueChange(&player, CS_IDLE, move);  // samples go out all the same
    EXPECT_EQ(Sent(), "BGGSClientSendStateIdleReq\n");
}

// Three reports from one record: a blow, then a shot with eState 1, then the same shot with a
// negative time. The null target is skipped, so three entries become two. A shot names no targets
// but tells its time in whole milliseconds, 1 / 3 s as 333; the blow's 2 s and the shot's -1 both
// become 0.
TEST_F(Sync, HitsNameTheirTargetsAndShotsTheirTime) {
    Character& player = m_Fight.SpawnPlayer({});
    Character& imp = m_Fight.Spawn(2001, CampType::Enemy, {1, 0, 0});
    m_Sent.clear();
    BGGSFSMBaseData hit;
    hit.nSkillID = 1001;
    hit.Attacker = &player;
    hit.Targets = {&imp, nullptr, &player};
    hit.nDestroyTime = 2;
    m_Sync.OnSkillHitCharacters(hit);
    hit.eState = 1;
    hit.nDestroyTime = 1 / 3.0f;
    m_Sync.OnSkillHitCharacters(hit);
    hit.nDestroyTime = -1;
    m_Sync.OnSkillHitCharacters(hit);
    ASSERT_EQ(m_Sent.size(), 3u);
    const auto& blow = m_Sent[0].As<const BGGSSkillDamageReq&>();
    ASSERT_EQ(blow.stDamagePosPackets.size(), 2u);
    EXPECT_EQ(blow.stDamagePosPackets[0].nIndexID,
              static_cast<uint64_t>(imp.GetCharacterData()->CharacterID));
    EXPECT_EQ(blow.stParam->ullBulletDestroyTime, 0u);
    const auto& shot = m_Sent[1].As<const BGGSSkillDamageReq&>();
    EXPECT_TRUE(shot.stDamagePosPackets.empty());
    EXPECT_EQ(shot.stParam->ullBulletDestroyTime, 333u);
    EXPECT_EQ(m_Sent[2].As<const BGGSSkillDamageReq&>().stParam->ullBulletDestroyTime, 0u);
}

// Whatever he does by the time it hits.
TEST_F(Sync, AShotStrikesWithTheStageThatFiredIt) {
    Character& player = m_Fight.SpawnPlayer({});
    m_Fight.Spawn(2001, CampType::Enemy, {3, 0, 0});
    // The global flag is static and outlives the test, so it is lowered again after the run;
    // otherwise later tests in this program would start with it raised.
    player.m_NeedNetSync = GlobalCacheValueManager::m_CanSync = true;
    Skill& gun = *player.GetSkills()->GetSkill(5001);
    // The bullet is made by hand with stage 3 and the player casts nothing, so the 3 in the report
    // has to come from the bullet.
    GameEntry::Bullet->SpawnBullet(player, gun, *gun.GetSkillStageData(3), new SkillDamageInfo(&gun), {}, 0);
    m_Sent.clear();
    m_Fight.Run(1);
    GlobalCacheValueManager::m_CanSync = false;
    int hits = 0;
    for (const Value& one : m_Sent)
        if (const auto* hit = one.Find<const BGGSSkillDamageReq>(); hit && !hit->stDamagePosPackets.empty()) {
            ++hits;
            EXPECT_EQ(hit->nSkillStageID, 3);
        }
    EXPECT_GT(hits, 0);
}

// A full push of the stick has to report mode 2 and half a push mode 1. The third round runs again
// after walking, so a mode left over from the round before would show.
TEST_F(Sync, WhoBeginsToRunOrWalkSaysSo) {
    GameEntry::Camera = &m_Fight.GetWorld().Spawn("Scenes/BattleCamera.template")->Add<CameraComponent>();
    CharacterPlayer& player = m_Fight.SpawnPlayer({});
    for (const auto& [stick, mode] : {std::pair{1.0f, 2}, {0.5f, 1}, {1.0f, 2}}) {
        player.m_NeedNetSync = GlobalCacheValueManager::m_CanSync = true;
        m_Sent.clear();
        BGEvent.SendEvent(EVENT_FIGHT_UIINPUT_MOVE_DIRECTION, Vec2{stick, 0});
        GlobalCacheValueManager::m_CanSync = false;
        EXPECT_EQ(Sent(), "BGGSClientSendStateMoveReq eMoveMode=" + std::to_string(mode) + "\n");
        BGEvent.SendEvent(EVENT_FIGHT_UIINPUT_MOVE_END, {});
        m_Fight.Run(1);
    }
}

// Others would see him hang there.
TEST_F(Sync, ABlowInARunningJumpFliesOnForAll) {
    CharacterPlayer& player = m_Fight.SpawnPlayer({-6, 0, 0});
    player.m_NeedNetSync = GlobalCacheValueManager::m_CanSync = true;
    player.m_IsRockerControl = true;
    player.m_JoyStickDirection = {1, 0, 0};
    player.GetAI().SendStateMessage(CS_MOVE, {MoveType::MT_MoveToDir, player.m_JoyStickDirection, 1.0f});
    m_Fight.Run(0.1);
    BGEvent.SendEvent(EVENT_FIGHT_UIINPUT_PLAYERJUMP);
    m_Fight.Run(0.05);
    Press(-1);
    m_Fight.Run(0.3);
    GlobalCacheValueManager::m_CanSync = false;
    Vec3 told;
    // Later samples overwrite earlier ones, so told ends as the last place reported during the
    // blow. He may have flown on since then, hence the wide 0.7.
    for (const Value& one : m_Sent)
        if (const auto* flight = one.Find<const BGGSClientSendStateSkillReq>())
            told = FromSyncVector(*flight->stDestPos);
    EXPECT_NEAR(told.x, player.GetPosition().x, 0.7f);
}

// Numbers are multiplied by 10000 and cut, not rounded: 12.34567 gives 123456.7 and then 123456.
// What does not fit 32 bits stops at the largest value, so 1e9 comes out as 2147483647. On the way
// back the fifth decimal is lost.
TEST(SyncVectors, AreTenThousandths) {
    const auto sent = ToSyncVector({12.34567f, -0.5f, 1e9f});
    EXPECT_EQ(sent.nPosX, 123456);
    EXPECT_EQ(sent.nPosY, -5000);
    EXPECT_EQ(sent.nPosZ, std::numeric_limits<int32_t>::max());
    EXPECT_EQ(FromSyncVector(sent).x, 12.3456f);
}

// Who is not on view yet keeps what it is told, to begin from there.
TEST_F(Sync, MessagesBecomeOneRecord) {
    const Shared<CreateCharacterData> request = new CreateCharacterData;
    request->dwNpcId = 77;
    request->nConfigId = 2001;
    request->bIsNetCharacter = true;
    GameEntry::Character->SpawnMonster(*request);
    const Ptr<CharacterData> data = GameEntry::Character->GetCharacterDataByCharacterID(77);
    ASSERT_TRUE(data);
    // Empties the package first, so an empty result means that the message was not taken. The
    // message is a copy, so the caller's record stays as it was, and the package is returned by
    // value, so earlier results outlast the next call.
    const auto tell = [&]<class T>(ProtocolID id, T message) {
        data->m_NetPackage.reset();
        message.dwNpcId = 77;
        if (!message.stDestPos) message.stDestPos = ToSyncVector({1, 2, 3});
        BGEvent.SendValue(id, message);
        return data->m_NetPackage;
    };
    // A move needs both directions. The first try has neither and the second only the facing, and
    // both leave no package.
    BGGSServerSyncStateMoveResp move;
    EXPECT_FALSE(tell(PTC_S2C_SYNC_STATE_MOVE, move));
    move.stFaceDir = ToSyncVector({3, 0, 4});
    EXPECT_FALSE(tell(PTC_S2C_SYNC_STATE_MOVE, move));
    move.stMoveDir.emplace();  // zero is a direction, too
    move.eMoveMode = BGGameBase::Move_Mode_Type_Forward_Run;
    const auto moved = tell(PTC_S2C_SYNC_STATE_MOVE, move);
    ASSERT_TRUE(moved);
    EXPECT_EQ(moved->nStateId, 2);
    EXPECT_EQ(moved->GetPosition(), (Vec3{1, 2, 3}));
    // The facing {3, 0, 4} has length 5 and is brought to length 1, hence 3 / 5 = 0.6. A hit,
    // further down, keeps its 2 as it came.
    EXPECT_FLOAT_EQ(moved->fFaceDirX, 0.6f);
    EXPECT_FLOAT_EQ(moved->fSpeed, 5);
    EXPECT_EQ(moved->nMoveMode, 2);

    BGGSServerSyncStateStopMoveResp stop;
    stop.stFaceDir = move.stFaceDir;
    stop.stMoveDir.emplace();
    EXPECT_EQ(tell(PTC_S2C_SYNC_STATE_STOPMOVE, stop)->nMoveMode, 1);

    BGGSServerSyncStateBeHitResp hit;
    hit.stFaceDir = ToSyncVector({2, 0, 0});
    hit.nHitTime = 350;
    hit.nSkillId = 1001;
    hit.bStart = true;
    const auto struck = tell(PTC_S2C_SYNC_STATE_BEHIT, hit);
    ASSERT_TRUE(struck);
    EXPECT_EQ(struck->fFaceDirX, 2);
    EXPECT_EQ(struck->nTime, 0.35f);
    EXPECT_EQ(struck->nDamageType, static_cast<int32_t>(CharacterHitState::HIT_Back));
    EXPECT_TRUE(struck->bStart);

    // What begins anew is told by the message alone, and a skill has no way of moving.
    BGGSServerSyncStateFearResp fear;
    fear.stFaceDir = hit.stFaceDir;
    fear.stMoveDir.emplace();
    fear.bStart = true;
    EXPECT_FALSE(tell(PTC_S2C_SYNC_STATE_FEAR, fear)->bStart);
    BGGSServerSyncStateSkillResp skill;
    skill.stFaceDir = hit.stFaceDir;
    skill.stMoveDir.emplace();
    skill.eMoveMode = move.eMoveMode;
    EXPECT_EQ(tell(PTC_S2C_SYNC_STATE_SKILL, skill)->nMoveMode, 0);

    BGGSServerSyncStateKnockDownResp down;
    down.stFaceDir = hit.stFaceDir;
    // Speeds come in ten-thousandths as well: 25'000 / 10'000 = 2.5.
    down.nMoveSpeed = 25'000;
    EXPECT_EQ(tell(PTC_S2C_SYNC_STATE_KNOCKDOWN, down)->fSpeed, 2.5f);

    // The general message holds a list. Only its second entry is given this monster's id, so
    // entries have to be matched by nIndexID. The time comes as text and is read back as a number.
    BGGSFSMValueResp general;
    general.stFsmBaseData.resize(2);
    general.stFsmBaseData[1].nIndexID = 77;
    general.stFsmBaseData[1].nStateId = 5;
    general.stFsmBaseData[1].byFsmExData = "0.5";
    m_Sync.SetCanSyncBattle(false);
    EXPECT_FALSE(tell(PTC_S2C_SYNC_STATE_MOVE, move));
    BGEvent.SendValue(PTC_S2C_FSMVALUE_RET, general);  // comes through all the same
    ASSERT_TRUE(data->m_NetPackage);
    EXPECT_EQ(data->m_NetPackage->nTime, 0.5f);
}

// Who joins while another lies beaten.
TEST_F(Sync, WhoLiesBeatenIsSeenWhenHeIsBack) {
    const Shared<CreateCharacterData> request = new CreateCharacterData;
    request->dwNpcId = 88;
    request->nProfressionId = 1;
    request->bIsNetCharacter = true;
    GameEntry::Character->SpawnPlayer(*request);
    // The two seconds after each message give the fighter time to come on view and to enter the
    // state; without them the lookup below could come too early.
    const auto tell = [&]<class T>(ProtocolID id, T state) {
        state.dwNpcId = 88;
        state.stDestPos.emplace();
        state.stFaceDir = ToSyncVector({1, 0, 0});
        BGEvent.SendValue(id, state);
        m_Fight.Run(2);
    };
    tell(PTC_S2C_SYNC_STATE_DIE, BGGSServerSyncStateDieResp());
    const Ptr<Character> other = GameEntry::Character->GetCharacterByCharacterID(88);
    ASSERT_TRUE(other);
    EXPECT_TRUE(other->IsInState(CS_DIE));
    EXPECT_FALSE(other->GetCharacterData()->CanShowEffect);
    tell(PTC_S2C_SYNC_STATE_BORN, BGGSServerSyncStateBornResp());
    EXPECT_FALSE(other->IsInState(CS_DIE));
    EXPECT_TRUE(other->GetCharacterData()->CanShowEffect);
}

// Who joins while another fires.
TEST_F(Sync, WhoFiresHasHisWeaponInHisHands) {
    const Shared<CreateCharacterData> request = new CreateCharacterData;
    request->dwNpcId = 88;
    request->nProfressionId = 1;
    request->bIsNetCharacter = true;
    request->SetSkillInfo(SkillDataType::BaseSkill, "1102");
    request->weaponInfos = new WeaponInfos;
    request->weaponInfos->SetMainWeaponInfo(1, 5102, 1, 1, 0);
    GameEntry::Character->SpawnPlayer(*request);
    // The cast is told before a single step has run since the request, so he has to appear already
    // firing, with the gun at its fire point.
    TellCast(88, 1102, {1, 0, 0});
    m_Fight.Run(0.2);
    const Ptr<Character> other = GameEntry::Character->GetCharacterByCharacterID(88);
    ASSERT_TRUE(other && other->IsInState(CS_SKILL));
    const Ptr<ServerWeaponData> gun = other->GetCharacterData()->GetHaveWeaponDataFitByPos(1);
    ASSERT_TRUE(gun);
    EXPECT_EQ(gun->GetCurrentWeaponPoint(), gun->m_FirePoint);
}

TEST_F(Sync, BuffsComeAndGoAtTheServersWord) {
    Character& player = m_Fight.SpawnPlayer({});
    Character& imp = m_Fight.Spawn(2001, CampType::Enemy, {1, 0, 0});
    BGGSBuffAddResp add;
    add.nNpcIndex = static_cast<uint64_t>(imp.GetCharacterData()->CharacterID);
    add.nSrcNpcIndex = static_cast<uint64_t>(player.GetCharacterData()->CharacterID);
    BGEvent.SendValue(PTC_S2C_SYNCBUFFADD, add);  // of no buff
    BGGSBuffRemoveResp remove;
    remove.nNpcIndex = add.nNpcIndex;
    const auto& buffs = imp.GetBuffs().GetAllBuffs();
    // The same buff is given twice under two indexes and both stay, so buffs are told apart by
    // index and not by nBuffId. The size checked below also shows that the message without a buff
    // added nothing.
    for (const int32_t index : {7, 8}) {
        auto& buff = add.stBuffInfo.emplace();
        buff.nBuffId = 1012;
        buff.nBuffIndex = index;
        buff.nBuffTime = 60;
        buff.nBuffLevel = buff.nFloor = 1;
        BGEvent.SendValue(PTC_S2C_SYNCBUFFADD, add);
    }
    ASSERT_EQ(buffs.size(), 2u);
    EXPECT_EQ(buffs[0]->GetReleaser(), player.GetCharacterData());
    // Index 9 was not given to anybody and is passed over; index 7 goes, so 8 is left.
    for (const int32_t index : {9, 7}) {
        remove.nBuffIndex = index;
        BGEvent.SendValue(PTC_S2C_SYNCBUFFREMOVE, remove);
    }
    ASSERT_EQ(buffs.size(), 1u);
    EXPECT_EQ(buffs[0]->GetBuffIndex(), 8);
}

TEST_F(Sync, ASkillThatTheServerRefusesCostsNoWait) {
    Character& player = m_Fight.SpawnPlayer({});
    Skill& skill = *player.GetSkills()->GetSkill(1002);
    skill.ResetCastSkillMarkTime();
    ASSERT_TRUE(skill.IsInCD());
    // The wait began before the server had answered. Its refusal names the fighter and the skill,
    // and the wait is taken back.
    BGGSFSMState_SelfUseSkillResp verdict;
    verdict.eResult = USE_SKILL_SELF_RET_NOTBREAK;
    verdict.nSkillID = 1002;
    verdict.nSkillStageID = 1;
    verdict.nNpcIndexId = static_cast<uint64_t>(player.GetCharacterData()->CharacterID);
    BGEvent.SendValue(PTC_S2C_FSMSTATE_SELFUSESKILLRET, verdict);
    EXPECT_FALSE(skill.IsInCD());
}

// He had cast something that went on when the server heard of it, so for the server nothing holds him.
TEST_F(Sync, ABlowThatTheServerNeverEndsIsOverAllTheSame) {
    Character& player = m_Fight.SpawnPlayer({});
    GlobalCacheValueManager::m_CanSync = true;
    BGGSServerSyncStateBeHitResp hit;
    hit.dwNpcId = static_cast<uint64_t>(player.GetCharacterData()->CharacterID);
    hit.stDestPos = ToSyncVector({-1, 0, 0});
    hit.stFaceDir = ToSyncVector({1, 0, 0});
    hit.nSkillId = 2001;
    hit.nSkillStage = 1;
    hit.nHitTime = 300;
    hit.bStart = true;
    BGEvent.SendValue(PTC_S2C_SYNC_STATE_BEHIT, hit);
    // The hit lasts 300 ms, yet at 0.5 s he is still in it, already moved from 0 to the -1 that
    // the server named. By 1 s he has left it with no further message, so the end comes from this
    // side.
    m_Fight.Run(0.5);
    EXPECT_TRUE(player.IsInState(CS_BE_HIT));
    EXPECT_NEAR(player.GetPosition().x, -1, 0.05f);
    m_Fight.Run(0.5);
    EXPECT_TRUE(player.IsInState(CS_IDLE));
    GlobalCacheValueManager::m_CanSync = false;
}

// As others see him, who would else see him leap.
TEST_F(Sync, WhoIsFrozenInTheMidstOfHisRollStopsThere) {
    CharacterPlayer& player = m_Fight.SpawnPlayer({-3, 0, 0});
    player.m_NeedNetSync = GlobalCacheValueManager::m_CanSync = true;
    player.Dodge({1, 0, 0});
    m_Fight.Run(0.1);
    // He has to come from -3 past -2.9 within 0.1 s. Unless he is really rolling, standing still
    // afterwards would prove nothing.
    const float place = player.GetPosition().x;
    EXPECT_GT(place, -2.9f);
    BGGSServerSyncStateFrozenResp frozen;
    frozen.dwNpcId = static_cast<uint64_t>(player.GetCharacterData()->CharacterID);
    frozen.stDestPos = ToSyncVector(player.GetPosition());
    frozen.stFaceDir = ToSyncVector({1, 0, 0});
    BGEvent.SendValue(PTC_S2C_SYNC_STATE_FROZEN, frozen);
    m_Fight.Run(0.5);
    GlobalCacheValueManager::m_CanSync = false;
    EXPECT_TRUE(player.IsInState(CS_FROZEN));
    EXPECT_NEAR(player.GetPosition().x, place, 0.05f);
}

// Somebody else's fighter, who has just run to the left of where he shall stand.
struct Friend : Sync {
    Ref<Character> m_Friend;

    Friend() {
        const Shared<CreateCharacterData> request = new CreateCharacterData;
        request->dwNpcId = 99;
        request->nProfressionId = 1;
        request->bIsNetCharacter = true;
        GameEntry::Character->SpawnPlayer(*request);
        m_Fight.Run(1);
        m_Friend = GameEntry::Character->GetCharacterByCharacterID(99);
    }
    // Fills in what the messages have in common, with the fighter facing right, and raises the
    // event. A record prepared by a test can carry more, such as its mode.
    template <class T>
    void Tell(ProtocolID id, T state, Vec3 place, Vec3 velocity = {}) {
        state.dwNpcId = 99;
        state.stDestPos = ToSyncVector(place);
        state.stFaceDir = ToSyncVector({1, 0, 0});
        // Some records have no stMoveDir, and for them the check at compile time leaves this out.
        // Where it exists it is set even if zero, since a move without it is not taken.
        if constexpr (requires { state.stMoveDir; }) state.stMoveDir = ToSyncVector(velocity);
        BGEvent.SendValue(id, state);
    }
    // Plays a sender: a sample for each 0.4 of the way, a tenth of a second apart at speed 4, then
    // the stop. The places are counted from where he stood at the start, however far behind he may
    // be. The world steps in whole frames, so at 15 a second two of them, 0.133 s, pass for each
    // sample.
    void RunTo(Vec3 end, float frame) {
        for (Vec3 place = m_Friend->GetPosition(); place.x < end.x; place.x += 0.4f) {
            Tell(PTC_S2C_SYNC_STATE_MOVE, BGGSServerSyncStateMoveResp(), place, {4, 0, 0});
            for (float time = 0; time < 0.1f; time += frame) m_Fight.GetWorld().Step(frame);
        }
        Tell(PTC_S2C_SYNC_STATE_IDLE, BGGSServerSyncStateIdleResp(), end);
    }
};

TEST_F(Friend, StopsWhereHeShallHoweverFewThePictures) {
    for (const int rate : {60, 30, 20, 15, 10}) {
        const float frame = 1 / static_cast<float>(rate);
        for (int i = 0; i < 8; ++i) {
            // He starts 1.5 before the end, so samples go out at 0, 0.4, 0.8 and 1.2 and the stop
            // comes 0.3 beyond the last. Then he has one second to settle, at whatever rate.
            const Vec3 end{-6 + static_cast<float>(i) * 1.73f, 0, 0};
            m_Friend->GetObject().SetPosition(end - Vec3{1.5f, 0, 0});
            RunTo(end, frame);
            for (int step = 0; step < rate; ++step) m_Fight.GetWorld().Step(frame);
            EXPECT_TRUE(m_Friend->IsInState(CS_IDLE)) << rate << " pictures a second, " << i;
            EXPECT_NEAR(m_Friend->GetPosition().x, end.x, 0.03f) << rate << " pictures a second, " << i;
        }
    }
    RunTo({9.2f, 0, 0}, 1 / 60.0f);  // behind the wall
    m_Fight.Run(1.5);
    // The end cannot be reached, so only the state is checked: he has to give up and stand.
    EXPECT_TRUE(m_Friend->IsInState(CS_IDLE));
}

// Such as after a rush, which is seen late. The first word of a run does not tell yet how fast he is.
TEST_F(Friend, WhoStopsAsSoonAsHeRunsIsThereSoon) {
    const Vec3 end = m_Friend->GetPosition() + Vec3{1.2f, 0, 0};
    BGGSServerSyncStateMoveResp run;
    run.eMoveMode = BGGameBase::Move_Mode_Type_Forward_Run;
    // Both messages arrive before a single step. The first tells a speed of 1, at which the way of
    // 1.2 would take 1.2 s, but he has to be there after 0.4, so he may not go by that number.
    Tell(PTC_S2C_SYNC_STATE_MOVE, run, end, {1, 0, 0});
    Tell(PTC_S2C_SYNC_STATE_IDLE, BGGSServerSyncStateIdleResp(), end);
    m_Fight.Run(0.4);
    EXPECT_NEAR(m_Friend->GetPosition().x, end.x, 0.03f);
}

TEST_F(Friend, WhoRunsOnAfterAMomentNeverWalksBack) {
    for (const double rest : {0.0, 0.05, 0.1, 0.2}) {
        m_Friend->GetObject().SetPosition({-5, 0, 0});
        RunTo({-3, 0, 0}, 1 / 60.0f);
        m_Fight.Run(rest);
        float last = m_Friend->GetPosition().x;
        // Each sample is 0.4 further, a tenth of a second's way at speed 4. When the next one is
        // late he may wait or coast, but not turn back to a place he has passed.
        for (float x = -2.6f; x < 1; x += 0.4f) {
            Tell(PTC_S2C_SYNC_STATE_MOVE, BGGSServerSyncStateMoveResp(), {x, 0, 0}, {4, 0, 0});
            for (int frame = 0; frame < 10; ++frame) {  // news come late
                m_Fight.Step();
                const float now = m_Friend->GetPosition().x;
                EXPECT_GE(now, last - 0.001f) << rest << " s, near " << x;
                last = now;
            }
        }
    }
}

TEST_F(Friend, WhoIsDeadStaysWhereHeLies) {
    Tell(PTC_S2C_SYNC_STATE_DIE, BGGSServerSyncStateDieResp(), {});
    m_Fight.Run(0.5);
    ASSERT_TRUE(m_Friend->IsInState(CS_DIE));
    // A knock into the air must not switch off the gravity of a dead fighter, and the move after
    // it must not shift him at all.
    Tell(PTC_S2C_SYNC_STATE_KNOCKFLY, BGGSServerSyncStateKnockFlyResp(), {1, 0, 0});
    EXPECT_FALSE(m_Friend->GetCharacterData()->StopGravity);
    const Vec3 place = m_Friend->GetPosition();
    Tell(PTC_S2C_SYNC_STATE_MOVE, BGGSServerSyncStateMoveResp(), {6, 0, 0}, {4, 0, 0});
    m_Fight.Run(0.5);
    EXPECT_EQ(m_Friend->GetPosition(), place);
}

TEST_F(Friend, WhoJumpsOffACrateRisesFromThere) {
    GameEntry::SceneData->GetUnits().Spawn(1, PlaceAt({}));
    m_Fight.Run(0.1);
    // Dropped from 1.5, he settles on what is below. A height above 0.4 shows that it is the crate
    // and not the ground.
    m_Friend->GetObject().SetPosition({0, 1.5f, 0});
    m_Fight.Run(1);
    const float top = m_Friend->GetPosition().y;
    ASSERT_GT(top, 0.4f);
    Tell(PTC_S2C_SYNC_STATE_JUMPUP, BGGSServerSyncStateJumpUpResp(), {0, top, 0}, {0, 7, 0});
    for (int frame = 0; frame < 20; ++frame) {
        m_Fight.Step();
        EXPECT_GT(m_Friend->GetPosition().y, top - 0.01f) << frame;
    }
}

TEST_F(Friend, WhoIsHeldInTheMidstOfARollStopsThere) {
    // One round: put back to -3 and told to stand, which also ends the hold of the round before,
    // then rolling for 0.1 s, then held at the place he has reached. The roll is told without a
    // speed and still has to carry him past -2.9.
    const auto rolls = [this]<class T>(ProtocolID id, T held) {
        m_Friend->GetObject().SetPosition({-3, 0, 0});
        Tell(PTC_S2C_SYNC_STATE_IDLE, BGGSServerSyncStateIdleResp(), {-3, 0, 0});
        m_Fight.Run(0.2);
        Tell(PTC_S2C_SYNC_STATE_DODGE, BGGSServerSyncStateDodgeResp(), {-3, 0, 0}, {0, 0, 0});
        m_Fight.Run(0.1);
        const float place = m_Friend->GetPosition().x;
        EXPECT_GT(place, -2.9f);
        Tell(id, held, m_Friend->GetPosition());
        m_Fight.Run(0.5);
        EXPECT_NEAR(m_Friend->GetPosition().x, place, 0.05f) << id;
    };
    rolls(PTC_S2C_SYNC_STATE_DIZZY, BGGSServerSyncStateDizzyResp());
    rolls(PTC_S2C_SYNC_STATE_FROZEN, BGGSServerSyncStateFrozenResp());
    rolls(PTC_S2C_SYNC_STATE_SLEEP, BGGSServerSyncStateSleepResp());
    rolls(PTC_S2C_SYNC_STATE_FEAR, BGGSServerSyncStateFearResp());
}

TEST_F(Friend, ACastThatIsToldAfterHisDeathIsNone) {
    m_Friend->InitSkill({{1001, 1, SkillDataType::BaseSkill}});
    Tell(PTC_S2C_SYNC_STATE_DIE, BGGSServerSyncStateDieResp(), {});
    m_Fight.Run(0.5);
    TellCast(99, 1001, {-1, 0, 0});
    // Tell left him facing right and the cast points left, so an unchanged facing shows that it
    // was not begun.
    EXPECT_EQ(m_Friend->GetCharacterDirection(), CharacterDirection::Right);
}

// Walks after samples that come late, early and not at all.
TEST_F(Sync, TheFollowerWalksWhereTheServerSays) {
    Character& imp = m_Fight.Spawn(2001, CampType::Enemy, {});
    CharacterSyncMove follower(imp);
    // Drives the follower by hand before each step of the world and returns where the monster is.
    // Time goes on from call to call, so the distances below add up.
    const auto run = [&](double seconds) {
        for (const double end = m_Fight.Now() + seconds; m_Fight.Now() < end;) {
            follower.OnFixedUpdate();
            follower.MoveToPos(1 / 60.0f);
            m_Fight.Step();
        }
        return imp.GetPosition().x;
    };
    imp.m_Velocity = {4, 0, 0};
    imp.GetCharacterData()->m_NetPackage.emplace().nStateId = static_cast<int32_t>(CS_MOVE);
    // At speed 4 the 2 units take half a second, so 1 is reached after 0.25 s and 2 after 0.5. The
    // next sample, 1 further, takes another 0.25 s.
    follower.SetMoveToPos({2, 0, 0}, false, false);
    EXPECT_NEAR(run(0.25), 1, 0.1);
    EXPECT_NEAR(run(0.25), 2, 0.1);
    follower.SetMoveToPos({3, 0, 0}, false, false);  // the next one, before it stands
    EXPECT_NEAR(run(0.25), 3, 0.15);
    const float coasted = run(1);  // none comes: it fades out a little further
    EXPECT_LT(coasted, 3.8f);
    EXPECT_NEAR(run(1), coasted, 0.01);

    // Without a velocity a far target moves nobody. With one it would, but ResetNetMove drops it
    // before the first step.
    imp.m_Velocity = {};
    follower.SetMoveToPos({9, 0, 0}, false, false);
    EXPECT_NEAR(run(0.5), coasted, 0.01);
    imp.m_Velocity = {4, 0, 0};
    follower.SetMoveToPos({9, 0, 0}, false, false);
    follower.ResetNetMove();
    EXPECT_NEAR(run(0.5), coasted, 0.01);

    // At a wall nothing is left of the way there, but he still has to rise.
    imp.m_Velocity = {4, 6, 0};
    // The target is straight above him, so only the speed of 6 upward can carry him. Twelve steps
    // of 1 / 60 s are 0.2 s, in which he could rise by 1.2 at most.
    follower.SetMoveToPos(imp.GetPosition() + Vec3{0, 1, 0}, true, false);
    float highest = 0;
    for (int frame = 0; frame < 12; ++frame) {
        run(1 / 60.0);
        highest = std::max(highest, imp.GetPosition().y);
    }
    EXPECT_GT(highest, 0.5f);
}

}  // namespace
}  // namespace game
