#include <fmt/format.h>

#include "engine/draw/Sprite.h"
#include "engine/types/Type.h"
#include "framework/core/game/AGame.h"
#include "framework/stats/unlockables/RequirementWait.h"
#include "liveops/seasons/SeasonFilters.h"
#include "services/news/INewsFeed.h"
#include "services/news/NewsEntry.h"

namespace Orvo::Seasonality {

// Sends the player a letter when the module becomes active. If the season isn't open yet, waits until it is.
class SeasonalityNewsModule : public TimedSeasonModule {
public:
    static void Describe(Engine::TypeBuilder<SeasonalityNewsModule>& type) {
        type.SaveName("SeasonalityNewsModule").Base<TimedSeasonModule>();
        type.Both<&SeasonalityNewsModule::_newsText>().field.Needed(
            "The letter is empty. Set a newsText, such as { \"title\": \"Seasons/NewYear\", … }.");
        type.Field<&SeasonalityNewsModule::_picture>();
        type.Both<&SeasonalityNewsModule::_isPopup, &SeasonalityNewsModule::_newsComponents>();
    }
    void PopulateDependencies(Loader::ServiceTypes& dependencies) const override { dependencies.insert(typeid(News::INewsFeed)); }
    void Terminate() override {
        TimedSeasonModule::Terminate();
        _opening.End();
    }

protected:
    void OnStateChanged(bool isActive) override {
        TimedSeasonModule::OnStateChanged(isActive);
        if (isActive) _opening.Begin(ParentSeason()->Definition()->Opening(), {this, &SeasonalityNewsModule::SendLetter});
        else _opening.End();
    }

private:
    // The letter has a fixed ID, so that it is replaced, not added again, when the game is started later. If the season is closed, its condition hides
    // the letter.
    void SendLetter() {
        auto* news = Core::AGame::Service<News::INewsFeed>();
        if (!news) return;
        DateTime start, end;
        ResolveTimeFrame(*ParentSeason(), start, end);
        News::NewsInterval interval{start, end};
        news->AddPersistentNewsEntry({.ID = fmt::format("{}_{}", ParentSeason()->IDText(), UniqueID()),
                                      .Text = _newsText,
                                      .Time = {interval, interval},
                                      .IsPopup = _isPopup,
                                      .Components = _newsComponents,
                                      .MainGraphic = _picture,
                                      .DisplayCondition = ID() ? std::make_shared<IsUniqueSeasonModuleActiveCondition>(ID()) : nullptr});
    }

    Unlockables::RequirementWait _opening;                               // waits until the season is open
    News::NewsTextConfig _newsText;                                      // the text of the letter
    Engine::Ref<Engine::Sprite> _picture;                                // the picture of the letter
    bool _isPopup = false;                                               // opens the letter automatically
    std::vector<std::shared_ptr<News::ANewsComponent>> _newsComponents;  // attachments, such as a reward
};

}  // namespace Orvo::Seasonality
