/*
 * Helpers for attaching, copying and finding objects and components, mostly thin layers over
 * Object. Attaching always drops the old local pose, but only FixTransformParent and
 * InstantSceneObject also change the layer. Searches that find nothing return null or an empty
 * result, whereas an unknown layer name throws.
 */
#include "common/ObjectTools.h"

#include "common/SmoothSlider.h"
#include "engine/Layers.h"
#include "engine/picture/Camera.h"
#include "framework/ObjectPoolModule.h"
#include "widget/Controls.h"

namespace game {
namespace OtherTool {

void FixTransformParent(Object& parent, Object& target) {
    target.SetParent(parent, Object::Keep::Nothing);
    target.SetTreeLayer(parent.GetLayer());
}

Ptr<Object> InstantSceneObject(Ptr<Object> original, Object& parent, std::string_view layer) {
    if (!original) return nullptr;
    // The layer is settled before the copy is made, so a wrong name throws without leaving a stray
    // object under the parent.
    const int named = layer.empty() ? parent.GetLayer() : layers::Find(layer);
    if (named < 0) throw std::invalid_argument("there is no layer " + std::string(layer));
    Object& copy = original->Copy(parent);
    copy.SetLocalPose({}, {}, {1, 1, 1});
    copy.SetTreeLayer(named);
    return &copy;
}

void SetLayer(Object& object, int32_t layer) { object.SetTreeLayer(layer); }

Ptr<Object> GetChildWithName(const std::string& name, Object& tree) { return tree.Find(name); }

// The list comes by value, so the caller has to use the returned one. Matches are appended without
// a check for objects it already holds.
std::vector<Ref<Object>> GetChildWithNameOutList(const std::string& name, Object& tree,
                                                 std::vector<Ref<Object>> list) {
    for (Object* object : tree.FindAll(name)) list.emplace_back(object);
    return list;
}

// The order of the trees decides: the first one with a match wins. Empty references are skipped.
Ptr<Object> GetChildTransform(const std::vector<Ref<Object>>& trees, const std::string& name) {
    for (const Ref<Object>& tree : trees)
        if (const Ptr<Object> found = tree ? tree->Find(name) : nullptr) return found;
    return nullptr;
}

Ptr<Component> GetComponentInParent(const std::string& className, Object& object) {
    return object.GetNamedAbove(className);
}

Ptr<Camera> GetTargetUICamera(Object& object) { return object.GetAbove<Camera>(false); }

// Climbs from the target's parent and puts each name in front. With top "Panel" and start "item",
// a target below Panel/List gives first "List/item", then "Panel/List/item". Ancestors are
// compared by name, not identity, so the nearest one called like top ends the path. The target
// itself is not compared.
std::string GetTargetItemPath(Object& target, Object& top, const std::string& start) {
    std::string path = start;
    for (Ptr<Object> parent = target.GetParent(); parent; parent = parent->GetParent()) {
        path = parent->GetName() + "/" + path;
        if (parent->GetName() == top.GetName()) return path;
    }
    return {};
}

}  // namespace OtherTool

Object& SceneObjectTool::AttachToFatherWithRestore(Object& child, Object& father) {
    child.SetParent(father, Object::Keep::Nothing);
    return child;
}

Ptr<Object> SceneObjectTool::FindClosestSceneObjectBranchDown(const std::string& name, Object& object) {
    return object.Find(name);
}

Ptr<Component> SceneObjectTool::FindClosestComponentBranchDown(Object& object, const std::string& className) {
    return object.GetNamedBelow(className);
}

Ptr<Component> SceneObjectTool::FindClosestComponentBranchUp(Object& object, const std::string& className) {
    return object.GetNamedAbove(className);
}

// Only the object itself is searched, not its children or parents. Calling this again returns the
// component already there instead of adding a second.
Component& SceneObjectTool::GetAddComponent(Object& object, const std::string& className) {
    const Ptr<Component> own = object.GetNamed(className);
    return own ? *own : object.AddNamed(className);
}

void SceneObjectUtil::SetParent(Object& object, Object& parent) {
    object.SetParent(parent, Object::Keep::Nothing);
}

// GetOrAdd keeps a single SmoothSlider on the bar's object, so a later call redirects that one
// rather than starting a rival. Without a slider nothing happens.
void SceneObjectUtil::ToValue(Ptr<ProgressBar> slider, float target, float duration) {
    if (slider) slider->GetObject().GetOrAdd<SmoothSlider>().ToValue(target, duration);
}

// Each round frees what the one before has let go of.
void ObjectPoolExtension::RelaseAllCanRelease(ObjectPoolModule& pools, bool, int32_t count) {
    // Stops after count rounds, or earlier once ReleaseUnused returns false. A count of zero or
    // less releases nothing.
    for (int32_t i = 0; i < count && pools.ReleaseUnused(); ++i) continue;
}

}  // namespace game
