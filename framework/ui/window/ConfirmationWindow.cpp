/*
 * Fills a window with a question and two answers and closes it with true or false. The setup
 * supplies texts, colours and the side of the yes button; preparing the window copies the side and
 * the back key's choice into the controller and spreads the rest over the labels and the two
 * sides. A click or the back key then ends in the same handler for left or right, which compares
 * its side with the stored one to get the result.
 */
#include "framework/ui/window/ConfirmationWindow.h"

#include "engine/draw/Sprite.h"
#include "engine/types/Type.h"
#include "framework/core/presentation/ImageExtensionMethods.h"

namespace Orvo::View {

// The parsed colour is dereferenced without a check, so the text must be a valid colour.
static Engine::Color Hex(std::string_view text) { return *Engine::Color::Parse(text); }

ConfirmationWindowSetup::ConfirmationWindowSetup()
    : _titleTerm(false, Engine::Color::White, false, Engine::Color::Black), _mainTextTerm(false, Engine::Color::Black, false, Hex("#CACACAFF")),
      _yes{.term = {true, Hex("#325800FF"), true, Hex("#D7FF7CDA")}, .buttonColor = Hex("#98E800FF")},
      _no{.term = {true, Hex("#4F1500FF"), true, Hex("#FFAA7CDA")}, .buttonColor = Hex("#FF6400FF")} {}

void ConfirmationWindowSetup::Answer::Describe(Engine::TypeBuilder<Answer>& type) {
    type.Fields<&Answer::enabled, &Answer::term, &Answer::buttonColor, &Answer::buttonBkgSprite>();
}

void ConfirmationWindowSetup::Describe(Engine::TypeBuilder<ConfirmationWindowSetup>& type) {
    using Self = ConfirmationWindowSetup;
    type.Fields<&Self::_titleTerm, &Self::_mainTextTerm, &Self::_iconSprite, &Self::_yes, &Self::_no, &Self::_yesButtonPosition,
                &Self::_backPressCall>();
}

void ConfirmationWindowController::Label::Describe(Engine::TypeBuilder<Label>& type) { type.Fields<&Label::localize, &Label::text>(); }

void ConfirmationWindowController::Side::Describe(Engine::TypeBuilder<Side>& type) {
    type.Fields<&Side::button, &Side::label, &Side::iconImage, &Side::bkgImage>();
}

void ConfirmationWindowController::Describe(Engine::TypeBuilder<ConfirmationWindowController>& type) {
    using Self = ConfirmationWindowController;
    type.Base<BaseWindowController>();
    type.Fields<&Self::_title, &Self::_description, &Self::_iconImage, &Self::_left, &Self::_right>();
}

void ConfirmationWindowController::PrepareToOpenWindow(const Core::Param& context) {
    BaseWindowController::PrepareToOpenWindow(context);
    if (auto* setup = context.Get<ConfirmationWindowSetup>()) ApplySetup(*setup);
    // A plain text replaces only the description. The title, the buttons and the two stored
    // positions keep the values they had.
    auto* text = context.Get<std::string>();
    if (text && _description.text) _description.text->SetText(*text);
}

void ConfirmationWindowController::ApplySetup(const ConfirmationWindowSetup& setup) {
    // Answer compares the pressed side with this value: if yes is on the left, a left click closes
    // the window with true and a right click with false.
    _yesPosition = setup.YesButtonPosition();
    _backPressCall = setup.BackPressCall();
    if (_iconImage) Core::ImageExtensionMethods::SetSprite(*_iconImage, setup.IconSprite());
    _title.Show(setup.TitleTerm());
    _description.Show(setup.MainTextTerm());
    bool isYesRight = _yesPosition == Position::Right;
    _left.Show(isYesRight ? setup.No() : setup.Yes());
    _right.Show(isYesRight ? setup.Yes() : setup.No());
}

void ConfirmationWindowController::Label::Show(const ColoredEngineLocalizedString& term) const {
    // Without a localize component the colours aren't applied either.
    if (!localize) return;
    localize->SetTerm(term);
    // If the term doesn't use a colour, the text keeps its current one.
    if (text && term.UseColor()) text->SetColor(term.Color());
    if (text && term.UseSecondaryColor()) text->SetOutlineColor(term.SecondaryColor());
}

void ConfirmationWindowController::Side::Show(const ConfirmationWindowSetup::Answer& answer) const {
    if (bkgImage) bkgImage->SetColor(answer.buttonColor);
    // An answer without a sprite leaves the current picture in place.
    if (iconImage && answer.buttonBkgSprite) iconImage->SetSprite(answer.buttonBkgSprite.Get());
    button->GetObject().SetActive(answer.enabled);
    label.Show(answer.term);
}

void ConfirmationWindowController::OnShow() {
    BaseWindowController::OnShow();
    ListenWhileShown(_left.button->Clicked, {this, &ConfirmationWindowController::OnLeftClicked});
    ListenWhileShown(_right.button->Clicked, {this, &ConfirmationWindowController::OnRightClicked});
}

// Goes through the click hooks, so overrides of them also handle the back key. With the default
// positions it presses the left button, which is no, and the window closes with false.
void ConfirmationWindowController::HandleBackKeyPress() { _backPressCall == Position::Left ? OnLeftClicked() : OnRightClicked(); }

}  // namespace Orvo::View
