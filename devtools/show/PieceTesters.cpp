/*
 * Small components that feed UI widgets with example values, so that the widgets can be tried
 * without the game's own data. They share one pattern: OnStart looks up a widget, usually on the
 * same object, and either fills it once or subscribes to its event, whose handler then does the
 * work. A widget or reference that isn't there makes a tester do nothing instead of failing. The
 * testers don't depend on each other, except that ExampleThings links its current example to the
 * name and look elements. The Describe methods at the end name the fields that the type system
 * knows.
 */
#include "devtools/show/PieceTesters.h"

#include <fmt/ranges.h>

#include "engine/objects/Instantiate.h"
#include "engine/types/Type.h"
#include "engine/ui/Button.h"
#include "engine/ui/Text.h"
#include "framework/ui/widgets/buttons/RectButton.h"
#include "framework/ui/widgets/buttons/ToggleObserverButton.h"

namespace Orvo::CustomUI {

void ExampleThingDisplay::OnStart() {
    // The displays receive a pointer to the member, so the example lives exactly as long as this
    // component.
    for (auto* display : GetObject().GetComponentsInChildren<IAtomicDisplay>(true)) display->DisplayObject(&_thing);
}

void ExampleThings::OnStart() {
    if (auto* button = GetComponent<Engine::Button>()) button->Clicked.AddListener({this, &ExampleThings::ShowNext});
    ShowNext();
}

// LinkData hands over a plain pointer while _things keeps the ownership. The linked elements then
// react in OnLinkedDataChanged. After the last example the modulo leads back to the first.
void ExampleThings::ShowNext() {
    if (!_things.empty()) LinkData(_things[_nextIndex++ % _things.size()].get());
}

void ExampleThingName::OnLinkedDataChanged(ExampleThing* thing) {
    // Null clears the text, so no name of an earlier example remains.
    if (auto* text = GetComponent<Engine::Text>()) text->SetText(thing ? thing->Name() : "");
}

void ExampleThingLook::OnLinkedDataChanged(ExampleThing* thing) {
    // Unlike the name, the look stays as it was when the data is null, since there is no bundle to
    // apply.
    if (thing) _visual.ApplyPresets(thing->GetVisualPresetBundle());
}

// A toggle that is on means closed. Updates during a running animation are ignored, so that two
// animations don't overlap. An immediate update jumps to the final state without an animation.
void ToggleWindowAnimation::UpdateState(bool immediate) {
    if (!_animation || _animation->IsAnimating()) return;
    if (immediate) return State() ? _animation->SetToClosedState() : _animation->SetToOpenedState();
    State() ? _animation->AnimateClose() : _animation->AnimateOpen();
}

void WheelTester::OnStart() {
    if (auto* button = GetComponent<RectButton>()) button->OnClick.AddListener({this, &WheelTester::Spin});
}

void WheelTester::Spin() {
    // Advances before it rotates, so the first tap leads to segment 1: with 4 segments the order
    // is 1, 2, 3, 0. The maximum prevents a modulo by zero if the count is set to 0.
    _nextIndex = (_nextIndex + 1) % std::max(_segments, 1);
    if (auto* rotator = GetComponent<RadialLayoutRotator>()) rotator->RotateToSegment(_nextIndex);
}

void FunctionTester::OnStart() {
    auto* text = GetComponent<Engine::Text>();
    if (!text || !_formatter) return;
    std::vector<std::string> numbers;
    // With a count of 3 and no function, the formatter gets 1, 2 and 3, and the results are joined
    // by two spaces. A count of 0 or less leaves the text empty.
    for (int x = 1; x <= _count; ++x) {
        float number = static_cast<float>(x);
        numbers.push_back(_formatter->FormatValue(_function ? _function->Evaluate(number) : number));
    }
    text->SetText(fmt::format("{}", fmt::join(numbers, "  ")));
}

void SwitchTester::OnStart() {
    // The button observes the member by its address, so the value belongs to this component and
    // not to the button.
    if (auto* button = GetComponent<ToggleObserverButton>()) button->Observe(&_value);
}

void TranslationTester::OnStart() {
    std::vector<Localization::UniversalTranslation> translations;
    for (const auto& preset : _translations) {
        if (preset) translations.push_back(preset->GetUniversalTranslation());
    }
    auto* label = GetComponent<Localization::UniversalTranslationBehaviour>();
    // Must come before the vector is moved into the FormatTranslations below, because front()
    // needs its first element.
    if (label && !translations.empty()) label->SetTranslation(translations.front());
    // Empty presets were skipped above, so later translations move up: if the second of three is
    // empty, the third takes position 1, counted from 0.
    if (auto* format = GetComponent<Localization::FormatTranslations>()) format->SetTranslations(std::move(translations));
}

void AmountInTextTester::OnStart() {
    auto* text = GetComponent<Engine::Text>();
    if (text && _preset) text->SetText(_preset->GetParamValue(_amount));
}

void PlaceOnScreenTester::OnLateFrame() {
    // The screen position links the two spaces: one translator turns the target's world position
    // into a screen position, and the other turns that into a place on the canvas. It is repeated
    // in each late frame, so the element follows a target that moves.
    if (_target && _world && _canvas) GetTransform().SetPosition(_canvas->ScreenToWorld(_world->WorldToScreen(_target->Position())));
}

void WindowAnswerTester::OnStart() {
    if (_button) _button->Closed.AddListener({this, &WindowAnswerTester::OnClosed});
}

void WindowAnswerTester::OnClosed(const View::WindowReturnData& answer) {
    auto* text = GetComponent<Engine::Text>();
    if (!text) return;
    // The checks test whether the answer has the type, not its value. An answer of false is
    // therefore shown as "no" and a 0 as "0", while "nothing" is left for an answer of none of
    // these types.
    if (const bool* isYes = answer.TryCastResult<bool>()) text->SetText(*isYes ? "yes" : "no");
    else if (const int* number = answer.TryCastResult<int>()) text->SetText(std::to_string(*number));
    else if (const std::string* string = answer.TryCastResult<std::string>()) text->SetText(*string);
    else text->SetText("nothing");
}

void TimerTester::OnStart() {
    if (auto* button = GetComponent<Engine::Button>()) button->Clicked.AddListener({this, &TimerTester::OnClicked});
}

void TimerTester::OnClicked() {
    if (!_timer) return;
    // The casts to void give both branches the same type, whatever the two calls return. A timer
    // that isn't active starts from its preset, so a tap after the end begins a new run.
    _timer->IsActive() ? void(_timer->TogglePause()) : void(_timer->StartTimerFromPreset());
}

void ClipTester::OnStart() {
    // The clips are registered before the button can ask for one of them.
    RegisterAnimations(_clips);
    if (auto* button = GetComponent<Engine::Button>()) button->Clicked.AddListener({this, &ClipTester::PlayNext});
}

void ClipTester::PlayNext() {
    // Two lists of actions frame each clip: the override OnAnimClipStartedPlaying applies _begun,
    // and the callback given here applies _finished.
    if (!_clips.empty()) PlayAnimation(_clips[_nextIndex++ % _clips.size()], {this, &ClipTester::OnFinished});
}

void ClipTester::Apply(const std::vector<StateControls::StateAction>& actions) {
    for (const StateControls::StateAction& action : actions) action.Apply();
}

void SharedTemplateTester::OnStart() {
    // Both the reference and the template inside it can be empty; in either case nothing is
    // created.
    if (_shared && _shared->Value()) Engine::Instantiate(*_shared->Value(), &GetObject());
}

void ExampleThing::Describe(Engine::TypeBuilder<ExampleThing>& type) {
    type.Fields<&ExampleThing::_name, &ExampleThing::_description, &ExampleThing::_visuals>();
}
void ExampleThingDisplay::Describe(Engine::TypeBuilder<ExampleThingDisplay>& type) { type.Field<&ExampleThingDisplay::_thing>(); }
void ExampleThings::Describe(Engine::TypeBuilder<ExampleThings>& type) {
    type.Base<AViewBehaviour>();
    type.Field<&ExampleThings::_things>();
}
void ExampleThingLook::Describe(Engine::TypeBuilder<ExampleThingLook>& type) {
    // Lets the base class describe itself on the same builder first, and then adds the one field
    // of this class.
    AModularDisplayElement::Describe(type);
    type.Field<&ExampleThingLook::_visual>();
}
void ToggleWindowAnimation::Describe(Engine::TypeBuilder<ToggleWindowAnimation>& type) {
    type.Base<AToggleableBehaviour>();
    type.Field<&ToggleWindowAnimation::_animation>();
}
void FunctionTester::Describe(Engine::TypeBuilder<FunctionTester>& type) {
    type.Fields<&FunctionTester::_function, &FunctionTester::_formatter, &FunctionTester::_count>();
}
void WheelTester::Describe(Engine::TypeBuilder<WheelTester>& type) { type.Field<&WheelTester::_segments>(); }
void TranslationTester::Describe(Engine::TypeBuilder<TranslationTester>& type) { type.Field<&TranslationTester::_translations>(); }
void AmountInTextTester::Describe(Engine::TypeBuilder<AmountInTextTester>& type) {
    type.Fields<&AmountInTextTester::_preset, &AmountInTextTester::_amount>();
}
void PlaceOnScreenTester::Describe(Engine::TypeBuilder<PlaceOnScreenTester>& type) {
    type.Fields<&PlaceOnScreenTester::_target, &PlaceOnScreenTester::_world, &PlaceOnScreenTester::_canvas>();
}
void WindowAnswerTester::Describe(Engine::TypeBuilder<WindowAnswerTester>& type) { type.Field<&WindowAnswerTester::_button>(); }
void TimerTester::Describe(Engine::TypeBuilder<TimerTester>& type) { type.Field<&TimerTester::_timer>(); }
void ClipTester::Describe(Engine::TypeBuilder<ClipTester>& type) {
    type.Base<SimpleAnimatorCore>();
    type.Fields<&ClipTester::_clips, &ClipTester::_begun, &ClipTester::_finished>();
}
void SharedTemplateTester::Describe(Engine::TypeBuilder<SharedTemplateTester>& type) { type.Field<&SharedTemplateTester::_shared>(); }
// Lists the types that have no Describe method of their own.
static const Engine::Described<SwitchTester, ExampleThingName> described;

}  // namespace Orvo::CustomUI
