#pragma once

#include "engine/tween/Ease.h"
#include "engine/ui/RectTransform.h"
#include "framework/core/presentation/tweens/ATweenAnimationPlayer.h"
#include "framework/economy/Fwd.h"
#include "framework/ui/view/AViewBehaviour.h"
#include "framework/ui/view/OptionalWidgets.h"
#include "liveops/board/BoardEventModule.h"

namespace Entities::Seasonality {

enum class BoardShortcutRole { None = 0, Entry = 1, Road = 2, Destination = 3 };

// A tile of the board with its reward. The reward defines its look, unless designers set a variant.
class BoardTileController : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<BoardTileController>& type);

    BoardTileSlot MakeSlot(const BoardEventModule& module, BoardShortcutRole role) const;
    void Show(const BoardEventModule& module, BoardShortcutRole role);
    void SetOccupied(bool isOccupied);
    void SetHighlight(bool isHighlighted) { Orvo::View::SetToggle(_highlight, isHighlighted); }

    // The following functions animate the tile when the token passes it, when the tile pays its reward, and when the token stops on it.
    void PlayStepPop();
    void PlayCollectAnimation();
    void PlayLandingAnimation();

    static BoardTileVariant PointsVariant(int amount);

private:
    void ApplyVisualState();
    Engine::Transform& Body() const;
    void Flash(float fadeIn);

    BoardTileVariant _forcedVariant = BoardTileVariant::Normal;
    Orvo::Rewards::GeneratorRecord _reward;
    Engine::Ref<Orvo::Rewards::RewardGeneratorDisplayController> _rewardDisplay;
    Engine::Ref<Engine::StageObject> _giftIcon;  // shown instead of the reward if its contents are random
    Engine::Ref<Orvo::StateControls::AMultiStateBehaviour> _stateController;
    Orvo::View::ToggleRef _highlight;
    Engine::Ref<Engine::RectTransform> _body;
    Engine::Ref<Engine::CanvasGroup> _landingFlash;
    Engine::Ref<Orvo::Audio::SoundEffectDefinition> _stepSound;
    Engine::Ref<Orvo::Audio::SoundEffectDefinition> _landingSound;

    // If designers set _collectAnimation, _stepAnimation or _landingAnimation, it replaces the default animation, which the numbers after it define.
    Orvo::Tweening::TweenAnimationField _collectAnimation;
    float _collectPunchScale = 0.35f;
    float _collectPunchRotation = 12;
    float _collectDuration = 0.4f;
    Orvo::Tweening::TweenAnimationField _stepAnimation;
    float _stepSquish = 0.12f;
    float _stepSquishDuration = 0.16f;
    Orvo::Tweening::TweenAnimationField _landingAnimation;
    float _landingDuration = 0.45f;
    float _landingFlashPeakAlpha = 1;
    float _landingFlashBurstScale = 1.6f;
    float _landingBodyPunch = 0.4f;
    Engine::Ease _landingEase = Engine::Ease::OutBack;

    BoardTileVariant _variant = BoardTileVariant::Normal;
    BoardShortcutRole _role = BoardShortcutRole::None;
    bool _isOccupied = false;
};

// Keeps its size and shape while its parent is scaled.
class IgnoreParentScale : public Engine::Component {
protected:
    void OnCreate() override;
    void OnLateFrame() override;

private:
    Engine::Vector3 _size{1, 1, 1};  // the constant scale relative to the canvas
};

struct BoardShortcut {
    static void Describe(Engine::TypeBuilder<BoardShortcut>& type);
    Engine::Ref<BoardTileController> Entry;
    std::vector<Engine::Ref<BoardTileController>> Road;
    Engine::Ref<BoardTileController> Destination;
};

// The path of the board as designers have laid it out, and the token that walks along it.
class BoardRouteController : public Orvo::View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<BoardRouteController>& type);

    void Build(BoardEventModule& module);
    void SetTokenAtIndex(int mainPathIndex);
    // Highlights the tile that is steps tiles ahead; 0 highlights none.
    void HighlightDestination(const BoardEventModule& module, int steps);
    Engine::Task<> PlayMove(BoardRollResult result, std::stop_token cancellation);
    BoardTileController* GetMainTile(int index) const;
    void FindMistakes(Engine::AssetReview& review) const;

private:
    using Tiles = std::vector<Engine::Ref<BoardTileController>>;
    BoardTopology MakeTopology(const BoardEventModule& module) const;
    BoardShortcutRole RoleOf(const Engine::Ref<BoardTileController>& tile) const;
    int IndexOf(const Engine::Ref<BoardTileController>& tile) const;
    Tiles RoadOf(const BoardRollResult& result) const;
    Engine::Vector3 TokenPositionOn(const BoardTileController& tile) const;
    Engine::Task<> Hop(Engine::Ref<BoardTileController> tile, bool isPaid, bool isFinal, std::stop_token cancellation);
    void MarkOccupied(const BoardTileController* tile);

    Tiles _route;
    std::vector<BoardShortcut> _shortcuts;
    bool _looping = true;
    Engine::Ref<Engine::RectTransform> _token;
    Engine::Vector2 _tokenOffset{0, 0};
    float _stepMoveDuration = 0.28f;
    Engine::Ease _stepEase = Engine::Ease::InOutSine;
    float _perStepHold = 0;
    // Played on each step, while the token moves in a straight line. If it is empty, the token jumps by _hopHeight and tilts by _swingAngle instead.
    Orvo::Tweening::TweenAnimationField _stepAnimation;
    float _hopHeight = 30;
    float _swingAngle = 10;
    Engine::Ease _swingEase = Engine::Ease::OutQuad;  // ease of the tilt in the first half of a jump; the second half is its reverse
    bool _swingsLeft = false;
};

}  // namespace Entities::Seasonality
