/*
 * Runs a window for long texts and the switch for its line wrapping. The owner calls ShowText and
 * listens to OnCloseEvent; the close button only dispatches that signal and leaves the window in
 * place. Buttons and the switch are optional, so a prefab can omit them.
 */
#include "devtools/cheats/TextPreview.h"

#include "engine/input/Clipboard.h"
#include "engine/types/Type.h"
#include "engine/ui/Button.h"
#include "engine/ui/ContentSizeFitter.h"
#include "engine/ui/Text.h"

namespace Orvo::Debugging::Cheats {

void HorizontalExpandToggle::OnCreate() {
    if (_toggleButton) _toggleButton->Clicked.AddListener({this, &HorizontalExpandToggle::Toggle});
}

void HorizontalExpandToggle::SetExpandState(bool state) {
    // Stored before the early return, so the state is kept and can be toggled even without a size
    // fitter.
    _expandEnabled = state;
    if (_toggle) _toggle->SetState(state);
    if (!_contentSizeFitter) return;
    _contentSizeFitter->SetFit(Engine::Axis::Horizontal, state ? Engine::FitMode::PreferredSize : Engine::FitMode::Unconstrained);
    auto& area = Engine::RectTransform::Of(_contentSizeFitter->GetObject());
    // When the fitter lets go, the area would keep its last width. A size delta of 0 makes it as
    // wide as its anchors again, so that lines wrap there; the height is left alone.
    if (!state) area.SetSizeDelta({0, area.SizeDelta().y});
}

void TextPreviewPopupController::OnCreate() {
    if (_closeButton) _closeButton->Clicked.AddListener({this, &TextPreviewPopupController::Close});
    if (_copyButton) _copyButton->Clicked.AddListener({this, &TextPreviewPopupController::Copy});
}

void TextPreviewPopupController::ShowText(const std::string& text, const std::string& titleText, bool allowHorizontalExpand) {
    // An empty title keeps the current one, just as an empty text does.
    if (!titleText.empty()) _titleText->SetText(titleText);
    if (!text.empty()) _mainText->SetText(text);
    // This may run before the switch's OnStart, which applies the stored state again and so
    // doesn't undo it.
    if (_horizontalExpandToggle) _horizontalExpandToggle->SetExpandState(allowHorizontalExpand);
}

// Copies what is on display, including the message that EngineCheats shows in place of an empty
// text.
void TextPreviewPopupController::Copy() { Engine::Clipboard::SetText(_mainText->GetText()); }

void HorizontalExpandToggle::Describe(Engine::TypeBuilder<HorizontalExpandToggle>& type) {
    // _expandEnabled is registered too, so data can define the initial state, which OnStart then
    // applies.
    type.Fields<&HorizontalExpandToggle::_contentSizeFitter, &HorizontalExpandToggle::_toggleButton, &HorizontalExpandToggle::_toggle,
                &HorizontalExpandToggle::_expandEnabled>();
}
void TextPreviewPopupController::Describe(Engine::TypeBuilder<TextPreviewPopupController>& type) {
    using Self = TextPreviewPopupController;
    type.Fields<&Self::_closeButton, &Self::_copyButton, &Self::_horizontalExpandToggle, &Self::_titleText, &Self::_mainText>();
}

}  // namespace Orvo::Debugging::Cheats
