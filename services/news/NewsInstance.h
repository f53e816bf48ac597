#pragma once

#include "engine/objects/Cast.h"
#include "framework/core/events/SafeSignal.h"
#include "framework/scheduling/timers/TimerHandler.h"
#include "framework/ui/Fwd.h"
#include "services/news/NewsEntry.h"

namespace Orvo::News {

enum class NewsTimeInfoType { None = 0, StartsIn = 1, EndsIn = 2, Ended = 3 };

// A letter that the player can see. Whether it was read and claimed is saved under its ID.
class NewsInstance : public Engine::Tracked {
public:
    explicit NewsInstance(NewsEntry entry, bool isFromFeature = false);

    const NewsEntry& Entry() const { return _entry; }
    const std::string& ID() const { return _entry.ID; }
    float Priority() const { return _entry.Priority; }
    bool IsFromFeature() const { return _isFromFeature; }                                // written by a feature through INewsFeed
    std::shared_ptr<DynamicSprites::IDynamicSpriteAssetController> MainGraphic() const;  // null if there is no image

    // Returns the first component of type T, or null.
    template <class T>
    T* TryGetComponent() const {
        for (const auto& component : _entry.Components) {
            if (T* fitting = Engine::As<T>(component.get())) return fitting;
        }
        return nullptr;
    }

    // Returns whether the player has read the letter. If the letter has a reminder that is due, returns false again, so that the letter counts as
    // new.
    bool HasBeenOpened() const;
    bool AllActionsCompleted() const;
    bool IsResolved() const;  // returns whether the player has read the letter and claimed all of its rewards

    // Returns the state of the letter's limited duration. The countdown runs to its start first, and then to its end.
    NewsTimeInfoType TimeInfo() const;
    TimeSpan TimeToShow() const;
    std::string TimerID() const { return TimerID(ID()); }
    static std::string TimerID(const std::string& id) { return "News_" + id; }
    Engine::Signal<> OnTimerChanged;

    // Dispatched when the player uses an action of the letter.
    Utils::SafeSignal<> ActionInvoked;

private:
    void StartCountdown();
    void OnTimerState(Timer::TimerState state);

    NewsEntry _entry;
    bool _isFromFeature;
    Timer::TimerHandler _timer;
};
using Letter = std::shared_ptr<NewsInstance>;

}  // namespace Orvo::News
