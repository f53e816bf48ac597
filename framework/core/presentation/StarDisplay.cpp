#include "framework/core/presentation/StarDisplay.h"

#include "engine/types/Type.h"
#include "engine/ui/Text.h"

namespace Entities::Utils {

void StarDisplay::Describe(Engine::TypeBuilder<StarDisplay>& type) { type.Field<&StarDisplay::States>().FormerName("multiStateBehaviour"); }
static const Engine::Described<StarDisplay> describedStar;

StarState StarDisplay::State() const {
    return States ? Engine::ParseEnum<StarState>(States->CurrentState()).value_or(StarState::Empty) : StarState::Empty;
}

void StarDisplay::SetState(StarState state) {
    if (States) States->ApplyState(state);
}

void StarLevelDisplay::Describe(Engine::TypeBuilder<StarLevelDisplay>& type) {
    type.Fields<&StarLevelDisplay::LevelText, &StarLevelDisplay::AllowNextState, &StarLevelDisplay::Stars>();
}
static const Engine::Described<StarLevelDisplay> describedLevel;

void StarLevelDisplay::SetLevel(int level) {
    if (LevelText) LevelText->SetText(std::to_string(level));
    for (int i = 0; i < static_cast<int>(Stars.size()); ++i) {
        bool isLast = AllowNextState && level == i + 1;
        if (Stars[i]) Stars[i]->SetState(i >= level ? StarState::Empty : isLast ? StarState::Next : StarState::Full);
    }
}

void StarLevelDisplay::SetMaxLevel(int level) {
    for (int i = 0; i < static_cast<int>(Stars.size()); ++i) {
        if (Stars[i]) Stars[i]->GetObject().SetActive(i < level);
    }
}

}  // namespace Entities::Utils
