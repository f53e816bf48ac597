/*
 * Implements toggles that show their state by switching objects, swapping sprites or colours,
 * fading or playing animations. UpdateState reads State() and brings the targets in line with it,
 * and its immediate flag skips transitions where a toggle has them. CombinedToggleReceiver works
 * the other way round: it gathers requests from several sources, merges them into one state and
 * passes that to its target toggles.
 */
#include "framework/core/presentation/Toggles.h"

#include "engine/draw/Sprite.h"
#include "engine/tween/Animate.h"
#include "engine/types/Type.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Image.h"
#include "framework/core/scene/CanvasGroupExtensions.h"

namespace Orvo::StateControls {

using Engine::Color;
using Engine::Described;
using Engine::Graphic;
using Engine::Ref;
using Engine::StageObject;

// std::invoke lets callers pass a member function such as &StageObject::SetActive. Unset entries
// are skipped.
template <class T, class Set>
static void SetAll(const std::vector<Ref<T>>& objects, Set set, bool isOn) {
    for (const Ref<T>& object : objects) {
        if (object) std::invoke(set, *object, isOn);
    }
}

void ToggleStageObject::Describe(Engine::TypeBuilder<ToggleStageObject>& type) {
    type.Base<AToggleableBehaviour>();
    type.Field("on", &ToggleStageObject::OnObjects);
    type.Field("off", &ToggleStageObject::OffObjects);
}

// Switches off first, so that objects in both lists are on at the end. Reads the state again, because an object that is switched off can change it.
void ToggleStageObject::UpdateState(bool) {
    SetAll(State() ? OffObjects : OnObjects, &StageObject::SetActive, false);
    SetAll(State() ? OnObjects : OffObjects, &StageObject::SetActive, true);
}

void ToggleGraphic::Describe(Engine::TypeBuilder<ToggleGraphic>& type) {
    type.Base<AToggleableBehaviour>();
    type.Field("on", &ToggleGraphic::OnGraphics);
    type.Field("off", &ToggleGraphic::OffGraphics);
}

void ToggleGraphic::UpdateState(bool) {
    // Disables first, as for stage objects, so a graphic in both lists ends up enabled.
    SetAll(State() ? OffGraphics : OnGraphics, &Graphic::SetEnabled, false);
    SetAll(State() ? OnGraphics : OffGraphics, &Graphic::SetEnabled, true);
}

void ToggleSprite::Item::Describe(Engine::TypeBuilder<Item>& type) {
    type.Field<&Item::image>().Needed();
    type.Fields<&Item::on, &Item::off>();
}
void ToggleSprite::Describe(Engine::TypeBuilder<ToggleSprite>& type) {
    type.Base<AToggleableBehaviour>();
    type.Field<&ToggleSprite::Items>();
}

void ToggleSprite::UpdateState(bool) {
    for (const Item& item : Items) {
        if (item.image) item.image->SetSprite((State() ? item.on : item.off).Get());
    }
}

void ToggleColor::Item::Describe(Engine::TypeBuilder<Item>& type) {
    type.Field<&Item::graphic>().Needed();
    type.Fields<&Item::on, &Item::off>();
}
void ToggleColor::Describe(Engine::TypeBuilder<ToggleColor>& type) {
    type.Base<AToggleableBehaviour>();
    type.Fields<&ToggleColor::Items, &ToggleColor::FadeDuration>();
}

void ToggleColor::UpdateState(bool immediate) {
    // Stops the fades of the last change even for an immediate update, as they would overwrite the
    // new colours. It has to come before the loop: all fades share this target, so a call inside
    // would stop those just started for earlier items.
    Engine::Tweens::KillTarget(this);
    for (const Item& item : Items) {
        if (!item.graphic) continue;
        const Color& color = State() ? item.on : item.off;
        if (immediate || FadeDuration <= 0) {
            item.graphic->SetColor(color);
            continue;
        }
        // Holds its own reference to the graphic and checks it at each step, because the graphic
        // can end before the fade does.
        auto show = [graphic = item.graphic](const Color& newColor) {
            if (graphic) graphic->SetColor(newColor);
        };
        // The start is the colour shown right now, captured once. A toggle that is reversed
        // halfway through a fade therefore turns back from there without a jump.
        Engine::Animate<Color>([start = item.graphic->GetColor()] { return start; }, show, color, FadeDuration).SetTarget(this);
    }
}

void ToggleCanvasGroup::Describe(Engine::TypeBuilder<ToggleCanvasGroup>& type) {
    type.Base<AToggleableBehaviour>();
    type.Field<&ToggleCanvasGroup::Group>().Needed();
    type.Field<&ToggleCanvasGroup::FadeDuration>();
}

void ToggleCanvasGroup::UpdateState(bool immediate) {
    if (!Group) return;
    if (immediate || FadeDuration <= 0) Core::CanvasGroupExtensions::SetVisible(*Group, State());
    else Core::CanvasGroupExtensions::SetVisible(*Group, State(), FadeDuration);
}

void TweenToggleState::Describe(Engine::TypeBuilder<TweenToggleState>& type) {
    type.Base<AToggleableBehaviour>();
    type.Field("on", &TweenToggleState::OnAnimation);
    type.Field("off", &TweenToggleState::OffAnimation);
}

// Setting the same state again doesn't replay the animation.
void TweenToggleState::UpdateState(bool immediate) {
    Tweening::TweenAnimationField& animation = State() ? OnAnimation : OffAnimation;
    // Stores the new state and compares the previous one in a single step, so _shown is up to date
    // on both paths.
    if (std::exchange(_shown, State()) == State()) {
        // The animation for this state may still be running from the earlier call, and an
        // immediate update has to finish it.
        if (immediate) animation.Complete();
        return;
    }
    (State() ? OffAnimation : OnAnimation).Kill();
    // The opposite animation is stopped before this point, so that the two don't work against each
    // other.
    if (immediate) animation.SetToEnd();
    else animation.Play();
}

void CombinedToggleReceiver::Describe(Engine::TypeBuilder<CombinedToggleReceiver>& type) {
    type.Field<&CombinedToggleReceiver::Targets>().Needed();
    type.Field("mode", &CombinedToggleReceiver::Combine);
    type.Field<&CombinedToggleReceiver::DefaultState>();
}

// Keeps one request per source, and a new one replaces the old. Targets receive the combined
// state, which can differ from desiredState. A null source changes nothing, not even the targets.
void CombinedToggleReceiver::AddRequest(const Engine::Tracked* source, bool desiredState, bool immediateUpdate) {
    if (!source) return;
    // Removes requests of ended sources, so the list doesn't grow with sources that come and go.
    std::erase_if(_requests, [](const Request& request) { return request.source.HasEnded(); });
    auto found = std::ranges::find(_requests, source->Id(), &Request::source);
    if (found == _requests.end()) _requests.push_back({source->Id(), desiredState});
    else found->desiredState = desiredState;

    bool state = State();
    for (const Ref<AToggleableBehaviour>& target : Targets) {
        if (target) target->SetState(state, immediateUpdate);
    }
}

bool CombinedToggleReceiver::State() const {
    int total = 0, wanting = 0;
    for (const Request& request : _requests) {
        // Sources can end after the last AddRequest, so they are filtered here as well.
        if (request.source.HasEnded()) continue;
        ++total;
        wanting += request.desiredState;
    }
    if (total == 0) return DefaultState;
    // With two of three sources wanting on, Any gives true, as 2 > 0, and the other mode gives
    // false, as 2 is not 3. Without requests the default applies, because 0 == 0 would otherwise
    // count as agreement.
    return Combine == Mode::Any ? wanting > 0 : wanting == total;
}

}  // namespace Orvo::StateControls
