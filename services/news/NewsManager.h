#pragma once

#include "framework/core/events/IEvent.h"
#include "framework/core/events/SafeSignal.h"
#include "framework/core/loader/ALoadableServiceManager.h"
#include "framework/ui/window/WindowDefinition.h"
#include "services/news/INewsFeed.h"
#include "services/news/NewsInstance.h"
#include "services/news/NewsSave.h"

namespace Orvo::NotificationIcons {
class GlobalNotificationHolder;
}

namespace Orvo::News {

// The letters that the game's makers write, and the windows in which letters open.
class NewsConfig : public Core::EnhancedDataSheet {
public:
    static void Describe(Engine::TypeBuilder<NewsConfig>& type);
    // The first stands above others of its priority. One that has come takes the place of the game's own with its ID.
    std::vector<NewsEntry> AllNews() const;

    Engine::Ref<View::WindowDefinition> WindowDefinition;
    Engine::Ref<View::WindowDefinition> ImageOnlyNewsWindow;
    Engine::Ref<NotificationIcons::GlobalNotificationHolder> UnresolvedNewsNotifHolder;
    std::vector<NewsEntry> News;        // came with the game
    std::vector<NewsEntry> RemoteNews;  // from outside
};

struct NewsDetailWindowContext {
    bool IsPopup = false;
    std::string Location;  // where it was opened
    Letter NewsInstance;
    bool CameByItself = false;  // what it brings was given to him when its time was over
};

struct NewsInteractionEvent : Core::IEvent {
    std::string NewsID, Location;
    bool ActionInvoked = false;
};
struct AllNewsRewardsClaimedEvent : Core::IEvent {
    int Count = 0;
};

// The player's letters: those of the designers, and those that features write to him. What he has read and taken is saved by the
// letter's ID, so a letter that is written again is neither new nor pays again.
class NewsManager : public Loader::ALoadableServiceManager<NewsManager>, public INewsFeed {
public:
    static constexpr std::string_view NewsWindow = "newsWindow", TaskQueuePopup = "taskQueuePopup";  // locations
    static void Describe(Engine::TypeBuilder<NewsManager>& type);

    const std::vector<Letter>& NewsInstances() const { return _newsInstances; }
    Letter TryToGetUnopenedPopupNewsInstance(bool onlyWithEarnings = false) const;
    // Their countdown is over, and he hasn't taken what he had earned.
    std::vector<Letter> EndedLettersWithEarnings() const;
    int GetNumberOfUnresolvedNews() const;
    // There are others than before, or something has become of one.
    Utils::SafeSignal<> OnNewsChanged;

    void AddPersistentNewsEntry(NewsEntry entry) override;
    void ClearPersistentNewsEntries();
    void ClearHistory();

    // Above all other windows. None when it can't be opened.
    View::WindowDetail* OpenNewsDetailWindow(const Letter& letter, std::string_view location, bool isPopup, bool cameByItself = false);

    std::optional<DateTime> TimeOfOpening(const std::string& id) const { return Find(Data().OpenedNews(), id); }
    std::optional<DateTime> TimeOfAction(const std::string& id) const { return Find(Data().ActionCompletedNews(), id); }
    void RecordNewsInstanceOpened(const std::string& id);
    void RecordNewsActionCompleted(const std::string& id);
    void TakeBackNewsAction(const std::string& id);  // nothing came of it after all
    // Whatever becomes of letters meanwhile is told once, at its end.
    void ChangeMany(Engine::FunctionRef<void()> change);

protected:
    Engine::Task<> LoadRoutine(Loader::ProgressCallback progressCallback) override;
    void PopulateDependencies(Loader::ServiceTypes& dependencies) const override;
    void RegisterService() override;
    void UnregisterService() override;

private:
    static std::optional<DateTime> Find(const NewsSO::Times& times, const std::string& id);
    NewsSO& Data() const { return *_newsData->GetValue(); }
    void CollectNews();
    void OnSaveReplaced();
    void TryAdd(NewsEntry entry, bool isOfFeature);
    void Changed();

    Engine::Ref<NewsDataVariable> _newsData;
    Engine::Ref<NewsConfig> _config;
    std::vector<Letter> _newsInstances;
    bool _tellsLater = false;
};

}  // namespace Orvo::News
