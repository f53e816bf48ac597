#pragma once

#include "engine/callbacks/Signal.h"

namespace Orvo::Core {

// Runs the action at the end of this frame, once however often it is asked for; at once where there is no game.
void CallOnEndOfFrame(Engine::Action<> action);
// Dispatches a whole signal only then.
void DispatchOnEOF(Engine::Signal<>& signal);

// A signal with a second kind of listener, for those who need to react only once per frame: they are called at its end,
// with the values of the last dispatch.
//
//     SignalWithEOF<> EquipmentChanged;
//     EquipmentChanged.AddEOFListener({this, &EquipmentWindow::Refresh});
template <class... Args>
class SignalWithEOF : public Engine::Signal<Args...> {
public:
    using typename Engine::Signal<Args...>::Listener;

    void AddEOFListener(Listener listener) { _atEndOfFrame.AddUnique(std::move(listener)); }
    void RemoveEOFListener(const Listener& listener) { _atEndOfFrame.Remove(listener); }
    void RemoveAllListeners() override {
        _atEndOfFrame.Clear();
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
    // The values are taken first: a listener may dispatch again, for the next frame.
    void DispatchOnEOF() {
        std::apply([&](const auto&... args) { _atEndOfFrame.Call(args...); }, std::exchange(_last, {}));
    }

    std::tuple<std::decay_t<Args>...> _last;
    Engine::Listeners<Listener> _atEndOfFrame;
};

}  // namespace Orvo::Core
