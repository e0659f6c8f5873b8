#include "script/Scripts.h"

#include <stdexcept>

#include "script/Routines.h"

namespace game {

Scripts::Scripts(World& world)
    : System(world, {Phase::FixedBeat, Phase::UpdateBeat, Phase::LateBeat, Phase::End, Phase::Quit}) {}

Scripts::~Scripts() = default;

Lua& Scripts::Open() {
    if (m_Lua) return *m_Lua;
    m_Lua = std::make_unique<Lua>(GetWorld().GetClasses());
    m_Lua->SetReader([&content = GetWorld().GetAssets().GetContent()](const std::string& name) {
        const std::string file = name.ends_with(".lua") ? name : name + ".lua";
        if (!content.Has("Lua/" + file)) throw std::runtime_error("there is no script " + file);
        return content.Read("Lua/" + file);
    });
    m_Lua->Set("World", GetWorld());
    m_Lua->Set("UpdateBeat", m_UpdateBeat);
    m_Lua->Set("LateUpdateBeat", m_LateUpdateBeat);
    m_Lua->Set("FixedUpdateBeat", m_FixedUpdateBeat);
    m_Lua->AddNames("Object.Keep", NamesOf(Object::Keep{}));
    AddRoutines(*m_Lua, GetWorld().GetRoot());
    for (const auto& prepare : m_Preparations) prepare(*m_Lua);
    return *m_Lua;
}

void Scripts::Close() {
    m_Started = false;
    for (Beat* beat : {&m_UpdateBeat, &m_LateUpdateBeat, &m_FixedUpdateBeat}) beat->Clear();
    if (m_Lua && m_Lua->IsRunning()) m_Closing.push_back(std::move(m_Lua));
    m_Lua.reset();
}

void Scripts::Run(Phase phase) {
    if (phase == Phase::Quit) Close();  // while the world still stands
    if (phase == Phase::End || phase == Phase::Quit) return m_Closing.clear();
    if (!m_Started) return;
    const Clock& clock = GetWorld().GetClock();
    if (phase == Phase::FixedBeat) m_FixedUpdateBeat.Run("FixedUpdateBeat", {clock.m_Step});
    if (phase == Phase::UpdateBeat)
        m_UpdateBeat.Run("UpdateBeat", {clock.m_FrameTime, clock.m_UnscaledFrameTime});
    if (phase != Phase::LateBeat) return;
    m_LateUpdateBeat.Run("LateUpdateBeat", {});
    if (m_Lua) m_Lua->CollectStep();
}

}  // namespace game
