#pragma once

#include "framework/ui/view/AViewBehaviour.h"
#include "framework/ui/widgets/lists/DynamicStageObjectList.h"
#include "framework/ui/window/WindowBehaviours.h"
#include "services/Fwd.h"
#include "services/news/NewsComponents.h"

// Views for letters. All of their widgets are optional.
namespace Orvo::News {

using ToggleRef = Engine::Ref<StateControls::AToggleableBehaviour>;
using ButtonRef = Engine::Ref<Engine::Button>;
using LabelRef = Engine::Ref<Localization::LocalizeStringEvent>;

// Shows one type of letter component. Hidden if the letter has none.
class ANewsComponentDisplay : public View::AWindowBehaviour {
public:
    static void Describe(Engine::TypeBuilder<ANewsComponentDisplay>& type);
    virtual void Display(const Letter& letter) = 0;

protected:
    void SetEnabled(bool enabled) const;
    // Runs the component's action, and updates the display if it had an effect.
    bool InvokeAction(ANewsComponentWithAction* component, const Letter& letter);

private:
    ToggleRef _enabledToggle;
};

template <class TComponent>
class NewsComponentDisplay : public ANewsComponentDisplay {
public:
    void Display(const Letter& letter) final {
        _newsInstance = letter;  // this reference to the letter also keeps its component alive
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

// Shows the button of a control expression. Closes the letter's window first if the expression opens another one.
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

// Shows the first unclaimed reward of a letter. After it is claimed, shows the next one.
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

// Shows the time until the letter starts or ends.
class NewsTimerInfoView : public View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<NewsTimerInfoView>& type);
    void SetNews(const Letter& letter);

protected:
    void OnShow() override;

private:
    void Refresh();

    Engine::Ref<StateControls::AMultiStateBehaviour> _state;  // its states are named after the values of NewsTimeInfoType
    Engine::Ref<Timer::SimpleTimerView> _newsDynamicTimer;
    Letter _newsInstance;
    Engine::Subscriptions _subscriptions;
};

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

// One row in the list of letters.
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

// Lists all letters, with new ones first. A button shows older letters if the list is limited.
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
