#pragma once

#include "framework/ui/view/AViewBehaviour.h"
#include "framework/ui/widgets/lists/DynamicStageObjectList.h"
#include "framework/ui/window/WindowController.h"
#include "game/level/ui/OptionalWidgets.h"
#include "liveops/leaderboards/SeasonLeaderboard.h"
#include "liveops/seasons/SeasonComponents.h"

namespace Engine {
class Button;
}
namespace Entities::Profile {
class ProfileCosmeticDisplay;
}
namespace Orvo::Rewards {
class RewardInstanceDisplayController;
}
namespace Orvo::StateControls {
class AMultiStateBehaviour;
}

namespace Entities::Leaderboards {

enum class RankState { Default = 0, First = 1, Second = 2, Third = 3 };

// A row, with what its rank brings.
class LeaderboardParticipantView : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<LeaderboardParticipantView>& type);
    void Show(const LeaderboardEntry& entry, const Orvo::Rewards::Reward& reward);

private:
    Level::TextRef _positionText, _nameText, _scoreText;
    Level::ToggleRef _isPlayerToggle;
    Engine::Ref<Orvo::StateControls::AMultiStateBehaviour> _rankState;
    Engine::Ref<Profile::ProfileCosmeticDisplay> _avatarDisplay;
    Engine::Ref<Profile::AProfileCosmeticDefinition> _fallbackAvatar;
    Engine::Ref<Orvo::Rewards::RewardInstanceDisplayController> _rewardDisplay;
};

// Follows a leaderboard while it can be seen.
class ALeaderboardView : public Orvo::View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<ALeaderboardView>& type);
    void SetLeaderboard(LeaderboardDefinition* leaderboard);

protected:
    void OnShow() override;
    void OnHide() override;
    virtual void Show(LeaderboardDefinition& leaderboard) = 0;

private:
    void Follow();
    void StopFollowing();
    void Refresh();
    Engine::Ref<LeaderboardDefinition> _leaderboard;
};

class LeaderboardDisplay : public ALeaderboardView {
public:
    static void Describe(Engine::TypeBuilder<LeaderboardDisplay>& type);

protected:
    void Show(LeaderboardDefinition& leaderboard) override;

private:
    Orvo::CustomUI::DynamicStageObjectList<LeaderboardParticipantView> _rows;
};

// Opens the claim window by itself when there is something to claim.
class LeaderboardRewardClaimController : public ALeaderboardView {
public:
    static void Describe(Engine::TypeBuilder<LeaderboardRewardClaimController>& type);

protected:
    void Show(LeaderboardDefinition& leaderboard) override;

private:
    void OnWindowClosed(Orvo::View::WindowReturnData) { _isOpen = false; }
    Engine::Ref<Orvo::View::WindowDefinition> _claimWindow;
    bool _isOpen = false;
};

class LeaderboardRewardClaimWindow : public Orvo::View::WindowController<LeaderboardDefinition> {
public:
    static void Describe(Engine::TypeBuilder<LeaderboardRewardClaimWindow>& type);

protected:
    void OnCreate() override;
    void PrepareToOpenWindow(LeaderboardDefinition& leaderboard) override;

private:
    void OnClaimClicked();

    Level::TextRef _rankText;
    Engine::Ref<Orvo::Rewards::RewardInstanceDisplayController> _rewardDisplay;
    Engine::Ref<Engine::Button> _claimButton;
    Orvo::Rewards::Reward _reward;
};

// Gives a season's leaderboard to the views that show it.
class LeaderboardSeasonComponent : public Orvo::Seasonality::ASeasonModuleComponent<Seasonality::LeaderboardSeasonModule> {
public:
    static void Describe(Engine::TypeBuilder<LeaderboardSeasonComponent>& type);

protected:
    void InitializeModule() override;

private:
    std::vector<Engine::Ref<ALeaderboardView>> _views;
};

}  // namespace Entities::Leaderboards
