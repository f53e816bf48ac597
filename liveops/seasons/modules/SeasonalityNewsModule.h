#pragma once

#include "liveops/seasons/ASeasonModule.h"
#include "services/news/NewsEntry.h"

namespace Orvo::Seasonality {

// Sends the player a letter when the module becomes active.
class SeasonalityNewsModule : public TimedSeasonModule {
public:
    static void Describe(Engine::TypeBuilder<SeasonalityNewsModule>& type);
    void PopulateDependencies(Loader::ServiceTypes& dependencies) const override;

protected:
    void OnStateChanged(bool isActive) override;

private:
    News::NewsTextConfig _newsText;                                      // the text of the letter
    Engine::Ref<Engine::Sprite> _picture;                                // the picture of the letter
    bool _isPopup = false;                                               // opens the letter automatically
    std::vector<std::shared_ptr<News::ANewsComponent>> _newsComponents;  // attachments, such as a reward
};

}  // namespace Orvo::Seasonality
