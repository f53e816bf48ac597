/*
 * Shows letters in rows and windows, sorts them into a list, and claims their rewards together.
 * NewsInstanceView fills in texts, picture and video, then hands the letter to its timer view and
 * to the component displays, which show or hide themselves. Clicks run the actions of components
 * or open the letter through NewsManager. Changes come back through OnNewsChanged, on which the
 * list refreshes at the end of the frame and the button for claiming everything refreshes while it
 * is shown.
 */
#include "services/news/NewsViews.h"

#include "engine/types/Type.h"
#include "engine/ui/Button.h"
#include "framework/core/events/Announce.h"
#include "framework/core/game/AGame.h"
#include "framework/core/localization/LocalizeStringEvent.h"
#include "framework/core/presentation/AMultiStateBehaviour.h"
#include "framework/core/text/Debug.h"
#include "framework/economy/displays/RewardGeneratorDisplays.h"
#include "framework/ui/view/OptionalWidgets.h"
#include "framework/ui/widgets/images/DynamicSpriteDisplay.h"
#include "framework/ui/widgets/lists/DynamicStageObjectList.h"
#include "framework/ui/widgets/timers/TimerViews.h"
#include "framework/ui/window/WindowBehaviours.h"
#include "services/news/NewsManager.h"
#include "services/web/VideoPlayer.h"

namespace Orvo::News {

using Core::AGame;
using View::SetToggle;

// Components of letters

// Shows one type of letter component. Hidden if the letter has none.
class ANewsComponentDisplay : public View::AWindowBehaviour {
public:
    static void Describe(Engine::TypeBuilder<ANewsComponentDisplay>& type) {
        type.Base<AViewBehaviour>().Field("enabledToggle", &ANewsComponentDisplay::_enabledToggle);
    }
    virtual void Display(const Letter& letter) = 0;

protected:
    void SetEnabled(bool enabled) const { SetToggle(_enabledToggle, enabled); }

    // Runs the component's action, and updates the display if it had an effect.
    bool InvokeAction(ANewsComponentWithAction* component, const Letter& letter) {
        // Callers pass a reference to this display's own member, which may change during the
        // action. The copy keeps the letter, and with it the component, alive until the end.
        Letter current = letter;
        // The ID is taken before the action, because the action may destroy this display, for
        // example by closing its window. After that, no member may be used, and only the ID can
        // tell.
        Engine::ObjectId self = Id();
        if (!component || !component->InvokeAction(current)) return false;
        // Displays the letter from the start, so the component is chosen anew. That is how a
        // reward display moves on to the next unclaimed reward.
        if (!self.HasEnded()) Display(current);
        return true;
    }

private:
    ToggleRef _enabledToggle;
};

template <class TComponent>
class NewsComponentDisplay : public ANewsComponentDisplay {
public:
    // Stores the letter before calling DisplayComponent, because subclasses read NewsInstance()
    // there. It is final, so subclasses adapt it only through ChooseComponent and
    // DisplayComponent. The letter must not be null.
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
    // A plain pointer into _newsInstance, null if the letter has no fitting component. It is valid
    // only as long as that letter is held, so Display sets both together.
    TComponent* _activeComponent = nullptr;
};

// Shows the button of a control expression. Closes the letter's window first if the expression opens another one.
class ControlExpressionNewsComponentDisplay : public NewsComponentDisplay<ControlExpressionNewsComponent> {
public:
    static void Describe(Engine::TypeBuilder<ControlExpressionNewsComponentDisplay>& type) {
        type.Base<ANewsComponentDisplay>();
        type.Field<&ControlExpressionNewsComponentDisplay::_button>().Needed();
        type.Field<&ControlExpressionNewsComponentDisplay::_buttonText>();
    }

protected:
    void OnCreate() override {
        NewsComponentDisplay::OnCreate();
        _button->Clicked.AddListener({this, &ControlExpressionNewsComponentDisplay::OnClicked});
    }
    void DisplayComponent(ControlExpressionNewsComponent& component) override {
        if (_buttonText) _buttonText->SetTerm(component.ButtonText());
    }

private:
    void OnClicked() {
        // Display leaves the component null if the letter has none, and it is null before the
        // first letter, too.
        if (!ActiveComponent()) return Debug::LogError("Clicked on control expression button without active component", this);
        if (ActiveComponent()->ShouldCloseWindowOnInvoke()) CloseWindow(false);
        InvokeAction(ActiveComponent(), NewsInstance());
    }

    ButtonRef _button;
    LabelRef _buttonText;
};

class NewsImageOnlyWindowComponentDisplay : public NewsComponentDisplay<NewsImageOnlyWindowComponent> {
public:
    static void Describe(Engine::TypeBuilder<NewsImageOnlyWindowComponentDisplay>& type) {
        type.Base<ANewsComponentDisplay>().Field("image", &NewsImageOnlyWindowComponentDisplay::_dynamicSpriteDisplay).Needed();
    }

protected:
    // The picture comes from the component, not from the letter's MainGraphic.
    void DisplayComponent(NewsImageOnlyWindowComponent& component) override { _dynamicSpriteDisplay->SetDynamicSprite(component.MainImage()); }

private:
    Engine::Ref<DynamicSprites::DynamicSpriteDisplay> _dynamicSpriteDisplay;
};

// Shows the first unclaimed reward of a letter. After it is claimed, shows the next one.
class RewardNewsComponentDisplay : public NewsComponentDisplay<ARewardNewsComponent> {
public:
    static void Describe(Engine::TypeBuilder<RewardNewsComponentDisplay>& type) {
        type.Base<ANewsComponentDisplay>();
        type.Field<&RewardNewsComponentDisplay::_claimedToggle>();
        type.Field<&RewardNewsComponentDisplay::_rewardInstanceDisplay>().FormerName("rewardDisplay");
        type.Fields<&RewardNewsComponentDisplay::_rewardPresetDisplay, &RewardNewsComponentDisplay::_claimButton>();
    }

protected:
    void OnCreate() override {
        NewsComponentDisplay::OnCreate();
        if (_claimButton) _claimButton->Clicked.AddListener({this, &RewardNewsComponentDisplay::OnClicked});
    }
    ARewardNewsComponent* ChooseComponent(const News::NewsInstance& letter) const override {
        auto* unclaimed = ARewardNewsComponent::TryGetUnclaimed(letter);
        // If everything is claimed, falls back to the first reward, so that it stays visible with
        // the claimed toggle on. With A claimed and B open, B is shown; once B is claimed, A is
        // shown as claimed.
        return unclaimed ? unclaimed : letter.TryGetComponent<ARewardNewsComponent>();
    }

    void DisplayComponent(ARewardNewsComponent& component) override {
        SetToggle(_claimedToggle, component.IsClaimed(*NewsInstance()));
        // Both displays are emptied first, because the reward shown before may have been of the
        // other kind and would otherwise remain beside the new one.
        if (_rewardInstanceDisplay) _rewardInstanceDisplay->CleanDisplay();
        if (_rewardPresetDisplay) _rewardPresetDisplay->CleanDisplay();
        auto* instance = Engine::As<RewardInstanceNewsComponent>(&component);
        auto* preset = Engine::As<RewardPresetNewsComponent>(&component);
        // A component that fits neither type, or an instance without a reward, leaves both
        // displays empty.
        if (instance && instance->Reward() && _rewardInstanceDisplay) _rewardInstanceDisplay->SetRewardInstance(instance->Reward());
        if (preset && _rewardPresetDisplay) _rewardPresetDisplay->DisplayReward(preset->RewardPresets());
    }

private:
    // No check for null is needed here, because InvokeAction returns false without a component.
    void OnClicked() { InvokeAction(ActiveComponent(), NewsInstance()); }

    ToggleRef _claimedToggle;
    Engine::Ref<Rewards::RewardInstanceDisplayController> _rewardInstanceDisplay;
    Engine::Ref<Rewards::RewardGeneratorDisplayController> _rewardPresetDisplay;
    ButtonRef _claimButton;
};

// A letter

// Shows the time until the letter starts or ends.
class NewsTimerInfoView : public View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<NewsTimerInfoView>& type) {
        type.Base<AViewBehaviour>();
        type.Field<&NewsTimerInfoView::_state>().Needed().Shows<NewsTimeInfoType>();
        type.Field("timer", &NewsTimerInfoView::_newsDynamicTimer).Needed();
    }

    void SetNews(const Letter& letter) {
        _newsInstance = letter;
        // The view can be given another letter, so it stops listening to the former one first.
        // Otherwise signals of both letters would refresh it.
        _subscriptions.End();
        _subscriptions.Listen(letter->OnTimerChanged, {this, &NewsTimerInfoView::Refresh});
        // Using an action may claim the last reward, which ends the countdown in this view
        // although the letter's dates haven't changed.
        _subscriptions.Listen(letter->ActionInvoked, {this, &NewsTimerInfoView::Refresh});
        Refresh();
    }

protected:
    void OnShow() override {
        AViewBehaviour::OnShow();
        // The state depends on the clock and may have changed since SetNews.
        Refresh();
    }

private:
    void Refresh() {
        // The view may be shown before it gets a letter.
        if (!_newsInstance) return;
        // Once all rewards are claimed, the end no longer matters to the player. A letter that
        // ends in two hours shows EndsIn until then, and None afterwards. Letters without a reward
        // keep their countdown.
        bool isClaimed = _newsInstance->TryGetComponent<ARewardNewsComponent>() && _newsInstance->AllActionsCompleted();
        NewsTimeInfoType info = isClaimed ? NewsTimeInfoType::None : _newsInstance->TimeInfo();
        _state->ApplyState(info);
        // This is the timer that NewsInstance runs, first to the start and then to the end, so the
        // view needs no dates of its own.
        if (info != NewsTimeInfoType::None) _newsDynamicTimer->SetTimerID(_newsInstance->TimerID());
    }

    Engine::Ref<StateControls::AMultiStateBehaviour> _state;  // its states are named after the values of NewsTimeInfoType
    Engine::Ref<Timer::SimpleTimerView> _newsDynamicTimer;
    Letter _newsInstance;
    Engine::Subscriptions _subscriptions;
};

void NewsInstanceView::OnCreate() {
    if (_videoPlayer) _videoPlayer->Started.AddListener({this, &NewsInstanceView::OnVideoStarted});
}

// The video may start only after SetNewsInstance has asked IsPlaying, so the toggle is turned on
// here as well.
void NewsInstanceView::OnVideoStarted() { SetToggle(_isVideoNewsToggle, true); }

// Fills the view completely for the given letter, which must not be null. Views are reused for
// other letters, so values are also set when they are empty or false. Texts, image, video player
// and timer view are optional and are skipped if the layout lacks them.
void NewsInstanceView::SetNewsInstance(const Letter& letter) {
    const NewsTextConfig& text = letter->Entry().Text;
    if (_title) _title->SetTerm(text.WithParameters(text.Title));
    if (_shortDescription) _shortDescription->SetTerm(text.WithParameters(text.ShortText));
    if (_description) _description->SetTerm(text.WithParameters(text.Description));
    SetToggle(_isNewToggle, !letter->HasBeenOpened());
    SetToggle(_isAllActionsCompleted, letter->AllActionsCompleted());
    auto image = letter->MainGraphic();
    SetToggle(_hasImageToggle, image != nullptr);
    // A null image is passed on, too, so that the picture of the former letter doesn't remain.
    if (_mainImageDisplay) _mainImageDisplay->SetDynamicSprite(image);
    if (_videoPlayer) _videoPlayer->Play(letter->Entry().VideoUrl);
    // Asked only after Play, so that the answer refers to this letter's video and not to the
    // former one.
    SetToggle(_isVideoNewsToggle, _videoPlayer && _videoPlayer->IsPlaying());
    if (_timerView) _timerView->SetNews(letter);
    // Each display gets the letter, even if it has no component for it, because that is how the
    // display learns to hide itself.
    for (const auto& display : _displays) display->Display(letter);
}

// The list

// A row in the list of letters.
class NewsInstancePreviewButtonController : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<NewsInstancePreviewButtonController>& type) {
        type.Field<&NewsInstancePreviewButtonController::_newsView>().Needed();
        type.Field<&NewsInstancePreviewButtonController::_button>().Needed();
    }
    void LinkNewsInstance(const Letter& letter) {
        _newsInstance = letter;
        _newsView->SetNewsInstance(letter);
    }

protected:
    void OnCreate() override { _button->Clicked.AddListener({this, &NewsInstancePreviewButtonController::OnClicked}); }

private:
    // Copies the letter, because a listener may assign another one to this row.
    void OnClicked() {
        auto* feed = AGame::Service<NewsManager>();
        Letter letter = _newsInstance;
        if (!feed || !letter) return;
        // Other letters are only opened here. Recording them as read isn't done by this row.
        if (!letter->Entry().IsDirectAction) {
            feed->OpenNewsDetailWindow(letter, NewsManager::NewsWindow, false);
            return;
        }
        NewsInteractionEvent event{.NewsID = letter->ID(), .Location = std::string(NewsManager::NewsWindow)};
        for (const auto& component : letter->Entry().Components) {
            auto* action = Engine::As<ANewsComponentWithAction>(component.get());
            // Runs all actions of the letter, even after one had no effect. The event reports an
            // invoked action if at least one of them had an effect.
            if (action && action->InvokeAction(letter)) event.ActionInvoked = true;
        }
        // Recorded even if no action had an effect, so the letter stops counting as new after the
        // tap. Uses the local copy, because the actions above may already have refreshed the list
        // and changed this row.
        feed->RecordNewsInstanceOpened(letter->ID());
        Core::Announce("Letters were used", event);
    }

    Engine::Ref<NewsInstanceView> _newsView;
    ButtonRef _button;
    Letter _newsInstance;
};

// Sorts unopened letters first, then those with unclaimed rewards.
static std::vector<Letter> InOrder(std::vector<Letter> letters) {
    // Holds the sort keys of a letter. They are read once before sorting, because HasBeenOpened
    // can change with time through a reminder, and a comparison that changes midway would break
    // the sort.
    struct SortedLetter {
        bool hasBeenOpened, isResolved;
        float priority;
        DateTime start, displayStart;
        Letter letter;
    };
    std::vector<SortedLetter> places;
    for (Letter& letter : letters) {
        const NewsTimeConfig& time = letter->Entry().Time;
        // A missing interval gives the default date, so the letter comes after those with a later
        // start if their priorities are equal.
        auto start = [](const auto& interval) { return interval ? DataStructures::DateTimeExtensions::ConvertToUtc(interval->Start) : DateTime(); };
        places.push_back(
            {letter->HasBeenOpened(), letter->IsResolved(), letter->Priority(), start(time.LimitedDuration), start(time.DisplayInterval), letter});
    }
    // For the flags, false comes first. For priority and dates, a and b are swapped, so that the
    // highest and latest come first. An unread letter with priority 0 precedes a read one with
    // priority 5, and of two unread letters, 5 precedes 1. CollectNews makes equal priorities in
    // the config differ slightly, so dates matter mainly for letters of features. Complete ties
    // keep their order.
    std::ranges::stable_sort(places, [](const SortedLetter& a, const SortedLetter& b) {
        return std::tie(a.hasBeenOpened, a.isResolved, b.priority, b.start, b.displayStart) <
               std::tie(b.hasBeenOpened, b.isResolved, a.priority, a.start, a.displayStart);
    });
    // Overwrites the list in place. There is exactly one place for each letter, so the size fits.
    std::ranges::transform(places, letters.begin(), &SortedLetter::letter);
    return letters;
}

// Lists all letters, with new ones first. A button shows older letters if the list is limited.
class NewsInstancesPreviewsController : public View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<NewsInstancesPreviewsController>& type) {
        using Self = NewsInstancesPreviewsController;
        type.Base<AViewBehaviour>();
        type.Fields<&Self::_limitInitialDisplay, &Self::_displayNewsWithoutExpanding, &Self::_loadMoreCount, &Self::_loadMoreButton>();
        type.Field("previews", &Self::_newsPreviews);
        type.Field<&Self::_noNewsAvailableToggle>();
    }

protected:
    void OnCreate() override {
        AViewBehaviour::OnCreate();
        if (_loadMoreButton) _loadMoreButton->Clicked.AddListener({this, &NewsInstancesPreviewsController::LoadMore});
        if (auto* feed = AGame::Service<NewsManager>()) feed->OnNewsChanged.AddListener({this, &NewsInstancesPreviewsController::RefreshLater});
        Refresh();  // OnShow would be too late, because views can't be added while they are being shown
    }

    void OnShow() override {
        AViewBehaviour::OnShow();
        // Reminders and end dates take effect with time and without a notification, so the order
        // may be outdated when the list is shown again.
        Refresh();
    }

private:
    void Refresh() {
        auto* feed = AGame::Service<NewsManager>();
        if (!feed) return;
        std::vector<Letter> letters = InOrder(feed->NewsInstances());
        int total = static_cast<int>(letters.size());
        // With 8 letters, 3 shown at first and 3 more per click, the list shows 3, then 6, then 8,
        // because the total caps the 9 that two clicks would give.
        int visibleCount = _limitInitialDisplay ? std::min(total, _displayNewsWithoutExpanding + _loadMoreCount * _loadMoreClicks) : total;
        SetToggle(_noNewsAvailableToggle, letters.empty());
        // Adjusts the number of rows before the loop accesses them by index.
        _newsPreviews.UpdateActiveStates(visibleCount);
        for (int i = 0; i < visibleCount; ++i) _newsPreviews[i].LinkNewsInstance(letters[i]);
        if (!_loadMoreButton) return;
        // The button disappears as soon as no letters are left to show, and returns if new ones
        // exceed the limit.
        _loadMoreButton->GetObject().SetActive(visibleCount < total);
        // Rows may have been added behind the button, so it is moved to the end again on each
        // refresh.
        _loadMoreButton->GetObject().SetAsLastSibling();
    }

    // Refreshes the list at the end of the frame, so that many changes cause a single refresh.
    void RefreshLater() { AGame::AddEOFCallback({this, &NewsInstancesPreviewsController::Refresh}); }
    void LoadMore() {
        // Clicks are counted instead of rows, so an expanded list stays expanded when letters are
        // added or removed.
        ++_loadMoreClicks;
        Refresh();
    }

    bool _limitInitialDisplay = false;
    int _displayNewsWithoutExpanding = 3;
    int _loadMoreCount = 3;
    ButtonRef _loadMoreButton;
    CustomUI::DynamicStageObjectList<NewsInstancePreviewButtonController> _newsPreviews;
    ToggleRef _noNewsAvailableToggle;
    int _loadMoreClicks = 0;
};

// All letters

void ClaimAllNewsRewardsButtonController::OnCreate() {
    AViewBehaviour::OnCreate();
    _claimAllButton->Clicked.AddListener({this, &ClaimAllNewsRewardsButtonController::OnClicked});
}

void ClaimAllNewsRewardsButtonController::OnShow() {
    AViewBehaviour::OnShow();
    if (auto* feed = AGame::Service<NewsManager>()) ListenWhileShown(feed->OnNewsChanged, {this, &ClaimAllNewsRewardsButtonController::Refresh});
    // Changes made while the button was hidden weren't heard, so it catches up here.
    Refresh();
}

void ClaimAllNewsRewardsButtonController::Refresh() {
    auto* feed = AGame::Service<NewsManager>();
    auto hasReward = [](const Letter& letter) { return ARewardNewsComponent::TryGetUnclaimed(*letter) != nullptr; };
    // Without the service there is nothing to claim, and the button is disabled.
    bool isAnyAvailable = feed && std::ranges::any_of(feed->NewsInstances(), hasReward);
    SetToggle(_anyNewsWithRewardsAvailableToggle, isAnyAvailable);
    _claimAllButton->SetInteractable(isAnyAvailable);
}

// Claims the rewards of all listed letters and shows them in one window. With five letters, two of
// them with rewards, both rewards are collected in one object, two letters are recorded as read,
// and a single event with Count 2 is announced.
void ClaimAllNewsRewardsButtonController::OnClicked() {
    auto* feed = AGame::Service<NewsManager>();
    if (!feed) return;
    // Shared, because the claim window receives these objects and may outlive this call.
    auto rewards = std::make_shared<Rewards::MultiRewardInstance>();
    auto claimResult = std::make_shared<Rewards::ClaimResultContext>();
    AllNewsRewardsClaimedEvent event;
    auto claim = [&](const Letter& letter) {
        // Letters from which nothing was claimed are neither recorded as read nor counted.
        if (ARewardNewsComponent::InvokeAllSilently(letter, *rewards, *claimResult) == 0) return;
        feed->RecordNewsInstanceOpened(letter->ID());
        ++event.Count;
    };
    // Iterates over a copy of the list, because claiming may add or remove letters, which would
    // invalidate the iteration. ChangeTogether turns the notifications of all these letters into
    // one, sent before the claim window opens.
    feed->ChangeTogether([&] { std::ranges::for_each(std::vector(feed->NewsInstances()), claim); });
    // Nothing may be left to claim if the click arrives late. Then there is no empty window and no
    // event.
    if (event.Count == 0) return;
    AGame::The<Rewards::IGlobalRewardClaimer>().OpenClaimWindow({rewards, claimResult, nullptr});
    Core::Announce("Letters were used", event);
}

void NewsInstanceView::Describe(Engine::TypeBuilder<NewsInstanceView>& type) {
    using Self = NewsInstanceView;
    type.Field("image", &Self::_mainImageDisplay);
    type.Fields<&Self::_hasImageToggle, &Self::_videoPlayer, &Self::_isVideoNewsToggle, &Self::_title, &Self::_shortDescription,
                &Self::_description>();
    type.Field("timer", &Self::_timerView);
    type.Fields<&Self::_isNewToggle, &Self::_isAllActionsCompleted, &Self::_displays>();
}
void ClaimAllNewsRewardsButtonController::Describe(Engine::TypeBuilder<ClaimAllNewsRewardsButtonController>& type) {
    type.Base<AViewBehaviour>();
    type.Field<&ClaimAllNewsRewardsButtonController::_claimAllButton>().Needed();
    type.Field("availableToggle", &ClaimAllNewsRewardsButtonController::_anyNewsWithRewardsAvailableToggle);
}

}  // namespace Orvo::News
