#pragma once

#include "framework/core/time/UDateTime.h"
#include "liveops/quests/QuestInstance.h"

namespace Orvo::QuestSystem {

// The former quests of a category. They are saved separately, because the list may be long and rarely changes.
struct QuestHistory {
    using Definition = Engine::Ref<AQuestDefinition>;
    static void Describe(Engine::TypeBuilder<QuestHistory>& type);

    std::vector<Definition> Archive;            // recent quests, the latest last
    int ArchivedCount = 0;                      // the number of all former quests
    std::optional<std::set<Definition>> Given;  // all quests that the player got since the last reset; only set if each quest may appear only once
};

// Saved data of a category.
class QuestCategoryData : public Saving::APersistentSaveNode {
public:
    static void Describe(Engine::TypeBuilder<QuestCategoryData>& type);
    QuestCategoryData() { AddDirtyFlagChangeListener({this, &QuestCategoryData::OnDirty}); }
    void OnRegistered() override { RegisterNodes(CurrentQuests); }
    void OnUnregistered() override { UnregisterNodes(CurrentQuests); }
    void Insert(std::size_t index, const Quest& quest);
    void Remove(const Quest& quest);
    void MoveToArchive(const Quest& quest, int archiveSize);
    bool Has(const Quest& quest) const { return std::ranges::count(CurrentQuests, quest); }
    const QuestHistory& History() const { return _history; }
    QuestHistory& ChangeHistory();
    void ClearArchive();

    // Appends the saved form of this object. Only serializes what has changed since the last call.
    void AppendTo(std::string& save, const Engine::JsonSerializer& serializer);

    Quests CurrentQuests;
    int ResetsCount = 0;
    std::int64_t QuestsClaimed = 0, PointsClaimed = 0;  // the total numbers of all claimed quests and of their points
    std::optional<DataStructures::UDateTime> LastReset, LastSwap;

private:
    void OnDirty(Saving::DirtyFlag) { _text.clear(); }
    void ReadHistory(QuestHistory history) { _history = std::move(history); }

    QuestHistory _history;
    std::string _text, _historyText;
};

}  // namespace Orvo::QuestSystem
