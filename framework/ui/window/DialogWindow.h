#pragma once

#include "engine/ui/Button.h"
#include "framework/core/presentation/visuals/VisualSwitchers.h"
#include "framework/ui/window/WindowController.h"

namespace Orvo::View {

// The result of a dialog if a certain button is pressed.
class IDialogResult {
public:
    virtual ~IDialogResult() = default;
    virtual Core::Param Value() const = 0;
};

template <class T>
class DialogResult : public IDialogResult {
public:
    static void Describe(auto& type) { type.template Field<&DialogResult::_value>(); }
    Core::Param Value() const override { return _value; }

private:
    T _value{};
};
class BoolDialogResult : public DialogResult<bool> {};
class IntDialogResult : public DialogResult<int> {};

struct DialogButtonPreset {
    static void Describe(Engine::TypeBuilder<DialogButtonPreset>& type);
    VisualPresets::VisualPresetBundle visual;
    std::shared_ptr<IDialogResult> result;
};

class IDialogSetup {
public:
    virtual ~IDialogSetup() = default;
    virtual const VisualPresets::VisualPresetBundle& Visual() const = 0;
    virtual const std::vector<DialogButtonPreset>& ButtonPresets() const = 0;
    // Runs when the player has chosen an answer. The window closes when the returned task completes, and stays open if the task fails. By default
    // there is no task, and the window closes immediately.
    virtual Engine::Task<> BeforeClose(Core::Param /*result*/) { return {}; }
};

class DialogSetup : public Engine::DataSheet, public IDialogSetup {
public:
    static void Describe(Engine::TypeBuilder<DialogSetup>& type);
    const VisualPresets::VisualPresetBundle& Visual() const override { return _visual; }
    const std::vector<DialogButtonPreset>& ButtonPresets() const override { return _buttonPresets; }

private:
    VisualPresets::VisualPresetBundle _visual;
    std::vector<DialogButtonPreset> _buttonPresets;
};

// A setup with a task that runs before the window closes, such as a purchase. Pass it to the window as a shared_ptr.
class ComplexDialogSetup : public Engine::Tracked, public IDialogSetup {
public:
    using DelayedCloseAction = std::function<Engine::Task<>(Core::Param result)>;
    ComplexDialogSetup(DialogSetup& baseSetup, DelayedCloseAction action) : _baseSetup(&baseSetup), _delayedCloseAction(std::move(action)) {}

    const VisualPresets::VisualPresetBundle& Visual() const override { return _baseSetup->Visual(); }
    const std::vector<DialogButtonPreset>& ButtonPresets() const override { return _baseSetup->ButtonPresets(); }
    Engine::Task<> BeforeClose(Core::Param result) override {
        return _delayedCloseAction ? _delayedCloseAction(std::move(result)) : Engine::Task<>();
    }

private:
    Engine::Ref<DialogSetup> _baseSetup;
    DelayedCloseAction _delayedCloseAction;
};

class DialogButtonController : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<DialogButtonController>& type);
    void Initialize(const DialogButtonPreset& preset);

    Utils::SafeSignal<Core::Param> ButtonPressedSignal;

protected:
    void OnCreate() override;

private:
    void OnButtonClicked() { ButtonPressedSignal.Dispatch(_result ? _result->Value() : Core::Param()); }

    Engine::Ref<Engine::Button> _button;
    VisualPresets::VisualSwitcherBundle _visual;
    std::shared_ptr<IDialogResult> _result;
};

// Asks a question with at most as many answers as the window has buttons. Unused buttons are hidden.
class DialogWindowController : public WindowController<IDialogSetup> {
public:
    static void Describe(Engine::TypeBuilder<DialogWindowController>& type);
    void AddButton(DialogButtonController& button);
    void HandleBackKeyPress() override;  // does nothing while the task of an answer is running

protected:
    void PrepareToOpenWindow(IDialogSetup& setup) override;

private:
    void ShowButton(std::size_t index);
    void OnButtonPressed(const Core::Param& result) { CloseWith(result); }
    Engine::Task<> CloseWith(Core::Param result);

    VisualPresets::VisualSwitcherBundle _visual;
    std::vector<Engine::Ref<DialogButtonController>> _buttons;
    int _question = 0;  // incremented for each question, because the task of an old answer can end after the next question was opened
};

}  // namespace Orvo::View
