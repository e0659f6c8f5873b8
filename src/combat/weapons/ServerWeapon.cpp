#include "combat/weapons/ServerWeapon.h"

#include "character/Character.h"

namespace game {

const ClassOf<ServerWeaponData> ServerWeaponData::s_Class{"ServerWeaponData"};
const ClassOf<ServerWeapon, Entity> ServerWeapon::s_Class{"ServerWeapon"};

ServerWeaponData::ServerWeaponData(Ptr<MainWeaponInfo> info) : Counted(&s_Class), WeaponInfo(info) {}

void ServerWeaponData::SetCurrentWeaponPoint(int32_t point) { m_CurrentWeaponPoint = point; }
void ServerWeaponData::CheckCanShow() {}
void ServerWeaponData::PlayAnimation(const std::string&, float) {}
int32_t ServerWeaponData::GetSkillId() { return 0; }

}  // namespace game
