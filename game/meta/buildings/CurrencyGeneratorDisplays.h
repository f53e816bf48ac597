/*
 * Declares the widgets that show a currency generator, its storage slots, the gain from its next
 * level and the ways to skip the wait. The displays of a whole module derive from
 * ARefreshingModuleDisplay and override Refresh to bring their views up to date. StorageEntry and
 * UpgradePreviewDisplay know no module and get their values through setters. The two skip displays
 * share their toggle and counters through a template base and add their own button.
 */
#pragma once

#include "framework/economy/Fwd.h"
#include "framework/ui/widgets/lists/DynamicButtonList.h"
#include "game/meta/buildings/BuildingDisplays.h"
#include "game/meta/buildings/SkipGenerationModules.h"

namespace Entities::Buildings {

// Shows one slot of a generator's storage.
class StorageEntry : public Engine::Component, public Orvo::CustomUI::IClickableComponent {
public:
    enum class State { Locked = 0, Empty = 1, Generating = 2, ReadyToClaim = 3 };
    static void Describe(Engine::TypeBuilder<StorageEntry>& type);

    void SetCurrency(const CurrencyAmount& amount);
    void SetTimerId(const std::string& timerID);
    void SetState(State state);
    // Passes the level on unchanged, including the -1 that
    // CurrencyGeneratorModule::GetRequiredLevelForStorage returns for a slot that no level
    // unlocks.
    void SetUnlockInLevel(int level) { Orvo::View::SetNumber(_unlockInLevelText, level); }
    void SetExpiration(bool visible, const std::string& timerID);
    // The signal is a member, so the returned reference is valid only as long as this entry
    // exists.
    Engine::Signal<IClickableComponent&>& OnClicked() override { return _clicked; }

protected:
    void OnCreate() override;

private:
    Engine::Ref<Orvo::Currencies::CurrencyDisplay> _currencyDisplay;
    Engine::Ref<Orvo::StateControls::AMultiStateBehaviour> _currencyState;
    Engine::Ref<Orvo::Timer::SimpleTimerView> _currentGenerationTimer;
    Engine::Ref<Orvo::Timer::SimpleTimerView> _expirationTimer;
    Engine::Ref<Engine::Button> _claimButton;
    TextRef _unlockInLevelText;
    ToggleRef _expirationStateToggle;
    Engine::Signal<IClickableComponent&> _clicked;
};

class CurrencyGeneratorDisplay : public ARefreshingModuleDisplay<CurrencyGeneratorModule> {
public:
    static void Describe(Engine::TypeBuilder<CurrencyGeneratorDisplay>& type);

protected:
    void OnCreate() override;
    void Refresh() override;

private:
    void ShowSlot(StorageEntry& entry, int index) const;
    void OnClaimAllClicked();
    void OnSlotClicked(int index);

    Engine::Ref<Engine::Button> _claimAllButton;
    ToggleRef _isClaimableToggle;
    Orvo::CustomUI::DynamicButtonList<StorageEntry> _storageList;
};

// Shows a value at the current and at the next level. Hidden if they are equal.
class UpgradePreviewDisplay : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<UpgradePreviewDisplay>& type);
    void SetValues(std::string currentValue, std::string nextValue);

private:
    TextRef _currentValue;
    TextRef _nextValue;
};

// Shows what the next level of a generator improves.
class CurrencyGeneratorUpgradePreviewDisplay : public ARefreshingModuleDisplay<CurrencyGeneratorModule> {
public:
    static void Describe(Engine::TypeBuilder<CurrencyGeneratorUpgradePreviewDisplay>& type);

protected:
    void Refresh() override;

private:
    using Preview = Engine::Ref<UpgradePreviewDisplay>;
    // Beyond the last configured level, CurrencyGeneratorModule::GetUpgradeConfig returns the last
    // entry. With three entries, levels 3 and 4 give the same time and storage, so a preview of
    // these values has nothing to show.
    Preview _levelPreview, _generationTimePreview, _storagePreview, _rewardPreview;
    Engine::Ref<Orvo::Localization::ATimeFormatter> _generationTimeFormatter;
    Engine::Ref<Orvo::Currencies::CurrencyDisplay> _rewardDisplay;
};

// Shows how many more times the player may skip the wait.
template <class TSkipModule>
class ASkipGenerationDisplay : public ARefreshingModuleDisplay<TSkipModule> {
protected:
    static void DescribeSkipDisplay(auto& type) {
        ABaseBuildingModuleDisplay<TSkipModule>::DescribeModuleDisplay(type);
        // The template keyword is needed because the builder's type depends on a parameter.
        // Without it, the < would be read as a comparison.
        type.template Field<&ASkipGenerationDisplay::_isSkipAvailableToggle>();
        type.Field("remainingFinishNowAvailableCountText", &ASkipGenerationDisplay::_remainingText);
        type.Field("totalFinishNowCountText", &ASkipGenerationDisplay::_totalText);
    }
    // An override that doesn't call this version leaves the toggle and both counters as they were.
    void Refresh() override {
        // Without a module, the views keep their last values. The base class depends on
        // TSkipModule, so Module() is only found through this->.
        if (!this->Module()) return;
        Orvo::View::SetToggle(_isSkipAvailableToggle, this->Module()->IsSkipAvailable());
        Orvo::View::SetNumber(_remainingText, this->Module()->RemainingFinishNowCount());
        Orvo::View::SetNumber(_totalText, this->Module()->FinishNowCount());
    }

private:
    ToggleRef _isSkipAvailableToggle;
    TextRef _remainingText, _totalText;
};

class SkipGenerationWithAdDisplay : public ASkipGenerationDisplay<SkipGenerationWithAdModule> {
public:
    static void Describe(Engine::TypeBuilder<SkipGenerationWithAdDisplay>& type);

protected:
    void OnCreate() override;

private:
    // Returns a Task, so it can span several frames, in which the portion may complete by itself.
    // CurrencyGeneratorModule::CanGenerateNow returns false in that case.
    Engine::Task<> Watch();

    Engine::Ref<Engine::Button> _finishNowVideoButton;
};

class SkipGenerationWithCurrencyDisplay : public ASkipGenerationDisplay<SkipGenerationWithCurrencyModule> {
public:
    static void Describe(Engine::TypeBuilder<SkipGenerationWithCurrencyDisplay>& type);

protected:
    void OnCreate() override;
    void Refresh() override;

private:
    void OnClicked();

    Engine::Ref<Engine::Button> _finishNowButton;
    Engine::Ref<Orvo::Currencies::CurrencyDisplay> _finishNowCurrencyDisplay;
};

}  // namespace Entities::Buildings
