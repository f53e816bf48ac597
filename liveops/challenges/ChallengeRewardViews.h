#pragma once

#include "framework/ui/view/OptionalWidgets.h"
#include "framework/ui/widgets/scrolling/RecyclingList.h"
#include "liveops/board/BoardLadderViews.h"
#include "liveops/challenges/ChallengeProgressRewards.h"

namespace Orvo::Localization {
class LocalizeStringEvent;
}
namespace Orvo::Timer {
class SimpleTimerView;
}

namespace Entities::Seasonality {

// Shows the rewards for progress in a challenge. Shows either all rewards in one list, or a scrolling list of the rewards around the player's
// progress, with a progress bar behind them.
class ChallengeProgressRewardsComponent : public Orvo::Seasonality::ASeasonModuleComponent<AChallengeProgressRewardsModule>,
                                          public Orvo::CustomUI::IRecyclingListSource {
public:
    static void Describe(Engine::TypeBuilder<ChallengeProgressRewardsComponent>& type);
    void Refresh() override;

    int RowCount() const override { return _windowCount; }
    void ShowRow(int index, Engine::StageObject& row) override;

protected:
    void InitializeModule() override;
    void TerminateModule() override;

private:
    void OnClaimClicked();
    void ShowList();
    void ShowWindow();
    void PlaceBar();
    float FilledWay() const;

    Engine::Ref<Orvo::Localization::LocalizeStringEvent> _title;
    Engine::Ref<Engine::Button> _claimButton;
    Orvo::View::ToggleRef _isClaimableToggle;
    Orvo::View::TextRef _currentProgressText;
    Engine::Ref<Orvo::Timer::SimpleTimerView> _resetTimer;
    Orvo::View::ToggleRef _hasResetToggle;
    Engine::Ref<Orvo::CustomUI::AnimatedProgressBarController> _progressBar;
    Orvo::CustomUI::DynamicStageObjectList<BoardProgressRewardDisplay> _entries;

    Engine::Ref<Orvo::CustomUI::RecyclingList> _scroller;  // used instead of _entries if set
    Engine::Ref<Engine::RectTransform> _progressBarRoot;   // inside the content of the scroller
    int _claimedDisplayCount = 5;
    int _unclaimedDisplayCount = 20;
    int _windowStart = 0;
    int _windowCount = 0;
};

}  // namespace Entities::Seasonality
