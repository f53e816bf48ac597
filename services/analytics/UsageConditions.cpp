/*
 * Defines two conditions on how the player uses the game: the days since registration and the
 * total time played. Both fetch the current figure from a registered service when asked and keep
 * no copy of it.
 */
#include "engine/types/Type.h"
#include "framework/core/game/AGame.h"
#include "framework/core/time/UTimeSpan.h"
#include "framework/stats/conditions/AComparingCondition.h"
#include "services/analytics/IEngagementTimeTracker.h"
#include "services/analytics/RetentionManager.h"

namespace Orvo::Analytics {

using Core::AGame;

// The number of days since the player registered.
class RetentionDaysCondition : public Conditions::AIntCondition {
public:
    static void Describe(Engine::TypeBuilder<RetentionDaysCondition>& type) {
        type.SaveName("RetentionDaysCondition").Base<Conditions::AIntCondition>();
    }

protected:
    // Gives no value without the service, as opposed to 0 days. The number is the last one stored,
    // so it changes only when the manager updates it.
    std::optional<int> TryGetValue() const override {
        auto* retention = AGame::Service<RetentionTracking::RetentionManager>();
        return retention ? std::optional(retention->LastReportedRetention()) : std::nullopt;
    }
};

// The player's total time in the game.
class TotalEngagementTimeCondition : public Conditions::AComparingCondition<TimeSpan> {
public:
    static void Describe(Engine::TypeBuilder<TotalEngagementTimeCondition>& type) {
        type.SaveName("TotalEngagementTimeCondition").FormerName("EngagementTimeCondition").Base<AComparingCondition<TimeSpan>>();
        type.Both("Time", &TotalEngagementTimeCondition::_timeSpan);
    }

protected:
    std::optional<TimeSpan> TryGetValue() const override {
        auto* tracker = AGame::Service<IEngagementTimeTracker>();
        // The total is in seconds: 90 becomes a minute and a half. A tracker without a total
        // counts as 0, whereas no tracker at all gives no value.
        return tracker ? std::optional<TimeSpan>(std::chrono::seconds(tracker->TotalUserEngagement().value_or(0))) : std::nullopt;
    }
    // The threshold comes from the data, under the name "Time".
    TimeSpan ActivationValue() const override { return _timeSpan; }

private:
    DataStructures::UTimeSpan _timeSpan;
};

}  // namespace Orvo::Analytics
