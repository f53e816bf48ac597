#pragma once

#include "engine/ui/Button.h"
#include "framework/core/presentation/AToggleableBehaviour.h"
#include "framework/economy/currencies/BaseCurrencyManager.h"
#include "framework/ui/view/AViewBehaviour.h"
#include "services/cloud/GrantLedger.h"
#include "services/cloud/SyncCloudSaveManager.h"

// Decides when the game's progress is sent to the cloud, and which messages about it the player sees.
namespace Entities::Level {
struct RunEndedEvent;
}
namespace Entities::CloudSave {

// Shows errors of the cloud save and lets the player retry. If the player has continued on two devices separately, shows both saves and lets the
// player choose one.
class SimpleSyncCloudSaveManager : public Orvo::CloudSave::SyncCloudSaveManager {
public:
    static void Describe(Engine::TypeBuilder<SimpleSyncCloudSaveManager>& type);
    void OnApplicationPause(bool paused) override;

protected:
    Engine::Task<> HandleCloudLoadError(Orvo::EngineGameServices::EGSResponse<> response) override;
    Engine::Task<> HandleLostSave() override;
    bool IsAtRest() const override;
    Engine::Task<std::optional<bool>> AskWhichGoesOn(Orvo::CloudSave::TwoSaves saves) override;
    void StartAnew() override;

private:
    // Shows that the save is still being sent, if the game was closed while its window stays visible.
    Engine::Task<> TellThatItSends();

    Orvo::Localization::EngineLocalizedString _sending, _notLoaded, _serverTrouble, _lost, _lostTitle;
    Engine::Ref<Orvo::View::WindowDefinition> _twoSaves;
};

// Shows rewards that were granted on another device as soon as the player is on the home screen.
class HomeGrantLedger : public Orvo::CloudSave::GrantLedger {
protected:
    void Show(Orvo::Rewards::Reward reward, Result result) override { ShowAtHome(std::move(reward), std::move(result)); }

private:
    static Engine::Task<> ShowAtHome(Orvo::Rewards::Reward reward, Result result);
};

// Requests a sync after a delay of _saveDelay. Each further trigger restarts the delay.
class ADelayedSyncTrigger : public Orvo::CloudSave::ASyncTrigger {
public:
    void Unregister() override { _heard.End(); }
    void OnDataSynced() override { _waiting.Cancel(); }

protected:
    void TriggerAfterDelay();
    Orvo::DataStructures::UTimeSpan _saveDelay = std::chrono::seconds(20);
    Orvo::Core::Subscriptions _heard;  // while the trigger is registered

private:
    static Engine::Task<> Wait(Engine::Ref<ADelayedSyncTrigger> self, double seconds);
    Engine::Task<> _waiting;
};

class RunEndedSyncTrigger : public ADelayedSyncTrigger {
public:
    static void Describe(Engine::TypeBuilder<RunEndedSyncTrigger>& type);
    void Register() override;

private:
    void OnRunEnded(const Level::RunEndedEvent& event);
    bool _onlyWin = true;
    int _runEndedCount = 1;
    int _currentRunEndedCount = 0;
};

class CurrencySyncTrigger : public ADelayedSyncTrigger {
public:
    static void Describe(Engine::TypeBuilder<CurrencySyncTrigger>& type);
    void Register() override;

private:
    void Listen(Orvo::Currencies::ICurrencyManager& currencies);
    void OnCurrencyChanged(Orvo::Currencies::CurrencyPocket& pocket, const Orvo::Currencies::CurrencyChange& change);
    std::vector<Engine::Ref<Orvo::Currencies::ABaseCurrencyDefinition>> _currencyDefinitions;  // empty: all currencies
};

// Sends the save immediately and shows whether that succeeded.
class ForceSaveButton : public Orvo::View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<ForceSaveButton>& type);

protected:
    void OnCreate() override;
    void OnShow() override;

private:
    Engine::Task<> Save();
    void UpdateState();

    Engine::Ref<Engine::Button> _button;
    Engine::Ref<Orvo::StateControls::AToggleableBehaviour> _allSavedToggle;
    Orvo::Localization::EngineLocalizedString _savedSucesfullyText, _notSavedText;
    bool _isSaving = false;
};

}  // namespace Entities::CloudSave
