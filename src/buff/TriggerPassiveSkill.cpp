#include "buff/TriggerPassiveSkill.h"

#include "buff/PassiveSkillManager.h"
#include "character/Character.h"
#include "combat/SkillController.h"
#include "common/OtherTool.h"
#include "engine/Layers.h"
#include "engine/physics/Collider.h"

namespace game {

const ClassOf<TriggerPassiveSkill, Component> TriggerPassiveSkill::s_Class{"TriggerPassiveSkill"};

void TriggerPassiveSkill::Init(Character& owner, std::string_view size) {
    m_Owner = &owner;
    BoxCollider& box = GetObject().Add<BoxCollider>();
    box.SetTrigger(true);
    box.SetSize(size.empty() ? Vec3{2, 2, 3} : OtherTool::SplitToVector3(size, "|"));
}

// A fighter who changes his layer, as in a leap, takes all below him along.
void TriggerPassiveSkill::OnUpdate() {
    if (GetObject().GetLayer() != layers::Trigger) GetObject().SetLayer(layers::Trigger);
}

void TriggerPassiveSkill::Tell(const Collider& other, Touch touch) {
    constexpr uint32_t kFighters = layers::MaskOf(layers::Player, layers::Monster, layers::NoShadowMonster);
    const Ptr<SkillController> skills = m_Owner ? m_Owner->GetSkills() : nullptr;
    const Ptr<Character> toucher = other.GetObject().Get<Character>();
    if (!skills || !toucher || toucher == m_Owner.Get() ||
        !(layers::Mask(other.GetObject().GetLayer()) & kFighters))
        return;
    skills->GetPassiveSkillManager()->TriggerPassiveSkill(
        PassiveSkillTriggerType::PassiveSkillTriggerType_Collider, nullptr, toucher,
        static_cast<int32_t>(touch));
}

}  // namespace game
