/*
 * Registers the kinds of character with their base classes and gives five of them the same set-up,
 * show and update code through one macro. InitData prepares the idle and move appearances from the
 * character's config row, OnShow sends the mind into the idle state, and OnUpdate lets it think
 * each frame. All three call Character's version first, and the mind is touched only while the
 * fighter is available.
 */
#include "character/kinds/Kinds.h"

#include "action/Appear.h"
#include "action/states/Ground.h"
#include "config/LuaTables.h"

namespace game {

const ClassOf<CharacterPlayer, Character> CharacterPlayer::s_Class{"CharacterPlayer"};
const ClassOf<CharacterPlayerNet, Character> CharacterPlayerNet::s_Class{"CharacterPlayerNet"};
const ClassOf<CharacterMonster, Character> CharacterMonster::s_Class{"CharacterMonster"};
// Its base here is CharacterMonster, matching the C++ inheritance, so a summoned fighter also
// counts as a monster.
const ClassOf<CharacterSummoner, CharacterMonster> CharacterSummoner::s_Class{"CharacterSummoner"};
const ClassOf<CharacterPet, Character> CharacterPet::s_Class{"CharacterPet"};
const ClassOf<CharacterNpc, Character> CharacterNpc::s_Class{"CharacterNpc"};
const ClassOf<CharacterMount, Character> CharacterMount::s_Class{"CharacterMount"};

using Lasts = ClipAppear::Lasts;

// What all kinds do until they have ways of their own.
#define PLAIN_KIND(kind)                                                                                    \
    void kind::InitData() {                                                                                 \
        Character::InitData();                                                                              \
        const ConfigModel::CharacterInfoInfo& row = GetRow();                                               \
        m_IdleAppear = MakeAppear<ClipAppear>(AppearState::Idle, Lasts::UntilChanged);                      \
        m_MoveAppear = MakeAppear<MoveAppear>(row.MOVE_ANIMATION, row.RUN_ANIMATION, row.IS_BACKMOVE == 1); \
    }                                                                                                       \
    void kind::OnShow(const Value& userData) {                                                              \
        Character::OnShow(userData);                                                                        \
        if (IsAvailable()) GetAI().SendStateMessage(CHARACTER_STATE::CS_IDLE);                              \
    }                                                                                                       \
    void kind::OnUpdate(float seconds, float unscaledSeconds) {                                             \
        Character::OnUpdate(seconds, unscaledSeconds);                                                      \
        if (IsAvailable()) GetAI().Update();                                                                \
    }
// Each line expands to three member definitions, so the class must declare all three. A kind that
// gets its own version of one has to leave this list and define the other two itself.
// CharacterMount is absent because it overrides none of them.
PLAIN_KIND(CharacterPlayer)
PLAIN_KIND(CharacterPlayerNet)
PLAIN_KIND(CharacterMonster)
PLAIN_KIND(CharacterPet)
PLAIN_KIND(CharacterNpc)
#undef PLAIN_KIND

Ptr<CharacterMonsterData> CharacterMonster::GetMonsterData() const {
    // Gives null when the data is absent or belongs to another kind, so callers must check before
    // use.
    return dynamic_cast<CharacterMonsterData*>(m_CharacterData.Get());
}

}  // namespace game
