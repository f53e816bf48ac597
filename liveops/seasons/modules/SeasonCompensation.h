#pragma once

#include "framework/economy/Fwd.h"
#include "framework/scheduling/taskqueue/AQueueableTask.h"
#include "framework/ui/window/WindowController.h"
#include "liveops/seasons/modules/SeasonCurrencyModules.h"
#include "services/news/NewsEntry.h"

// Compensation for the remaining currencies of ended seasons.
namespace Orvo::Seasonality {

class SeasonController;

// Sends the compensation by letter, where the player claims it.
class ResetCurrencyWithNewsOnSeasonEndModule : public AResetCurrencyOnSeasonEndModule {
public:
    static void Describe(Engine::TypeBuilder<ResetCurrencyWithNewsOnSeasonEndModule>& type);
    void ResolveTimeFrame(const SeasonInstance& season, DateTime& start, DateTime& end) const override;
    void PopulateDependencies(Loader::ServiceTypes& dependencies) const override;

protected:
    bool ProcessCompensation(const CurrencyAmounts& currenciesBeforeReset) override;

private:
    News::NewsTextConfig _newsText;  // the text of the letter
};

// Compensates the currencies of ended seasons whose modules are set to ClearManually. Shows everything in one window.
class TryClearSeasonCurrenciesAndCompensate : public TaskQueue::AQueueableTask {
public:
    static void Describe(Engine::TypeBuilder<TryClearSeasonCurrenciesAndCompensate>& type);
    bool WaitsForOtherWindows() const override { return true; }
    Engine::Task<> Execute(std::stop_token cancellation) override;

private:
    void PayCompensation() const;

    Engine::Ref<View::WindowDefinition> _compensationWindow;
};

// Shows the granted compensation. When the window closes, the rewards fly to the counters.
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
