#pragma once

#include "framework/scheduling/taskqueue/AQueueableTask.h"
#include "framework/ui/window/WindowController.h"
#include "liveops/seasons/modules/SeasonCurrencyModules.h"
#include "services/news/NewsEntry.h"

namespace Orvo::Rewards {
class RewardInstanceDisplayController;
}

// What becomes of the money of a season that is over.
namespace Orvo::Seasonality {

class SeasonController;

// Sends the compensation in a letter, from which the player takes it himself.
class ResetCurrencyWithNewsOnSeasonEndModule : public AResetCurrencyOnSeasonEndModule {
public:
    static void Describe(Engine::TypeBuilder<ResetCurrencyWithNewsOnSeasonEndModule>& type);
    void ResolveTimeFrame(const SeasonInstance& season, DateTime& start, DateTime& end) const override;
    void PopulateDependencies(Loader::ServiceTypes& dependencies) const override;

protected:
    bool ProcessCompensation(const CurrencyAmounts& currenciesBeforeReset) override;

private:
    News::NewsTextConfig _newsText;
};

// Compensates whatever ended seasons have left to it, all in one window.
class TryClearSeasonCurrenciesAndCompensate : public TaskQueue::AQueueableTask {
public:
    static void Describe(Engine::TypeBuilder<TryClearSeasonCurrenciesAndCompensate>& type);
    bool IsToBeSeen() const override { return true; }
    Engine::Task<> Execute(std::stop_token cancellation) override;

private:
    void Compensate() const;

    Engine::Ref<View::WindowDefinition> _compensationWindow;
};

// Shows what was given, and lets it fly to the counters when it closes.
class SeasonCurrencyCompensationWindowController : public View::WindowController<SeasonCompensationWindowContext> {
public:
    static void Describe(Engine::TypeBuilder<SeasonCurrencyCompensationWindowController>& type);

protected:
    void PrepareToOpenWindow(const SeasonCompensationWindowContext& context) override;
    void OnWindowClosing() override;

private:
    Engine::Ref<Rewards::RewardInstanceDisplayController> _compensatedRewardDisplay;
    Engine::Ref<SeasonController> _seasonController;
};

}  // namespace Orvo::Seasonality
