/*
 * Waits for an IAnalytics service, keeps it and then has the derived module register its
 * listeners.
 */
#include "services/analytics/AAnalyticsModule.h"

namespace Orvo::Analytics {

void AAnalyticsModule::OnCreate() { Core::AGame::WhenService<IAnalytics>().Then({this, &AAnalyticsModule::OnAnalytics}); }

void AAnalyticsModule::OnAnalytics(IAnalytics& analytics) {
    // Must come before RegisterListeners, which may already call Analytics() and so dereference
    // _analytics.
    _analytics = &analytics;
    RegisterListeners();
}

}  // namespace Orvo::Analytics
