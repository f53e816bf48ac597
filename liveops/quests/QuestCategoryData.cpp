/*
 * Keeps the saved quests of a category and writes them as JSON without repeating unchanged work.
 * The text is cached in two parts: the dirty flag clears _text, and ChangeHistory clears
 * _historyText, so each change needs the matching one. AppendTo rebuilds a part that is empty and
 * joins both.
 */
#include "liveops/quests/QuestCategoryData.h"

#include "engine/types/Type.h"

namespace Orvo::QuestSystem {

QuestHistory& QuestCategoryData::ChangeHistory() {
    // Change the returned history at once. A reference kept past the next AppendTo would change it
    // behind the cached text.
    _historyText.clear();
    return _history;
}

void QuestCategoryData::ClearArchive() {
    ChangeHistory().Archive.clear();
    _history.ArchivedCount = 0;
}

void QuestCategoryData::Insert(std::size_t index, const Quest& quest) {
    // An index past the end appends: index 5 in a list of 3 inserts at 3.
    CurrentQuests.insert(CurrentQuests.begin() + std::min(index, CurrentQuests.size()), quest);
    if (_history.Given) ChangeHistory().Given->insert(quest->Definition());
    RegisterNode(quest.get());
}

void QuestCategoryData::Remove(const Quest& quest) {
    // The copy keeps the quest alive, because the parameter may refer to the element that is
    // erased.
    Quest removed = quest;
    std::erase(CurrentQuests, removed);
    UnregisterNode(removed.get());
    removed->Leave();
}

void QuestCategoryData::MoveToArchive(const Quest& quest, int archiveSize) {
    if (!Has(quest)) return;
    Quest archived = quest;
    Remove(archived);
    auto& archive = ChangeHistory().Archive;
    ++_history.ArchivedCount;
    archive.push_back(archived->Definition());
    // With archiveSize 50 and 51 entries, this drops the oldest one.
    if (std::ssize(archive) > archiveSize) archive.erase(archive.begin(), archive.end() - archiveSize);
}

void QuestCategoryData::AppendTo(std::string& save, const Engine::JsonSerializer& serializer) {
    if (_historyText.empty()) _historyText = serializer.Write(_history);
    if (_text.empty()) {
        _text = serializer.Write(*this);
        _text.erase(_text.rfind('}'));  // removes the closing brace, because the history follows
    }
    save.append(_text).append(R"(,"history":)").append(_historyText) += '}';
}

void QuestHistory::Describe(Engine::TypeBuilder<QuestHistory>& type) {
    type.Saved<&QuestHistory::Archive>();
    type.Saved("archived", &QuestHistory::ArchivedCount).AtLeast(0);
    type.Saved<&QuestHistory::Given>();
}
void QuestCategoryData::Describe(Engine::TypeBuilder<QuestCategoryData>& type) {
    using Self = QuestCategoryData;
    type.Saved("currQuests", &Self::CurrentQuests);
    type.Saved("rsts", &Self::ResetsCount).AtLeast(0);
    type.Saved("claims", &Self::QuestsClaimed).AtLeast(0);
    type.Saved("points", &Self::PointsClaimed).AtLeast(0);
    type.Read("history", &Self::ReadHistory);  // written by AppendTo
    type.Saved("last", &Self::LastReset);
    type.Saved("swapped", &Self::LastSwap);
}

}  // namespace Orvo::QuestSystem
