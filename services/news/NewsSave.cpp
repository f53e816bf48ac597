/*
 * Changes the saved history of letters and the saved letters of features. Each change marks the
 * save as dirty, to be written at the end of the frame, and telling listeners is left to
 * NewsManager. Reading and acting are stored apart from the letters, so a removed letter leaves
 * its history behind.
 */
#include "services/news/NewsSave.h"

#include "engine/types/Type.h"
#include "framework/scheduling/timers/TimerUtils.h"
#include "services/news/NewsComponents.h"

namespace Orvo::News {

using Saving::DirtyFlag;
namespace TimerUtils = Timer::TimerUtils;

void NewsSO::RecordNewsInstanceOpened(const std::string& id) {
    // A later opening overwrites the earlier time, so a reminder is judged by the latest one.
    _openedNews[id] = TimerUtils::UtcNow();
    SetDirty(DirtyFlag::OnEndOfFrame);
}

void NewsSO::RecordNewsActionCompleted(const std::string& id) {
    _actionCompletedNews[id] = TimerUtils::UtcNow();
    SetDirty(DirtyFlag::OnEndOfFrame);
}

void NewsSO::TakeBackNewsAction(const std::string& id) {
    // Unknown IDs change nothing, so they don't cause the save to be written.
    if (_actionCompletedNews.erase(id) > 0) SetDirty(DirtyFlag::OnEndOfFrame);
}

void NewsSO::ResetNewsHistory() {
    _actionCompletedNews.clear();
    _openedNews.clear();
    SetDirty(DirtyFlag::OnEndOfFrame);
}

void NewsSO::AddPersistentNewsEntry(NewsEntry entry) {
    // The old entry is erased rather than overwritten, so a rewritten letter moves to the end.
    std::erase_if(_persistentNewsEntries, [&](const NewsEntry& other) { return other.ID == entry.ID; });
    _persistentNewsEntries.push_back(std::move(entry));
    SetDirty(DirtyFlag::OnEndOfFrame);
}

bool NewsSO::TryRemovePersistentNewsEntry(const std::string& id) {
    if (std::erase_if(_persistentNewsEntries, [&](const NewsEntry& entry) { return entry.ID == id; }) == 0) return false;
    SetDirty(DirtyFlag::OnEndOfFrame);
    return true;
}

void NewsSO::RemoveAllPersistentNewsEntries() {
    _persistentNewsEntries.clear();
    SetDirty(DirtyFlag::OnEndOfFrame);
}

bool NewsSO::HasUnclaimedReward(const NewsEntry& entry) const {
    return std::ranges::any_of(entry.Components, [&](const auto& component) {
        auto* reward = Engine::As<RewardInstanceNewsComponent>(component.get());
        // Each reward has its own claim ID within the letter. A letter with two rewards, one of
        // them claimed, still counts as unclaimed.
        return reward && !_actionCompletedNews.contains(reward->ClaimIdIn(entry));
    });
}

std::vector<std::string> NewsSO::RemoveExpiredNewsEntries() {
    std::vector<std::string> removed;
    std::erase_if(_persistentNewsEntries, [&](const NewsEntry& entry) {
        // A letter that is over but has an unclaimed reward stays. Once the reward is claimed, the
        // next call removes the letter.
        if (!entry.Time.IsOver() || HasUnclaimedReward(entry)) return false;
        // The ID is copied out, because the entry no longer exists when the caller removes its
        // timer.
        removed.push_back(entry.ID);
        return true;
    });
    if (!removed.empty()) SetDirty(DirtyFlag::OnEndOfFrame);
    return removed;
}

void NewsSO::Describe(Engine::TypeBuilder<NewsSO>& type) {
    type.Saved("ActionCompletedNews", &NewsSO::_actionCompletedNews);
    type.Saved("OpenedNews", &NewsSO::_openedNews);
    type.Saved("PersistentNewsEntries", &NewsSO::_persistentNewsEntries);
}
static const Engine::Described<NewsDataVariable> described;

}  // namespace Orvo::News
