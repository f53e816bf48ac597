#pragma once

#include "framework/saving/containers/ReplaceableVariable.h"
#include "services/news/NewsEntry.h"

namespace Orvo::News {

// Stores which letters were read, which actions were completed, and the letters that features wrote.
class NewsSO : public Saving::APersistentVariableSaveObjectDirty {
public:
    using Times = std::map<std::string, DataStructures::UDateTime>;  // dates by the ID of the letter
    static void Describe(Engine::TypeBuilder<NewsSO>& type);

    const Times& OpenedNews() const { return _openedNews; }
    const Times& ActionCompletedNews() const { return _actionCompletedNews; }
    void RecordNewsInstanceOpened(const std::string& id);
    void RecordNewsActionCompleted(const std::string& id);
    void TakeBackNewsAction(const std::string& id);
    void ResetNewsHistory();

    const std::vector<NewsEntry>& PersistentNewsEntries() const { return _persistentNewsEntries; }
    void AddPersistentNewsEntry(NewsEntry entry);  // replaces an entry with the same ID
    bool TryRemovePersistentNewsEntry(const std::string& id);
    void RemoveAllPersistentNewsEntries();
    // Returns whether the letter contains an unclaimed reward. Such a letter isn't deleted when its time is over.
    bool HasUnclaimedReward(const NewsEntry& entry) const;
    // Removes entries whose time is over, except those with an unclaimed reward, and returns their IDs.
    std::vector<std::string> RemoveExpiredNewsEntries();

private:
    Times _actionCompletedNews;
    Times _openedNews;
    std::vector<NewsEntry> _persistentNewsEntries;
};

class NewsDataVariable : public Saving::AReplaceableVariable<NewsSO> {};

}  // namespace Orvo::News
