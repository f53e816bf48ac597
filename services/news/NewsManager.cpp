/*
 * Keeps the list of letters that are visible now, made from the config's letters and those that
 * features have saved. CollectNews builds the list anew when loading completes and when the saved
 * data are replaced, while single additions and removals change it in place. Times of reading and
 * acting live in the save behind Data(), so the list can be rebuilt without losing them. Changes
 * end in NotifyChanged, which updates the badge and tells listeners, unless ChangeTogether holds
 * it back.
 */
#include "services/news/NewsManager.h"

#include "engine/Log.h"
#include "engine/callbacks/Busy.h"
#include "engine/content/AssetReview.h"
#include "engine/draw/Sprite.h"
#include "engine/types/Type.h"
#include "framework/core/game/AGame.h"
#include "framework/core/loader/BaseLoaderController.h"
#include "framework/core/text/Debug.h"
#include "framework/scheduling/timers/TimerUtils.h"
#include "framework/ui/widgets/notifications/NotificationHolders.h"
#include "framework/ui/window/WindowManager.h"
#include "services/news/NewsComponents.h"

namespace Orvo::News {

using Core::AGame;
using Timer::ITimerManager;
namespace TimerUtils = Timer::TimerUtils;

Engine::Task<> NewsManager::LoadRoutine(Loader::ProgressCallback) {
    _newsData->Replaced.AddListener({this, &NewsManager::RefreshNews});
    // During the boot, waits until all services are loaded, because the conditions of letters use them.
    auto* loader = AGame::Service<Loader::IGameLoader>();
    if (loader) loader->LoadCompletedSignal().AddOnce({this, &NewsManager::RefreshNews});
    else CollectNews();
    co_return;
}

void NewsManager::RegisterService() {
    ALoadableServiceManager::RegisterService();
    RegisterAs<INewsFeed>();
    NotifyChanged();  // letters that were created before need this service to know whether they were read
}

void NewsManager::UnregisterService() {
    UnregisterAs<INewsFeed>();
    ALoadableServiceManager::UnregisterService();
}

void NewsManager::CollectNews() {
    _newsInstances.clear();
    std::vector<NewsEntry> entries = _config->AllNews();
    for (std::size_t i = 0; i < entries.size(); ++i) {
        // Adds a bonus below 0.1 that falls with the position, so that letters of equal priority
        // keep the config's order. Four letters get 0.075, 0.05, 0.025 and 0. A priority that is
        // higher by 0.1 or more still wins.
        entries[i].Priority += (1 - (i + 1.0f) / entries.size()) * 0.1f;
        TryAdd(entries[i], false);
    }
    // Expired letters leave the save before the loop below, so no NewsInstance is made for them.
    // Their timers continue between sessions and have to be removed by ID.
    for (const std::string& id : Data().RemoveExpiredNewsEntries()) AGame::The<ITimerManager>().RemoveTimer(NewsInstance::TimerID(id));
    // Works on a copy, so the moved start isn't written to the save.
    for (NewsEntry entry : Data().PersistentNewsEntries()) {
        entry.Time.MoveStartToNow();  // the start may be in the future if the clock was ahead when the letter was written
        TryAdd(entry, true);
    }
}

void NewsManager::RefreshNews() {
    CollectNews();
    NotifyChanged();
}

static bool HasKnownRewards(const NewsEntry& entry, bool isFromFeature) {
    // Components that aren't rewards pass, and so does a letter without components. One unknown
    // reward is enough to keep the whole letter out.
    return std::ranges::all_of(entry.Components, [&](const auto& component) {
        auto* reward = Engine::As<ARewardNewsComponent>(component.get());
        return !reward || reward->IsKnown(isFromFeature);
    });
}

// Takes a copy, because the display interval may be widened for the list while the save keeps the
// original one. The wide interval reaches from the default date to a day from now, and so includes
// the present. It is enough to change DisplayInterval, because it takes precedence over
// LimitedDuration.
void NewsManager::TryAdd(NewsEntry entry, bool isFromFeature) {
    // Letters with unclaimed rewards stay listed, regardless of their dates.
    if (isFromFeature && Data().HasUnclaimedReward(entry)) entry.Time.DisplayInterval = {{DateTime(), TimerUtils::UtcNow() + std::chrono::days(1)}};
    Engine::Guarded(fmt::format("Showing the letter '{}'", entry.ID), [&] {
        // A letter that can't be displayed now isn't remembered for later. It gets its next chance
        // when the list is collected or the entry is added again.
        if (!entry.ShouldBeDisplayed()) return;
        if (HasKnownRewards(entry, isFromFeature)) return _newsInstances.push_back(std::make_shared<NewsInstance>(entry, isFromFeature));
        Debug::LogWarning(
            fmt::format("[NewsManager] The letter '{}' isn't listed, because this version of the game doesn't know its reward. It needs an "
                        "update, or the reward is misspelt.",
                        entry.ID));
    });
}

void NewsManager::ChangeTogether(Engine::FunctionRef<void()> change) {
    {
        // The inner block ends before NotifyChanged is called, because NotifyChanged returns at
        // once while _delaysNotifications is set.
        Engine::Busy busy(_delaysNotifications);
        Engine::Guarded("Changing the letters", [&] { change(); });
    }
    NotifyChanged();
}

void NewsManager::NotifyChanged() {
    // The notification is dropped, not queued. ChangeTogether makes up for it with one call at its
    // end.
    if (_delaysNotifications) return;
    if (auto* badge = _config->UnresolvedNewsNotifHolder.Get()) {
        badge->SetOwnNotificationsCount(GetNumberOfUnresolvedNews());
        badge->SetOwnUnseenCount(badge->OwnNotificationsCount());  // the badge shows the number of unresolved letters
    }
    OnNewsChanged.Dispatch();
}

Letter NewsManager::TryToGetUnopenedPopupNewsInstance(bool onlyWithRewards) const {
    auto isWanted = [&](const Letter& letter) {
        // With onlyWithRewards, the save decides, and it looks only for
        // RewardInstanceNewsComponent. The first match in list order is returned, not the one with
        // the highest priority.
        return letter->Entry().IsPopup && !letter->HasBeenOpened() && (!onlyWithRewards || Data().HasUnclaimedReward(letter->Entry()));
    };
    auto found = std::ranges::find_if(_newsInstances, isWanted);
    return found == _newsInstances.end() ? nullptr : *found;
}

std::vector<Letter> NewsManager::EndedLettersWithRewards() const {
    std::vector<Letter> valid;
    std::ranges::copy_if(_newsInstances, std::back_inserter(valid), [&](const Letter& letter) {
        // Such letters are still in the list after their end because TryAdd widens the display
        // interval of letters with unclaimed rewards.
        return letter->IsFromFeature() && letter->TimeInfo() == NewsTimeInfoType::Ended && Data().HasUnclaimedReward(letter->Entry());
    });
    return valid;
}

int NewsManager::GetNumberOfUnresolvedNews() const {
    return std::ranges::count_if(_newsInstances, [](const Letter& letter) { return !letter->IsResolved(); });
}

void NewsManager::AddPersistentNewsEntry(NewsEntry entry) {
    std::erase_if(_newsInstances, [&](const Letter& letter) { return letter->ID() == entry.ID; });
    // TryAdd gets its own copy and has to run before the entry is moved into the save. An entry
    // that can't be displayed yet is saved all the same, and CollectNews can list it later.
    TryAdd(entry, true);
    Data().AddPersistentNewsEntry(std::move(entry));
    AGame::AddEOFCallback({this, &NewsManager::NotifyChanged});  // once per frame, however many letters are added
}

bool NewsManager::TryRemovePersistentNewsEntry(const std::string& id) {
    // Only letters in the save can be taken back. For the ID of a letter that exists just in the
    // config, this returns false and nobody is notified.
    if (!Data().TryRemovePersistentNewsEntry(id)) return false;
    std::erase_if(_newsInstances, [&](const Letter& letter) { return letter->ID() == id; });
    AGame::The<ITimerManager>().RemoveTimer(NewsInstance::TimerID(id));
    NotifyChanged();
    return true;
}

void NewsManager::ClearPersistentNewsEntries() {
    // The saved entries tell which letters came from features, so the list is cleaned before the
    // save is emptied.
    for (const NewsEntry& entry : Data().PersistentNewsEntries()) {
        std::erase_if(_newsInstances, [&](const Letter& letter) { return letter->ID() == entry.ID; });
    }
    Data().RemoveAllPersistentNewsEntries();
    NotifyChanged();
}

void NewsManager::ClearHistory() {
    // Only the times of reading and acting are deleted. The letters stay listed and count as
    // unread again.
    Data().ResetNewsHistory();
    NotifyChanged();
}

View::WindowDetail* NewsManager::OpenNewsDetailWindow(const Letter& letter, std::string_view location, bool isPopup, bool cameByItself) {
    View::WindowDefinition* window = nullptr;
    for (const auto& component : letter->Entry().Components) {
        // The first component that offers a window decides, and later ones aren't asked. Without
        // an offer, the config's usual window is used.
        if (component && !window) window = component->CustomWindow(*_config);
    }
    if (!window) window = _config->WindowDefinition.Get();
    NewsDetailWindowContext context{isPopup, std::string(location), letter, cameByItself};
    auto* windows = AGame::Service<View::WindowManager>();
    return windows ? windows->OpenWindowOnRoot(window, std::move(context)) : nullptr;
}

std::optional<DateTime> NewsManager::Find(const NewsSO::Times& times, const std::string& id) {
    auto time = times.find(id);
    // The explicit optional gives both branches a common type, and converts the saved UDateTime to
    // DateTime.
    return time == times.end() ? std::nullopt : std::optional<DateTime>(time->second);
}

void NewsManager::RecordNewsInstanceOpened(const std::string& id) {
    Data().RecordNewsInstanceOpened(id);
    NotifyChanged();
}

void NewsManager::RecordNewsActionCompleted(const std::string& id) {
    Data().RecordNewsActionCompleted(id);
    NotifyChanged();
}

void NewsManager::TakeBackNewsAction(const std::string& id) {
    Data().TakeBackNewsAction(id);
    NotifyChanged();
}

std::vector<NewsEntry> NewsConfig::AllNews() const {
    std::vector<NewsEntry> entries = RemoteNews;
    for (const NewsEntry& entry : News) {
        // Compares with RemoteNews, so a remote letter suppresses the game's own one. Remote A and
        // B with own B and C give A, B, C, where B is the remote one.
        if (std::ranges::find(RemoteNews, entry.ID, &NewsEntry::ID) == RemoteNews.end()) entries.push_back(entry);
    }
    return entries;
}

void NewsConfig::Describe(Engine::TypeBuilder<NewsConfig>& type) {
    using Self = NewsConfig;
    type.Field("window", &Self::WindowDefinition).Needed("Letters can't be opened. Set a window, such as data/windows/letter.");
    type.Field("imageOnlyWindow", &Self::ImageOnlyNewsWindow);
    type.Field("badge", &Self::UnresolvedNewsNotifHolder);
    type.Field<&Self::News>();
    // The name "News" in remote data fills RemoteNews. The News member, registered above, holds
    // the game's own letters and stays separate from it.
    type.Saved("News", &Self::RemoteNews).Replace();
}
void NewsManager::Describe(Engine::TypeBuilder<NewsManager>& type) {
    type.Base<ABaseServiceManager>();
    type.Field<&NewsManager::_newsData>().Needed();
    type.Field<&NewsManager::_config>().Needed();
}
static const Engine::Reviewed<NewsConfig> reviewedLetters([](const NewsConfig& config, Engine::AssetReview& review) {
    std::set<std::string> letterIDs;
    int number = 0;
    for (const NewsEntry& letter : config.News) {
        // The number advances for each letter, even one without an ID, so it matches the position:
        // the second letter is news[1].id.
        const std::string location = fmt::format("news[{}].id", number++);
        if (letter.ID.empty()) review.Report("The letter has no ID, so the game can't store that it was read. Set one.", location);
        else if (!letterIDs.insert(letter.ID).second)
            review.Report(fmt::format("Another letter has the ID '{}', too, so only one arrives. Set another ID.", letter.ID), location);
    }
});

}  // namespace Orvo::News
