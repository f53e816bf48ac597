/*
 * Turns a level into a row of star states. SetLevel with a maximum first copies stars until the
 * row is long enough, then hides the surplus, then sets each star's state. Copies stay in the row,
 * so later calls reuse them.
 */
#include "framework/core/presentation/StarDisplay.h"

#include "engine/objects/Instantiate.h"
#include "engine/types/Type.h"
#include "engine/ui/Text.h"

namespace Entities::Utils {

void StarDisplay::Describe(Engine::TypeBuilder<StarDisplay>& type) { type.Field<&StarDisplay::States>().FormerName("multiStateBehaviour").Needed(); }

StarState StarDisplay::State() const {
    // Without the component, or with a state name that StarState lacks, the star counts as Empty.
    return States ? Engine::ParseEnum<StarState>(States->CurrentState()).value_or(StarState::Empty) : StarState::Empty;
}

void StarDisplay::SetState(StarState state) {
    if (States) States->ApplyState(state);
}

void StarLevelDisplay::Describe(Engine::TypeBuilder<StarLevelDisplay>& type) {
    type.Fields<&StarLevelDisplay::LevelText, &StarLevelDisplay::AllowNextState, &StarLevelDisplay::HideIfOnlyOneStarAvailable>();
    type.Field<&StarLevelDisplay::Stars>().Needed();
}

void StarLevelDisplay::SetLevel(int level) {
    if (LevelText) LevelText->SetText(std::to_string(level));
    for (int i = 0; i < static_cast<int>(Stars.size()); ++i) {
        bool isLast = AllowNextState && level == i + 1;
        // Level 2 in a row of three gives Full, Full, Empty, or Full, Next, Empty with
        // AllowNextState.
        if (Stars[i]) Stars[i]->SetState(i >= level ? StarState::Empty : isLast ? StarState::Next : StarState::Full);
    }
}

void StarLevelDisplay::SetMaxLevel(int level) {
    for (int i = 0; i < static_cast<int>(Stars.size()); ++i) {
        if (Stars[i]) Stars[i]->GetObject().SetActive(i < level);
    }
}

void StarLevelDisplay::SetLevel(int level, int maxLevel) {
    // An empty row or an unset last entry ends the loop, because there is no star to copy.
    while (!Stars.empty() && Stars.back() && static_cast<int>(Stars.size()) < maxLevel) {
        StarDisplay& last = *Stars.back();
        Stars.emplace_back(&Engine::Instantiate(last, last.GetObject().Parent()));
    }
    SetMaxLevel(maxLevel == 1 && HideIfOnlyOneStarAvailable ? 0 : maxLevel);
    SetLevel(level);
}

}  // namespace Entities::Utils
