#pragma once

#include "engine/objects/Cast.h"
#include "framework/core/events/SafeSignal.h"
#include "framework/scheduling/timers/TimerHandler.h"
#include "services/news/NewsEntry.h"

namespace Orvo::DynamicSprites {
class IDynamicSpriteAssetController;
}

namespace Orvo::News {

enum class NewsTimeInfoType { None = 0, StartsIn = 1, EndsIn = 2, Ended = 3 };

// A letter as the player finds it. What he has done with it stands in the save, under its ID.
class NewsInstance : public Engine::Tracked {
public:
    explicit NewsInstance(NewsEntry entry, bool isOfFeature = false);

    const NewsEntry& Entry() const { return _entry; }
    const std::string& ID() const { return _entry.ID; }
    float Priority() const { return _entry.Priority; }
    bool IsOfFeature() const { return _isOfFeature; }  // it came by INewsFeed
    std::shared_ptr<DynamicSprites::IDynamicSpriteAssetController> MainGraphic() const;  // none without a picture

    // The first of that kind.
    template <class T>
    T* TryGetComponent() const {
        for (const auto& component : _entry.Components) {
            if (T* fitting = Engine::As<T>(component.get())) return fitting;
        }
        return nullptr;
    }

    // False again when it has something to remind him of.
    bool HasBeenOpened() const;
    bool AllActionsCompleted() const;
    bool IsResolved() const;  // read, and nothing in it is left to take

    // Of its limited duration: it counts down to the start, then to the end.
    NewsTimeInfoType TimeInfo() const;
    TimeSpan TimeToShow() const;
    std::string TimerID() const { return TimerID(ID()); }
    static std::string TimerID(const std::string& id) { return "News_" + id; }
    Engine::Signal<> OnTimerChanged;

    // The player has done something that the letter is for.
    Utils::SafeSignal<> ActionInvoked;

private:
    void StartCountdown();
    void OnTimerState(Timer::TimerState state);

    NewsEntry _entry;
    bool _isOfFeature;
    Timer::TimerHandler _timer;
};
using Letter = std::shared_ptr<NewsInstance>;

}  // namespace Orvo::News
