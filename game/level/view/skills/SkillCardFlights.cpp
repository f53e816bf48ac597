/*
 * Flies a copy of each claimed card from the window to the HUD of its tower and shrinks and fades
 * it on the way. Fly picks one card for each tower and starts the flights with growing delays, and
 * FlyCard runs a single flight and removes the copy at the end. GetDuration predicts the total
 * time from the same settings and the same speed factor, so a change to the timing in one place
 * must be made in the other too. The flights aren't awaited by Start, so everything they touch may
 * disappear meanwhile and is held by Ref.
 */
#include "game/level/view/skills/SkillCardFlights.h"

#include "engine/objects/Instantiate.h"
#include "engine/tasks/FrameWaits.h"
#include "engine/tween/Animate.h"
#include "engine/types/Type.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/CanvasGroup.h"
#include "framework/core/game/AGame.h"
#include "framework/core/scene/CanvasPositionTranslator.h"
#include "framework/ui/window/WindowManager.h"
#include "game/level/draft/skills/SkillKinds.h"
#include "game/level/fight/pace/TimeScaleManager.h"
#include "game/level/fight/run/CurrentLevel.h"
#include "game/level/view/ui/TowerHud.h"

namespace Entities::Level {

using Engine::RectTransform;
using Engine::Vector3;
using Orvo::Core::AGame;

static float SpeedUp() {
    auto* time = AGame::Service<TimeScaleManager>();
    // Falls back to 1, so GetDuration never divides by zero.
    return time && time->CurrentTimeScaleBySpeedup() > 0 ? time->CurrentTimeScaleBySpeedup() : 1;
}

static TowerHudPanel* HudPanel() { return CurrentLevel::Get<TowerHudPanel>(); }

float SkillCardFlights::GetDuration(const ClaimedCards& cards) const {
    std::set<const ATowerDefinition*> towers;
    for (const ClaimedCard& claimed : cards) {
        if (claimed.Skill->Tower()) towers.insert(claimed.Skill->Tower());
    }
    if (towers.empty() || !_flyingCardPrefab) return 0;
    // Three towers take 0.6 + 0.12 * 2 = 0.84 seconds, or 0.42 at double speed.
    return (_cardFlyDuration + _cardFlyStagger * (static_cast<float>(towers.size()) - 1)) / SpeedUp();
}

// Takes its arguments by value, because the task outlives the call to Start and perhaps the window
// that owns the settings.
Engine::Task<> SkillCardFlights::Fly(SkillCardFlights flights, ClaimedCards cards) {
    if (cards.empty() || !flights._flyingCardPrefab || !HudPanel()) co_return;
    co_await Engine::NextFrame();  // waits until new towers have their places
    std::set<TowerHUD*> targetHuds;
    float delay = 0;
    for (const ClaimedCard& claimed : cards) {
        // Looked up again, because the level may have ended during the wait.
        TowerHudPanel* huds = HudPanel();
        TowerHUD* hud = huds && claimed.Skill->Tower() ? huds->TryGetHud(*claimed.Skill->Tower()) : nullptr;
        // The insertion comes last, so a card that can't fly doesn't use up its tower. Skipped
        // cards add no delay: cards for towers A, A and B give two flights, at 0 and 0.12 seconds.
        if (!hud || !claimed.Card || !targetHuds.insert(hud).second) continue;
        FlyCard(flights, claimed, hud, delay);
        delay += flights._cardFlyStagger;
    }
}

// Creates a copy of the card with the same position and size.
static SkillDisplay& CopyCard(const SkillCardFlights::ClaimedCard& claimed, const SkillDisplay& prefab) {
    auto& card = RectTransform::Of(claimed.Card->GetObject());
    Engine::StageObject& layer = Engine::Canvas::Of(claimed.Card->GetObject())->RootCanvas().GetObject();
    SkillDisplay& copy = Engine::Instantiate(prefab, &layer);
    copy.SetSkill(claimed.Skill);
    auto& rect = RectTransform::Of(copy.GetObject());
    // Compares the widths in world space. A card 300 wide at scale 0.5 measures 150, so a copy 200
    // wide under an unscaled canvas gets 0.75. The lower bound avoids a division by zero.
    rect.SetLocalScale(Vector3(card.Size().x * card.LossyScale().x / std::max(rect.Size().x * layer.GetTransform().LossyScale().x, 1e-6f)));
    rect.SetPosition(card.Position());
    return copy;
}

// Returns a function that moves the copy along its path (0 to 1). The end of the path follows the tower's place, which may still move to make room
// for the card.
static auto MotionTo(const Engine::Ref<TowerHUD>& hud, RectTransform& place) {
    // The start is captured once, while the end is calculated again on each call.
    return [hud, moved = Engine::Ref<RectTransform>(&place), from = place.Position()](float fraction) {
        auto* windows = AGame::Service<Orvo::View::WindowManager>();
        Engine::Canvas* canvas = hud ? Engine::Canvas::Of(hud->GetObject()) : nullptr;
        if (!moved || !windows || !canvas) return;
        const Engine::Camera* camera = Engine::Canvas::CameraOf(canvas->GetObject());
        // A canvas with a camera has world positions, one without has screen positions. Both are
        // converted to the space of the windows.
        Vector3 to = camera ? windows->TransformWorldPositionToWindowSpace(hud->GetTransform().Position(), *camera)
                            : windows->TransformScreenPositionToWindowSpace(hud->GetTransform().Position(), true);
        moved->SetPosition(glm::mix(from, to, fraction));
    };
}

Engine::Task<> SkillCardFlights::FlyCard(SkillCardFlights flights, ClaimedCard claimed, Engine::Ref<TowerHUD> hud, float delay) {
    SkillDisplay& copy = CopyCard(claimed, *flights._flyingCardPrefab);
    auto& rect = RectTransform::Of(copy.GetObject());
    auto& group = copy.GetObject().GetOrAddComponent<Engine::CanvasGroup>();
    // The copy passes over other widgets and must not catch their taps.
    group.SetBlocksRaycasts(false);
    // Hides the original only if it still shows the claimed skill. It may have been given another
    // one already.
    if (claimed.Card->Skill() == claimed.Skill) claimed.Card->SetVisible(false);

    bool isNewTower = hud->ReserveSlotForCard();
    float duration = flights._cardFlyDuration;
    Engine::Sequence& flight = Engine::NewSequence();
    // Ignores the game's time scale but applies the speed-up itself, as GetDuration assumes.
    flight.SetUnscaled().SetTimeScale(SpeedUp()).SetTarget(&copy);
    flight.AppendInterval(delay);
    flight.Append(Engine::Animate(0, 1, duration, MotionTo(hud, rect)).SetEase(flights._cardFlyEase));
    flight.Join(Engine::Scale(rect, rect.LocalScale() * flights._cardFlyEndScale, duration).SetEase(flights._cardFlyEase));
    flight.Join(Engine::Animate(group, &Engine::CanvasGroup::Alpha, &Engine::CanvasGroup::SetAlpha, 0, duration).SetEase(Engine::Ease::InQuad));
    if (isNewTower) {
        // The slot appears before the card arrives: 0.6 - 0.45 = 0.15 seconds after the card takes
        // off. The lower bound keeps the callback from coming before takeoff if the lead is longer
        // than the flight.
        flight.InsertCallback(delay + std::max(0.f, duration - flights._newTowerRevealLead), [hud] {
            if (hud) hud->RevealReservedSlot();
        });
    } else {
        flight.OnComplete([hud] {
            if (hud) hud->PlayTowerUpgradedTween();
        });
    }
    // The copy may be destroyed with its canvas during the flight, and a plain reference would
    // then dangle.
    Engine::Ref<SkillDisplay> flying = &copy;
    co_await flight.Ended();
    if (flying) Engine::Destroy(&flying->GetObject());
    // Makes sure that a reserved slot doesn't stay hidden if the flight ended before its callback.
    if (hud) hud->RevealReservedSlot();
}

void SkillCardFlights::Describe(Engine::TypeBuilder<SkillCardFlights>& type) {
    using Self = SkillCardFlights;
    type.Fields<&Self::_flyingCardPrefab, &Self::_cardFlyDuration, &Self::_cardFlyStagger, &Self::_cardFlyEndScale, &Self::_cardFlyEase,
                &Self::_newTowerRevealLead>();
}

}  // namespace Entities::Level
