/*
 * Translates what happens in the game into analytics events and user properties. LoadRoutine lets
 * the base class load first, then connects the handlers to services and global events. The
 * handlers forward currency balances, the player's ID, screen changes and the end of loading. The
 * end of loading also triggers the check for a newly assigned A/B test, which compares the
 * configured test with the one remembered in the save.
 */
#include "game/analytics/AnalyticsManager.h"

#include "engine/types/Type.h"
#include "framework/core/events/EventAggregator.h"
#include "framework/core/game/IOrvoUserIDProvider.h"
#include "framework/economy/currencies/CurrencyPocket.h"
#include "framework/economy/currencies/ICurrencyManager.h"
#include "framework/ui/screen/ScreenManager.h"
#include "game/common/LoaderController.h"
#include "services/analytics/AnalyticsEvents.h"

namespace Entities::Analytics {

using namespace Orvo::Analytics;
using namespace Orvo::Currencies;
using Orvo::Core::AGame;
using Orvo::UserIdentification::IOrvoUserIDProvider;
using Orvo::View::IScreenDefinition;
using Orvo::View::ScreenManager;

Engine::Task<> AnalyticsManager::LoadRoutine(Orvo::Loader::ProgressCallback progressCallback) {
    co_await BaseAnalyticsManager::LoadRoutine(std::move(progressCallback));
    // Set on every load while a test is running, for example to "slow: Base", whereas the event
    // new_test_assigned is tied to a change of the test.
    if (const auto* test = AbTestContextConfig())
        SetUserProperty("ab_test", fmt::format("{}: {}", test->TestName(), Engine::EnumText(test->VariantId())));
    // The services are handed to the handlers through Then, and this routine doesn't wait for
    // them.
    AGame::WhenService<ICurrencyManager>().Then({this, &AnalyticsManager::OnCurrencies});
    AGame::WhenService<IOrvoUserIDProvider>().Then({this, &AnalyticsManager::OnUser});
    AGame::WhenService<ScreenManager>().Then({this, &AnalyticsManager::OnScreens});
    AGame::GlobalEventAggregator().Register<Global::EventFirstAppOpen>({this, &AnalyticsManager::OnFirstAppOpen});
    AGame::GlobalEventAggregator().Register<Global::EventLoadCompleted>({this, &AnalyticsManager::OnLoadCompleted});
}

void AnalyticsManager::OnCurrencies(ICurrencyManager& currencies) {
    auto* globalData = CurrencyGlobalData::Instance();
    // The first element is spelled out as std::pair because the type of the list is deduced from
    // it; the braces of the second alone have no type.
    for (auto [currency, property] : {std::pair(globalData->SoftCurrency, "inv_coins"), {globalData->Gems, "inv_gems"}}) {
        CurrencyPocket* pocket = currencies.GetCurrencyPocket(currency.Get());
        // A currency without a pocket is left out, and the other one is still connected.
        if (!pocket) continue;
        // Reports the new balance, not the difference, and only upon a change, so this method
        // doesn't send the balance at the start. The lambda copies the pointer to the property
        // name, which stays valid after the loop because it points to a string literal.
        pocket->SignalOnCurrencyChange.AddListener(
            {this, [this, property](CurrencyPocket& changed, const CurrencyChange&) { SetUserProperty(property, std::to_string(changed.Value())); }});
    }
}

void AnalyticsManager::OnUser(IOrvoUserIDProvider& user) { SetUserId(user.GetOrvoUserID()); }

void AnalyticsManager::OnScreens(ScreenManager& screens) {
    screens.OnScreenChangedSignal.AddListener({this, [this](IScreenDefinition& screen) { SetCurrentScreen(screen.ID(), screen.ID()); }});
}

void AnalyticsManager::OnFirstAppOpen(const Global::EventFirstAppOpen&) { LogSystemEvent(*this, "new_user"); }

// Logs the end of loading first, so load_completed precedes new_test_assigned.
void AnalyticsManager::OnLoadCompleted(const Global::EventLoadCompleted& event) {
    LogSystemEvent(*this, "load_completed").Value(event.LoadingTime);
    TryLoggingAssignedAbTest();
}

// A config that isn't in testing is treated like a missing one, so callers need to check only for
// null.
const ABTesting::AbTestContextConfig* AnalyticsManager::AbTestContextConfig() const {
    return _abTest && _abTest->IsInTesting() ? _abTest.Get() : nullptr;
}

// Sends an analytics event when the player gets an A/B test or another variant of it. Sends it once for each test and variant.
void AnalyticsManager::TryLoggingAssignedAbTest() {
    if (!_assignedAbTest) return;
    std::shared_ptr<ABTesting::ABTestContextSO> save = _assignedAbTest->GetValue();
    const auto* test = AbTestContextConfig();
    std::optional<ABTesting::ABTestConfigSaveEntry> entry;
    if (test) entry = {test->TestName(), test->VariantId()};
    // Compares name and variant. Two empty values are equal too, so nothing happens if there was
    // no test before and there is none now.
    if (entry == save->CurrentlyAssignedTest()) return;
    // A test that has ended is cleared without an event. If it returns later, it differs from the
    // empty entry and is logged again. This line must stay ahead of the event, which reads from
    // test.
    if (!test) return save->SetAssignedAbTest(std::nullopt);
    // The callback may run after this method has returned, so it holds its own copies of save and
    // entry. If it never runs, the save stays unchanged and the next load tries again.
    LogEvent("new_test_assigned")
        .Param("target_users", Engine::EnumText(test->TargetUsers()))
        .Param("activation_event", test->ActivationEvent())
        .Param("other_segmentation", test->OtherSegmentation())
        // Remembers the test only after the event was really logged, because the player may not have allowed analytics yet.
        .AddCallbackOnLog([=](const AnalyticsEvent&) { save->SetAssignedAbTest(entry); });
}

void AnalyticsManager::Describe(Engine::TypeBuilder<AnalyticsManager>& type) {
    type.Base<BaseAnalyticsManager>();
    type.Field<&AnalyticsManager::_abTest>().FormerName("abTestContextConfig");
    type.Field<&AnalyticsManager::_assignedAbTest>().FormerName("assignedAbTestContextVariable");
}

}  // namespace Entities::Analytics
