#pragma once

#include "services/analytics/ABTest.h"
#include "services/analytics/BaseAnalyticsManager.h"

namespace Orvo::Currencies {
class CurrencyPocket;
class ICurrencyManager;
}  // namespace Orvo::Currencies
namespace Orvo::UserIdentification {
class IOrvoUserIDProvider;
}

namespace Entities::Global {
struct EventFirstAppOpen;
struct EventLoadCompleted;
}  // namespace Entities::Global

namespace Entities::Analytics {

// The game's own analytics, which also say how rich a player is, how long the game took to load, and which test he is part of.
class AnalyticsManager : public Orvo::Analytics::BaseAnalyticsManager {
public:
    static void Describe(Engine::TypeBuilder<AnalyticsManager>& type);

    // None while this build is in no test.
    const Orvo::Analytics::ABTesting::AbTestContextConfig* AbTestContextConfig() const;

protected:
    Engine::Task<> LoadRoutine(Orvo::Loader::ProgressCallback progressCallback) override;

private:
    void OnCurrencies(Orvo::Currencies::ICurrencyManager& currencies);
    void OnUser(Orvo::UserIdentification::IOrvoUserIDProvider& user);
    void OnFirstAppOpen(const Global::EventFirstAppOpen& event);
    void OnLoadCompleted(const Global::EventLoadCompleted& event);
    void TryLoggingAssignedAbTest();

    Engine::Ref<Orvo::Analytics::ABTesting::AbTestContextConfig> _abTest;
    Engine::Ref<Orvo::Analytics::ABTesting::AbTestContextVariable> _assignedAbTest;
};

}  // namespace Entities::Analytics
