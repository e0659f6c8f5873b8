#pragma once

#include <array>

#include "Court.h"
#include "Guests.h"
#include "Strength.h"
#include "base/Maths.h"
#include "base/Random.h"
#include "schema/BGLogin.h"
#include "schema/BGNormalProto.h"
#include "schema/BGSkillSys.h"
#include "schema/ConfigModel.h"

namespace game::server {

void LoadTables(const std::string& folder);  // before the first fight

// A fight that several players share, in the evening court. It tells each what the others do, works out what
// blows deal, and leads the monsters. Of what a game says it believes what its fighter could do.
class BattleServer {
public:
    explicit BattleServer(int port, const Line& line = {}, const std::string& address = kThisMachine)
        : m_Guests(port, line, address) {}
    int GetPort() const { return m_Guests.GetPort(); }
    void Update(double now);  // in seconds

    struct Buff {
        const ConfigModel::BuffConfigInfo* m_Row;
        int m_Index;  // never given twice
        uint64_t m_Giver = 0;
        double m_End = 0, m_NextEffect = 0;
    };
    struct Fighter {
        uint64_t m_Id = 0;
        Vec3 m_Place;
        Vec3 m_Face{1, 0, 0};
        float m_Radius = kSlim, m_Mass = 1;
        int m_Life = 0, m_MostLife = 0;
        double m_Attack = 0, m_Defence = 0;
        Vec3 m_Slide;  // after a blow: his place is its end, though he is still on his way
        double m_SlideTime = 0, m_SlideEnd = 0;
        std::vector<Buff> m_Buffs;
        bool IsAlive() const { return m_Life > 0; }
        void TakeStrength(const Strength& strength) {
            m_Life = m_MostLife = strength.m_Life;
            m_Attack = strength.m_Attack;
            m_Defence = strength.m_Defence;
        }
    };
    const Fighter* Find(uint64_t id) const;  // whom it has under that number
    // Whether somebody from there has that name.
    bool Knows(const std::string& name, in_addr_t address) const;

private:
    static constexpr int kFighters = 2;  // Lan and Dou
    struct Power {
        double m_Energy = 30, m_Ammunition = 60;
        double m_NextEnergy = 0, m_NextAmmunition = 0;
        bool m_IsNews = true;  // for his game
    };
    struct Player : Fighter {
        std::string m_Name;  // empty until the login
        in_addr_t m_Address = kOwn;
        int m_Profession = 1;
        std::array<int, kFighters> m_Outfits{};  // what he wears as each of them, as games name it
        bool m_IsHere = false;                   // the map stands on his side
        double m_LastMove = 0;                   // when he was where he is now
        bool m_IsHeld = false;                   // by a blow, until
        double m_FreeAt = -1;
        double m_BackAt = 0;            // when he stands up again
        int m_Weapon = 0, m_Uses = 0;   // the thing that he has picked up, and what is left of it
        std::map<int, double> m_Casts;  // when he began each skill
        int m_Skill = 0;                // the latest one, and when its stage ends
        double m_SkillEnd = 0;
        double m_RefusedAt = -1e9;             // the latest one that he could not begin
        std::map<uint64_t, uint64_t> m_Shots;  // the numbers that all know, by his own
        std::optional<Vec3> m_RollEnd;
        double m_SafeUntil = 0;  // nothing hits who has just begun to roll
        double m_LastWord = 0;   // of his game
        uint64_t m_Pet = 0;
        const ConfigModel::SkillStageInfoInfo* m_Call = nullptr;  // brings somebody, soon
        double m_CallAt = 0;
        double m_NextHelp = 0;    // of his pet
        double m_TiredUntil = 0;  // from what he has dealt
        Power m_Power;
        // What the dead say is late, and so is what he says while a blow holds him.
        bool IsFree() const { return IsAlive() && !m_IsHeld; }
    };
    static bool IsHere(const std::pair<const GuestId, Player>& player) { return player.second.m_IsHere; }
    enum class Deed : uint8_t { Stands, Walks, Strikes, IsHit, IsHeld, Flies, Lies };
    struct Monster : Fighter {
        int m_Row = 0;
        uint64_t m_Caller = 0;  // the player for whom it fights, until
        double m_End = 0;
        int m_Armor = 0;  // while there is some, no blow moves it
        double m_LastHit = 0, m_BrokenAt = 0, m_NextMend = 0;
        Deed m_Deed = Deed::Stands;
        double m_Until = 0;   // it does the same until then, or is thrown on while it flies
        double m_Strike = 0;  // when its blow meets
        double m_NextBlow = 0;
        int m_Blow = 0;  // the stage that it strikes
        int m_Post = 0;  // where it waits for that, beside its target
        uint64_t m_Target = 0;
        Vec3 m_Velocity;
        int m_Skill = 0, m_Stage = 0;  // that threw it
        bool IsFoe() const { return m_Caller == 0; }
    };
    // What hits somebody, and with which shot: as its shooter counts it, and as all others do.
    struct Blow {
        uint64_t m_Attacker = 0;
        int m_Skill = 0, m_FollowUp = 0, m_Stage = 0;
        int m_Damage = 0;
        float m_Rate = 1;  // what is left of it
        BGGameBase::BEGSDamageValueType m_Type = BGGameBase::DAMEGE_VALUE_TYPE_HIT;
        GuestId m_Shooter = 0;
        uint64_t m_OwnShot = 0, m_Shot = 0;
    };

    struct Thing {
        uint64_t m_Id;
        const ConfigModel::SceneUnitInfo* m_Row;
        Vec3 m_Place;
        double m_End;
        double m_RipeAt;  // lies there to be seen until then
    };

    void Hear(GuestId guest, const PacketContent& packet);
    void Refuse(GuestId guest, const std::string& why);

    template <class T>
    void Relay(GuestId guest, int32_t id, std::string_view message);
    bool MovesTo(GuestId guest, Player& player, Vec3 place);
    bool Believes(GuestId guest, const std::optional<BGGameBase::BGGSFSMBaseData>& told);
    BGSkillSys::BEUseSkillSelfResult Begin(GuestId guest, Player& player,
                                           const BGSkillSys::BGGSFSMState_UseSkillReq& request);

    void On(GuestId guest, const BGLogin::BGGSLogicLoginReq& request);
    void On(GuestId guest, const BGLogin::BGCreateRoleReq& request);
    void On(GuestId guest, const BGNormalProto::BGGSEnterMapReq& request);
    void On(GuestId guest, const BGNormalProto::BGGSLoadMapSuccReq& request);
    void On(GuestId guest, const BGNormalProto::BGGSSendCurrentTimeReq& request);
    void On(GuestId guest, const BGNormalProto::BGGSApplyPickUpObjReq& request);
    void On(GuestId guest, const BGNormalProto::BGGSFSMStateReq& request);
    void On(GuestId guest, const BGNormalProto::BGGSFSMValueReq& request);
    void On(GuestId guest, const BGSkillSys::BGGSFSMState_UseSkillReq& request);
    void On(GuestId guest, const BGSkillSys::BGGSSkillDamageReq& request);

    // All who are here, or one of them.
    void Tell(int32_t id, const Record& record, GuestId except = 0, GuestId only = 0);
    int ChooseProfession() const;
    void Show(GuestId to, const Player& player);
    void ShowPet(GuestId to, const Player& master);
    void Show(GuestId to, const Monster& monster);
    void Show(GuestId to, const Thing& thing);
    void Remove(uint64_t id);
    void Leave(GuestId guest);

    void Hurt(Fighter& victim, const Blow& blow);
    // Attack against defence, as offline. Gives what the blow takes.
    int HurtByBlow(Fighter& victim, const Fighter& attacker, Blow blow,
                   const ConfigModel::SkillStageInfoInfo& stage);
    int Hit(Monster& monster, const Fighter& attacker, const Blow& blow,
            const ConfigModel::SkillStageInfoInfo& stage);
    void Throw(Monster& monster, const Fighter& attacker, int skill, int stage);
    void Flinch(Fighter& victim, Vec3 away, const ConfigModel::SkillStageInfoInfo& stage);
    void StopSlide(Fighter& victim) const;
    void TellFlight(const Monster& monster, bool isStart);
    void TellLife(const Fighter& fighter);
    bool Resists(const Player& player, const ConfigModel::SkillStageInfoInfo& blow) const;
    void Free(Player& player);
    void Revive(Player& player);
    void Roll(Player& player);

    static void AddEnergy(Player& player, double energy);
    static void AddAmmunition(Player& player, double ammunition);
    static void GainFromBlow(Player& player, const Monster& monster, int damage);
    static void GainFromLoss(Player& player, int damage);
    static void PayShot(Player& player, const ConfigModel::SkillStageInfoInfo& stage, int told, bool hasHit);
    void UpdatePower(GuestId guest, Player& player);

    void TellShot(GuestId guest, Player& player, const BGSkillSys::BGGSSkillDamageReq& request);
    bool CanDeal(Player& player, float share) const;
    void HelpFriends(Player& master, const BGSkillSys::BGGSSkillDamageReq& request);

    void AddBuff(Fighter& fighter, const Fighter& giver, int row);
    void GiveBuffs(Monster& monster, const Fighter& giver, const ConfigModel::SkillStageInfoInfo& stage);
    void Draw(Monster& monster, const Fighter& catcher, const ConfigModel::BuffConfigInfo& buff);
    void TellBuff(const Fighter& fighter, const Buff& buff, GuestId to = 0);
    void UpdateBuffs(Fighter& fighter);
    void Heal(Fighter& fighter, int life);
    void WearArmor(Monster& monster, float damage);
    void MendArmor(Monster& monster);
    void TellBroken(const Monster& monster, GuestId to = 0);

    void PutThing(int row, Vec3 place);
    Player* FindEater(const Thing& thing);
    void UpdateThings();
    void TellWeapon(const Player& player, BGNormalProto::BEObjectChangeState change, GuestId to = 0);
    void DropWeapon(Player& player);

    Monster MakeMonster(int row);
    void AddMonsters();
    void Call(Player& caller);
    void EndCalls();
    void Lead(Monster& monster);
    void WaitBeside(Monster& monster, const Fighter& target);
    Vec3 FindPost(const Monster& monster, const Fighter& target) const;
    void Stand(Monster& monster);
    void Hold(Monster& monster);
    void TellHold(const Monster& monster, GuestId to = 0);
    void Walk(Monster& monster, Vec3 way);
    static float GetReach(const Monster& monster, const Fighter& target);  // from middle to middle
    void TellStrike(const Monster& monster, GuestId to = 0);
    void Strike(Monster& monster);
    void Strike(Player& player, const Monster& monster, const Blow& blow,
                const ConfigModel::SkillStageInfoInfo& stage);
    void Fall(const Monster& monster, uint64_t winner);
    void Fly(Monster& monster);
    void StandUp(Monster& monster);
    Fighter* FindNearest(const Monster& monster);
    static bool Has(const Fighter& fighter, int buffType);
    static bool IsSafe(const Player& player);    // nobody strikes at him
    static bool IsHeld(const Monster& monster);  // by a buff: it does nothing

    Guests m_Guests;
    Random m_Random;
    double m_Now = 0, m_NextThought = 0, m_NextWave = 0, m_NextSword = 0;
    uint64_t m_LastId = 1000, m_LastBullet = 0;
    int m_LastBuff = 0, m_Waves = 0, m_Beaten = 0;
    std::map<GuestId, Player> m_Players;
    std::vector<Monster> m_Monsters;
    std::vector<Thing> m_Things;  // that lie in the court
};

}  // namespace game::server
