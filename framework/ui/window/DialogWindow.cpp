/*
 * Asks a question described by a setup and closes with the value of the pressed button. Buttons
 * and presets are matched by index, and buttons may be added before or after the question is
 * known. A click travels through the button's signal to CloseWith, which first waits for the
 * setup's task, if there is one. The question counter links preparing and closing: a task that
 * outlives its question no longer affects the window.
 */
#include "framework/ui/window/DialogWindow.h"

#include "engine/content/AssetReview.h"
#include "engine/objects/Instantiate.h"
#include "engine/types/Type.h"
#include "framework/ui/view/AViewBehaviour.h"

namespace Orvo::View {

void DialogButtonPreset::Describe(Engine::TypeBuilder<DialogButtonPreset>& type) {
    type.Fields<&DialogButtonPreset::visual, &DialogButtonPreset::result>();
}

void DialogSetup::Describe(Engine::TypeBuilder<DialogSetup>& type) { type.Fields<&DialogSetup::_visual, &DialogSetup::_buttonPresets>(); }

void DialogButtonController::Describe(Engine::TypeBuilder<DialogButtonController>& type) {
    type.Field<&DialogButtonController::_button>().Needed();
    type.Field<&DialogButtonController::_visual>();
}

void DialogButtonController::OnCreate() {
    Component::OnCreate();
    _button->Clicked.AddListener({this, &DialogButtonController::OnButtonClicked});
}

void DialogButtonController::Initialize(const DialogButtonPreset& preset) {
    _result = preset.result;
    _visual.ApplyPresets(&preset.visual);
}

void DialogWindowController::Describe(Engine::TypeBuilder<DialogWindowController>& type) {
    type.Base<BaseWindowController>();
    type.Fields<&DialogWindowController::_visual, &DialogWindowController::_buttons>();
}

void DialogWindowController::PrepareToOpenWindow(IDialogSetup& setup) {
    ++_question;
    // CloseWith leaves the window without interaction after a successful task, so it must be
    // switched on again for the next question.
    SetInteractive(true);
    _visual.ApplyPresets(&setup.Visual());
    for (std::size_t i = 0; i < _buttons.size(); ++i) ShowButton(i);
}

void DialogWindowController::ShowButton(std::size_t index) {
    const auto& presets = CurrentContext().ButtonPresets();
    DialogButtonController& button = *_buttons[index];
    // With three buttons and two presets, the buttons 0 and 1 are shown and button 2 is hidden.
    button.GetObject().SetActive(index < presets.size());
    if (index >= presets.size()) return;
    button.Initialize(presets[index]);
    button.ButtonPressedSignal.AddListener({this, &DialogWindowController::OnButtonPressed});
}

void DialogWindowController::AddButton(DialogButtonController& button) {
    _buttons.emplace_back(&button);
    // Without a context there are no presets to read yet; PrepareToOpenWindow shows the button
    // later.
    if (HasContext()) ShowButton(_buttons.size() - 1);
}

void DialogWindowController::HandleBackKeyPress() {
    if (Interactive()) WindowController::HandleBackKeyPress();
}

Engine::Task<> DialogWindowController::CloseWith(Core::Param result) {
    int question = _question;
    // An empty task counts as false, so the window closes without waiting.
    if (Engine::Task<> action = CurrentContext().BeforeClose(result)) {
        SetInteractive(false);  // prevents a second answer
        try {
            co_await action;
        } catch (const std::exception&) {
            // Only the question that was blocked is released. A newer one may be running its own
            // task and must stay blocked.
            if (question == _question) SetInteractive(true);
            throw;
        }
    }
    // Both may have changed during the wait. If the task of question 4 ends when question 5 is
    // open, 4 differs from 5 and the window stays open. A window that is already closing isn't
    // closed again.
    if (question == _question && State() == WindowState::Opened) CloseWindow(result);
}

// Creates the buttons of the dialog on its object from a template.
class DialogWindowButtonsSpawner : public AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<DialogWindowButtonsSpawner>& type) {
        type.Field<&DialogWindowButtonsSpawner::_buttonContainer>();
        type.Field<&DialogWindowButtonsSpawner::_buttonPrefab>().Needed("The template of the buttons is not assigned");
        type.Field<&DialogWindowButtonsSpawner::_buttonCount>();
    }

protected:
    void OnCreate() override {
        AViewBehaviour::OnCreate();
        auto* window = GetComponent<DialogWindowController>();
        if (!window || !_buttonPrefab) return;
        // Without a container the buttons become children of the dialog's own object.
        Engine::StageObject* parent = _buttonContainer ? _buttonContainer.Get() : &GetObject();
        for (int i = 0; i < _buttonCount; ++i) {
            // The template needs a DialogButtonController on its root, because the result is
            // dereferenced. The order of creation decides which preset a button gets.
            window->AddButton(*Engine::Instantiate(*_buttonPrefab, parent).GetComponent<DialogButtonController>());
        }
    }

private:
    Engine::Ref<Engine::StageObject> _buttonContainer;
    Engine::Ref<Engine::StageObject> _buttonPrefab;
    int _buttonCount = 0;
};
static const Engine::NeedsComponent<DialogWindowButtonsSpawner, DialogWindowController> spawnerNeedsWindow;

static const Engine::Described<BoolDialogResult, IntDialogResult> described;

}  // namespace Orvo::View
