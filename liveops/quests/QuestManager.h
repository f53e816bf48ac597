#pragma once

#include "framework/core/loader/ALoadableServiceManager.h"
#include "framework/saving/containers/ReplaceableVariable.h"
#include "liveops/quests/QuestCategoryInstance.h"
#include "liveops/seasons/modules/IModuleWithMoney.h"

namespace Entities::Level {
struct RunEndedEvent;
}
namespace Orvo::NotificationIcons {
class GlobalNotificationHolder;
}
namespace Orvo::Seasonality {
enum class SeasonState;
class SeasonInstance;
class SeasonalityManager;
}  // namespace Orvo::Seasonality

namespace Orvo::QuestSystem {

// The quests of all categories. See docs/quests.md.
class QuestsSave : public Saving::APersistentSaveRoot {
public:
    static void Describe(Engine::TypeBuilder<QuestsSave>& type);
    void Initialize() override;
    std::shared_ptr<QuestCategoryData> CategoryData(const std::string& category);
    const std::map<std::string, std::shared_ptr<QuestCategoryData>>& Categories() const { return _categories; }

private:
    std::map<std::string, std::shared_ptr<QuestCategoryData>> _categories;
};

class QuestsDataVariable : public Saving::TellsWhenReplaced<Saving::APersistentTreeVariable<QuestsSave>> {
protected:
    std::string SerializeData(const Engine::JsonSerializer& serializer) override;
};

// Has the categories that are on, and tells by badges where something waits for the player.
class QuestManager : public Loader::ALoadableServiceManager<QuestManager> {
public:
    static void Describe(Engine::TypeBuilder<QuestManager>& type);

    const std::vector<Engine::Ref<AQuestCategoryDefinition>>& QuestCategories() const { return _categories; }
    // For those that come and go, such as a season's. One that is there already stays as it is.
    void AddQuestCategory(AQuestCategoryDefinition& category);
    // Its quests go, whether it was there or not, and the next time it begins anew. What was earned comes by letter, except for money of the season.
    void EndQuestCategory(AQuestCategoryDefinition& category, const Seasonality::SeasonMoney& money = {});

    // These are the categories'.
    std::shared_ptr<QuestCategoryData> DataOf(const AQuestCategoryDefinition& category) const;
    void ResetIfDue(AQuestCategoryDefinition& category);

protected:
    Engine::Task<> LoadRoutine(Loader::ProgressCallback) override;
    void PopulateDependencies(Loader::ServiceTypes& dependencies) const override;
    void OnDestroy() override;

private:
    struct Badge {
        static void Describe(Engine::TypeBuilder<Badge>& type);
        Engine::Ref<AQuestCategoryDefinition> Category;
        Engine::Ref<NotificationIcons::GlobalNotificationHolder> Holder;
        bool CountsNew = false;
        bool CountsClaimable = true;
        std::shared_ptr<Unlockables::IRequirement> Requirement;  // it is off while this isn't met
    };
    void BeginWithSeasons(Seasonality::SeasonalityManager& seasons);
    void Begin(AQuestCategoryDefinition& category);
    void OnSaveReplaced();
    void OnSeasonsRefreshed();
    void OnSeasonStateChanged(Seasonality::SeasonInstance&, Seasonality::SeasonState);
    void OnRunEnded(const Entities::Level::RunEndedEvent&);
    void TakeWhatHasOpened();
    void UpdateBadges();
    void NoteDayOfOpening();
    bool Has(const AQuestCategoryDefinition& category) const {
        return std::ranges::count(_categories, &category, &Engine::Ref<AQuestCategoryDefinition>::Get);
    }

    std::vector<Engine::Ref<AQuestCategoryDefinition>> _categories;
    std::vector<Badge> _badges;
    Engine::Ref<QuestsDataVariable> _data;
    std::shared_ptr<Unlockables::IRequirement> _opening;
    Engine::Ref<Saving::PersistentIntVariable> _dayOfOpening;  // the number of the player's day on which that was met first; below 0 until then
};

}  // namespace Orvo::QuestSystem
