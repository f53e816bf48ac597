#pragma once

#include "framework/ui/view/AViewBehaviour.h"
#include "framework/ui/widgets/lists/DynamicStageObjectList.h"
#include "game/level/ui/OptionalWidgets.h"
#include "liveops/quests/QuestPointTrack.h"

namespace Engine {
class Button;
class Image;
class Slider;
}  // namespace Engine
namespace Orvo::Localization {
class LocalizeStringEvent;
}
namespace Orvo::Rewards {
class RewardInstanceDisplayController;
}
namespace Orvo::StateControls {
class AMultiStateBehaviour;
}
namespace Orvo::Timer {
class SimpleTimerView;
}

// How quests are shown. Designers leave out whatever they don't want to show.
namespace Orvo::QuestSystem {

using Entities::Level::TextRef;
using Entities::Level::ToggleRef;

enum class QuestDisplayState { InProgress = 0, Claimable = 1, Claimed = 2 };

// A row of the list.
class QuestDisplay : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<QuestDisplay>& type);
    void Show(const Quest& quest);

protected:
    void OnCreate() override;

private:
    void OnClaimClicked();
    void OnGoClicked();
    void OnSwapClicked();

    Engine::Ref<Localization::LocalizeStringEvent> _title;
    Engine::Ref<Engine::Image> _picture;
    Engine::Ref<Engine::Slider> _progressBar;
    TextRef _progressText;
    TextRef _pointsText;
    ToggleRef _hasPointsToggle;
    Engine::Ref<Rewards::RewardInstanceDisplayController> _rewardDisplay;
    Engine::Ref<StateControls::AMultiStateBehaviour> _state;
    ToggleRef _canGoToggle;
    ToggleRef _canSwapToggle;
    Engine::Ref<Engine::Button> _claimButton, _goButton, _swapButton;
    Quest _quest;
};

// The quests of a category, for as long as it has them.
class QuestCategoryDisplay : public View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<QuestCategoryDisplay>& type);

protected:
    void OnCreate() override;
    void OnShow() override;
    void OnHide() override;

private:
    void Refresh();

    Engine::Ref<AQuestCategoryDefinition> _category;
    CustomUI::DynamicStageObjectList<QuestDisplay> _quests;
    Engine::Ref<Timer::SimpleTimerView> _timer;  // to the next ones
    ToggleRef _isCompletedAndClaimedToggle;
};

class QuestPointStepDisplay : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<QuestPointStepDisplay>& type);
    void Show(const std::shared_ptr<QuestPointTrack>& track, int step);

protected:
    void OnCreate() override;

private:
    void OnClicked();

    TextRef _pointsText;
    Engine::Ref<Rewards::RewardInstanceDisplayController> _rewardDisplay;
    Engine::Ref<StateControls::AMultiStateBehaviour> _state;  // by the name of the ClaimState
    Engine::Ref<Engine::Button> _button;
    std::shared_ptr<QuestPointTrack> _track;
    int _step = 0;
};

// The ladder that is the first quest of its category.
class QuestPointTrackDisplay : public View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<QuestPointTrackDisplay>& type);

protected:
    void OnCreate() override;
    void OnShow() override;
    void OnHide() override;

private:
    void Refresh();

    Engine::Ref<AQuestCategoryDefinition> _category;
    CustomUI::DynamicStageObjectList<QuestPointStepDisplay> _steps;
    Engine::Ref<Engine::Slider> _progressBar;
    TextRef _pointsText;
};

}  // namespace Orvo::QuestSystem
