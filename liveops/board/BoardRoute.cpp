#include "liveops/board/BoardRoute.h"

#include "engine/Log.h"
#include "engine/tween/Animate.h"
#include "engine/types/Type.h"
#include "engine/ui/CanvasGroup.h"
#include "framework/core/presentation/AMultiStateBehaviour.h"
#include "framework/core/sound/ISoundManager.h"
#include "framework/core/sound/SoundEffectDefinition.h"
#include "framework/economy/displays/RewardGeneratorDisplays.h"

namespace Entities::Seasonality {

using Engine::Vector3;

// Tiles

BoardTileVariant BoardTileController::PointsVariant(int amount) {
    if (amount >= 500) return BoardTileVariant::Points500;
    if (amount >= 300) return BoardTileVariant::Points300;
    return amount >= 200 ? BoardTileVariant::Points200 : BoardTileVariant::Points100;
}

BoardTileSlot BoardTileController::MakeSlot(const BoardEventModule& module) const {
    BoardTileSlot slot{_forcedVariant, _reward};
    const auto* preset = _reward.RewardPreset().get();
    if (slot.Variant != BoardTileVariant::Normal || !preset) return slot;
    if (Engine::Is<Orvo::Rewards::RollTableRewardPreset>(preset)) slot.Variant = BoardTileVariant::Gift;
    if (Engine::Is<Orvo::Rewards::RangeCurrencyRewardPreset>(preset)) slot.Variant = BoardTileVariant::Jackpot;
    auto* fixed = Engine::As<const Orvo::Rewards::CurrencyRewardPreset>(preset);
    if (!fixed) return slot;
    if (fixed->Currency() == module.RollCurrency().Currency.Get()) slot.Variant = BoardTileVariant::Dice;
    if (fixed->Currency() == module.ProgressCurrency().Currency.Get()) slot.Variant = PointsVariant(static_cast<int>(fixed->Amount()));
    return slot;
}

void BoardTileController::Show(BoardTileVariant variant, BoardShortcutRole role) {
    _variant = variant;
    _role = role;
    bool isSurprise = _variant == BoardTileVariant::Gift;
    if (_giftIcon) _giftIcon->SetActive(isSurprise);
    if (_rewardDisplay && _reward.RewardPreset() && !isSurprise) _rewardDisplay->DisplayReward(_reward);
    ApplyVisualState();
}

void BoardTileController::SetOccupied(bool isOccupied) {
    if (std::exchange(_isOccupied, isOccupied) != isOccupied) ApplyVisualState();
}

// The first look that designers have made, from the most special one on.
void BoardTileController::ApplyVisualState() {
    if (!_stateController) return;
    std::string role = _role == BoardShortcutRole::None ? "" : "Shortcut" + std::string(Engine::EnumText(_role));
    std::string variant(Engine::EnumText(_variant));
    std::vector<std::string> looks;
    if (_isOccupied) looks = {role + "Occupied", variant + "Occupied", "Occupied"};
    looks.insert(looks.end(), {role, variant, "Normal"});
    std::vector<std::string> known = _stateController->GetAvailableStates();
    auto fitting = std::ranges::find_if(looks, [&](const std::string& look) { return std::ranges::count(known, look) > 0; });
    if (fitting != looks.end()) _stateController->ApplyState(*fitting);
}

Engine::Transform& BoardTileController::Body() const { return _body ? *_body : GetTransform(); }

void BoardTileController::PlayStepPop() {
    Orvo::Audio::ISoundManager::Play(_stepSound.Get());
    Engine::Tweens::KillTarget(this, true);
    PunchScale(Body(), {0.12f, -0.12f, 0}, 0.16f, 1, 0.6f).SetTarget(this);
}

void BoardTileController::PlayCollectAnimation() {
    Engine::Tweens::KillTarget(this, true);
    PunchScale(Body(), Vector3(0.35f), 0.4f, 6, 0.8f).SetTarget(this);
    PunchRotation(Body(), {0, 0, 12}, 0.4f, 8, 0.9f).SetTarget(this);
}

void BoardTileController::PlayLandingAnimation() {
    Orvo::Audio::ISoundManager::Play(_landingSound.Get());
    Engine::Tweens::KillTarget(this, true);
    PunchScale(Body(), Vector3(0.4f), 0.45f, 5, 0.5f).SetTarget(this);
    auto* flash = _landingFlash ? _landingFlash->GetComponent<Engine::CanvasGroup>() : nullptr;
    if (!flash) return;
    _landingFlash->SetActive(true);
    _landingFlash->GetTransform().SetLocalScale(Vector3(1.6f));
    Scale(_landingFlash->GetTransform(), Vector3(1), 0.27f).SetEase(Engine::Ease::OutBack).SetTarget(this);
    flash->SetAlpha(1);
    Engine::Animate(*flash, &Engine::CanvasGroup::Alpha, &Engine::CanvasGroup::SetAlpha, 0, 0.3f).SetDelay(0.15f).SetTarget(this);
}

// The route

void BoardRouteController::Build(BoardEventModule& module) {
    std::erase(_route, nullptr);
    module.BindBoard(MakeTopology(module));
    auto role = [&](const Engine::Ref<BoardTileController>& tile) {
        auto result = BoardShortcutRole::None;
        for (const BoardShortcut& shortcut : _shortcuts) {
            if (std::ranges::count(shortcut.Road, tile)) result = BoardShortcutRole::Road;
            if (shortcut.Destination == tile) result = BoardShortcutRole::Destination;
            if (shortcut.Entry == tile) return BoardShortcutRole::Entry;
        }
        return result;
    };
    for (const auto& tile : _route) tile->Show(tile->MakeSlot(module).Variant, role(tile));
    for (const BoardShortcut& shortcut : _shortcuts) {
        for (const auto& tile : shortcut.Road) {
            if (tile) tile->Show(tile->MakeSlot(module).Variant, BoardShortcutRole::Road);
        }
    }
    HighlightDestination(module, 0);
    SetTokenAtIndex(module.CurrentBoardPosition());
}

BoardTopology BoardRouteController::MakeTopology(const BoardEventModule& module) const {
    BoardTopology board{.Looping = _looping};
    for (const auto& tile : _route) board.MainPath.push_back(tile->MakeSlot(module));
    for (const BoardShortcut& shortcut : _shortcuts) {
        BoardShortcutLink link{.EntryMainIndex = IndexOf(shortcut.Entry), .DestinationMainIndex = IndexOf(shortcut.Destination)};
        if (link.EntryMainIndex < 0 || link.DestinationMainIndex < 0) {
            Engine::Log::Warning("[BoardEvent] Shortcut skipped: entry/destination not in the Route list.", this);
            continue;
        }
        for (const auto& tile : shortcut.Road) {
            if (tile) link.Road.push_back(tile->MakeSlot(module));
        }
        board.Shortcuts.push_back(std::move(link));
    }
    return board;
}

int BoardRouteController::IndexOf(const Engine::Ref<BoardTileController>& tile) const {
    auto found = std::ranges::find(_route, tile);
    return tile && found != _route.end() ? static_cast<int>(found - _route.begin()) : -1;
}

BoardTileController* BoardRouteController::GetMainTile(int index) const {
    return index >= 0 && index < std::ssize(_route) ? _route[index].Get() : nullptr;
}

Vector3 BoardRouteController::PlaceOn(const BoardTileController& tile) const {
    auto* parent = _token->Parent();
    Vector3 place = tile.GetTransform().Position();
    return (parent ? parent->InverseTransformPoint(place) : place) + Vector3(_tokenOffset, 0);
}

void BoardRouteController::Occupy(const BoardTileController* occupied) {
    for (const auto& tile : _route) tile->SetOccupied(tile == occupied);
    for (const BoardShortcut& shortcut : _shortcuts) {
        for (const auto& tile : shortcut.Road) {
            if (tile) tile->SetOccupied(tile == occupied);
        }
    }
}

void BoardRouteController::SetTokenAtIndex(int mainPathIndex) {
    BoardTileController* tile = GetMainTile(mainPathIndex);
    if (!_token || !tile) return;
    Engine::Tweens::KillTarget(this);
    Occupy(tile);
    _token->SetLocalPosition(PlaceOn(*tile));
    _token->SetLocalRotation(Engine::Quaternion(1, 0, 0, 0));
}

void BoardRouteController::HighlightDestination(const BoardEventModule& module, int steps) {
    int index = steps > 0 && module.HasBoard() ? module.Topology().IndexAfter(module.CurrentBoardPosition(), steps) : -1;
    for (int i = 0; i < std::ssize(_route); ++i) _route[i]->SetHighlight(i == index);
}

Engine::Task<> BoardRouteController::PlayMove(BoardRollResult result) {
    if (!_token || _route.empty()) co_return;
    int count = static_cast<int>(_route.size());
    auto indexAt = [&](int step) { return _looping ? (result.StartIndex + step) % count : std::min(result.StartIndex + step, count - 1); };
    SetTokenAtIndex(result.StartIndex);
    for (int step = 1; step <= result.Steps; ++step) {
        bool isLast = step == result.Steps;
        co_await Hop(_route[indexAt(step)], isLast, isLast && !result.Shortcut);
    }
    if (result.Shortcut) {
        auto taken = std::ranges::find(_shortcuts, _route[result.LandedIndex], &BoardShortcut::Entry);
        for (std::size_t i = 0; taken != _shortcuts.end() && i < taken->Road.size(); ++i) co_await Hop(taken->Road[i], true, false);
        co_await Hop(_route[result.FinalIndex], true, true);
    }
    SetTokenAtIndex(result.FinalIndex);
}

Engine::Task<> BoardRouteController::Hop(Engine::Ref<BoardTileController> tile, bool isPaid, bool isFinal) {
    if (!tile) co_return;
    Occupy(tile.Get());
    _swingsLeft = !_swingsLeft;
    float duration = std::max(_stepMoveDuration, 0.01f);
    float angle = _swingsLeft ? _swingAngle : -_swingAngle;
    auto& hop = Jump(*_token, PlaceOn(*tile), _hopHeight, 1, duration);
    hop.Insert(0, Rotate(*_token, {0, 0, angle}, duration / 2));
    hop.Insert(duration / 2, Rotate(*_token, {0, 0, -angle}, duration / 2));
    hop.SetTarget(this);
    co_await hop.Ended();
    if (!tile) co_return;
    if (isFinal) tile->PlayLandingAnimation();
    else if (isPaid) tile->PlayCollectAnimation();
    else tile->PlayStepPop();
}

void BoardTileController::Describe(Engine::TypeBuilder<BoardTileController>& type) {
    type.Field("variant", &BoardTileController::_forcedVariant);
    type.Field("reward", &BoardTileController::_reward);
    type.Field("rewardDisplay", &BoardTileController::_rewardDisplay);
    type.Field("giftIcon", &BoardTileController::_giftIcon);
    type.Field("look", &BoardTileController::_stateController);
    type.Field("highlight", &BoardTileController::_highlight);
    type.Field("body", &BoardTileController::_body);
    type.Field("landingFlash", &BoardTileController::_landingFlash);
    type.Field("stepSound", &BoardTileController::_stepSound);
    type.Field("landingSound", &BoardTileController::_landingSound);
}
void BoardShortcut::Describe(Engine::TypeBuilder<BoardShortcut>& type) {
    type.Field("entry", &BoardShortcut::Entry);
    type.Field("road", &BoardShortcut::Road);
    type.Field("destination", &BoardShortcut::Destination);
}
void BoardRouteController::Describe(Engine::TypeBuilder<BoardRouteController>& type) {
    type.Base<AViewBehaviour>();
    type.Field("route", &BoardRouteController::_route);
    type.Field("shortcuts", &BoardRouteController::_shortcuts);
    type.Field("looping", &BoardRouteController::_looping);
    type.Field("token", &BoardRouteController::_token);
    type.Field("tokenOffset", &BoardRouteController::_tokenOffset);
    type.Field("stepMoveDuration", &BoardRouteController::_stepMoveDuration).Between(0.01, 5);
    type.Field("hopHeight", &BoardRouteController::_hopHeight);
    type.Field("swingAngle", &BoardRouteController::_swingAngle);
}
static const Engine::Described<BoardTileController> tile;
static const Engine::Described<BoardRouteController> route;

}  // namespace Entities::Seasonality
