#pragma once

#include "framework/core/presentation/AMultiStateBehaviour.h"

namespace Entities::Utils {

enum class StarState { Full = 0, Next = 1, Empty = 2 };

// Shows one star. The component States needs one state for each value of StarState, with the same name.
class StarDisplay : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<StarDisplay>& type);

    StarState State() const;
    void SetState(StarState state);

    Engine::Ref<Orvo::StateControls::AMultiStateBehaviour> States;
};

// Shows a level as a number and as a row of stars.
class StarLevelDisplay : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<StarLevelDisplay>& type);

    void SetLevel(int level);
    void SetMaxLevel(int level);
    // Shows a row of maxLevel stars. Copies the last star if there are too few.
    void SetLevel(int level, int maxLevel);

    Engine::Ref<Engine::Text> LevelText;
    bool AllowNextState = false;             // if true, the last reached star has the state Next instead of Full
    bool HideIfOnlyOneStarAvailable = true;  // hides the star if the row has only one
    std::vector<Engine::Ref<StarDisplay>> Stars;
};

}  // namespace Entities::Utils
