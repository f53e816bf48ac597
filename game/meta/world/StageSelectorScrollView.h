#pragma once

#include "engine/tween/Ease.h"
#include "framework/ui/widgets/scrolling/Carousel.h"
#include "game/meta/world/StageDiffModeSwitcher.h"
#include "game/meta/world/StageInstance.h"

namespace Entities::WorldProgress {

class StageDisplay;

// The content of one cell of the carousel.
struct StageScrollerItemData {
    std::shared_ptr<Level::StageInstance> Stage;  // null for the last cell, which shows an unknown stage
    bool IsHardModeUnlocked = false;
    std::shared_ptr<StageScrollerContext> Context;
};

class StageSelectorItemDisplay : public Engine::Component, public Orvo::CustomUI::ICarouselCell {
public:
    static void Describe(Engine::TypeBuilder<StageSelectorItemDisplay>& type);

    void UpdateContent(const StageScrollerItemData& item);
    void UpdatePosition(float position) override;
    float DistanceFromCenter() const { return std::abs(_position - 0.5f); }
    Engine::Task<> TryPlayChestArrivalAnimations(std::stop_token cancellation);
    // Returns the index of the claimable chest at a point of the screen, or -1 if there is none.
    int ClaimableChestAt(const Engine::Vector2& screenPoint) const;
    // Returns the button for Hard mode, so that tutorials can point at it, or null if there is no mode switcher.
    Engine::RectTransform* HardModeFeatureTarget() const;

protected:
    void OnCreate() override;
    void OnEnable() override { UpdatePosition(_position); }

private:
    void OnStageModeChanged(StageDiffMode mode);
    void ShowChestNotifications();

    Engine::Ref<StageDisplay> _stageDisplay;
    Engine::Ref<Engine::AnimationClip> _animation;  // sets the layout of the cell for each position in the carousel
    Engine::Ref<Orvo::StateControls::AToggleableBehaviour> _unknownToggle;
    Engine::Ref<StageDiffModeSwitcher> _stageModeSwitcher;

    float _position = 0.5f;
    StageScrollerItemData _item;
    Engine::Subscriptions _itemSubscriptions;
};

// A carousel of stages. The stage in the middle is selected.
class StageSelectorScrollView : public Orvo::CustomUI::ACarouselView {
public:
    using Items = std::vector<StageScrollerItemData>;
    using Stage = std::shared_ptr<Level::StageInstance>;
    static void Describe(Engine::TypeBuilder<StageSelectorScrollView>& type);

    // Replaces the items. If scrollTo isn't null, jumps to it without notifying listeners.
    void UpdateData(Items items, Stage scrollTo);
    // Jumps to the stage. Does nothing if the carousel doesn't contain it.
    void SetStage(const Stage& stage);

    int CurrentCellIndex() const { return _currentCellIndex; }
    // Returns the item in the middle of the carousel, or null if there is none.
    const StageScrollerItemData* CurrentStage() const;
    Engine::Signal<const StageScrollerItemData*> CurrentStageChanged;
    StageSelectorItemDisplay* TryGetCurrentCellDisplay() const;

    Engine::Tween& ScrollToIndex(int index);

protected:
    void OnCreate() override;
    int ItemCount() const override { return static_cast<int>(_items.size()); }
    void ShowItem(int index, Engine::StageObject& cell) override;
    void OnScrolled(float position) override;

private:
    int IndexOf(const Stage& stage) const;
    void SetCurrentCellIndex(int index);
    void RefreshButtons();

    Engine::Ref<Engine::Button> _previousButton;
    Engine::Ref<Engine::Button> _nextButton;
    float _scrollToTweenTime = 0.4f;
    Engine::Ease _scrollToEase = Engine::Ease::OutQuad;

    Items _items;
    int _currentCellIndex = -1;
};

}  // namespace Entities::WorldProgress
