#pragma once

#include <string>
#include <vector>

#include "engine/Object.h"

// What is attached to an object stands at its origin, unturned, at scale 1. C++ finds components by their
// class (Object.h); the functions here that take a class's name are the scripts'.
namespace game {

class Camera;
class ObjectPoolModule;
class ProgressBar;

namespace OtherTool {

void FixTransformParent(Object& parent, Object& target);  // it takes the parent's layer too

// A copy with the template's name. It lies on the parent's layer when none is named; none without a template.
Ptr<Object> InstantSceneObject(Ptr<Object> original, Object& parent, std::string_view layer);
void SetLayer(Object& object, int32_t layer);  // and all below it

// Each tree depth first, beginning with its root.
Ptr<Object> GetChildWithName(const std::string& name, Object& tree);
// The list with all that are found behind what it holds.
std::vector<Ref<Object>> GetChildWithNameOutList(const std::string& name, Object& tree,
                                                 std::vector<Ref<Object>> list);
Ptr<Object> GetChildTransform(const std::vector<Ref<Object>>& trees, const std::string& name);

Ptr<Component> GetComponentInParent(const std::string& className, Object& object);
Ptr<Camera> GetTargetUICamera(Object& object);  // that of an active object

// "Top/Middle/start", or nothing when no such ancestor is there. `start` stands for the target's own name.
std::string GetTargetItemPath(Object& target, Object& top, const std::string& start);

}  // namespace OtherTool

namespace SceneObjectTool {

Object& AttachToFatherWithRestore(Object& child, Object& father);
Ptr<Object> FindClosestSceneObjectBranchDown(const std::string& name, Object& object);
Ptr<Component> FindClosestComponentBranchDown(Object& object, const std::string& className);
Ptr<Component> FindClosestComponentBranchUp(Object& object, const std::string& className);
Component& GetAddComponent(Object& object, const std::string& className);

}  // namespace SceneObjectTool

namespace SceneObjectUtil {

void SetParent(Object& object, Object& parent);
void ToValue(Ptr<ProgressBar> slider, float target, float duration);  // in even steps; a new way ends the old

}  // namespace SceneObjectUtil

namespace ObjectPoolExtension {

void RelaseAllCanRelease(ObjectPoolModule& pools, bool flag, int32_t count);

}  // namespace ObjectPoolExtension

struct DebugCodeLocation {};  // there for whoever names it

extern const ClassInfo kObjectPoolExtension, kSceneObjectTool, kSceneObjectUtil;  // for scripts

}  // namespace game
