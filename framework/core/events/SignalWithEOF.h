#pragma once

#include "engine/callbacks/Signal.h"

namespace Orvo::Core {

// Calls the action once at the end of this frame, before it is drawn, even if it is requested several times. If there is no game, calls it immediately.
void CallOnEndOfFrame(Engine::Action<> action);
// Dispatches the signal at the end of this frame.
void DispatchOnEOF(Engine::Signal<>& signal);

// A signal with additional listeners that are called only once per frame, at its end, with the arguments of the last dispatch:
//
//     SignalWithEOF<> EquipmentChanged;
//     ListenWhileShown(EquipmentChanged.AtEndOfFrame, {this, &EquipmentWindow::Refresh});
template <class... Args>
class SignalWithEOF : public Engine::Signal<Args...> {
public:
    using typename Engine::Signal<Args...>::Listener;

    Engine::Signal<Args...> AtEndOfFrame;
    void AddEOFListener(Listener listener) { AtEndOfFrame.AddListener(std::move(listener)); }
    void RemoveEOFListener(const Listener& listener) { AtEndOfFrame.RemoveListener(listener); }
    void RemoveAllListeners() override {
        AtEndOfFrame.RemoveAllListeners();
        _last = {};
        Engine::Signal<Args...>::RemoveAllListeners();
    }

    void Dispatch(Engine::Passed<Args>... args) override {
        _last = {args...};
        Engine::ObjectId self = this->Id();
        Engine::Signal<Args...>::Dispatch(args...);
        if (!self.HasEnded()) CallOnEndOfFrame({this, &SignalWithEOF::DispatchOnEOF});
    }

private:
    // Resets the arguments before the calls, since a listener may dispatch again for the next frame.
    void DispatchOnEOF() {
        std::apply([&](const auto&... args) { AtEndOfFrame.Dispatch(args...); }, std::exchange(_last, {}));
    }

    std::tuple<std::decay_t<Args>...> _last;
};

}  // namespace Orvo::Core
