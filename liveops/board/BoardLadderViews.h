#pragma once

#include "engine/ui/Button.h"
#include "framework/ui/view/OptionalWidgets.h"
#include "framework/ui/widgets/lists/DynamicStageObjectList.h"
#include "framework/ui/window/WindowController.h"
#include "liveops/board/BoardChances.h"
#include "liveops/board/BoardRewardModules.h"
#include "liveops/seasons/SeasonComponents.h"
#include "liveops/seasons/battlepass/BattlePassSeasonModule.h"

namespace Orvo::CustomUI {
class AnimatedProgressBarController;
}
namespace Orvo::QuestSystem {
class AQuestCategoryDefinition;
}
namespace Orvo::Rewards {
class RewardGeneratorDisplayController;
class RewardsInfoBubbleButton;
class SingleRecordRewardGenerator;
}
namespace Orvo::StateControls {
class AMultiStateBehaviour;
}

namespace Entities::Seasonality {

// One reward of a ladder: what it takes, what it gives, and whether the player has it. A touch claims it when it can be claimed here, and
// explains it otherwise.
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
    Engine::Ref<Orvo::Rewards::RewardsInfoBubbleButton> _infoButton;  // lies above the other while there is nothing to claim
    Orvo::View::TextRef _requiredPointsText;
    Engine::Ref<Orvo::Rewards::RewardGeneratorDisplayController> _rewardDisplayController;
    Engine::Ref<Orvo::StateControls::AMultiStateBehaviour> _claimStateController;
    const void* _shown = nullptr;
    Engine::Action<> _claim;
    Engine::Ref<Orvo::Rewards::SingleRecordRewardGenerator> _explained;
};

// A ladder of the event with its next goal and a bar that leads there, and a button that takes all that can be taken. Designers choose of it what they want to show,
// on the board or in a window.
class ABoardLadderComponent : public Orvo::Seasonality::ASeasonModuleComponent<ABoardLadderModule> {
public:
    static void Describe(Engine::TypeBuilder<ABoardLadderComponent>& type);
    void Refresh() override;

protected:
    void InitializeModule() override;
    void TerminateModule() override;

private:
    void OnClaimClicked();
    void OnOpenClicked();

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

// Opens its window by itself once in a session, when a reward waits there.
class BoardDailyLoginComponent : public ABoardLadderComponent {
public:
    static void Describe(Engine::TypeBuilder<BoardDailyLoginComponent>& type);
    void Refresh() override;

protected:
    bool ModuleFilter(const ABoardLadderModule& module) const override { return Engine::Is<BoardDailyLoginModule>(&module); }

private:
    bool _opensByItself = false;
};

// The button that leads to the board. Its badges say what waits there.
class OpenBoardEventWindow : public Orvo::Seasonality::ASeasonModuleComponent<BoardEventModule> {
public:
    static void Describe(Engine::TypeBuilder<OpenBoardEventWindow>& type);
    void Refresh() override;

protected:
    void InitializeModule() override;
    void TerminateModule() override;

private:
    void OnClicked();
    void OnDiceChanged(Orvo::Currencies::CurrencyPocket&, const Orvo::Currencies::CurrencyChange&) { Refresh(); }
    void OnPassChanged(Orvo::Seasonality::SeasonInstance*, Orvo::Seasonality::ASeasonModule&) { Refresh(); }
    void Listen(bool listen);
    bool HasClaimableTask() const;
    bool HasPassReward() const;

    Engine::Ref<Engine::Button> _openButton;
    std::vector<Engine::Ref<Orvo::QuestSystem::AQuestCategoryDefinition>> _tasks;
    Orvo::View::ToggleRef _badge;       // anything: a roll can be paid, or a reward waits
    Orvo::View::ToggleRef _tasksBadge;  // a task is done
    Orvo::View::ToggleRef _passBadge;   // the pass of the same season has a reward
    Engine::Ref<Orvo::Currencies::CurrencyPocket> _dice;
    Engine::Ref<Orvo::Seasonality::BattlePassSeasonModule> _pass;
};

// Something that tiles of one look pay: how many there are, and how likely a roll brings it.
class BoardDropChanceRowDisplay : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<BoardDropChanceRowDisplay>& type);
    // If isEventVariant, prefers a look whose name ends with "Event", such as "JackpotEvent".
    void SetData(const BoardDropChanceRow& row, bool isEventVariant);
    // In percent, as the player's language writes it; what is rare is told more exactly.
    static std::string ChanceText(float chance);

private:
    Engine::Ref<Orvo::Rewards::RewardGeneratorDisplayController> _rewardDisplay;
    Engine::Ref<Orvo::StateControls::AMultiStateBehaviour> _look;
    Orvo::View::TextRef _countText, _chanceText;
    Orvo::Localization::EngineLocalizedString _count;  // how the language says it, with {0} of {1}
};

// What the tiles pay, and how likely.
class BoardChancesComponent : public Orvo::Seasonality::ASeasonModuleComponent<BoardEventModule> {
public:
    static void Describe(Engine::TypeBuilder<BoardChancesComponent>& type);
    void Refresh() override;

private:
    Orvo::CustomUI::DynamicStageObjectList<BoardDropChanceRowDisplay> _rows;
    Orvo::View::ToggleRef _variantToggle;  // on for the board of the whole event, off for a smaller one
};

}  // namespace Entities::Seasonality
