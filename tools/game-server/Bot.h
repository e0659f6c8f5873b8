#pragma once

#include "base/Maths.h"
#include "net/TcpNetClient.h"

namespace game::server {

// A player without a picture: it only speaks the protocol. It runs to the nearest monster and strikes.
class Bot final : public Live {
public:
    Bot(std::string name, int port);

    void Update(double now);  // in seconds
    bool IsHere() const { return m_Id != 0; }
    uint64_t GetId() const { return m_Id; }
    Vec3 GetPlace() const { return m_Place; }
    int GetLife() const { return m_Life; }
    int CountMonsters() const { return static_cast<int>(m_Monsters.size()); }

private:
    void OnConnected(int32_t code);
    void OnPacket(const TcpNetClient::BSReply& reply);
    void Say(int32_t id, const Record& record);
    void Walk(Vec3 way);
    void Strike(uint64_t monster, Vec3 place);

    const std::string m_Name;
    Shared<TcpNetClient> m_Client = new TcpNetClient;
    double m_Now = 0, m_NextStep = 0, m_HitAt = 0, m_NextSign = 0;
    uint64_t m_Id = 0, m_Victim = 0;
    int m_Life = 0, m_Skill = 0;
    Vec3 m_Place;
    std::map<uint64_t, Vec3> m_Monsters;  // those that live
};

}  // namespace game::server
