#pragma once

#include "framework/core/time/UDateTime.h"
#include "liveops/quests/QuestInstance.h"

namespace Orvo::QuestSystem {

// The quests that a category had. It may grow long and seldom changes.
struct QuestHistory {
    using Definition = Engine::Ref<AQuestDefinition>;
    static void Describe(Engine::TypeBuilder<QuestHistory>& type);

    std::vector<Definition> Archive;            // those that went lately, the latest last
    int ArchivedCount = 0;                      // all that ever went
    std::optional<std::set<Definition>> Given;  // since the last reset, where each comes only once
};

// What is saved of a category.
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

    // Adds itself as it stands in the save. Only what has changed since is written anew.
    void AppendTo(std::string& save, const Engine::JsonSerializer& serializer);

    Quests CurrentQuests;
    int ResetsCount = 0;
    std::int64_t QuestsClaimed = 0, PointsClaimed = 0;  // ever
    std::optional<DataStructures::UDateTime> LastReset, LastSwap;
    std::optional<DataStructures::UDateTime> NextReset;  // in older saves, in place of the last one

private:
    void OnDirty(Saving::DirtyFlag) { _text.clear(); }
    void ReadHistory(QuestHistory history) { _history = std::move(history); }
    void ReadArchive(std::vector<QuestHistory::Definition> archive) { _history.Archive = std::move(archive); }
    void ReadNextReset(DataStructures::UDateTime next) { NextReset = next; }

    QuestHistory _history;
    std::string _text, _historyText;
};

}  // namespace Orvo::QuestSystem
