#pragma once

#include "engine/ui/Button.h"
#include "framework/ui/view/OptionalWidgets.h"
#include "framework/ui/widgets/lists/DynamicStageObjectList.h"
#include "framework/ui/window/WindowController.h"
#include "liveops/Fwd.h"
#include "liveops/board/BoardChances.h"
#include "liveops/board/BoardRewardModules.h"
#include "liveops/seasons/SeasonComponents.h"
#include "liveops/seasons/battlepass/BattlePassSeasonModule.h"

namespace Orvo::Rewards {
class SingleRecordRewardGenerator;
}
namespace Entities::Seasonality {

// Shows one reward of a ladder: its goal, its contents and whether it was claimed. A click calls the claim function of SetData if the reward can be
// claimed. Otherwise, a click explains the reward.
class BoardProgressRewardDisplay : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<BoardProgressRewardDisplay>& type);
    void SetData(const Orvo::Rewards::LadderStep& step, Orvo::Rewards::ClaimState state, Engine::Action<> claim = {});

protected:
    void OnCreate() override;
    void OnDestroy() override;

private:
    void OnClicked();
    void Explain(const Orvo::Rewards::LadderStep& step);

    Engine::Ref<Engine::Button> _button;
    Engine::Ref<Orvo::Rewards::RewardsInfoBubbleButton> _infoButton;  // covers the claim button while there is nothing to claim
    Orvo::View::TextRef _requiredPointsText;
    Engine::Ref<Orvo::Rewards::RewardGeneratorDisplayController> _rewardDisplayController;
    Engine::Ref<Orvo::StateControls::AMultiStateBehaviour> _claimStateController;
    const void* _shownPreset = nullptr;
    Engine::Action<> _onClaim;
    Engine::Ref<Orvo::Rewards::SingleRecordRewardGenerator> _infoReward;
};

// Shows a ladder of the event: the next goal, a progress bar, and a button that claims all available rewards. All fields are optional, so that
// designers can use it on the board and in a window.
class ABoardLadderComponent : public Orvo::Seasonality::ASeasonModuleComponent<ABoardLadderModule> {
public:
    static void Describe(Engine::TypeBuilder<ABoardLadderComponent>& type);
    void Refresh() override;

protected:
    void InitializeModule() override;

private:
    void OnClaimClicked();
    float Progress() const;

    Engine::Ref<Engine::Button> _claimButton;
    Engine::Ref<Engine::Button> _openButton;
    Orvo::View::ToggleRef _isClaimableToggle;
    Orvo::View::TextRef _progressText;
    Engine::Ref<Orvo::CustomUI::AnimatedProgressBarController> _progressBar;
    Orvo::CustomUI::DynamicStageObjectList<BoardProgressRewardDisplay> _entries;
    bool _showsNextOnly = false;
};

class BoardProgressRewardsComponent : public ABoardLadderComponent {
protected:
    bool ModuleFilter(const ABoardLadderModule& module) const override { return Engine::Is<BoardProgressRewardsModule>(&module); }
};

// Shows the rewards for days on which the player has started the game. If _opensByItself is true, opens their window once per session when a reward
// can be claimed.
class BoardDailyLoginComponent : public ABoardLadderComponent {
public:
    static void Describe(Engine::TypeBuilder<BoardDailyLoginComponent>& type);
    void Refresh() override;

protected:
    bool ModuleFilter(const ABoardLadderModule& module) const override { return Engine::Is<BoardDailyLoginModule>(&module); }

private:
    bool _opensByItself = false;
};

// A button that opens the board. Its badges show what the player can do there.
class OpenBoardEventWindow : public Orvo::Seasonality::ASeasonModuleComponent<BoardEventModule> {
public:
    static void Describe(Engine::TypeBuilder<OpenBoardEventWindow>& type);
    void Refresh() override;

protected:
    void InitializeModule() override;

private:
    bool HasClaimableTask() const;
    bool HasPassReward() const;

    Engine::Ref<Engine::Button> _openButton;
    std::vector<Engine::Ref<Orvo::QuestSystem::AQuestCategoryDefinition>> _tasks;
    Orvo::View::ToggleRef _badge;       // on if the player has dice, or if any reward of the event can be claimed
    Orvo::View::ToggleRef _tasksBadge;  // on if the reward of a task can be claimed
    Orvo::View::ToggleRef _passBadge;   // on if the battle pass of the same season has an unclaimed reward
    Engine::Ref<Orvo::Seasonality::BattlePassSeasonModule> _pass;
};

// Shows a reward of the tiles of one variant: the number of tiles, and the chance that a roll pays it.
class BoardDropChanceRowDisplay : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<BoardDropChanceRowDisplay>& type);
    // Shows the row. If isEventVariant is true, prefers a look whose name ends with "Event", such as "JackpotEvent".
    void SetData(const BoardDropChanceRow& row, bool isEventVariant);
    // Returns the chance in percent, in the format of the player's language. Small chances have more digits.
    static std::string ChanceText(float chance);

private:
    Engine::Ref<Orvo::Rewards::RewardGeneratorDisplayController> _rewardDisplay;
    Engine::Ref<Orvo::StateControls::AMultiStateBehaviour> _look;
    Orvo::View::TextRef _countText, _chanceText;
    // The text for the number of tiles: {0} is the number with this reward, {1} the number of all tiles.
    Orvo::Localization::EngineLocalizedString _count;
};

// Lists the rewards of all tiles and their chances.
class BoardChancesComponent : public Orvo::Seasonality::ASeasonModuleComponent<BoardEventModule> {
public:
    static void Describe(Engine::TypeBuilder<BoardChancesComponent>& type);
    void Refresh() override;

private:
    Orvo::CustomUI::DynamicStageObjectList<BoardDropChanceRowDisplay> _rows;
    Orvo::View::ToggleRef _variantToggle;  // on for the large board of an event, off for a smaller one
};

}  // namespace Entities::Seasonality
