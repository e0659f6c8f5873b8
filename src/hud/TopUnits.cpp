#include "hud/TopUnits.h"

namespace game {

const ClassOf<UITalkHud, Component> UITalkHud::s_Class{"UITalkHud"};
const ClassOf<CharacterUnitUI, Component> CharacterUnitUI::s_Class{"CharacterUnitUI"};
const ClassOf<DropItemHelper, Component> DropItemHelper::s_Class{
    "DropItemHelper",
    Field("HeadPoint", &DropItemHelper::HeadPoint),
};

void UITalkHud::Create(Ptr<Character>, const std::string&, int32_t, int32_t, float) {}
void CharacterUnitUI::Create(Ptr<Character>, const std::string&, float) {}

}  // namespace game
