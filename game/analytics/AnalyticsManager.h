#pragma once

#include "game/common/Fwd.h"
#include "services/analytics/ABTest.h"
#include "services/analytics/BaseAnalyticsManager.h"

namespace Entities::Analytics {

// The analytics of this game. Also reports the player's coins and gems, the current screen, the loading time and the assigned A/B test.
class AnalyticsManager : public Orvo::Analytics::BaseAnalyticsManager {
public:
    static void Describe(Engine::TypeBuilder<AnalyticsManager>& type);

    // Returns the A/B test of this build, or null if there is none.
    const Orvo::Analytics::ABTesting::AbTestContextConfig* AbTestContextConfig() const;

protected:
    Engine::Task<> LoadRoutine(Orvo::Loader::ProgressCallback progressCallback) override;

private:
    void OnCurrencies(Orvo::Currencies::ICurrencyManager& currencies);
    void OnUser(Orvo::UserIdentification::IOrvoUserIDProvider& user);
    void OnScreens(Orvo::View::ScreenManager& screens);
    void OnFirstAppOpen(const Global::EventFirstAppOpen& event);
    void OnLoadCompleted(const Global::EventLoadCompleted& event);
    void TryLoggingAssignedAbTest();

    Engine::Ref<Orvo::Analytics::ABTesting::AbTestContextConfig> _abTest;
    Engine::Ref<Orvo::Analytics::ABTesting::AbTestContextVariable> _assignedAbTest;
};

}  // namespace Entities::Analytics
