#include "engine/callbacks/Signal.h"

namespace Engine {

BaseSignal::~BaseSignal() {
    if (_audience) _audience->signal = nullptr;
}

BaseSignal::Audience& BaseSignal::MakeAudience() {
    _audience = Held<Audience>::Make();
    _audience->signal = this;
    return *_audience;
}

void BaseSignal::RemoveAllListeners() {
    if (!_audience) return;
    for (ListenerList* listeners : {&_audience->always, &_audience->once, &_audience->untyped, &_audience->untypedOnce}) {
        // A list with few listeners keeps its memory, because a pooled object that is used again soon gets as many listeners again.
        constexpr std::size_t few = 8;
        if (listeners->Count() > few) listeners->Clear();
        while (!listeners->IsEmpty()) listeners->TakeFirst();
    }
}

void BaseSignal::Dispatch(Values values) {
    if (Held<Audience> audience = _audience) CallUntyped(*audience, values);
}

void BaseSignal::CallUntyped(Audience& audience, Values values) {
    auto call = [&](const AnyAction& listener) {
        if (audience.signal) listener.Call<BaseSignal&, Values>(*audience.signal, values);
    };
    audience.untyped.ForEach(call);
    audience.untypedOnce.TakeEach(call);
}

}  // namespace Engine
