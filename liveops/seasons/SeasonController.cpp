/*
 * Binds a list of components to one run and moves the binding when runs change. AssignSeason
 * releases the old run before it initializes the components with the new one. SeasonController
 * gets its run from outside, while ResolverSeasonController searches for one when it is enabled,
 * after state changes and when the seasons are refreshed. The base class keeps the ID of a run
 * that has ended, so that it can find its successor. The window controller picks an active run if
 * none was passed.
 */
#include "liveops/seasons/SeasonController.h"

#include "engine/types/Type.h"
#include "framework/core/game/AGame.h"
#include "framework/core/localization/Locale.h"
#include "framework/core/presentation/AToggleableBehaviour.h"
#include "framework/core/text/Debug.h"
#include "liveops/seasons/SeasonalityManager.h"
#include "liveops/seasons/modules/SeasonTabs.h"

namespace Orvo::Seasonality {

using Core::AGame;

template <class Call>
void ASeasonController::ForEachComponent(Call&& call) {
    for (const auto& component : _components) {
        // Catches per component, so that one that throws doesn't keep the others from being
        // initialized, refreshed or terminated.
        try {
            if (component) call(*component);
        } catch (const std::exception& error) {
            Debug::LogException(error, this);
        }
    }
}

void ASeasonController::AssignSeason(SeasonInstance* season) {
    // Null must not take this shortcut: it has to go on and clear _seasonID, even if no run is
    // shown.
    if (season && _season == season) return RefreshComponents();
    ReleaseSeason();
    _season = season;
    _seasonID = season ? season->IDText() : "";
    if (!season) return;
    // If the run terminates by itself, only ReleaseSeason runs and _seasonID stays, so
    // OnSeasonsRefreshed can look for a run with the same ID. AssignSeason(nullptr) clears the ID
    // and so ends this search.
    _subscriptions.Listen(season->Terminated, {this, &ASeasonController::ReleaseSeason});
    if (auto* seasons = AGame::Service<SeasonalityManager>()) ListenToSeasons(*seasons);
    ForEachComponent([season](ASeasonComponent& component) { component.Initialize(season); });
}

void ASeasonController::RefreshComponents() {
    if (_season) ForEachComponent([](ASeasonComponent& component) { component.Refresh(); });
}

void ASeasonController::ReleaseSeason() {
    if (!_season.WasSet()) return;
    _subscriptions.End();
    // Cleared before the components terminate, so that Season() is already null for them and a
    // nested call returns at once.
    _season = nullptr;
    ForEachComponent([](ASeasonComponent& component) { component.Terminate(); });
}

void ASeasonController::ListenToSeasons(SeasonalityManager& seasons) {
    // These listeners aren't in _subscriptions, so ReleaseSeason leaves them in place.
    // OnSeasonsRefreshed depends on that, since it has work to do only while no run is shown.
    seasons.SeasonsRefreshed.AddListener({this, &ASeasonController::OnSeasonsRefreshed});
    Localization::Locale::Changed().AddListener({this, &ASeasonController::RefreshComponents});
}

// Finds the run again by its ID, because it may have been restarted or loaded from another save.
void ASeasonController::OnSeasonsRefreshed() {
    auto* seasons = AGame::Service<SeasonalityManager>();
    if (!seasons || _season || _seasonID.empty()) return;
    AssignSeason(seasons->TryGetSeason([this](const SeasonInstance& season) { return season.IDText() == _seasonID; }));
}

void ResolverSeasonController::OnEnable() {
    _seasons = AGame::Service<SeasonalityManager>();
    if (!_seasons) return;
    _seasons->SeasonStateChanged.AddListener({this, &ResolverSeasonController::OnSeasonStateChanged});
    ListenToSeasons(*_seasons);
    ResolveSeason();
}

// Drops a search that still waits for the next frame. The shown run isn't released here.
void ResolverSeasonController::OnDisable() { std::exchange(_resolve, {}).Cancel(); }

// Waits for the next frame, so that all modules have been notified of the change.
void ResolverSeasonController::OnSeasonStateChanged(SeasonInstance&, SeasonState) {
    // Several changes within one frame lead to one search, since each cancels the one before.
    _resolve.Cancel();
    if (IsActiveAndEnabled()) _resolve = StartRoutine(ResolveInNextFrame());
}

Engine::Task<> ResolverSeasonController::ResolveInNextFrame() {
    co_await Engine::NextFrame();
    ResolveSeason();
}

void ResolverSeasonController::ResolveSeason() {
    if (!_seasons || !IsActiveAndEnabled()) return;
    SeasonInstance* season = _seasons->TryGetSeason([this](const SeasonInstance& season) { return SeasonFilter(season); });
    // Without a fitting run the toggle goes off, and AssignSeason(nullptr) clears the display.
    if (_availabilityToggle) _availabilityToggle->SetState(season);
    AssignSeason(season);
}

bool ResolverSeasonController::SeasonFilter(const SeasonInstance& season) const {
    // An empty list of states lets no season pass, while a missing filter adds no further
    // condition.
    return std::ranges::find(_availableStates, season.CurrentState()) != _availableStates.end() && (!_seasonFilter || _seasonFilter->Filter(season));
}

// Called if the window is opened without a season, for example by a reminder or a letter. Selects the default tab, unless the window is already
// visible. The button in the game passes a season, so that the window opens at the last tab.
Core::Param SeasonInstanceWindowController::DefaultContext() const {
    auto* tabs = IsViewVisible() ? nullptr : GetObject().GetComponentInChildren<SeasonTabGroupController>(true);
    if (tabs) tabs->ResetTab();
    auto* seasons = Core::AGame::Service<SeasonalityManager>();
    return seasons ? seasons->TryGetSeason([](const SeasonInstance& season) { return season.IsActive(); }) : nullptr;
}

void SeasonInstanceWindowController::PrepareToOpenWindow(SeasonInstance& season) {
    FeatureWindowController::PrepareToOpenWindow(season);
    if (_seasonController) _seasonController->SetSeason(&season);
}

void ASeasonController::Describe(Engine::TypeBuilder<ASeasonController>& type) { type.Field<&ASeasonController::_components>(); }
void ResolverSeasonController::Describe(Engine::TypeBuilder<ResolverSeasonController>& type) {
    type.Base<ASeasonController>();
    type.Fields<&ResolverSeasonController::_availabilityToggle, &ResolverSeasonController::_availableStates,
                &ResolverSeasonController::_seasonFilter>();
}
void SeasonInstanceWindowController::Describe(Engine::TypeBuilder<SeasonInstanceWindowController>& type) {
    type.Base<FeatureWindowController>();
    type.Field<&SeasonInstanceWindowController::_seasonController>();
}
static const Engine::Described<SeasonController> controller;

}  // namespace Orvo::Seasonality
