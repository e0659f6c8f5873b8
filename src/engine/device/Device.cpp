#include "engine/device/Device.h"

#include "base/Log.h"

namespace game {

Value Device::Call(const std::string& method, std::initializer_list<std::string> arguments) {
    return m_Bridge ? m_Bridge->Call(method, {arguments.begin(), arguments.size()}) : Value();
}

void Device::Receive(const std::string& method, const std::string& text) {
    const std::lock_guard guard(m_Lock);
    m_Calls.push_back({method, text});
}

void Device::Run(Phase) {
    std::vector<Incoming> calls;
    {
        const std::lock_guard guard(m_Lock);
        calls.swap(m_Calls);
    }
    for (const Incoming& call : calls) LogErrors("the device's call " + call.m_Method, [&] { Answer(call); });
}

void Device::Answer(const Incoming& call) {
    Live* receiver = m_Receiver;
    const ClassInfo* itsClass = receiver ? receiver->GetClass() : nullptr;
    const Member* method = itsClass ? itsClass->Find(call.m_Method) : nullptr;
    if (!method || method->m_Sort != Member::Sort::Method || method->m_Get.m_ArgCount > 1)
        return LogWarning("the device calls " + call.m_Method + ", which nobody answers");
    const Value text = call.m_Text;
    Value result;
    method->m_Get.Call(receiver, &text, result);
}

}  // namespace game
