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

// Examples for UI components that the game controls from code. Designers can try them in the scene "Showroom".
namespace Orvo::CustomUI {

// Example data with a name, a description and a look, like a tower or a gift.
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

// Shows its example in every IAtomicDisplay on its object and on the child objects.
class ExampleThingDisplay : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<ExampleThingDisplay>& type);

protected:
    void OnStart() override;

private:
    ExampleThing _thing;
};

// For trying out displays: shows the name and look of one example at a time. A tap on the button shows the next example.
class ExampleThings : public View::AModularDisplay<ExampleThing> {
public:
    static void Describe(Engine::TypeBuilder<ExampleThings>& type);

protected:
    void OnStart() override;

private:
    void ShowNext();

    std::vector<std::unique_ptr<ExampleThing>> _things;
    std::size_t _nextIndex = 0;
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

// Closes an object with a window animation if the toggle is on, and opens it if the toggle is off.
class ToggleWindowAnimation : public StateControls::AToggleableBehaviour {
public:
    static void Describe(Engine::TypeBuilder<ToggleWindowAnimation>& type);
    void UpdateState(bool immediate) override;

private:
    Engine::Ref<View::AWindowAnimationController> _animation;
};

// Spins the wheel on its object to the next segment whenever the RectButton on the same object is tapped.
class WheelTester : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<WheelTester>& type);

protected:
    void OnStart() override;

private:
    void Spin();

    int _segments = 1;
    int _nextIndex = 0;
};

// Shows the results of a function for the numbers from 1 to a count, in the text on its object.
class FunctionTester : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<FunctionTester>& type);

protected:
    void OnStart() override;

private:
    std::shared_ptr<Entities::Utils::AFunction> _function;  // if null, shows the numbers themselves
    Engine::Ref<Localization::ABaseNumberFormatterDefinition> _formatter;
    int _count = 5;
};

// Provides a value for the ToggleObserverButton on its object.
class SwitchTester : public Engine::Component {
protected:
    void OnStart() override;

private:
    DataStructures::Observable<bool> _value{false};
};

// Shows translations with their colours. A FormatTranslations on its object shows all of them, a UniversalTranslationBehaviour only the first one.
class TranslationTester : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<TranslationTester>& type);

protected:
    void OnStart() override;

private:
    std::vector<Engine::Ref<Localization::UniversalTranslationPreset>> _translations;
};

// Shows an amount of a currency, formatted for texts, in the label on its object.
class AmountInTextTester : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<AmountInTextTester>& type);

protected:
    void OnStart() override;

private:
    Engine::Ref<Localization::UTCurrencyAmountParamSOPreset> _preset;
    Currencies::CurrencyAmount _amount;
};

// Keeps its UI element at the screen position of a target in the world.
class PlaceOnScreenTester : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<PlaceOnScreenTester>& type);

protected:
    void OnLateFrame() override;

private:
    Engine::Ref<Engine::Transform> _target;
    Engine::Ref<Utils::APositionTranslator> _world, _canvas;
};

// After the window of a button was closed, shows the result of the window in the text on its object.
class WindowAnswerTester : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<WindowAnswerTester>& type);

protected:
    void OnStart() override;

private:
    void OnClosed(const View::WindowReturnData& answer);

    Engine::Ref<View::OpenWindowButton> _button;
};

// Starts the timer of a preset when the button on its object is tapped, and pauses or resumes it on later taps.
class TimerTester : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<TimerTester>& type);

protected:
    void OnStart() override;

private:
    void OnClicked();

    Engine::Ref<Timer::PresetTimerController> _timer;
};

// Plays its next clip whenever the button on its object is tapped. Applies one list of actions when a clip starts, and another when it ends.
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
    std::size_t _nextIndex = 0;
};

// Creates a copy of the template that a TemplateObjectReference defines. Several objects can use the same reference.
class SharedTemplateTester : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<SharedTemplateTester>& type);

protected:
    void OnStart() override;

private:
    Engine::Ref<DataStructures::TemplateObjectReference> _shared;
};

}  // namespace Orvo::CustomUI
