#pragma once

#include "framework/saving/containers/PersistentVariables.h"
#include "liveops/quests/QuestCategoryInstance.h"

namespace Orvo::QuestSystem {

// Several categories that only count as completed together.
class QuestCategoryGroup : public Core::EnhancedDataSheet {
public:
    static void Describe(Engine::TypeBuilder<QuestCategoryGroup>& type);

    bool IsCompletedAndClaimed() const;
    void ResetQuests();
    // Sent at the end of the frame, once for each category that has changed.
    Engine::Signal<> StateUpdated;

protected:
    void PlayModeStarted() override;
    void PlayModeEnded() override { _subscriptions.End(); }

private:
    std::vector<Engine::Ref<AQuestCategoryDefinition>> _categories;  // the group is completed when all of them are completed
    Engine::Subscriptions _subscriptions;
};

// Resets all categories of a group when all their quests are completed and claimed. The total number of resets may be limited.
class QuestCategoryGroupResetController : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<QuestCategoryGroupResetController>& type);

protected:
    void OnCreate() override;

private:
    void CheckForReset();

    Engine::Ref<QuestCategoryGroup> _categoryGroup;
    int _maxResetsCount = -1;
    Engine::Ref<Saving::PersistentIntVariable> _resetsCount;
};

}  // namespace Orvo::QuestSystem
