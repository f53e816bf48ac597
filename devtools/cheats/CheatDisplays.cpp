/*
 * Shows cheats as rows on a debugging page: buttons, switches, numbers, choices, texts and
 * read-only values, with titled groups around them. Show stores the entry of a row and calls
 * Refresh, which the concrete rows override to display the current state. Input that changes
 * something is passed as a function to RunChange, which runs it guarded, refreshes the row and
 * briefly colors it by the outcome. Rows that lead to another page call EngineCheats directly
 * instead.
 */
#include "devtools/cheats/CheatDisplays.h"

#include <charconv>

#include "devtools/cheats/EngineCheats.h"
#include "engine/Log.h"
#include "engine/input/EventSystem.h"
#include "engine/tasks/FrameWaits.h"
#include "engine/types/Type.h"
#include "engine/ui/Image.h"
#include "engine/ui/LinearLayoutGroup.h"
#include "engine/ui/Text.h"

namespace Orvo::Debugging::Cheats {

using Core::AGame;

// Can be called again to give the row another entry. The preset is kept as a pointer, so it must
// outlive the display.
void CheatDisplayBase::Show(CheatEntry entry, const CheatsUIPreset& preset) {
    // Must be read before _preset is set, because a null preset marks the first call. Later calls
    // skip the colors, so they don't wipe out an outcome that is still being shown.
    bool isNew = !_preset;
    _entry = std::move(entry);
    _preset = &preset;
    GetObject().SetName(_entry.Name);
    _title->SetText(_entry.Name);
    if (isNew) {
        _title->SetColor(Colors().DefaultNameTextColor);
        ShowColors(Colors().Default);
    }
    ShowSelection();
    // Refresh runs the getter of the cheat, which may fail. The guard keeps such a failure to this
    // row, so the rest of the page can still be built.
    Engine::Guarded(_entry.Path, [this] { Refresh(); });
}

// Shows whether the entry is on the custom panel that the developer is editing.
void CheatDisplayBase::ShowSelection() {
    auto* cheats = AGame::Service<EngineCheats>();
    if (!cheats || !SelectionModeToggle()) return;
    SetSelectionModeEnabled(cheats->IsEditingPanel);
    // Sets the toggle without notifying, because this only mirrors the panel. A notification would
    // look like a choice by the developer and change the panel again.
    SelectionModeToggle()->SetOnWithoutNotify(cheats->ChosenPanel().Entries().contains(_entry.Path));
    RefreshGraphic();
}

// Entries are added and removed by their path, the same key with which ShowSelection looks them
// up.
void CheatDisplayBase::HandleSelectionChange(bool isChosen) {
    CheatsCustomPanel& panel = AGame::Service<EngineCheats>()->ChosenPanel();
    isChosen ? panel.AddLog(_entry.Path) : panel.RemoveLog(_entry.Path);
}

void CheatDisplayBase::ShowColors(const CheatsColorSet& set) {
    if (_backgroundImage) _backgroundImage->SetColor(Colors().DirectElementBkgColor(set));
}

// The change may open this page again, which destroys this display. So the function checks whether the display still exists.
void CheatDisplayBase::RunChange(std::function<void()> change) {
    Engine::Ref self = this;
    // Copies the path, because the change may destroy this display and _entry with it while the
    // guard still needs the name.
    bool hasWorked = Engine::Guarded(std::string(_entry.Path), change);
    if (!self) return;
    // Refreshes after a failure too, so that the row shows the value that really applies and not
    // the rejected input.
    Engine::Guarded(_entry.Path, [this] { Refresh(); });
    ShowOutcome(hasWorked);
}

// Colors the row for 0.6 seconds of real time, even if the game is paused. The counter lets only
// the latest outcome reset the color: after changes at 0 and 0.3 seconds, the first wait ends at
// 0.6, finds a newer number and does nothing, and the second resets the color at 0.9.
Engine::Task<> CheatDisplayBase::ShowOutcome(bool hasWorked) {
    int outcome = ++_lastOutcome;
    ShowColors(hasWorked ? Colors().Correct : Colors().Incorrect);
    co_await Engine::UnscaledSeconds(0.6);
    if (outcome == _lastOutcome) ShowColors(Colors().Default);
}

void CheatsButtonDisplay::OnCreate() {
    CheatDisplayBase::OnCreate();
    _button->Clicked.AddListener({this, &CheatsButtonDisplay::OnClicked});
}

void CheatsButtonDisplay::ShowColors(const CheatsColorSet& set) {
    CheatDisplayBase::ShowColors(set);
    _button->SetColors(set.ButtonColors);
}

void CheatsMethodDisplay::Refresh() { _expandingViewIndicator->SetActive(std::holds_alternative<CheatLongText>(Entry().Content)); }

void CheatsMethodDisplay::OnClicked() {
    // A method entry holds either a long text or a plain action. The text is written inside
    // RunChange, so a failure while writing it also colors the row. Name and writer are copied,
    // since showing the text may replace this page.
    auto* report = std::get_if<CheatLongText>(&Entry().Content);
    if (!report) return RunChange(ContentAs<CheatMethod>().Run);
    RunChange([name = Entry().Name, write = report->Write] { AGame::Service<EngineCheats>()->ShowText(name, write()); });
}

void CheatsSelectItemDisplay::Refresh() { _chosenMark->SetActive(ContentAs<CheatItem>().IsChosen); }

void CheatsSelectItemDisplay::OnClicked() {
    RunChange([self = Engine::Ref(this), choose = ContentAs<CheatItem>().Choose] {
        choose();
        // Goes back only if this row still exists. If the choice has already opened another page,
        // going back would leave that new page instead of the list.
        if (auto* cheats = AGame::Service<EngineCheats>(); self && cheats) cheats->GoBack();
    });
}

void CheatsSubCategoryDisplay::Refresh() {
    _icon->SetSprite(Entry().Icon.Load());
    // Hides the icon if the entry has none, so that no empty image is drawn.
    _icon->GetObject().SetActive(_icon->GetSprite());
}

void CheatsSubCategoryDisplay::OnClicked() { AGame::Service<EngineCheats>()->Open(Entry().Path); }

// The value text keeps its own color for every color set; only the parts colored by the base class
// show the outcome.
void CheatsValueDisplay::ShowColors(const CheatsColorSet& set) {
    CheatDisplayBase::ShowColors(set);
    if (_valueText) _valueText->SetColor(Colors().DefaultValueTextColor);
}

void CheatsReadOnlyDisplay::Refresh() { _valueText->SetText(Value().Get()); }

void CheatsBoolDisplay::OnCreate() {
    CheatsValueDisplay::OnCreate();
    _button->Clicked.AddListener({this, &CheatsBoolDisplay::OnClicked});
}

void CheatsBoolDisplay::Refresh() { _toggle->SetState(Value().Get()); }

void CheatsBoolDisplay::OnClicked() {
    // Reads the value at the moment of the change, so it flips the current state even if the row
    // shows an outdated one.
    RunChange([value = Value()] { value.Set(!value.Get()); });
}

void CheatsNumberDisplay::OnCreate() {
    CheatsValueDisplay::OnCreate();
    _numberSpinner->Submitted.AddListener({this, &CheatsNumberDisplay::OnSubmitted});
    _numberSpinner->Spun.AddListener({this, &CheatsNumberDisplay::Step});
}

void CheatsNumberDisplay::Refresh() {
    // Leaves a focused field alone, so that a refresh doesn't overwrite what is being typed. The
    // format keeps ten significant digits and drops rounding noise: 0.1 + 0.2 appears as 0.3.
    if (!_numberSpinner->IsFocused()) _numberSpinner->SetTextWithoutNotify(fmt::format("{:.10g}", Value().Get()));
}

void CheatsNumberDisplay::Step(double steps) {
    // The sign of steps gives the direction. With a value of 10 and an increment of 5, -2 steps
    // ask for 0, which SetLimited then gets to apply.
    RunChange([value = Value(), steps] { value.SetLimited(value.Get() + steps * value.Increment); });
}

void CheatsNumberDisplay::OnSubmitted(const std::string& text) {
    Engine::EventSystem::Select(nullptr);  // deselects the field, so that it shows the new value
    RunChange([value = Value(), text] {
        double number = 0;
        auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
        // The whole text must be a number. For "12x" the parser reads 12 but stops at the x, so
        // the text is rejected, as is an empty one. The exception ends in the guard of RunChange,
        // which shows the failure color.
        if (error != std::errc() || end != text.data() + text.size()) throw std::invalid_argument(fmt::format("'{}' is no number", text));
        value.SetLimited(number);
    });
}

void IncrementNumberButton::OnCreate() { GetObject().GetComponent<Engine::Button>()->Clicked.AddListener({this, &IncrementNumberButton::OnClicked}); }

void CheatsEnumDisplay::OnCreate() {
    CheatsValueDisplay::OnCreate();
    _upButton->Clicked.AddListener({this, &CheatsEnumDisplay::StepUp});
    _downButton->Clicked.AddListener({this, &CheatsEnumDisplay::StepDown});
    _spinner->OnSpinIncrement.AddListener({this, &CheatsEnumDisplay::StepUp});
    _spinner->OnSpinDecrement.AddListener({this, &CheatsEnumDisplay::StepDown});
    _listButton->Clicked.AddListener({this, &CheatsEnumDisplay::OpenList});
}

void CheatsEnumDisplay::Refresh() {
    // A negative value becomes a huge number in this cast, so the single comparison below catches
    // values on both sides of the list: -1 shows "?" just like an index past the end.
    auto index = static_cast<std::size_t>(Value().Get());
    _valueText->SetText(index < Value().Names.size() ? Value().Names[index] : "?");
}

void CheatsEnumDisplay::Step(int steps) {
    RunChange([value = Value(), steps] { value.Step(steps); });
}

// Opens the entry's own path as a page, the same way a subcategory does.
void CheatsEnumDisplay::OpenList() { AGame::Service<EngineCheats>()->Open(Entry().Path); }

void CheatsStringDisplay::OnCreate() {
    CheatsValueDisplay::OnCreate();
    _inputField->Submitted.AddListener({this, &CheatsStringDisplay::OnSubmitted});
}

void CheatsStringDisplay::Refresh() {
    if (!_inputField->IsFocused()) _inputField->SetTextWithoutNotify(Value().Get());
}

void CheatsStringDisplay::OnSubmitted(const std::string& text) {
    // Must come before the change, because Refresh skips a focused field and would leave the typed
    // text standing.
    Engine::EventSystem::Select(nullptr);
    RunChange([set = Value().Set, text] { set(text); });
}

void CheatsCategoryGroupDisplay::OnCreate() { _foldButton->Clicked.AddListener({this, &CheatsCategoryGroupDisplay::Toggle}); }

// A group can be a box, a foldout or neither, so both pointers may be null. Only a box can center
// or hide its title, and only a foldout can be bold or folded.
void CheatsCategoryGroupDisplay::Show(const External::PropertyGroupAttribute& group, const CheatsGUIColorPreset& colors) {
    auto* box = Engine::As<const CheatList::BoxGroup>(&group);
    auto* foldout = Engine::As<const CheatList::FoldoutGroup>(&group);
    _titleBar->GetObject().SetName(group.GroupID);
    _title->SetText(group.GroupID);
    _title->SetBold(foldout && foldout->Bold);
    _title->SetAlignment(box && box->CenterLabel ? Engine::HorizontalAlignment::Center : Engine::HorizontalAlignment::Left);
    _titleBar->SetColor(group.DefaultColor.value_or(colors.Default.CategoryBkgColor));
    _titleBar->GetObject().SetActive(!box || box->ShowLabel);
    _foldButton->SetInteractable(foldout);
    // A foldout without a stored state starts closed. Other groups are always open, since their
    // button can't be pressed.
    _container->SetActive(!foldout || foldout->Expanded.value_or(false));
    _layout->SetPadding({.top = group.SpaceBefore, .bottom = group.SpaceAfter});
}

// Fields marked as needed are used without a check in the methods above. The background isn't
// marked, which is why ShowColors tests it first.
void CheatDisplayBase::Describe(Engine::TypeBuilder<CheatDisplayBase>& type) {
    type.Base<CheatsBaseToggle>();
    type.Field<&CheatDisplayBase::_title>().Needed();
    type.Field<&CheatDisplayBase::_backgroundImage>();
}
void CheatsButtonDisplay::Describe(Engine::TypeBuilder<CheatsButtonDisplay>& type) {
    type.Base<CheatDisplayBase>().Field("button", &CheatsButtonDisplay::_button).Needed();
}
void CheatsMethodDisplay::Describe(Engine::TypeBuilder<CheatsMethodDisplay>& type) {
    type.Base<CheatsButtonDisplay>().Field("expandingViewIndicator", &CheatsMethodDisplay::_expandingViewIndicator).Needed();
}
void CheatsSelectItemDisplay::Describe(Engine::TypeBuilder<CheatsSelectItemDisplay>& type) {
    type.Base<CheatsButtonDisplay>().Field("chosenMark", &CheatsSelectItemDisplay::_chosenMark).Needed();
}
void CheatsSubCategoryDisplay::Describe(Engine::TypeBuilder<CheatsSubCategoryDisplay>& type) {
    type.Base<CheatsButtonDisplay>().Field("icon", &CheatsSubCategoryDisplay::_icon).Needed();
}
void CheatsValueDisplay::Describe(Engine::TypeBuilder<CheatsValueDisplay>& type) {
    type.Base<CheatDisplayBase>();
    type.Fields<&CheatsValueDisplay::_displayUsagePriority, &CheatsValueDisplay::_valueText>();
}
void CheatsBoolDisplay::Describe(Engine::TypeBuilder<CheatsBoolDisplay>& type) {
    type.Base<CheatsValueDisplay>();
    type.Field<&CheatsBoolDisplay::_button>().Needed();
    type.Field<&CheatsBoolDisplay::_toggle>().Needed();
}
void CheatsNumberDisplay::Describe(Engine::TypeBuilder<CheatsNumberDisplay>& type) {
    type.Base<CheatsValueDisplay>().Field("numberSpinner", &CheatsNumberDisplay::_numberSpinner).Needed();
}
void IncrementNumberButton::Describe(Engine::TypeBuilder<IncrementNumberButton>& type) {
    type.Field<&IncrementNumberButton::_cheatsNumberDisplay>().Needed();
    type.Field<&IncrementNumberButton::_incrementAmount>();
}
void CheatsEnumDisplay::Describe(Engine::TypeBuilder<CheatsEnumDisplay>& type) {
    using Self = CheatsEnumDisplay;
    type.Base<CheatsValueDisplay>();
    type.Field<&Self::_spinner>().Needed();
    type.Field<&Self::_listButton>().Needed();
    type.Field<&Self::_upButton>().Needed();
    type.Field<&Self::_downButton>().Needed();
}
void CheatsStringDisplay::Describe(Engine::TypeBuilder<CheatsStringDisplay>& type) {
    type.Base<CheatsValueDisplay>().Field("inputField", &CheatsStringDisplay::_inputField).Needed();
}
void CheatsCategoryGroupDisplay::Describe(Engine::TypeBuilder<CheatsCategoryGroupDisplay>& type) {
    using Self = CheatsCategoryGroupDisplay;
    type.Field<&Self::_container>().Needed();
    type.Field<&Self::_title>().Needed();
    type.Field<&Self::_titleBar>().Needed();
    type.Field<&Self::_foldButton>().Needed();
    type.Field<&Self::_layout>().Needed();
}
// CheatsReadOnlyDisplay has no Describe function among those above, so this static object is what
// names the type to the type system here.
static const Engine::Described<CheatsReadOnlyDisplay> described;

}  // namespace Orvo::Debugging::Cheats
