#pragma once

#include <set>

#include "Guests.h"
#include "base/Maths.h"
#include "base/Random.h"
#include "schema/BGLogin.h"
#include "schema/BGNormalProto.h"
#include "schema/BGSkillSys.h"
#include "schema/ConfigModel.h"

namespace game::server {

void LoadTables(const std::string& folder);  // before the first fight

// A fight that several players share, in the evening court. It tells each what the others do, works out what
// blows deal, and leads the monsters. Of what a game says it believes only what its fighter could do.
class BattleServer {
public:
    explicit BattleServer(int port, const Line& line = {}) : m_Guests(port, line) {}
    int GetPort() const { return m_Guests.GetPort(); }
    void Update(double now);  // in seconds

private:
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
        int m_Life = 0, m_MostLife = 0;
        double m_Attack = 0, m_Defence = 0;
        std::vector<Buff> m_Buffs;
        bool IsAlive() const { return m_Life > 0; }
    };
    struct Player : Fighter {
        std::string m_Name;  // empty until the login
        int m_Profession = 1;
        bool m_IsHere = false;  // the map stands on his side
        double m_LastMove = 0;  // when he was where he is now
        bool m_IsHeld = false;  // by a blow, until
        double m_FreeAt = -1;
        double m_BackAt = 0;            // when he stands up again
        int m_Weapon = 0, m_Uses = 0;   // the thing that he has picked up, and what is left of it
        std::map<int, double> m_Casts;  // when he began each skill
    };
    static bool IsHere(const std::pair<const GuestId, Player>& player) { return player.second.m_IsHere; }
    enum class Deed : uint8_t { Stands, Walks, Strikes, IsHit, Flies, Lies };
    struct Monster : Fighter {
        int m_Row = 0;
        int m_Armor = 0;  // while there is some, no blow moves it
        double m_LastHit = 0, m_BrokenAt = 0, m_NextMend = 0;
        Deed m_Deed = Deed::Stands;
        double m_Until = 0;   // it does the same until then
        double m_Strike = 0;  // when its blow meets
        double m_NextBlow = 0;
        Vec3 m_Post;  // where it waits for that, beside its target
        uint64_t m_Target = 0;
        Vec3 m_Velocity;
        int m_Skill = 0, m_Stage = 0;  // that threw it
    };

    struct Thing {
        uint64_t m_Id;
        const ConfigModel::SceneUnitInfo* m_Row;
        Vec3 m_Place;
        double m_End;
    };

    void Hear(GuestId guest, const PacketContent& packet);
    void Refuse(GuestId guest, const std::string& why) const;

    template <class T>
    void Relay(GuestId guest, int32_t id, std::string_view message);
    bool MovesTo(GuestId guest, Player& player, Vec3 place);

    void On(GuestId guest, const BGLogin::BGGSLogicLoginReq& request);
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
    void Show(GuestId to, const Player& player);
    void Show(GuestId to, const Monster& monster);
    void Show(GuestId to, const Thing& thing);
    void Remove(uint64_t id);
    void Leave(GuestId guest);

    void Hurt(Fighter& victim, uint64_t attacker, int skill, int stage, int damage,
              BGGameBase::BEGSDamageValueType type = BGGameBase::DAMEGE_VALUE_TYPE_HIT);
    // Attack against defence, as offline. Gives what the blow takes.
    int HurtByBlow(Fighter& victim, const Fighter& attacker, int skill,
                   const ConfigModel::SkillStageInfoInfo& stage);
    void Throw(Monster& monster, const Fighter& attacker, int skill, int stage);
    Vec3 Flinch(const Fighter& victim, Vec3 away, const ConfigModel::SkillStageInfoInfo& stage);
    void TellFlight(const Monster& monster, bool isStart);
    void TellLife(const Fighter& fighter);
    bool Resists(const Player& player, const ConfigModel::SkillStageInfoInfo& blow) const;
    void Free(Player& player);
    void Revive(Player& player);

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
    void UpdateThings();
    void TellWeapon(const Player& player, BGNormalProto::BEObjectChangeState change, GuestId to = 0);
    void DropWeapon(Player& player);

    void AddMonsters();
    void Lead(Monster& monster);
    void WaitBeside(Monster& monster, const Player& target);
    void Stand(Monster& monster);
    void Walk(Monster& monster, Vec3 way);
    void Strike(Monster& monster);
    void Fly(Monster& monster);
    void StandUp(Monster& monster);
    Player* FindNearest(const Monster& monster);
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
