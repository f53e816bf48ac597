#pragma once

#include "framework/ui/view/AViewBehaviour.h"
#include "framework/ui/widgets/lists/DynamicStageObjectList.h"
#include "framework/ui/window/WindowBehaviours.h"
#include "services/news/NewsComponents.h"

namespace Engine {
class Button;
}
namespace Orvo::DynamicSprites {
class DynamicSpriteDisplay;
}
namespace Orvo::Localization {
class LocalizeStringEvent;
}
namespace Orvo::Rewards {
class RewardGeneratorDisplayController;
class RewardInstanceDisplayController;
}  // namespace Orvo::Rewards
namespace Orvo::StateControls {
class AMultiStateBehaviour;
class AToggleableBehaviour;
}  // namespace Orvo::StateControls
namespace Orvo::Timer {
class SimpleTimerView;
}
namespace Orvo::Utils {
class VideoPlayer;
}

// How letters are shown. Designers leave out of a view whatever they don't want to show.
namespace Orvo::News {

using ToggleRef = Engine::Ref<StateControls::AToggleableBehaviour>;
using ButtonRef = Engine::Ref<Engine::Button>;
using LabelRef = Engine::Ref<Localization::LocalizeStringEvent>;

// Shows one kind of what letters bring, and nothing of a letter without it.
class ANewsComponentDisplay : public View::AWindowBehaviour {
public:
    static void Describe(Engine::TypeBuilder<ANewsComponentDisplay>& type);
    virtual void Display(const Letter& letter) = 0;

protected:
    void SetEnabled(bool enabled) const;
    // Shows it anew when something came of it.
    bool InvokeAction(ANewsComponentWithAction* component, const Letter& letter);

private:
    ToggleRef _enabledToggle;
};

template <class TComponent>
class NewsComponentDisplay : public ANewsComponentDisplay {
public:
    void Display(const Letter& letter) final {
        _newsInstance = letter;  // keeps its component alive
        _activeComponent = ChooseComponent(*letter);
        SetEnabled(_activeComponent != nullptr);
        if (_activeComponent) DisplayComponent(*_activeComponent);
    }

protected:
    virtual TComponent* ChooseComponent(const News::NewsInstance& letter) const { return letter.TryGetComponent<TComponent>(); }
    virtual void DisplayComponent(TComponent& component) = 0;
    TComponent* ActiveComponent() const { return _activeComponent; }
    const Letter& NewsInstance() const { return _newsInstance; }

private:
    Letter _newsInstance;
    TComponent* _activeComponent = nullptr;
};

// The button that leads somewhere. Its window goes first, where that opens another one.
class ControlExpressionNewsComponentDisplay : public NewsComponentDisplay<ControlExpressionNewsComponent> {
public:
    static void Describe(Engine::TypeBuilder<ControlExpressionNewsComponentDisplay>& type);

protected:
    void OnCreate() override;
    void DisplayComponent(ControlExpressionNewsComponent& component) override;

private:
    void OnClicked();

    ButtonRef _button;
    LabelRef _buttonText;
};

class NewsImageOnlyWindowComponentDisplay : public NewsComponentDisplay<NewsImageOnlyWindowComponent> {
public:
    static void Describe(Engine::TypeBuilder<NewsImageOnlyWindowComponentDisplay>& type);

protected:
    void DisplayComponent(NewsImageOnlyWindowComponent& component) override;

private:
    Engine::Ref<DynamicSprites::DynamicSpriteDisplay> _dynamicSpriteDisplay;
};

// One reward after the other, as the player takes them.
class RewardNewsComponentDisplay : public NewsComponentDisplay<ARewardNewsComponent> {
public:
    static void Describe(Engine::TypeBuilder<RewardNewsComponentDisplay>& type);

protected:
    void OnCreate() override;
    ARewardNewsComponent* ChooseComponent(const News::NewsInstance& letter) const override;
    void DisplayComponent(ARewardNewsComponent& component) override;

private:
    void OnClicked();

    ToggleRef _claimedToggle;
    Engine::Ref<Rewards::RewardInstanceDisplayController> _rewardInstanceDisplay;
    Engine::Ref<Rewards::RewardGeneratorDisplayController> _rewardPresetDisplay;
    ButtonRef _claimButton;
};

// When it begins, or how long it goes on.
class NewsTimerInfoView : public View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<NewsTimerInfoView>& type);
    void SetNews(const Letter& letter);

protected:
    void OnShow() override;

private:
    void Refresh();

    Engine::Ref<StateControls::AMultiStateBehaviour> _state;  // by the name of the NewsTimeInfoType
    Engine::Ref<Timer::SimpleTimerView> _newsDynamicTimer;
    Letter _newsInstance;
};

// Everything of one letter.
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
    ToggleRef _isVideoNewsToggle;  // on while it plays
    LabelRef _title, _shortDescription, _description;
    Engine::Ref<NewsTimerInfoView> _timerView;
    ToggleRef _isNewToggle, _isAllActionsCompleted;
    std::vector<Engine::Ref<ANewsComponentDisplay>> _displays;
};

// A row of the list.
class NewsInstancePreviewButtonController : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<NewsInstancePreviewButtonController>& type);
    void LinkNewsInstance(const Letter& letter);

protected:
    void OnCreate() override;

private:
    void OnClicked();

    Engine::Ref<NewsInstanceView> _newsView;
    ButtonRef _button;
    Letter _newsInstance;
};

// All letters, what is new above, and older ones only when they are asked for.
class NewsInstancesPreviewsController : public View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<NewsInstancesPreviewsController>& type);

protected:
    void OnCreate() override;
    void OnShow() override;

private:
    void Refresh();
    void RefreshLater();
    void LoadMore();

    bool _limitInitialDisplay = false;
    int _displayNewsWithoutExpanding = 3;
    int _loadMoreCount = 3;
    ButtonRef _loadMoreButton;
    CustomUI::DynamicStageObjectList<NewsInstancePreviewButtonController> _newsPreviews;
    ToggleRef _noNewsAvailableToggle;
    int _loadMoreClicks = 0;
};

// Takes the rewards of all letters, and shows them in one window.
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
