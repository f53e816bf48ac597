#include "framework/ui/window/ConfirmationWindow.h"

#include "engine/draw/Sprite.h"
#include "engine/types/Type.h"

namespace Orvo::View {

static const Engine::Described<ConfirmationWindowSetup> describedSetup;
static const Engine::Described<ConfirmationWindowController> describedController;

static Engine::Color Hex(std::string_view text) { return *Engine::Color::Parse(text); }

ConfirmationWindowSetup::ConfirmationWindowSetup()
    : _titleTerm(false, Engine::Color::White, false, Engine::Color::Black),
      _mainTextTerm(false, Engine::Color::Black, false, Hex("#CACACAFF")),
      _yes{.term = {true, Hex("#325800FF"), true, Hex("#D7FF7CDA")}, .buttonColor = Hex("#98E800FF")},
      _no{.term = {true, Hex("#4F1500FF"), true, Hex("#FFAA7CDA")}, .buttonColor = Hex("#FF6400FF")} {}

void ConfirmationWindowSetup::Answer::Describe(Engine::TypeBuilder<Answer>& type) {
    type.Field("enabled", &Answer::enabled);
    type.Field("term", &Answer::term);
    type.Field("buttonColor", &Answer::buttonColor);
    type.Field("buttonBkgSprite", &Answer::buttonBkgSprite);
}

void ConfirmationWindowSetup::Describe(Engine::TypeBuilder<ConfirmationWindowSetup>& type) {
    type.Field("titleTerm", &ConfirmationWindowSetup::_titleTerm);
    type.Field("mainTextTerm", &ConfirmationWindowSetup::_mainTextTerm);
    type.Field("iconSprite", &ConfirmationWindowSetup::_iconSprite);
    type.Field("yes", &ConfirmationWindowSetup::_yes);
    type.Field("no", &ConfirmationWindowSetup::_no);
    type.Field("yesButtonPosition", &ConfirmationWindowSetup::_yesButtonPosition);
    type.Field("backPressCall", &ConfirmationWindowSetup::_backPressCall);
}

void ConfirmationWindowController::Label::Describe(Engine::TypeBuilder<Label>& type) {
    type.Field("localize", &Label::localize);
    type.Field("text", &Label::text);
}

void ConfirmationWindowController::Side::Describe(Engine::TypeBuilder<Side>& type) {
    type.Field("button", &Side::button);
    type.Field("label", &Side::label);
    type.Field("iconImage", &Side::iconImage);
    type.Field("bkgImage", &Side::bkgImage);
}

void ConfirmationWindowController::Describe(Engine::TypeBuilder<ConfirmationWindowController>& type) {
    type.Base<BaseWindowController>();
    type.Field("title", &ConfirmationWindowController::_title);
    type.Field("description", &ConfirmationWindowController::_description);
    type.Field("iconImage", &ConfirmationWindowController::_iconImage);
    type.Field("left", &ConfirmationWindowController::_left);
    type.Field("right", &ConfirmationWindowController::_right);
}

void ConfirmationWindowController::PrepareToOpenWindow(const Core::Param& context) {
    BaseWindowController::PrepareToOpenWindow(context);
    if (auto* setup = context.Get<ConfirmationWindowSetup>()) ApplySetup(*setup);
    auto* text = context.Get<std::string>();
    if (text && _description.text) _description.text->SetText(*text);
}

void ConfirmationWindowController::ApplySetup(const ConfirmationWindowSetup& setup) {
    _yesPosition = setup.YesButtonPosition();
    _backPressCall = setup.BackPressCall();
    if (_iconImage) {
        _iconImage->SetEnabled(setup.IconSprite());
        _iconImage->SetSprite(setup.IconSprite());
    }
    _title.Show(setup.TitleTerm());
    _description.Show(setup.MainTextTerm());
    bool isYesRight = _yesPosition == Position::Right;
    _left.Show(isYesRight ? setup.No() : setup.Yes());
    _right.Show(isYesRight ? setup.Yes() : setup.No());
}

void ConfirmationWindowController::Label::Show(const ColoredEngineLocalizedString& term) const {
    if (!localize) return;
    localize->SetTerm(term);
    if (text && term.UseColor()) text->SetColor(term.Color());
    if (text && term.UseSecondaryColor()) text->SetOutlineColor(term.SecondaryColor());
}

void ConfirmationWindowController::Side::Show(const ConfirmationWindowSetup::Answer& answer) const {
    if (bkgImage) bkgImage->SetColor(answer.buttonColor);
    if (iconImage && answer.buttonBkgSprite) iconImage->SetSprite(answer.buttonBkgSprite.Get());
    button->GetObject().SetActive(answer.enabled);
    label.Show(answer.term);
}

void ConfirmationWindowController::OnShow() {
    BaseWindowController::OnShow();
    _left.button->Clicked.AddListener({this, &ConfirmationWindowController::OnLeftClicked});
    _right.button->Clicked.AddListener({this, &ConfirmationWindowController::OnRightClicked});
}

void ConfirmationWindowController::OnHide() {
    _left.button->Clicked.RemoveListener({this, &ConfirmationWindowController::OnLeftClicked});
    _right.button->Clicked.RemoveListener({this, &ConfirmationWindowController::OnRightClicked});
    BaseWindowController::OnHide();
}

void ConfirmationWindowController::HandleBackKeyPress() {
    _backPressCall == Position::Left ? OnLeftClicked() : OnRightClicked();
}

}  // namespace Orvo::View
