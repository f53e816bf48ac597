/*
 * Presents the reason why something is locked as a state, a text and a toggle. SetData works out
 * the state and text to show, which can differ from the requested state, and Apply stores the
 * state and passes both to whichever of the linked components are set.
 */
#include "framework/stats/features/LockedDisplayView.h"

#include "engine/types/Type.h"
#include "engine/ui/Text.h"
#include "framework/core/presentation/AMultiStateBehaviour.h"
#include "framework/core/presentation/AToggleableBehaviour.h"
#include "framework/stats/features/LockedDisplayConfig.h"

namespace Entities::Unlockables {

using enum LockedDisplayState;

void LockedDisplayView::SetData(const LockedDisplayData& data) {
    // Drops the condition of an earlier call, so that Condition doesn't return an outdated one in
    // the other states.
    _condition = data.State == LockedWithCondition ? data.Condition : nullptr;
    std::string lockedText = _config ? _config->LockedText() : "";
    if (data.State == Locked) return Apply(Locked, lockedText);
    if (data.State == ComingSoon) return Apply(ComingSoon, _config ? _config->ComingSoonText() : "");
    // Reached for Hidden as well, since _condition was cleared above for that state.
    if (!_condition) return Apply(Hidden, "");

    const AConditionDescription* description = _config ? _config->TryGetConditionDescription(_condition.Get()) : nullptr;
    // Without a config or a matching description, the state becomes Locked, but the condition
    // stays stored.
    if (description) Apply(LockedWithCondition, description->FormatText(*_condition, *_config));
    else Apply(Locked, lockedText);
}

void LockedDisplayView::Apply(LockedDisplayState state, const std::string& text) {
    _currentState = state;
    if (_multiStatePreset) _multiStatePreset->ApplyState(state);
    if (_text) _text->SetText(text);
    if (_unlockedToggle) _unlockedToggle->SetState(state == Hidden);
}

void LockedDisplayView::Describe(Engine::TypeBuilder<LockedDisplayView>& type) {
    type.Name("Entities.Unlockables.LockedDisplay.LockedDisplayView");
    type.Fields<&LockedDisplayView::_config, &LockedDisplayView::_unlockedToggle, &LockedDisplayView::_text>();
    type.Field<&LockedDisplayView::_multiStatePreset>().Shows<LockedDisplayState>();
}

}  // namespace Entities::Unlockables
