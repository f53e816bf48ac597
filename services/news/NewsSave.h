#pragma once

#include "framework/saving/containers/ReplaceableVariable.h"
#include "services/news/NewsEntry.h"

namespace Orvo::News {

// Which letters the player has read, what he has taken from them, and those that features wrote to him.
class NewsSO : public Saving::APersistentVariableSaveObjectDirty {
public:
    using Times = std::map<std::string, DataStructures::UDateTime>;  // by the ID of the letter
    static void Describe(Engine::TypeBuilder<NewsSO>& type);

    const Times& OpenedNews() const { return _openedNews; }
    const Times& ActionCompletedNews() const { return _actionCompletedNews; }
    void RecordNewsInstanceOpened(const std::string& id);
    void RecordNewsActionCompleted(const std::string& id);
    void TakeBackNewsAction(const std::string& id);
    void ResetNewsHistory();

    const std::vector<NewsEntry>& PersistentNewsEntries() const { return _persistentNewsEntries; }
    void AddPersistentNewsEntry(NewsEntry entry);  // in place of one with its ID
    void RemoveAllPersistentNewsEntries();
    // Of a feature. That stays until it is his, whatever the clock says.
    bool HoldsEarnings(const NewsEntry& entry) const;
    // What is over. Gives the IDs.
    std::vector<std::string> RemoveExpiredNewsEntries();

private:
    Times _actionCompletedNews;
    Times _openedNews;
    std::vector<NewsEntry> _persistentNewsEntries;
};

class NewsDataVariable : public Saving::AReplaceableVariable<NewsSO> {};

}  // namespace Orvo::News
