#pragma once

#include "framework/ui/view/AViewBehaviour.h"
#include "services/Fwd.h"
#include "services/news/NewsComponents.h"

// Views for letters. All of their widgets are optional.
namespace Orvo::News {

using ToggleRef = Engine::Ref<StateControls::AToggleableBehaviour>;
using ButtonRef = Engine::Ref<Engine::Button>;
using LabelRef = Engine::Ref<Localization::LocalizeStringEvent>;

class ANewsComponentDisplay;
class NewsTimerInfoView;

// Shows all parts of one letter.
class NewsInstanceView : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<NewsInstanceView>& type);
    void SetNewsInstance(const Letter& letter);

protected:
    void OnCreate() override;

private:
    void OnVideoStarted();

    Engine::Ref<DynamicSprites::DynamicSpriteDisplay> _mainImageDisplay;
    ToggleRef _hasImageToggle;
    Engine::Ref<Utils::VideoPlayer> _videoPlayer;
    ToggleRef _isVideoNewsToggle;  // on while a video is playing
    LabelRef _title, _shortDescription, _description;
    Engine::Ref<NewsTimerInfoView> _timerView;
    ToggleRef _isNewToggle, _isAllActionsCompleted;
    std::vector<Engine::Ref<ANewsComponentDisplay>> _displays;
};

// Claims the rewards of all letters, and shows them in one window.
class ClaimAllNewsRewardsButtonController : public View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<ClaimAllNewsRewardsButtonController>& type);

protected:
    void OnCreate() override;
    void OnShow() override;

private:
    void Refresh();
    void OnClicked();

    ButtonRef _claimAllButton;
    ToggleRef _anyNewsWithRewardsAvailableToggle;
};

}  // namespace Orvo::News
