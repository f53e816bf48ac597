#pragma once

#include "framework/ui/features/FeatureWindowController.h"
#include "liveops/seasons/SeasonComponents.h"
#include "liveops/seasons/SeasonFilters.h"

namespace Orvo::Seasonality {

class SeasonalityManager;

// Shows one run with a list of components.
class ASeasonController : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<ASeasonController>& type);
    SeasonInstance* Season() const { return _season.Get(); }

protected:
    // Shows the season. Null clears the display. If the season is already shown, only refreshes it.
    void AssignSeason(SeasonInstance* season);
    void ListenToSeasons(SeasonalityManager& seasons);
    // Called when runs may have been added, removed or restarted.
    virtual void OnSeasonsRefreshed();
    void OnDestroy() override { AssignSeason(nullptr); }

private:
    template <class Call>
    void ForEachComponent(Call&& call);
    void RefreshComponents();
    void ReleaseSeason();

    std::vector<std::unique_ptr<ASeasonComponent>> _components;
    Engine::Ref<SeasonInstance> _season;
    std::string _seasonID;               // empty if no season was assigned
    Core::Subscriptions _subscriptions;  // listeners to the shown season
};

// Shows the run that other code sets, such as the run that a window was opened with.
class SeasonController : public ASeasonController {
public:
    void SetSeason(SeasonInstance* season) { AssignSeason(season); }
};

// Shows the first run that passes the filter. Searches again when the state of any run changes.
class ResolverSeasonController : public ASeasonController {
public:
    static void Describe(Engine::TypeBuilder<ResolverSeasonController>& type);

protected:
    virtual bool SeasonFilter(const SeasonInstance& season) const;
    void OnEnable() override;
    void OnDisable() override;
    void OnSeasonsRefreshed() override { ResolveSeason(); }

private:
    void ResolveSeason();
    void OnSeasonStateChanged(SeasonInstance&, SeasonState);
    Engine::Task<> ResolveInNextFrame();

    Engine::Ref<StateControls::AToggleableBehaviour> _availabilityToggle;
    std::vector<SeasonState> _availableStates{SeasonState::InProgress};
    std::unique_ptr<ISeasonFilter> _seasonFilter;
    Engine::Ref<SeasonalityManager> _seasons;
    Engine::Task<> _resolve;
};

// A window about one run. If it is opened without a run, it shows the first active one.
class SeasonInstanceWindowController : public Entities::Features::FeatureWindowController<SeasonInstance> {
public:
    static void Describe(Engine::TypeBuilder<SeasonInstanceWindowController>& type);

protected:
    Core::Param DefaultContext() const override;
    void PrepareToOpenWindow(SeasonInstance& season) override;

private:
    Engine::Ref<SeasonController> _seasonController;
};

}  // namespace Orvo::Seasonality
