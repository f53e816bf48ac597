#include "engine/Time.h"
#include "engine/types/Type.h"
#include "framework/core/definitions/ICondition.h"
#include "framework/core/loader/ALoadableServiceManager.h"
#include "framework/saving/containers/PersistentVariables.h"
#include "services/analytics/IEngagementTimeTracker.h"

namespace Orvo::Analytics {

using Saving::DirtyFlag;

// Adds up the time that the game spends in the foreground. If the game is killed, at most half a minute is lost.
class EngagementTimeTracker : public Loader::ALoadableServiceManager<IEngagementTimeTracker>,
                              public IEngagementTimeTracker,
                              public Core::IApplicationPauseHandler {
public:
    static void Describe(Engine::TypeBuilder<EngagementTimeTracker>& type) {
        type.Base<ABaseServiceManager>();
        type.Field<&EngagementTimeTracker::_seconds>().FormerName("engagementTimeSecondsVariable").Needed();
        type.Field<&EngagementTimeTracker::_eligibility>();
    }

    std::optional<std::int64_t> TotalUserEngagement() const override {
        return IsUserEligibleForTracking() ? std::optional(SavedSeconds() + SecondsSinceCommit()) : std::nullopt;
    }
    void OnApplicationPause(bool paused) override {
        Commit();
        _committedAt = paused ? std::nullopt : std::optional(Engine::Time::UnscaledNow());
    }

protected:
    Engine::Task<> LoadRoutine(Loader::ProgressCallback) override {
        _committedAt = Engine::Time::UnscaledNow();
        CommitRegularly();
        co_return;
    }

private:
    static constexpr double SecondsBetweenCommits = 30;

    bool IsUserEligibleForTracking() const { return Conditions::ConditionExtensions::TryEvaluate(_eligibility); }

    // Returns the saved total. It is limited, because a damaged or edited save can contain any number.
    std::int64_t SavedSeconds() const { return std::clamp<std::int64_t>(_seconds->GetValue(), 0, std::numeric_limits<int>::max()); }
    std::int64_t SecondsSinceCommit() const { return _committedAt ? static_cast<std::int64_t>(Engine::Time::UnscaledNow() - *_committedAt) : 0; }
    void Commit() {
        std::int64_t seconds = SecondsSinceCommit();
        if (seconds == 0) return;
        if (IsUserEligibleForTracking()) _seconds->SetValue(SavedSeconds() + seconds, DirtyFlag::WithinOneSecond);
        *_committedAt += static_cast<double>(seconds);
    }
    Engine::Task<> CommitRegularly() {
        for (;;) {
            co_await Engine::UnscaledSeconds(SecondsBetweenCommits);
            Commit();
        }
    }

    Engine::Ref<Saving::PersistentLongVariable> _seconds;
    std::unique_ptr<Conditions::ICondition> _eligibility;  // players for whom it isn't met are left out; null: all players are measured
    std::optional<double> _committedAt;                    // the time up to which the total is saved; null while the game is in the background
};

}  // namespace Orvo::Analytics
