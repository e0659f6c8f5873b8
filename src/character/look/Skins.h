#pragma once

#include <map>

#include "character/look/ModelTarget.h"

namespace game {

enum class LoadStatus : uint8_t;

// Gives characters other clothes: the parts below "Model" are exchanged for those of another model with the
// same bones. Their own parts wait in "Skin", a hidden child beside it.
class Skins final : public Live {
public:
    void Change(const std::string& skin, const ChangeSkinData& target, bool isOwner);  // the last wish counts
    void Clean(const ChangeSkinData& target);
    void Forget(int32_t entity);  // it is gone
    void ClearLoading() { m_Wanted.clear(); }

private:
    void OnLoaded(const std::string& key, Object& skin, float seconds, const ChangeSkinData& target);
    void OnFailed(const std::string& key, LoadStatus status, const std::string& message,
                  const ChangeSkinData& target);
    void PutOn(Object& dressed, Object& skin, const ChangeSkinData& target);
    std::vector<Ref<Object>> FindAttached(const Object& model, const ChangeSkinData& target) const;
    static void MoveAttached(const std::vector<Ref<Object>>& attached, Object& parts);
    static void TellCharacter(const ChangeSkinData& target);

    std::map<int32_t, std::string> m_Wanted;  // what loads, by entity
};

}  // namespace game
