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
    News::NewsTextConfig _newsText;
    Engine::Ref<Engine::Sprite> _picture;
    bool _isPopup = false;
    std::vector<std::shared_ptr<News::ANewsComponent>> _newsComponents;
};

}  // namespace Orvo::Seasonality
