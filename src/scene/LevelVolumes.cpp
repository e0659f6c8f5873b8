/*
 * Builds the boxes of a level and turns contact with them into fight events. LevelVolumes makes
 * its boxes through AddBox, then sets layer, name and helper components by kind and keeps a record
 * of each, so that it can be found and destroyed later. The components on the boxes work on their
 * own: the two triggers report who enters and leaves, and the gate opens or closes by the player's
 * position. A record can outlast its box, so each use checks the reference first. Adding what is
 * already recorded does nothing, so a changed lock must be removed before it is added again.
 */
#include "scene/LevelVolumes.h"

#include "character/Character.h"
#include "character/CharacterManager.h"
#include "common/GameEntry.h"
#include "common/GameEvent.h"
#include "common/Geometry.h"
#include "common/StringUtil.h"
#include "engine/path/Paths.h"
#include "scene/SceneEvents.h"
#include "scene/SceneUnits.h"
#include "schema/ConfigModel/SceneData.h"
#include "schema/ConfigModel/SceneTransform.h"
#include "schema/ConfigModel/SceneTriggerData.h"

namespace game {

// TriggerObj has no field behind it: each read builds a new list through GetInside, so changing
// that list does not change who counts as inside.
const ClassOf<SceneTrigger, Component> SceneTrigger::s_Class{
    "SceneTrigger",
    Property("TriggerObj", &SceneTrigger::GetInside),
    Field("triggerConfigData", &SceneTrigger::m_Data),
    Method("InitTrigger", &SceneTrigger::InitTrigger),
};
const ClassOf<SceneNodeTrigger, Component> SceneNodeTrigger::s_Class{
    "SceneNodeTrigger",
    Method("InitID", &SceneNodeTrigger::InitID),
    Field("TriggerID", &SceneNodeTrigger::m_Id),
};
const ClassOf<TriggerTag, Component> TriggerTag::s_Class{
    "TriggerTag",
    Method("Init", &TriggerTag::Init),
    Field("CheckCollisionOnLeft", &TriggerTag::CheckCollisionOnLeft),
    Field("CheckCollisionOnRight", &TriggerTag::CheckCollisionOnRight),
};

const ClassOf<LockPlayerCheck, Component> LockPlayerCheck::s_Class{
    "LockPlayerCheck",
    Method("Init", &LockPlayerCheck::Init),
    Property("CanWalk", &LockPlayerCheck::CanWalk),
    Method("SetNetPlayerCanWalk", &LockPlayerCheck::SetNetPlayerCanWalk),
    Method("SetNetPlayerNotCanWalk", &LockPlayerCheck::SetNetPlayerNotCanWalk),
};

std::vector<Ref<Object>> SceneTrigger::GetInside() const {
    std::vector<Ref<Object>> inside;
    // Filtered here as well as in OnUpdate, because a collider may have been hidden or destroyed
    // since the last update.
    for (const Ref<Collider>& collider : m_Inside)
        if (collider && collider->IsRunning()) inside.push_back(&collider->GetObject());
    return inside;
}

void SceneTrigger::OnTriggerEnter(Collider& other) {
    // Who was hidden in here has not left, and comes anew.
    std::erase_if(m_Inside, [&](const Ref<Collider>& inside) { return !inside || inside == &other; });
    // Appending keeps the order of arrival, and the erasure above keeps a collider from standing
    // in the list twice.
    m_Inside.push_back(&other);
    // Sent after the list has changed, so a listener who asks GetInside sees the new state. The
    // event names the volume by its row and leaves the id at 0; node triggers do the reverse.
    BGEvent.SendEvent(EVENT_FIGHT_TRIGGER_ENTER, {m_Data, 0, &other.GetObject(), &GetObject()});
}

void SceneTrigger::OnTriggerExit(Collider& other) {
    // Nothing is found if OnUpdate has dropped the collider already; the exit event goes out all
    // the same.
    std::erase_if(m_Inside, [&](const Ref<Collider>& inside) { return inside == &other; });
    BGEvent.SendEvent(EVENT_FIGHT_TRIGGER_EXIT, {m_Data, 0, &other.GetObject(), &GetObject()});
}

// Who is hidden in here may be shown elsewhere.
void SceneTrigger::OnUpdate() {
    // Dropping somebody here sends no exit event.
    std::erase_if(m_Inside, [](const Ref<Collider>& inside) { return !inside || !inside->IsRunning(); });
}

void SceneNodeTrigger::OnTriggerEnter(Collider& other) {
    // Listeners get only the lock's id and who came, neither a row nor the box.
    BGEvent.SendEvent(EVENT_FIGHT_NODETRIGGER_ENTER, {nullptr, m_Id, &other.GetObject(), nullptr});
}

void SceneNodeTrigger::OnTriggerExit(Collider& other) {
    BGEvent.SendEvent(EVENT_FIGHT_NODETRIGGER_EXIT, {nullptr, m_Id, &other.GetObject(), nullptr});
}

void LockPlayerCheck::Init(int32_t id, int32_t type) {
    m_Id = id;
    m_Type = type;
}

// Who is clear of the gate on its far side cannot come back.
void LockPlayerCheck::OnUpdate() {
    // Without a box, with type 0 or without a main player the gate stays as it is.
    const Ptr<BoxCollider> box = GetObject().Get<BoxCollider>();
    const Ptr<Character> player = m_Type == 0 || !box ? nullptr : GameEntry::Character->GetMainPlayer();
    if (!player) return;
    // The sign makes the way positive beyond the gate for both types. For type 2, a gate at x = 10
    // and a player at x = 7 give (7 - 10) * -1 = 3.
    const float side = m_Type == 1 ? 1.0f : -1.0f;
    const float way = (player->GetPosition().x - GetObject().GetPosition().x) * side;
    // The distance at which the player's whole body is out of the box: radius 0.5 and a box of
    // size 2 scaled by 1.5 give 0.5 + 1.5 = 2.
    const float clear = player->GetProperty().Radius + box->GetSize().x * GetObject().GetScale().x * 0.5f;
    // Between 0 and the clear distance neither branch applies. The gate thus stays open while the
    // player is still partly in it and does not turn solid around him.
    if (way <= 0) SetOpen(*box, true);
    else if (way > clear) SetOpen(*box, false);
}

void LockPlayerCheck::SetOpen(BoxCollider& box, bool isOpen) {
    // OnUpdate calls this every time, so the box's own trigger flag serves as the state, and the
    // event goes out only when it changes.
    if (box.IsTrigger() == isOpen) return;
    box.SetTrigger(isOpen);
    m_CanWalk = isOpen;
    BGEvent.SendEvent(isOpen ? EVENT_FIGHT_NODE_NOTLOCKPLAYER : EVENT_FIGHT_NODE_LOCKPLAYER, m_Id);
}

void LockPlayerCheck::SetNetPlayerCanWalk(Character& character) {
    if (character.GetObject().GetLayer() != layers::IgnoreAirWall)
        character.SetLayerRecursively(layers::IgnoreAirWall);
}

// Only who is on the layer that ignores air walls is moved back; a character on another layer
// keeps it.
void LockPlayerCheck::SetNetPlayerNotCanWalk(Character& character) {
    if (character.GetObject().GetLayer() == layers::IgnoreAirWall)
        character.SetLayerRecursively(layers::Player);
}

// Any number but 1, 2 and 3 gives NodeLockPlayer2, so an unknown type still yields a layer.
int LevelVolumes::GetLayer(int32_t lockType) {
    switch (lockType) {
        case 1: return layers::NodeLockPlayer;
        case 2: return layers::NodeLockAll;
        case 3: return layers::NodeLockMonster;
        default: return layers::NodeLockPlayer2;
    }
}

Ptr<Object> LevelVolumes::AddBox(const ConfigModel::SceneTransform& place, Object& parent, bool isTrigger,
                                 bool isAirWall) const {
    // Position and angles are local to the parent, so a box below a fighter moves along with him.
    const auto [position, euler, scale] = OtherTool::GetPosAndRotationAndScale(place);
    Object& box = parent.AddChild("Box");
    box.SetLocalPosition(position);
    box.SetLocalEuler(euler);
    // The collider is given no size of its own, so the scale alone sets how large this box is
    // compared with others.
    box.SetScale(scale);
    box.Add<BoxCollider>().SetTrigger(isTrigger);
    // The callers here pass false for trigger volumes and trigger locks, which therefore get a
    // body; walls and fighters' locks get none.
    if (!isAirWall) box.Add<RigidBody>();
    return &box;
}

void LevelVolumes::AddTriggers(const ConfigModel::SceneData& map) {
    for (const ConfigModel::SceneTriggerData& data : map.SceneTriggerDatas) {
        // Known by the row's address, not by its id, since two maps may share ids. A record whose
        // box is gone does not count, so the volume is built again.
        const bool isThere = std::ranges::any_of(
            m_Triggers, [&](const Trigger& known) { return known.m_Data == &data && known.m_Box; });
        if (!data.BaseInfo || isThere) continue;  // a level may come back to a map
        const Ptr<Object> box = AddBox(*data.BaseInfo, m_Owner.GetObject(), true, false);
        box->SetName("触发器" + std::to_string(data.TriggerID));
        // Both the component and the record keep the row's address, so the map's rows must outlive
        // them.
        box->Add<SceneTrigger>().InitTrigger(data);
        m_Triggers.push_back({&data, box});
    }
}

void LevelVolumes::RemoveTriggers(const ConfigModel::SceneData& map) {
    for (const ConfigModel::SceneTriggerData& data : map.SceneTriggerDatas)
        std::erase_if(m_Triggers, [&](const Trigger& volume) {
            // Compared by address again, so a volume of another map with the same id stays.
            if (volume.m_Data != &data) return false;
            if (volume.m_Box) volume.m_Box->Destroy();
            return true;
        });
}

std::optional<std::vector<Ref<Object>>> LevelVolumes::GetInside(int32_t trigger) const {
    // An empty list means that the volume is there with nobody in it. Records without a box are
    // passed over, so a volume that was built again is still found.
    for (const Trigger& volume : m_Triggers)
        if (volume.m_Data->TriggerID == trigger && volume.m_Box)
            return volume.m_Box->Get<SceneTrigger>()->GetInside();
    return std::nullopt;
}

void LevelVolumes::ClearTriggers() {
    // The member is emptied before the first box goes, so nothing that runs meanwhile finds a
    // half-cleared list.
    for (const Trigger& volume : std::exchange(m_Triggers, {}))
        if (volume.m_Box) volume.m_Box->Destroy();
}

void LevelVolumes::AddLock(const ConfigModel::SceneData& map, int32_t id, int32_t type,
                           const LockOptions& options) {
    // The id stays taken until RemoveLock or ClearLocks, even if the box has gone or the new
    // options differ.
    if (m_Locks.find(id) != m_Locks.end()) return;
    const auto place = std::ranges::find_if(
        map.NodeLocks, [&](const auto& lock) { return StringUtil::ToInt(lock.ID) == id; });
    if (place == map.NodeLocks.end()) return;
    Object& box = *AddBox(*place, m_Owner.GetObject(), options.m_IsTrigger, !options.m_IsTrigger);
    m_Locks[id] = &box;
    if (options.m_CutsPaths) {
        const float around = box.GetWorld().Get<Paths>().GetRadius() + 0.5f;  // walkers keep off the wall
        // Only width and depth grow: with a path radius of 0.4, a box scaled 4, 3, 1 cuts 4.9, 3,
        // 1.9.
        box.Add<PathCut>().SetSize(box.GetScale() + Vec3{around, 0, around});
    }
    // The type, the open side and the swallowing of bullets have no effect on a trigger lock,
    // which ends here.
    if (options.m_IsTrigger) {
        box.SetName("Lock - Destroy");
        box.SetLayer(layers::Trigger);
        box.Add<SceneNodeTrigger>().InitID(id);
        return;
    }
    const int layer = GetLayer(type);
    box.SetName("Lock - " + std::to_string(id) + " " + std::string(layers::NameOf(layer)));
    box.SetLayer(layer);
    if (options.m_SwallowsBullets) box.AddNamed("DestroyBullet");
    // A wall without an open side gets no tag, so GetWallTags does not list it.
    if (options.m_OpenSide == 0) return;
    box.Add<TriggerTag>().Init(options.m_OpenSide == 1, options.m_OpenSide == 2);
    BGEvent.SendEvent(EVENT_WALL_DATA_CHANGED);
}

void LevelVolumes::RemoveLock(int32_t id) {
    const auto lock = m_Locks.find(id);
    // An unknown id sends no event; a known one does, even if its box has already gone.
    if (lock == m_Locks.end()) return;
    if (lock->second) lock->second->Destroy();
    m_Locks.erase(id);
    BGEvent.SendEvent(EVENT_WALL_DATA_CHANGED);
}

Ptr<Object> LevelVolumes::GetLock(int32_t id) const {
    const auto lock = m_Locks.find(id);
    return lock == m_Locks.end() ? nullptr : lock->second.Get();
}

std::optional<std::vector<Ref<TriggerTag>>> LevelVolumes::GetWallTags() const {
    if (m_Locks.empty()) return std::nullopt;
    std::vector<Ref<TriggerTag>> tags;
    // Locks without a tag are skipped, so the list may be empty although there are locks.
    for (const auto& [id, box] : m_Locks)
        if (const Ptr<TriggerTag> tag = box ? box->Get<TriggerTag>() : nullptr) tags.push_back(tag);
    return tags;
}

void LevelVolumes::ClearLocks() {
    for (const auto& [id, box] : std::exchange(m_Locks, {}))
        if (box) box->Destroy();
    BGEvent.SendEvent(EVENT_WALL_DATA_CHANGED);
}

void LevelVolumes::AddCharacterLock(Character& character, int32_t type, Vec3 position, Vec3 scale) {
    const auto isHis = [&](const CharacterLock& lock) { return lock.m_Character == &character; };
    // One lock for each fighter: a second call with another place or type changes nothing until
    // the first is removed.
    if (std::ranges::any_of(m_CharacterLocks, isHis)) return;
    ConfigModel::SceneTransform place = PlaceAt(position);
    place.Scale_X = scale.x, place.Scale_Y = scale.y, place.Scale_Z = scale.z;
    const Ptr<Object> box = AddBox(place, character.GetObject(), false, true);
    const int layer = GetLayer(type);
    box->SetName("Lock - " + std::to_string(character.GetCharacterData()->CharacterID) + " " +
                 std::string(layers::NameOf(layer)));
    box->SetLayer(layer);
    m_CharacterLocks.push_back({&character, box});
}

void LevelVolumes::RemoveCharacterLock(Character& character) {
    std::erase_if(m_CharacterLocks, [&](const CharacterLock& lock) {
        // The record of a fighter who is gone matches nobody here; ClearCharacterLocks takes it
        // away.
        if (lock.m_Character.Get() != &character) return false;
        if (lock.m_Box) lock.m_Box->Destroy();
        return true;
    });
}

void LevelVolumes::ClearCharacterLocks() {
    for (const CharacterLock& lock : std::exchange(m_CharacterLocks, {}))
        if (lock.m_Box) lock.m_Box->Destroy();
}

}  // namespace game
