#pragma once

#include "framework/saving/containers/PersistentVariables.h"
#include "liveops/quests/QuestCategoryInstance.h"

namespace Orvo::QuestSystem {

// Several categories that are done only together.
class QuestCategoryGroup : public Core::EnhancedDataSheet {
public:
    static void Describe(Engine::TypeBuilder<QuestCategoryGroup>& type);

    bool IsCompletedAndClaimed() const;
    void ResetQuests();
    // Once a frame, after a change of any of them.
    Engine::Signal<> StateUpdated;

protected:
    void PlayModeStarted() override;
    void PlayModeEnded() override;

private:
    std::vector<Engine::Ref<AQuestCategoryDefinition>> _categories;
};

// Gives others as soon as all of a group are done: for ever, or so many times in the life of a player.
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
