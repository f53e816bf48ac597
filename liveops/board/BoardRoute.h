#pragma once

#include "engine/ui/RectTransform.h"
#include "framework/ui/view/AViewBehaviour.h"
#include "game/level/ui/OptionalWidgets.h"
#include "liveops/board/BoardEventModule.h"

namespace Orvo::Audio {
class SoundEffectDefinition;
}
namespace Orvo::Rewards {
class RewardGeneratorDisplayController;
}
namespace Orvo::StateControls {
class AMultiStateBehaviour;
}

namespace Entities::Seasonality {

enum class BoardShortcutRole { None = 0, Entry = 1, Road = 2, Destination = 3 };

// A tile of the board: what it pays, and how it looks, by what it pays.
class BoardTileController : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<BoardTileController>& type);

    BoardTileSlot MakeSlot(const BoardEventModule& module) const;
    void Show(BoardTileVariant variant, BoardShortcutRole role);
    void SetOccupied(bool isOccupied);
    void SetHighlight(bool isHighlighted) { Level::SetToggle(_highlight, isHighlighted); }

    // The token passes over it, takes what it pays, or stays.
    void PlayStepPop();
    void PlayCollectAnimation();
    void PlayLandingAnimation();

    static BoardTileVariant PointsVariant(int amount);

private:
    void ApplyVisualState();
    Engine::Transform& Body() const;

    BoardTileVariant _forcedVariant = BoardTileVariant::Normal;
    Orvo::Rewards::GeneratorRecord _reward;
    Engine::Ref<Orvo::Rewards::RewardGeneratorDisplayController> _rewardDisplay;
    Engine::Ref<Engine::StageObject> _giftIcon;  // for what is a surprise
    Engine::Ref<Orvo::StateControls::AMultiStateBehaviour> _stateController;
    Level::ToggleRef _highlight;
    Engine::Ref<Engine::RectTransform> _body;
    Engine::Ref<Engine::StageObject> _landingFlash;
    Engine::Ref<Orvo::Audio::SoundEffectDefinition> _stepSound;
    Engine::Ref<Orvo::Audio::SoundEffectDefinition> _landingSound;

    BoardTileVariant _variant = BoardTileVariant::Normal;
    BoardShortcutRole _role = BoardShortcutRole::None;
    bool _isOccupied = false;
};

struct BoardShortcut {
    static void Describe(Engine::TypeBuilder<BoardShortcut>& type);
    Engine::Ref<BoardTileController> Entry;
    std::vector<Engine::Ref<BoardTileController>> Road;
    Engine::Ref<BoardTileController> Destination;
};

// The way round the board as designers have laid it out, and the token that walks along it.
class BoardRouteController : public Orvo::View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<BoardRouteController>& type);

    void Build(BoardEventModule& module);
    void SetTokenAtIndex(int mainPathIndex);
    // Where so many steps would lead; 0 for nowhere.
    void HighlightDestination(const BoardEventModule& module, int steps);
    // Ends early when its task is dropped with the view.
    Engine::Task<> PlayMove(BoardRollResult result);
    BoardTileController* GetMainTile(int index) const;

private:
    using Tiles = std::vector<Engine::Ref<BoardTileController>>;
    BoardTopology MakeTopology(const BoardEventModule& module) const;
    int IndexOf(const Engine::Ref<BoardTileController>& tile) const;
    Engine::Vector3 PlaceOn(const BoardTileController& tile) const;
    Engine::Task<> Hop(Engine::Ref<BoardTileController> tile, bool isPaid, bool isFinal);
    void Occupy(const BoardTileController* tile);

    Tiles _route;
    std::vector<BoardShortcut> _shortcuts;
    bool _looping = true;
    Engine::Ref<Engine::RectTransform> _token;
    Engine::Vector2 _tokenOffset{0, 0};
    float _stepMoveDuration = 0.28f;
    float _hopHeight = 30;
    float _swingAngle = 10;
    bool _swingsLeft = false;
};

}  // namespace Entities::Seasonality
