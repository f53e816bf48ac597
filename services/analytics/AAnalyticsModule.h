#pragma once

#include "engine/Log.h"
#include "engine/types/Type.h"
#include "framework/core/events/EventAggregator.h"
#include "framework/core/game/AGame.h"
#include "services/analytics/AnalyticsEvents.h"

namespace Orvo::Analytics {

// Logs analytics events for one feature. The component belongs to the same object as the feature's service. It starts to listen as soon as an
// IAnalytics is registered. A complete module fits into a source file:
//
//     class ShopAnalyticsModule : public Orvo::Analytics::AAnalyticsModule {
//         void RegisterListeners() override {
//             On<ItemBoughtEvent>([this](const auto& event) {
//                 LogEconomySpend(Analytics(), "shop").SinkId(event.Item).Param("amount", event.Amount);
//             });
//         }
//     };
//     static const Engine::Described<ShopAnalyticsModule> described;
class AAnalyticsModule : public Engine::Component {
protected:
    void OnCreate() override;
    virtual void RegisterListeners() = 0;

    IAnalytics& Analytics() const { return *_analytics; }

    // Calls the handler for each event of this type. Errors in the handler are logged and don't reach the feature.
    template <class TEvent, class Handler>
    void On(Handler handler) {
        Core::AGame::GlobalEventAggregator().Register<TEvent>({this, [this, handler](const TEvent& event) { Report([&] { handler(event); }); }});
    }
    template <class... Args, class Handler>
    void On(Engine::Signal<Args...>& signal, Handler handler) {
        signal.AddListener({this, [this, handler](Engine::Passed<Args>... args) { Report([&] { handler(args...); }); }});
    }

private:
    void OnAnalytics(IAnalytics& analytics);
    template <class Work>
    void Report(Work work) const {
        if (_analytics) Engine::Guarded("Logging an analytics event", work);
    }

    Engine::Ref<IAnalytics> _analytics;
};

}  // namespace Orvo::Analytics
