/*
 * Works out what a letter shows at the moment: its picture, whether it was read and claimed, and
 * the countdown of its limited duration. The times of reading and acting aren't kept here but
 * looked up in the NewsManager service by the letter's ID on each call, so without that service a
 * letter counts as unread. The countdown runs on a timer named after the same ID, which is started
 * again for the next phase when it expires.
 */
#include "services/news/NewsInstance.h"

#include "engine/draw/Sprite.h"
#include "framework/core/game/AGame.h"
#include "framework/scheduling/timers/TimerUtils.h"
#include "services/news/NewsComponents.h"
#include "services/news/NewsManager.h"
#include "services/web/WebAssetManager.h"

namespace Orvo::News {

using Core::AGame;
namespace DateTimeExtensions = DataStructures::DateTimeExtensions;
using Timer::TimerState;
namespace TimerUtils = Timer::TimerUtils;

NewsInstance::NewsInstance(NewsEntry entry, bool isFromFeature) : _entry(std::move(entry)), _isFromFeature(isFromFeature) {
    if (!_entry.Time.LimitedDuration) return;
    _timer.Enable(TimerID());
    // The listener is added before the countdown starts, so that a state change caused by
    // StartCountdown reaches OnTimerState.
    _timer.SignalOnTimerStateChange.AddListener({this, &NewsInstance::OnTimerState});
    StartCountdown();
}

std::shared_ptr<DynamicSprites::IDynamicSpriteAssetController> NewsInstance::MainGraphic() const {
    auto* web = AGame::Service<Utils::WebAssetManager>();
    // The URL wins over the sprite. Without the web service, a letter with a URL falls back to its
    // sprite.
    if (web && !_entry.MainGraphicUrl.empty()) return web->GetWebSprite(_entry.MainGraphicUrl, false);
    if (!_entry.MainGraphic) return nullptr;
    return std::make_shared<DynamicSprites::ClassicDynamicSpriteAssetController>(_entry.MainGraphic.Get());
}

bool NewsInstance::HasBeenOpened() const {
    auto* feed = AGame::Service<NewsManager>();
    auto opened = feed ? feed->TimeOfOpening(ID()) : std::nullopt;
    auto* reminder = TryGetComponent<NewsReminderComponent>();
    return opened && !(reminder && reminder->ShouldRemind(*opened));
}

bool NewsInstance::AllActionsCompleted() const {
    auto* feed = AGame::Service<NewsManager>();
    // An unread letter is never complete. After that, rewards decide if there are any, then the
    // recorded time of the action. A letter without either is complete as soon as it is read.
    if (!feed || !feed->TimeOfOpening(ID())) return false;
    if (TryGetComponent<ARewardNewsComponent>()) return !ARewardNewsComponent::TryGetUnclaimed(*this);
    return !TryGetComponent<ANewsComponentWithAction>() || feed->TimeOfAction(ID());
}

bool NewsInstance::IsResolved() const { return HasBeenOpened() && !ARewardNewsComponent::TryGetUnclaimed(*this); }

NewsTimeInfoType NewsInstance::TimeInfo() const {
    if (!_entry.Time.LimitedDuration) return NewsTimeInfoType::None;
    DateTime now = TimerUtils::UtcNow();
    if (now < DateTimeExtensions::ConvertToUtc(_entry.Time.LimitedDuration->Start)) return NewsTimeInfoType::StartsIn;
    return now < DateTimeExtensions::ConvertToUtc(_entry.Time.LimitedDuration->End) ? NewsTimeInfoType::EndsIn : NewsTimeInfoType::Ended;
}

TimeSpan NewsInstance::TimeToShow() const {
    DateTime now = TimerUtils::UtcNow();
    switch (TimeInfo()) {
        case NewsTimeInfoType::StartsIn: return DateTimeExtensions::ConvertToUtc(_entry.Time.LimitedDuration->Start) - now;
        case NewsTimeInfoType::EndsIn: return DateTimeExtensions::ConvertToUtc(_entry.Time.LimitedDuration->End) - now;
        default: return {};
    }
}

// Starts the timer for the countdown. The timer continues between sessions. If the letter's dates have changed since it was started, it is restarted.
void NewsInstance::StartCountdown() {
    TimeSpan wait = TimeToShow();
    // A running timer is kept if it agrees with the dates to within a second: 90 s left against
    // 90.4 s changes nothing, but an end moved by an hour restarts it.
    if (_timer.IsRunning() && std::chrono::abs(_timer.GetRemainingTimeSpan() - wait) < std::chrono::seconds(1)) return;
    if (wait > TimeSpan::zero()) _timer.StartTimer(wait);
    else _timer.RemoveTimer();
}

void NewsInstance::OnTimerState(TimerState state) {
    // When the start is reached, TimeInfo changes from StartsIn to EndsIn, so this starts the
    // second countdown. After the end, TimeToShow is zero and the timer is removed.
    if (state == TimerState::Expired) return StartCountdown();
    OnTimerChanged.Dispatch();
}

}  // namespace Orvo::News
