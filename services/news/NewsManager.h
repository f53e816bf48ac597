#pragma once

#include "framework/core/events/IEvent.h"
#include "framework/core/events/SafeSignal.h"
#include "framework/core/loader/ALoadableServiceManager.h"
#include "framework/scheduling/timers/ITimerManager.h"
#include "framework/stats/control_expressions/ControlExpressionsManager.h"
#include "framework/ui/window/WindowDefinition.h"
#include "services/news/INewsFeed.h"
#include "services/news/NewsInstance.h"
#include "services/news/NewsSave.h"
#include "services/remotedata/RemoteDataManager.h"

namespace Orvo::News {

// The letters from the game's makers, and the windows for letters.
class NewsConfig : public Core::EnhancedDataSheet {
public:
    static void Describe(Engine::TypeBuilder<NewsConfig>& type);
    // Returns remote letters, followed by the game's own. A remote letter replaces one with the same ID. If letters have the same priority, the
    // player sees them in the order of this list.
    std::vector<NewsEntry> AllNews() const;

    Engine::Ref<View::WindowDefinition> WindowDefinition;
    Engine::Ref<View::WindowDefinition> ImageOnlyNewsWindow;
    Engine::Ref<NotificationIcons::GlobalNotificationHolder> UnresolvedNewsNotifHolder;
    std::vector<NewsEntry> News;        // delivered with the game
    std::vector<NewsEntry> RemoteNews;  // from remote data
};

struct NewsDetailWindowContext {
    bool IsPopup = false;
    std::string Location;  // where the letter was opened
    Letter NewsInstance;
    bool CameByItself = false;  // the letter has ended, and its reward was granted automatically
};

struct NewsInteractionEvent : Core::IEvent {
    std::string NewsID, Location;
    bool ActionInvoked = false;
};
struct AllNewsRewardsClaimedEvent : Core::IEvent {
    int Count = 0;  // the number of letters
};

// Manages the player's letters: those of the game's makers and those that features write. What was read and claimed is saved by the
// letter's ID, so a letter with a known ID isn't new and grants no second reward. Loads after remote data, which can add letters.
class NewsManager : public Loader::ALoadableServiceManager<NewsManager, ControlExpressions::ControlExpressionsManager, Timer::ITimerManager,
                                                           RemoteData::RemoteDataManager>,
                    public INewsFeed {
public:
    static constexpr std::string_view NewsWindow = "newsWindow", TaskQueuePopup = "taskQueuePopup";  // places where a letter can be opened
    static void Describe(Engine::TypeBuilder<NewsManager>& type);

    const std::vector<Letter>& NewsInstances() const { return _newsInstances; }
    Letter TryToGetUnopenedPopupNewsInstance(bool onlyWithRewards = false) const;
    // Returns letters of features whose time is over and whose rewards aren't claimed.
    std::vector<Letter> EndedLettersWithRewards() const;
    int GetNumberOfUnresolvedNews() const;
    // Dispatched when letters are added, removed or changed.
    Utils::SafeSignal<> OnNewsChanged;

    void AddPersistentNewsEntry(NewsEntry entry) override;
    // Takes back the letter that a feature has written under this ID. Returns false if there is none.
    bool TryRemovePersistentNewsEntry(const std::string& id);
    void ClearPersistentNewsEntries();
    void ClearHistory();

    // Opens the letter above all other windows. Returns null if there is no window for it.
    View::WindowDetail* OpenNewsDetailWindow(const Letter& letter, std::string_view location, bool isPopup, bool cameByItself = false);

    std::optional<DateTime> TimeOfOpening(const std::string& id) const { return Find(Data().OpenedNews(), id); }
    std::optional<DateTime> TimeOfAction(const std::string& id) const { return Find(Data().ActionCompletedNews(), id); }
    void RecordNewsInstanceOpened(const std::string& id);
    void RecordNewsActionCompleted(const std::string& id);
    void TakeBackNewsAction(const std::string& id);  // makes the action available again if it has failed
    // Calls `change`, and notifies listeners only once for all changes that it makes.
    void ChangeTogether(Engine::FunctionRef<void()> change);

protected:
    Engine::Task<> LoadRoutine(Loader::ProgressCallback progressCallback) override;
    void RegisterService() override;
    void UnregisterService() override;

private:
    static std::optional<DateTime> Find(const NewsSO::Times& times, const std::string& id);
    NewsSO& Data() const { return *_newsData->GetValue(); }
    void CollectNews();
    void RefreshNews();
    void TryAdd(NewsEntry entry, bool isFromFeature);
    void NotifyChanged();

    Engine::Ref<NewsDataVariable> _newsData;
    Engine::Ref<NewsConfig> _config;
    std::vector<Letter> _newsInstances;
    bool _delaysNotifications = false;
};

}  // namespace Orvo::News
