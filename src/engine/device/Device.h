#pragma once

#include <memory>
#include <mutex>

#include "engine/World.h"

namespace game {

// The phone's own side of the game: accounts, payment, settings. A phone's shell provides it.
class DeviceBridge {
public:
    virtual ~DeviceBridge() = default;

    // Gives nothing, a bool, an int or a text.
    virtual Value Call(const std::string& method, std::span<const std::string> arguments) = 0;
};

// Calls to the phone and from it, by the methods' names. A desktop has no bridge: there nothing is called.
//     const Value answer = world.Get<Device>().Call("GetChannel");
//     return answer ? answer.As<std::string>() : "";
class Device final : public System {
public:
    explicit Device(World& world) : System(world, {Phase::Start}) {}

    void SetBridge(std::unique_ptr<DeviceBridge> bridge) { m_Bridge = std::move(bridge); }
    Value Call(const std::string& method, std::initializer_list<std::string> arguments = {});

    // The methods in this object's class table are what the phone can call, with one text or nothing.
    void SetReceiver(Live* receiver) { m_Receiver = receiver; }
    void Receive(const std::string& method,
                 const std::string& text);  // from any thread; runs in the next frame

private:
    struct Incoming {
        std::string m_Method;
        std::string m_Text;
    };

    void Run(Phase phase) override;
    void Answer(const Incoming& call);

    std::unique_ptr<DeviceBridge> m_Bridge;
    Ref<Live> m_Receiver;
    std::mutex m_Lock;  // of the calls
    std::vector<Incoming> m_Calls;
};

}  // namespace game
