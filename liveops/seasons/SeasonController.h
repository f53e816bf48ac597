#pragma once

#include "framework/ui/features/FeatureWindowController.h"
#include "liveops/seasons/SeasonComponents.h"
#include "liveops/seasons/SeasonFilters.h"

namespace Orvo::Seasonality {

class SeasonalityManager;

// Has one run on display, by its components.
class ASeasonController : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<ASeasonController>& type);
    SeasonInstance* Season() const { return _season.Get(); }

protected:
    // None ends the display. The run that is on display already is refreshed.
    void AssignSeason(SeasonInstance* season);
    void FollowSeasons(SeasonalityManager& seasons);
    // There may be other runs than before.
    virtual void OnSeasonsRefreshed();
    void OnDestroy() override { AssignSeason(nullptr); }

private:
    template <class Call>
    void ForEachComponent(Call&& call);
    void RefreshComponents();
    void Release();

    std::vector<std::unique_ptr<ASeasonComponent>> _components;
    Engine::Ref<SeasonInstance> _season;
    std::string _seasonID;  // empty while none was assigned
};

// Shows what it is told to, such as the run that a window was opened with.
class SeasonController : public ASeasonController {
public:
    void SetSeason(SeasonInstance* season) { AssignSeason(season); }
};

// Finds the run itself: the first that fits. It looks again whenever the state of any has changed.
class ResolverSeasonController : public ASeasonController {
public:
    static void Describe(Engine::TypeBuilder<ResolverSeasonController>& type);

protected:
    virtual bool SeasonFilter(const SeasonInstance& season) const;
    void OnEnable() override;
    void OnDisable() override;
    void OnSeasonsRefreshed() override { Resolve(); }

private:
    void Resolve();
    void OnSeasonStateChanged(SeasonInstance&, SeasonState);
    Engine::Task<> ResolveInNextFrame();

    Engine::Ref<StateControls::AToggleableBehaviour> _availabilityToggle;
    std::vector<SeasonState> _availableStates{SeasonState::InProgress};
    std::unique_ptr<ISeasonFilter> _seasonFilter;
    Engine::Ref<SeasonalityManager> _seasons;
    Engine::Task<> _resolve;
};

// A window about one run. Opened without any, it shows the one that is on.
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
