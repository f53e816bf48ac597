#pragma once

#include "framework/core/localization/NumberFormatterDefinition.h"
#include "framework/core/localization/UniversalTranslation.h"
#include "framework/core/numbers/AFunction.h"
#include "framework/core/presentation/ASimpleAnimator.h"
#include "framework/core/presentation/AToggleableBehaviour.h"
#include "framework/core/presentation/StatePreset.h"
#include "framework/core/scene/IPositionTranslator.h"
#include "framework/economy/currencies/CurrencyAmountParamPreset.h"
#include "framework/saving/variables/Observable.h"
#include "framework/saving/variables/Variables.h"
#include "framework/scheduling/timers/BaseTimerController.h"
#include "framework/ui/view/ModularDisplay.h"
#include "framework/ui/widgets/atomic/TextAtomicUI.h"
#include "framework/ui/widgets/atomic/VisualPresetAtomicUI.h"
#include "framework/ui/widgets/layouts/EnhancedRadialLayout.h"
#include "framework/ui/window/AWindowAnimationController.h"
#include "framework/ui/window/WindowButtons.h"

// For designers, who want to see pieces at work that in the game are told by code what to show. The scene "Showroom" has them all.
namespace Orvo::CustomUI {

// Has a name, a description and a look, as towers and gifts do.
class ExampleThing : public Engine::Tracked, public INameTextSource, public IDescriptionTextSource, public IVisualPresetBundleSource {
public:
    static void Describe(Engine::TypeBuilder<ExampleThing>& type);

    std::string Name() const override { return _name.ToString(); }
    std::string Description() const override { return _description.ToString(); }
    const VisualPresets::VisualPresetBundle* GetVisualPresetBundle() const override { return &_visuals; }

private:
    Localization::EngineLocalizedString _name, _description;
    VisualPresets::VisualPresetBundle _visuals;
};

// Shows one in the atomic displays on its object and below.
class ExampleThingDisplay : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<ExampleThingDisplay>& type);

protected:
    void OnStart() override;

private:
    ExampleThing _thing;
};

// Has several and shows one of them in its elements, and the next with each touch of the button on its object.
class ExampleThings : public View::AModularDisplay<ExampleThing> {
public:
    static void Describe(Engine::TypeBuilder<ExampleThings>& type);

protected:
    void OnStart() override;

private:
    void ShowNext();

    std::vector<std::unique_ptr<ExampleThing>> _things;
    std::size_t _next = 0;
};

class ExampleThingName : public View::AModularDisplayElement<ExampleThing> {
protected:
    void OnLinkedDataChanged(ExampleThing* thing) override;
};

class ExampleThingLook : public View::AModularDisplayElement<ExampleThing> {
public:
    static void Describe(Engine::TypeBuilder<ExampleThingLook>& type);

protected:
    void OnLinkedDataChanged(ExampleThing* thing) override;

private:
    VisualPresets::VisualSwitcherBundle _visual;
};

// Opens and closes something as a window does.
class ToggleWindowAnimation : public StateControls::AToggleableBehaviour {
public:
    static void Describe(Engine::TypeBuilder<ToggleWindowAnimation>& type);
    void UpdateState(bool immediate) override;

private:
    Engine::Ref<View::AWindowAnimationController> _animation;
};

// Spins the wheel on its object to the next segment, each time that the RectButton there is touched.
class WheelTester : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<WheelTester>& type);

protected:
    void OnStart() override;

private:
    void Spin();

    int _segments = 1;
    int _next = 0;
};

// Shows what a function makes of the numbers from 1 on, in the text on its object.
class FunctionTester : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<FunctionTester>& type);

protected:
    void OnStart() override;

private:
    std::shared_ptr<Entities::Utils::AFunction> _function;  // the numbers as they are, without one
    Engine::Ref<Localization::ABaseNumberFormatterDefinition> _formatter;
    int _count = 5;
};

// Gives the ToggleObserverButton on its object something to switch.
class SwitchTester : public Engine::Component {
protected:
    void OnStart() override;

private:
    DataStructures::Observable<bool> _value{false};
};

// Shows texts and their colours in the FormatTranslations on its object, or the first one in the UniversalTranslationBehaviour there.
class TranslationTester : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<TranslationTester>& type);

protected:
    void OnStart() override;

private:
    std::vector<Engine::Ref<Localization::UniversalTranslationPreset>> _translations;
};

// Shows an amount of money as texts name it, in the label on its object.
class AmountInTextTester : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<AmountInTextTester>& type);

protected:
    void OnStart() override;

private:
    Engine::Ref<Localization::UTCurrencyAmountParamSOPreset> _preset;
    Currencies::CurrencyAmount _amount;
};

// Keeps its element over something of the world, wherever the camera sees that.
class PlaceOnScreenTester : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<PlaceOnScreenTester>& type);

protected:
    void OnLateFrame() override;

private:
    Engine::Ref<Engine::Transform> _target;
    Engine::Ref<Utils::APositionTranslator> _world, _canvas;
};

// Tells in the text on its object what the window of a button was closed with.
class WindowAnswerTester : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<WindowAnswerTester>& type);

protected:
    void OnStart() override;

private:
    void OnClosed(const View::WindowReturnData& answer);

    Engine::Ref<View::OpenWindowButton> _button;
};

// The button on its object starts the timer of a preset, and holds and resumes it while it runs.
class TimerTester : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<TimerTester>& type);

protected:
    void OnStart() override;

private:
    void OnClicked();

    Engine::Ref<Timer::PresetTimerController> _timer;
};

// Plays the next of its clips with each touch of the button on its object, and lets others follow as one begins and as it has finished.
class ClipTester : public Animations::ASimpleAnimator<Animations::AnimationClipDefinition> {
public:
    static void Describe(Engine::TypeBuilder<ClipTester>& type);

protected:
    void OnStart() override;
    void OnAnimClipStartedPlaying(const Animations::AnimationClipDefinition&) override { Apply(_begun); }

private:
    void PlayNext();
    void OnFinished() { Apply(_finished); }
    static void Apply(const std::vector<StateControls::StateAction>& actions);

    std::vector<Animations::AnimationClipDefinition> _clips;
    std::vector<StateControls::StateAction> _begun, _finished;
    std::size_t _next = 0;
};

// Shows a copy of the template that several name by one sheet.
class SharedTemplateTester : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<SharedTemplateTester>& type);

protected:
    void OnStart() override;

private:
    Engine::Ref<DataStructures::TemplateObjectReference> _shared;
};

}  // namespace Orvo::CustomUI
