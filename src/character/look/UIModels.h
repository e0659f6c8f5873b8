#pragma once

#include <map>

#include "core/Callback.h"
#include "engine/Object.h"

namespace game {

enum class LoadStatus : uint8_t;

// Figures in forms: copies of a model without a life of their own. Skins and hand models fit them too.
class UIModels final : public Live {
public:
    using Shown = Callback<Object&, Value>;

    int32_t Show(const std::string& asset, Object& parent, float scale, const Value& userData,
                 const Shown& shown);
    bool Hide(int32_t id);
    void Clear();
    Ptr<Object> Get(int32_t id) const;  // none until it has come

private:
    struct Model {
        Ref<Object> m_Parent, m_Target;
        float m_Scale;
        Value m_UserData;
        Shown m_Shown;
    };

    void OnLoaded(const std::string& key, Object& asset, float seconds, int32_t id);
    void OnFailed(const std::string& key, LoadStatus status, const std::string& message, int32_t id);

    std::map<int32_t, Model> m_Models;
};

}  // namespace game
