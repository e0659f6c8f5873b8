#pragma once

#include "Guests.h"
#include "base/Maths.h"
#include "net/TcpNetClient.h"

namespace game::server {

// A player without a picture: it only speaks the protocol. It runs to the nearest monster and strikes.
class Bot final : public Live {
public:
    Bot(std::string name, int port, const std::string& address = kThisMachine);

    void Update(double now);  // in seconds
    bool IsHere() const { return m_Own.m_Id != 0; }
    uint64_t GetId() const { return m_Own.m_Id; }
    Vec3 GetPlace() const { return m_Own.m_Place; }
    int GetLife() const { return m_Life; }
    int CountMonsters() const { return static_cast<int>(m_Monsters.size()); }

private:
    struct Body {
        uint64_t m_Id = 0;
        Vec3 m_Place;
        bool m_IsWalking = false;
    };

    void OnConnected(int32_t code);
    void OnPacket(const TcpNetClient::BSReply& reply);
    void Say(int32_t id, const Record& record);
    void Act();
    void Go(Body& body, Vec3 end);
    void Rest(Body& body);
    void Begin(uint64_t monster, Vec3 place);
    void Strike();

    const std::string m_Name;
    Shared<TcpNetClient> m_Client = new TcpNetClient;
    double m_Now = 0, m_NextStep = 0, m_HitAt = 0, m_NextSign = 0;
    Body m_Own, m_Koi;
    int m_Life = 0, m_Skill = 0;
    Vec3 m_Face{1, 0, 0};
    uint64_t m_Victim = 0;
    std::map<uint64_t, Vec3> m_Monsters, m_Friends;  // those that live, and the other players
};

}  // namespace game::server
