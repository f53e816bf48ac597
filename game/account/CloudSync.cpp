#include "engine/Application.h"
#include "engine/callbacks/Busy.h"
#include "engine/content/AssetLoading.h"
#include "engine/types/Type.h"
#include "engine/ui/Button.h"
#include "framework/core/events/EventAggregator.h"
#include "framework/core/game/GameRebootUtility.h"
#include "framework/core/presentation/AToggleableBehaviour.h"
#include "framework/core/text/Debug.h"
#include "framework/economy/currencies/BaseCurrencyManager.h"
#include "framework/saving/SavingManager.h"
#include "framework/ui/screen/ScreenManager.h"
#include "framework/ui/view/AViewBehaviour.h"
#include "framework/ui/window/AskPlayer.h"
#include "framework/ui/window/ErrorWindow.h"
#include "framework/ui/window/WindowDefinition.h"
#include "framework/ui/window/WindowManager.h"
#include "game/common/Messages.h"
#include "game/level/fight/run/RunEvents.h"
#include "game/level/fight/run/RunInstance.h"
#include "game/level/night/lifecycle/LevelManager.h"
#include "game/meta/profile/PublicProfileManager.h"
#include "services/account/AuthenticationManager.h"
#include "services/ads/WatchVideo.h"
#include "services/cloud/GrantLedger.h"
#include "services/cloud/SyncCloudSaveManager.h"

// Decides when the game's progress is sent to the cloud, and which messages about it the player sees.
namespace Entities::CloudSave {

using Engine::Task;
using Orvo::CloudSave::SyncCloudSaveManager;
using Orvo::Core::AGame;
using Orvo::Currencies::ICurrencyManager;
using Orvo::Saving::SavingManager;

// Shows errors of the cloud save and lets the player retry. If the player has continued on two devices separately, shows both saves and lets the
// player choose one.
class SimpleSyncCloudSaveManager : public Orvo::CloudSave::SyncCloudSaveManager {
public:
    static void Describe(Engine::TypeBuilder<SimpleSyncCloudSaveManager>& type) {
        using Self = SimpleSyncCloudSaveManager;
        type.Base<SyncCloudSaveManager>();
        type.Fields<&Self::_twoSaves, &Self::_sending, &Self::_notLoaded, &Self::_serverTrouble, &Self::_lost, &Self::_lostTitle>();
    }
    void OnApplicationPause(bool paused) override {
        SyncCloudSaveManager::OnApplicationPause(paused);
        if (paused && Engine::Application::IsQuitting()) NotifySending();
    }

protected:
    Engine::Task<> HandleCloudLoadError(Orvo::EngineGameServices::EGSResponse<> response) override {
        Debug::LogWarning("[CloudSave] The progress couldn't be loaded: " + response.FailureReason, this);
        auto* windows = Engine::Application::HasPlayer ? AGame::Service<Orvo::View::WindowManager>() : nullptr;
        Orvo::View::BaseErrorWindowContext errorTexts{_notLoaded.GetSafeLocalizedString("Your progress couldn't be loaded."),
                                                      _serverTrouble.ToString(), ""};
        Orvo::View::WindowDetail* window = windows ? windows->OpenErrorWindow(std::move(errorTexts)) : nullptr;
        if (window) co_await Orvo::View::AnswerOf(window);
        else co_await SyncCloudSaveManager::HandleCloudLoadError(std::move(response));
    }
    Engine::Task<> HandleLostSave() override {
        auto* windows = AGame::Service<Orvo::View::WindowManager>();
        if (windows)
            co_await Orvo::View::AnswerOf(windows->OpenErrorWindow(Orvo::View::BaseErrorWindowContext{_lost.ToString(), "", _lostTitle.ToString()}));
    }
    bool IsAtRest() const override {
        auto* levels = AGame::Service<Level::LevelManager>();
        return !levels || !levels->IsLevelOpen();
    }
    Engine::Task<std::optional<bool>> AskWhichSave(Orvo::CloudSave::TwoSaves saves) override {
        return Orvo::View::AskPlayer(_twoSaves.Get(), std::move(saves));
    }
    // Waits for the end of a running video ad, because the restart would lose its reward.
    Engine::Task<> RestartGame() override {
        co_await Engine::While(&Orvo::Adverts::IsVideoRunning);
        // The public profile in the cloud may be older than the save that the game loads now, so all of its sections are sent again.
        if (auto* profile = AGame::Service<Profile::PublicProfileManager>()) profile->SendAllAgain();
        Orvo::Core::GameRebootUtility::Reboot();
    }

private:
    // Shows a message that the save is still being sent. Appears if the player closes the game during a sync, because the game's window stays open
    // until the save is sent.
    Engine::Task<> NotifySending() {
        co_await Engine::NextFrame();
        if (auto* messages = AGame::Service<Global::MessagesManager>()) messages->SpawnHintMessageBig({.Title = _sending.ToString()});
    }

    Orvo::Localization::EngineLocalizedString _sending, _notLoaded, _serverTrouble, _lost, _lostTitle;
    Engine::Ref<Orvo::View::WindowDefinition> _twoSaves;
};

// Shows the rewards that were granted on another device. Waits until no level is open.
class HomeGrantLedger : public Orvo::CloudSave::GrantLedger {
protected:
    void Show(Orvo::Rewards::Reward reward, Result result) override { ShowAtHome(std::move(reward), std::move(result)); }

private:
    static Engine::Task<> ShowAtHome(Orvo::Rewards::Reward reward, Result result) {
        auto isAtHome = [] {
            auto* levels = AGame::Service<Level::LevelManager>();
            auto* screens = AGame::Service<Orvo::View::ScreenManager>();
            return AGame::IsLoaded() && !(levels && levels->IsLevelOpen()) && !(screens && screens->IsChanging());
        };
        co_await Engine::Until(isAtHome);
        if (auto* claimer = AGame::Service<Orvo::Rewards::IGlobalRewardClaimer>()) claimer->OpenClaimWindow({reward, result, nullptr});
    }
};

// Requests a sync after a delay of _saveDelay. Each further trigger restarts the delay.
class ADelayedSyncTrigger : public Orvo::CloudSave::ASyncTrigger {
public:
    void Unregister() override { _subscriptions.End(); }
    void OnDataSynced() override { _delayedSync.Cancel(); }

protected:
    void TriggerAfterDelay() {
        _delayedSync.Cancel();
        _delayedSync = Wait(this, std::floor(Orvo::TotalOf<std::chrono::seconds>(_saveDelay)));
    }
    Orvo::DataStructures::UTimeSpan _saveDelay = std::chrono::seconds(20);
    Orvo::Core::Subscriptions _subscriptions;  // the subscriptions to the events that cause a sync; they exist while the trigger is registered

private:
    // Also waits until all changes are written, because the sync can then use the same texts. Otherwise it would have to create them, too. Then waits for
    // the next frame, because writing and comparing a large save take too long for the same one.
    static Engine::Task<> Wait(Engine::Ref<ADelayedSyncTrigger> self, double seconds) {
        co_await Engine::UnscaledSeconds(seconds);
        co_await Engine::While([] { return SavingManager::Instance().IsSavingSoon(); });
        co_await Engine::LoadingTime::WaitIfSpent();
        if (self) self->TriggerSync();
    }
    Engine::Task<> _delayedSync;
};

class RunEndedSyncTrigger : public ADelayedSyncTrigger {
public:
    static void Describe(Engine::TypeBuilder<RunEndedSyncTrigger>& type) {
        type.SaveName("RunEndedSyncTrig");
        type.Both<&RunEndedSyncTrigger::_saveDelay, &RunEndedSyncTrigger::_onlyWin, &RunEndedSyncTrigger::_runEndedCount>();
    }
    void Register() override { _subscriptions.ListenToEvent<Level::RunEndedEvent>({this, &RunEndedSyncTrigger::OnRunEnded}); }

private:
    void OnRunEnded(const Level::RunEndedEvent& event) {
        if ((_onlyWin && !event.Run->IsWin()) || ++_currentRunEndedCount < _runEndedCount) return;
        _currentRunEndedCount = 0;
        TriggerAfterDelay();
    }
    bool _onlyWin = true;
    int _runEndedCount = 1;
    int _currentRunEndedCount = 0;
};

class CurrencySyncTrigger : public ADelayedSyncTrigger {
public:
    static void Describe(Engine::TypeBuilder<CurrencySyncTrigger>& type) {
        type.SaveName("CurrencySyncTrig");
        type.Both<&CurrencySyncTrigger::_saveDelay>();
        type.Field<&CurrencySyncTrigger::_currencyDefinitions>();
    }
    void Register() override { _subscriptions.WhenService<ICurrencyManager>({this, &CurrencySyncTrigger::Listen}); }

private:
    void Listen(ICurrencyManager& currencies) {
        _subscriptions.Listen(currencies.SignalOnCurrencyChange(), {this, &CurrencySyncTrigger::OnCurrencyChanged});
    }
    void OnCurrencyChanged(Orvo::Currencies::CurrencyPocket& pocket, const Orvo::Currencies::CurrencyChange&) {
        auto isThisCurrency = [&](const auto& definition) { return definition.Get() == &pocket.Definition(); };
        if (_currencyDefinitions.empty() || std::ranges::any_of(_currencyDefinitions, isThisCurrency)) TriggerAfterDelay();
    }
    // Changes of these currencies cause a sync; an empty list means all currencies.
    std::vector<Engine::Ref<Orvo::Currencies::ABaseCurrencyDefinition>> _currencyDefinitions;
};

// Requests a sync when the player links the account, because from then on it must be complete on other devices.
class AccountLinkedSyncTrigger : public Orvo::CloudSave::ASyncTrigger {
public:
    void Register() override {
        using Orvo::EngineGameServices::AuthenticationManager;
        _subscriptions.WhenService<AuthenticationManager>({this, [this](AuthenticationManager& accounts) {
                                                               _subscriptions.Listen(accounts.OnPlatformAccountLinkedEvent,
                                                                                     {this, [this](auto&) { TriggerSync(); }});
                                                           }});
    }
    void Unregister() override { _subscriptions.End(); }

private:
    Orvo::Core::Subscriptions _subscriptions;
};

static SyncCloudSaveManager* Cloud() { return Engine::As<SyncCloudSaveManager>(AGame::Service<Orvo::CloudSave::ICloudSaveData>()); }

// Sends the save immediately and shows whether that succeeded.
class ForceSaveButton : public Orvo::View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<ForceSaveButton>& type) {
        using Self = ForceSaveButton;
        type.Base<AViewBehaviour>();
        type.Fields<&Self::_button, &Self::_allSavedToggle, &Self::_savedSucesfullyText, &Self::_notSavedText, &Self::_noConnectionText>();
    }

protected:
    void OnCreate() override {
        AViewBehaviour::OnCreate();
        if (_button) _button->Clicked.AddListener({this, &ForceSaveButton::Save});
    }
    void OnShow() override { UpdateState(); }

private:
    Engine::Task<> Save() {
        if (!Cloud() || _isSaving) co_return;
        Engine::Busy saving(_isSaving);
        auto response = co_await Cloud()->SyncDataWithServer();
        if (auto* profile = AGame::Service<Profile::PublicProfileManager>()) co_await profile->UploadPublicProfile();
        UpdateState();
        using Global::MessagesManager;
        if (response.Sucessfull) co_return MessagesManager::Show(_savedSucesfullyText, GetObject(), MessagesManager::Kind::Success);
        bool isOffline = response.ErrorCode == Orvo::EngineGameServices::BackendError::NoConnection;
        MessagesManager::Show(isOffline ? _noConnectionText : _notSavedText, GetObject(), MessagesManager::Kind::Warning);
    }
    void UpdateState() {
        if (_allSavedToggle && Cloud()) _allSavedToggle->SetState(Cloud()->IsAllSaved());
    }

    Engine::Ref<Engine::Button> _button;
    Engine::Ref<Orvo::StateControls::AToggleableBehaviour> _allSavedToggle;
    Orvo::Localization::EngineLocalizedString _savedSucesfullyText, _notSavedText, _noConnectionText;
    bool _isSaving = false;
};

static const Engine::Described<HomeGrantLedger, AccountLinkedSyncTrigger> described;

}  // namespace Entities::CloudSave
