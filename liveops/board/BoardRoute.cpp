/*
 * Turns the tiles that designers have placed into the board's topology, and shows finished rolls
 * on them. Build must run first: it removes empty tiles, binds the topology, gives tiles their
 * looks and places the token. PlayMove then replays a BoardRollResult whose indices refer to the
 * route; it animates the result and doesn't decide it. On each hop the controller moves the token
 * and marks the occupied tile, while the tile picks its own look and plays its own reaction.
 */
#include "liveops/board/BoardRoute.h"

#include "engine/Log.h"
#include "engine/content/AssetReview.h"
#include "engine/tasks/FrameWaits.h"
#include "engine/tween/Animate.h"
#include "engine/types/Type.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/CanvasGroup.h"
#include "framework/core/presentation/AMultiStateBehaviour.h"
#include "framework/core/sound/ISoundManager.h"
#include "framework/core/sound/SoundEffectDefinition.h"
#include "framework/economy/displays/RewardGeneratorDisplays.h"

namespace Entities::Seasonality {

using Engine::Vector3;

// Each threshold is the lowest amount of its variant: 250 gives Points200. Everything below 200,
// even 0, gives Points100.
BoardTileVariant BoardTileController::PointsVariant(int amount) {
    if (amount >= 500) return BoardTileVariant::Points500;
    if (amount >= 300) return BoardTileVariant::Points300;
    return amount >= 200 ? BoardTileVariant::Points200 : BoardTileVariant::Points100;
}

// Chooses the variant in a fixed order: one forced by designers, then the entry of a shortcut,
// then the kind of reward. Normal as forced variant means that nothing is forced. The topology and
// the look both use this method, so they agree.
BoardTileSlot BoardTileController::MakeSlot(const BoardEventModule& module, BoardShortcutRole role) const {
    BoardTileSlot slot{_forcedVariant, _reward};
    const auto* preset = _reward.RewardPreset().get();
    if (slot.Variant == BoardTileVariant::Normal && role == BoardShortcutRole::Entry) slot.Variant = BoardTileVariant::Shortcut;
    if (slot.Variant != BoardTileVariant::Normal || !preset) return slot;
    if (Engine::Is<Orvo::Rewards::RollTableRewardPreset>(preset)) slot.Variant = BoardTileVariant::Gift;
    if (Engine::Is<Orvo::Rewards::RangeCurrencyRewardPreset>(preset)) slot.Variant = BoardTileVariant::Jackpot;
    auto* fixed = Engine::As<const Orvo::Rewards::CurrencyRewardPreset>(preset);
    if (!fixed) return slot;
    if (fixed->Currency() == module.RollCurrency().Currency.Get()) slot.Variant = BoardTileVariant::Dice;
    // A fixed amount of points is split further by its size, so 300 points become Points300. Fixed
    // amounts of currencies other than dice and points keep the variant found so far.
    if (fixed->Currency() == module.ProgressCurrency().Currency.Get()) slot.Variant = PointsVariant(static_cast<int>(fixed->Amount()));
    return slot;
}

void BoardTileController::Show(const BoardEventModule& module, BoardShortcutRole role) {
    _variant = MakeSlot(module, role).Variant;
    _role = role;
    // A gift shows its icon instead of its reward, so that the content stays a surprise.
    bool isSurprise = _variant == BoardTileVariant::Gift;
    if (_giftIcon) _giftIcon->SetActive(isSurprise);
    if (_rewardDisplay && _reward.RewardPreset() && !isSurprise) _rewardDisplay->DisplayReward(_reward);
    ApplyVisualState();
}

void BoardTileController::SetOccupied(bool isOccupied) {
    // MarkOccupied calls this for all tiles on each hop, so the look is only applied again if the
    // value changes.
    if (std::exchange(_isOccupied, isOccupied) != isOccupied) ApplyVisualState();
}

// Applies the first look that designers have made: for an occupied tile, for a shortcut, for the variant of the tile, or "Normal".
void BoardTileController::ApplyVisualState() {
    if (!_stateController) return;
    std::string role = _role == BoardShortcutRole::None ? "" : "Shortcut" + std::string(Engine::EnumText(_role));
    std::string variant(Engine::EnumText(_variant));
    std::vector<std::string> preferredLooks;
    // The looks go from special to general. An occupied gift at the entry of a shortcut tries
    // "ShortcutEntryOccupied", "GiftOccupied" and "Occupied", then "ShortcutEntry", "Gift" and
    // "Normal". If designers have made none of them, the current look stays.
    if (_isOccupied) preferredLooks = {(role.empty() ? variant : role) + "Occupied", variant + "Occupied", "Occupied"};
    preferredLooks.insert(preferredLooks.end(), {role, variant, "Normal"});
    std::vector<std::string> availableStates = _stateController->GetAvailableStates();
    auto bestLook = std::ranges::find_if(preferredLooks, [&](const std::string& look) { return std::ranges::count(availableStates, look) > 0; });
    if (bestLook != preferredLooks.end()) _stateController->ApplyState(*bestLook);
}

Engine::Transform& BoardTileController::Body() const { return _body ? *_body : GetTransform(); }

// Returns false if designers have left the animation empty. The caller then plays its built-in
// one.
static bool TryPlay(Orvo::Tweening::TweenAnimationField& animation) {
    if (animation.Segments.Segments.empty()) return false;
    animation.Play();
    return true;
}

void BoardTileController::PlayStepPop() {
    if (TryPlay(_stepAnimation)) return;
    Orvo::Audio::ISoundManager::Play(_stepSound.Get());
    // Ends the tile's earlier animation, so that two don't change the scale at the same time.
    Engine::Tweens::KillTarget(this, true);
    // Opposite signs make the tile wider while it gets flatter.
    PunchScale(Body(), {_stepSquish, -_stepSquish, 0}, _stepSquishDuration, 1, 0.6f).SetTarget(this);
}

void BoardTileController::PlayCollectAnimation() {
    if (TryPlay(_collectAnimation)) return;
    // Called once before both punches. They share this target, so a call between them would stop
    // the first one.
    Engine::Tweens::KillTarget(this, true);
    PunchScale(Body(), Vector3(_collectPunchScale), _collectDuration, 6, 0.8f).SetTarget(this);
    PunchRotation(Body(), {0, 0, _collectPunchRotation}, _collectDuration, 8, 0.9f).SetTarget(this);
}

void BoardTileController::PlayLandingAnimation() {
    if (TryPlay(_landingAnimation)) return;
    Orvo::Audio::ISoundManager::Play(_landingSound.Get());
    Engine::Tweens::KillTarget(this, true);
    // The rise takes a quarter of the time, but at most 0.08 seconds. A landing of 0.6 seconds
    // rises for 0.08 and settles for 0.52, so the total stays the same.
    float riseDuration = std::min(_landingDuration / 4, 0.08f);
    Engine::NewSequence()
        .Append(Scale(Body(), Vector3(1 + _landingBodyPunch), riseDuration).SetEase(Engine::Ease::OutQuad))
        .Append(Scale(Body(), Vector3(1), _landingDuration - riseDuration).SetEase(_landingEase))
        .SetTarget(this);
    // Must follow KillTarget above, because the flash has the same target and would be stopped at
    // once.
    if (_landingFlash) Flash(riseDuration);
}

void BoardTileController::Flash(float fadeIn) {
    auto fade = [&](float alpha, float duration) -> Engine::Tween& {
        return Engine::Animate(*_landingFlash, &Engine::CanvasGroup::Alpha, &Engine::CanvasGroup::SetAlpha, alpha, duration);
    };
    _landingFlash->SetAlpha(0);
    _landingFlash->GetTransform().SetLocalScale(Vector3(_landingFlashBurstScale));
    _landingFlash->GetObject().SetActive(true);
    // With a landing of 0.4 seconds and a fade-in of 0.08, the fade-out starts at 0.18 and lasts
    // 0.22, so it ends with the landing. The fade-in is at most a quarter of the landing, so at
    // least half of the time is left for fading out.
    float fadeOutStart = _landingDuration / 4 + fadeIn;
    Engine::NewSequence()
        .Append(fade(_landingFlashPeakAlpha, fadeIn).SetEase(Engine::Ease::OutQuad))
        .Join(Scale(_landingFlash->GetTransform(), Vector3(1), _landingDuration * 0.6f).SetEase(Engine::Ease::OutBack))
        .Insert(fadeOutStart, fade(0, _landingDuration - fadeOutStart).SetEase(Engine::Ease::InQuad))
        .SetTarget(this)
        .OnKill([flash = _landingFlash] {
            // Also hides a flash that is interrupted, which would otherwise stay visible. The
            // lambda holds its own reference, because the flash may be destroyed first.
            if (flash) flash->GetObject().SetActive(false);
        });
}

// Returns the combined scale of all parents below the canvas.
static Vector3 ParentScale(const Engine::Transform& transform) {
    // Stops before the canvas, so the canvas's own scale isn't part of the result and still
    // affects the object.
    Vector3 scale(1);
    for (auto* parent = transform.Parent(); parent && !parent->GetObject().GetComponent<Engine::Canvas>(); parent = parent->Parent())
        scale *= parent->LocalScale();
    return scale;
}

// Remembers the size that the object has on creation, with the parents' scale included.
// OnLateFrame keeps this size.
void IgnoreParentScale::OnCreate() { _size = GetTransform().LocalScale() * ParentScale(GetTransform()); }

void IgnoreParentScale::OnLateFrame() {
    Vector3 parent = ParentScale(GetTransform());
    Vector3 scale = GetTransform().LocalScale();
    for (int axis = 0; axis < 3; ++axis) {
        // If the size is 1 and the parents scale by 2, the object gets 0.5. An axis on which the
        // parents are scaled to almost 0 keeps its last value, because the division would give a
        // huge or infinite scale.
        if (std::abs(parent[axis]) > 0.001f) scale[axis] = _size[axis] / parent[axis];
    }
    if (scale != GetTransform().LocalScale()) GetTransform().SetLocalScale(scale);
}

void BoardRouteController::Build(BoardEventModule& module) {
    // Must come first: the indices of the topology are positions in this list, and the loops over
    // it use the tiles without a check.
    std::erase(_route, nullptr);
    module.BindBoard(MakeTopology(module));
    for (const auto& tile : _route) tile->Show(module, RoleOf(tile));
    for (const BoardShortcut& shortcut : _shortcuts) {
        for (const auto& tile : shortcut.Road) {
            if (tile) tile->Show(module, BoardShortcutRole::Road);
        }
    }
    // Zero steps switch all highlights off.
    HighlightDestination(module, 0);
    SetTokenAtIndex(module.CurrentBoardPosition());
}

// An entry wins over every other role. Otherwise, the last shortcut that contains the tile
// decides: the destination of the first shortcut gets Road if it also lies on the road of the
// second. Within one shortcut, Destination wins over Road.
BoardShortcutRole BoardRouteController::RoleOf(const Engine::Ref<BoardTileController>& tile) const {
    auto role = BoardShortcutRole::None;
    for (const BoardShortcut& shortcut : _shortcuts) {
        if (std::ranges::count(shortcut.Road, tile)) role = BoardShortcutRole::Road;
        if (shortcut.Destination == tile) role = BoardShortcutRole::Destination;
        if (shortcut.Entry == tile) return BoardShortcutRole::Entry;
    }
    return role;
}

BoardTopology BoardRouteController::MakeTopology(const BoardEventModule& module) const {
    BoardTopology board{.Looping = _looping};
    // Keeps the order of the route, so an index in MainPath is also an index in _route.
    for (const auto& tile : _route) board.MainPath.push_back(tile->MakeSlot(module, RoleOf(tile)));
    for (const BoardShortcut& shortcut : _shortcuts) {
        BoardShortcutLink link{.EntryMainIndex = IndexOf(shortcut.Entry), .DestinationMainIndex = IndexOf(shortcut.Destination)};
        // A skipped shortcut shifts those after it, so positions in board.Shortcuts may differ
        // from those in _shortcuts.
        if (link.EntryMainIndex < 0 || link.DestinationMainIndex < 0) {
            auto number = &shortcut - _shortcuts.data() + 1;
            Engine::Log::Warning(fmt::format("[BoardEvent] Shortcut {} skipped: entry/destination not in the Route list.", number), this);
            continue;
        }
        for (const auto& tile : shortcut.Road) {
            if (tile) link.Road.push_back(tile->MakeSlot(module, BoardShortcutRole::Road));
        }
        board.Shortcuts.push_back(std::move(link));
    }
    return board;
}

// Reports to designers the same mistakes for which MakeTopology skips a shortcut at runtime. The
// locations count from 0, while the number in that warning starts at 1.
void BoardRouteController::FindMistakes(Engine::AssetReview& review) const {
    for (int i = 0; const BoardShortcut& shortcut : _shortcuts) {
        const std::string location = fmt::format("shortcuts[{}]", i++);
        if (IndexOf(shortcut.Entry) < 0) review.Report("Nobody can take this shortcut, because its entry isn't in the route.", location + ".entry");
        if (IndexOf(shortcut.Destination) < 0)
            review.Report("Nobody can take this shortcut, because its destination isn't in the route.", location + ".destination");
    }
}

int BoardRouteController::IndexOf(const Engine::Ref<BoardTileController>& tile) const {
    auto found = std::ranges::find(_route, tile);
    // An empty reference gives -1 even if the route itself has an empty entry, which is possible
    // before Build. For a tile that is listed twice, the first position counts.
    return tile && found != _route.end() ? static_cast<int>(found - _route.begin()) : -1;
}

BoardTileController* BoardRouteController::GetMainTile(int index) const {
    return index >= 0 && index < std::ssize(_route) ? _route[index].Get() : nullptr;
}

// Converts to the space of the token's parent, because the token is moved by its local position.
// Callers must have checked that there is a token.
Vector3 BoardRouteController::TokenPositionOn(const BoardTileController& tile) const {
    auto* parent = _token->Parent();
    Vector3 position = tile.GetTransform().Position();
    return (parent ? parent->InverseTransformPoint(position) : position) + Vector3(_tokenOffset, 0);
}

void BoardRouteController::MarkOccupied(const BoardTileController* occupied) {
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
    // Stops a hop that is still running. Otherwise, it would go on moving the token away from its
    // new place.
    Engine::Tweens::KillTarget(this);
    MarkOccupied(tile);
    _token->SetLocalPosition(TokenPositionOn(*tile));
    // Removes the tilt that an interrupted hop may have left.
    _token->SetLocalRotation(Engine::Quaternion(1, 0, 0, 0));
}

void BoardRouteController::HighlightDestination(const BoardEventModule& module, int steps) {
    // The index -1 matches no tile, so the loop below also clears the old highlight.
    int index = steps > 0 && module.HasBoard() ? module.Topology().IndexAfter(module.CurrentBoardPosition(), steps) : -1;
    for (int i = 0; i < std::ssize(_route); ++i) _route[i]->SetHighlight(i == index);
}

Engine::Task<> BoardRouteController::PlayMove(BoardRollResult result, std::stop_token cancellation) {
    if (!_token || _route.empty()) co_return;
    int count = static_cast<int>(_route.size());
    // On a looping route of 12 tiles, 3 steps from index 10 lead to 1. On a route with an end, the
    // token stays at 11.
    auto indexAt = [&](int step) { return _looping ? (result.StartIndex + step) % count : std::min(result.StartIndex + step, count - 1); };
    SetTokenAtIndex(result.StartIndex);
    for (int step = 1; step <= result.Steps; ++step) {
        int index = indexAt(step);
        bool isPaid = index == result.LandedIndex || index == result.FinalIndex;
        // The last step isn't the final one if a shortcut follows. The landing animation then
        // waits for the destination.
        co_await Hop(_route[index], isPaid, step == result.Steps && !result.ShortcutTriggered, cancellation);
    }
    if (result.ShortcutTriggered) {
        // RoadOf returns a copy, which lives until the loop ends, even while the coroutine waits.
        for (const auto& tile : RoadOf(result)) co_await Hop(tile, true, false, cancellation);
        co_await Hop(_route[result.FinalIndex], true, true, cancellation);
    }
    // Puts the token exactly on its final tile and upright, whatever the hops have left behind.
    SetTokenAtIndex(result.FinalIndex);
}

BoardRouteController::Tiles BoardRouteController::RoadOf(const BoardRollResult& result) const {
    // If several shortcuts join the same two tiles, the last one in the list is shown. The search
    // compares tiles, because the result only names route indices.
    for (const BoardShortcut& shortcut : _shortcuts | std::views::reverse) {
        if (shortcut.Entry == _route[result.LandedIndex] && shortcut.Destination == _route[result.FinalIndex]) return shortcut.Road;
    }
    return {};
}

// Moves the token to one tile, waits for the arrival and then lets the tile react. The tile is
// passed as a reference of its own, because it can be destroyed while the coroutine waits.
Engine::Task<> BoardRouteController::Hop(Engine::Ref<BoardTileController> tile, bool isPaid, bool isFinal, std::stop_token) {
    if (!tile) co_return;
    MarkOccupied(tile.Get());
    // Changes the side on each hop, so the token swings left and right in turn.
    _swingsLeft = !_swingsLeft;
    float duration = std::max(_stepMoveDuration, 0.01f);
    // An animation by designers replaces the arc and the tilt, but the token still travels to the
    // tile.
    bool isAnimated = TryPlay(_stepAnimation);
    float height = isAnimated ? 0 : _hopHeight, angle = isAnimated ? 0 : _swingsLeft ? _swingAngle : -_swingAngle;
    // Start and end are fixed when the hop begins, so a tile that moves during the hop isn't
    // followed.
    auto move = [this, isAnimated, height, angle, from = _token->LocalPosition(), to = TokenPositionOn(*tile)](float fraction) {
        float arcHeight = 4 * fraction * (1 - fraction);  // 0 at both tiles, 1 halfway
        _token->SetLocalPosition(glm::mix(from, to, fraction) + Vector3(0, height * arcHeight, 0));
        // The inner value rises evenly from 0 to 1 at the middle and falls back: 0.25 gives 0.5.
        // The token is therefore upright on both tiles.
        float tilt = Engine::Evaluate(_swingEase, 1 - std::abs(2 * fraction - 1));
        if (!isAnimated) _token->SetLocalRotation(Engine::FromEuler({0, 0, angle * tilt}));
    };
    // The controller is the target, so that SetTokenAtIndex can stop the hop.
    co_await Engine::Animate(0, 1, duration, move).SetEase(_stepEase).SetSubject(*_token).SetTarget(this).Ended();
    if (!tile) co_return;
    if (isFinal) tile->PlayLandingAnimation();
    else if (isPaid) tile->PlayCollectAnimation();
    else tile->PlayStepPop();
    if (_perStepHold > 0) co_await Engine::Seconds(_perStepHold);
}

void BoardTileController::Describe(Engine::TypeBuilder<BoardTileController>& type) {
    using Self = BoardTileController;
    type.Field("variant", &Self::_forcedVariant);
    type.Fields<&Self::_reward, &Self::_rewardDisplay, &Self::_giftIcon>();
    type.Field("look", &Self::_stateController);
    type.Fields<&Self::_highlight, &Self::_body, &Self::_landingFlash, &Self::_stepSound, &Self::_landingSound, &Self::_collectAnimation,
                &Self::_collectPunchScale, &Self::_collectPunchRotation>();
    type.Field<&Self::_collectDuration>().Between(0.05, 5);
    type.Field<&Self::_stepAnimation>();
    type.Field<&Self::_stepSquish>().Between(0, 1);
    type.Field<&Self::_stepSquishDuration>().Between(0.05, 5);
    type.Field<&Self::_landingAnimation>();
    // Flash and PlayLandingAnimation divide this time into parts, so it must stay above 0.
    type.Field<&Self::_landingDuration>().Between(0.05, 5);
    type.Field<&Self::_landingFlashPeakAlpha>().Between(0, 1);
    type.Field<&Self::_landingFlashBurstScale>().Between(0.01, 10);
    type.Fields<&Self::_landingBodyPunch, &Self::_landingEase>();
}
void BoardShortcut::Describe(Engine::TypeBuilder<BoardShortcut>& type) {
    type.Fields<&BoardShortcut::Entry, &BoardShortcut::Road, &BoardShortcut::Destination>();
}
void BoardRouteController::Describe(Engine::TypeBuilder<BoardRouteController>& type) {
    using Self = BoardRouteController;
    type.Base<AViewBehaviour>();
    type.Field<&Self::_route>().Needed();
    type.Fields<&Self::_shortcuts, &Self::_looping>();
    type.Field<&Self::_token>().Needed();
    type.Field<&Self::_tokenOffset>();
    // The lower limit matches the one that Hop enforces.
    type.Field<&Self::_stepMoveDuration>().Between(0.01, 5);
    type.Field<&Self::_stepEase>();
    type.Field<&Self::_perStepHold>().Between(0, 10);
    type.Fields<&Self::_stepAnimation, &Self::_hopHeight, &Self::_swingAngle, &Self::_swingEase>();
}
static const Engine::Described<IgnoreParentScale> ignoreParentScale;
static const Engine::Reviewed<BoardRouteController> reviewed([](const BoardRouteController& route, Engine::AssetReview& review) {
    route.FindMistakes(review);
});

}  // namespace Entities::Seasonality
