#pragma once

#include "engine/ui/Text.h"
#include "framework/core/presentation/AToggleableBehaviour.h"
#include "framework/core/text/FormatHelper.h"
#include "framework/stats/unlockables/IRequirement.h"

// Functions for optional parts of a view. They do nothing if designers haven't assigned the part.
namespace Orvo::View {

using ToggleRef = Engine::Ref<StateControls::AToggleableBehaviour>;
using TextRef = Engine::Ref<Engine::Text>;

inline void SetToggle(const ToggleRef& toggle, bool state, bool immediate = false) {
    if (toggle) toggle->SetState(state, immediate);
}
inline void SetText(const TextRef& label, std::string text) {
    if (label) label->SetText(std::move(text));
}
inline void SetNumber(const TextRef& label, double number) { SetText(label, Utils::FormatHelper::FormatLargeNumber(number)); }

// Returns the ratio, limited to 0 to 1. Returns 0 if total isn't positive.
inline float SafeRatio(float value, float total) { return total > 0 ? std::clamp(value / total, 0.0f, 1.0f) : 0; }

// If listen is true, adds the method as listener, otherwise removes it.
template <class Signal, class Owner, class Method>
void Listen(Signal& signal, bool listen, Owner* owner, Method method) {
    if (listen) signal.AddListener({owner, method});
    else signal.RemoveListener({owner, method});
}
inline void Listen(Unlockables::IRequirement& requirement, bool listen, const Engine::Action<>& follower) {
    if (listen) requirement.AddFollower(follower);
    else requirement.RemoveFollower(follower);
}

}  // namespace Orvo::View
