/*
 * Opens and closes the cheat panel, a window for long texts and the developer's custom panels, and
 * lets a button or a shake trigger this. The main view and the custom views are created when first
 * needed and afterwards only switched on and off, whereas the text window is created for each
 * text. Show, Close and changes to a panel's entries all lead to UpdatePanels, which decides what
 * is visible. A single check at creation removes the service and both triggers if there are no
 * cheats.
 */
#include "devtools/cheats/EngineCheats.h"

#include "devtools/cheats/CheatsCategoryHierarchyView.h"
#include "devtools/cheats/TextPreview.h"
#include "engine/content/Preferences.h"
#include "engine/objects/Instantiate.h"
#include "engine/types/Type.h"
#include "engine/ui/CanvasScaler.h"

namespace Orvo::Debugging::Cheats {

using Core::AGame;

// Without CHEATS_ENABLED the result is false, whatever AreHidden says. OnCreate and OnDestroy both
// ask, so the answer must stay the same between them.
static bool AreThereCheats() {
#ifdef CHEATS_ENABLED
    return !EngineCheats::AreHidden;
#else
    return false;
#endif
}

void EngineCheats::OnCreate() {
    // Returns before the base class is called. OnDestroy skips the base class in the same case, so
    // its two calls stay paired.
    if (!AreThereCheats()) return Engine::Destroy(this);
    AService::OnCreate();
    // ChosenPanel dereferences its pointer without a check, so a panel must be chosen from the
    // start.
    ChoosePanel("Mine");
}

void EngineCheats::OnDestroy() {
    if (AreThereCheats()) AService::OnDestroy();
}

void EngineCheats::Show() {
    if (!_view) {
        _view = &Engine::Instantiate(*_preset->PanelPrefab(), &GetObject());
        // Applies the saved scale to the new view, since SetUIScale can reach the canvas only once
        // _view is set.
        SetUIScale(UIScale());
    }
    _view->GetObject().SetActive(true);
    _view->Refresh();
    // Must follow SetActive, because UpdatePanels asks IsOpen whether the custom panels may
    // appear.
    UpdatePanels();
}

void EngineCheats::Open(const std::string& path) {
    Show();
    _view->Open(path);
}

void EngineCheats::Close() {
    CloseText();
    if (_view) _view->GetObject().SetActive(false);
    UpdatePanels();
}

void EngineCheats::GoBack() {
    // "A/B/C" leads to "A/B", and "A" leads to the empty path. Without a view there is no path to
    // read, so the empty path is opened too.
    std::size_t slash = _view ? _view->Path().rfind('/') : std::string::npos;
    Open(slash == std::string::npos ? "" : _view->Path().substr(0, slash));
}

bool EngineCheats::IsOpen() const { return _view && _view->GetObject().IsActive(); }

void EngineCheats::ShowText(const std::string& title, const std::string& text) {
    CloseText();
    _text = &Engine::Instantiate(*_preset->TextPreviewPrefab(), &GetObject());
    _text->OnCloseEvent.AddListener({this, &EngineCheats::CloseText});
    // The window ignores an empty text and would keep the one it has, so a message is passed
    // instead.
    _text->ShowText(text.empty() ? "There is nothing." : text, title, false);
}

void EngineCheats::CloseText() {
    if (_text) Engine::Destroy(&_text->GetObject());
    _text = nullptr;
}

static constexpr const char* ScaleKey = "CheatsUIScale";
// The limits apply on reading: a saved 5 acts as 2.
float EngineCheats::UIScale() const { return std::clamp(Engine::Preferences::GetFloat(ScaleKey, 1), 0.5f, 2.0f); }

void EngineCheats::SetUIScale(float scale) {
    Engine::Preferences::SetFloat(ScaleKey, scale);
    // A smaller reference makes everything larger: a scale of 2 gives 540 x 960. UIScale is read
    // again instead of using the argument, so that the limits apply.
    if (_view) _view->CanvasScaler()->SetReferenceResolution(Engine::Vector2(1080, 1920) / UIScale());
}

void EngineCheats::ChoosePanel(const std::string& name) {
    if (name.empty()) throw std::invalid_argument("A panel needs a name");
    auto found = std::ranges::find(_panels, name, [](const auto& panel) { return panel->PanelName(); });
    if (found == _panels.end()) {
        // Each panel has its own allocation, so _chosenPanel and the views can keep pointing to it
        // while the vector grows.
        found = _panels.insert(_panels.end(), std::make_unique<CheatsCustomPanel>(name));
        (*found)->OnEntriesChanged.AddListener({this, &EngineCheats::UpdatePanels});
    }
    _chosenPanel = found->get();
}

void EngineCheats::UpdatePanels() {
    for (const auto& panel : _panels) {
        // Views are matched by the panel's address. This reads the panel of each view, so a new
        // view must be linked before the next search.
        auto view = std::ranges::find_if(_panelViews, [&](const auto& each) { return &each->Panel() == panel.get(); });
        if (view == _panelViews.end()) {
            // A panel gets its view with its first entry. If it is emptied later, the view is kept
            // but hidden.
            if (panel->Entries().empty()) continue;
            view = _panelViews.insert(_panelViews.end(), &Engine::Instantiate(*_preset->CustomPanelPrefab(), _customPanelsContainer.Get()));
            (*view)->Link(*panel);
        }
        (*view)->GetObject().SetActive(!panel->Entries().empty() && (IsOpen() || panel->AlwaysVisible()));
        (*view)->DragHandler().SetDragEnabled(CanPanelsBeMoved);
    }
}

void EngineCheats::ResetPanelPositions() {
    // Saves the position for panels without a view too. The views must follow afterwards, because
    // they read the saved value.
    for (const auto& panel : _panels) panel->SetCustomPosition({0.5f, 0.5f});
    for (const auto& view : _panelViews) view->UpdatePosition();
}

void CheatsOpenButton::OnCreate() {
    // Destroys the whole object, so that the button disappears from the screen. The shake trigger
    // removes only its own component.
    if (!AreThereCheats() || !EngineCheats::HasButton) return Engine::Destroy(&GetObject());
    GetObject().GetComponent<Engine::Button>()->Clicked.AddListener({this, &CheatsOpenButton::OnClicked});
}

void CheatsOpenButton::OnClicked() {
    auto* cheats = AGame::Service<EngineCheats>();
    if (cheats) _openAt.empty() ? cheats->Show() : cheats->Open(_openAt);
}

void CheatsOpenCloseByShaking::OnCreate() {
    if (!AreThereCheats()) Engine::Destroy(this);
}

void CheatsOpenCloseByShaking::HandleShakeDetected() {
    auto* cheats = AGame::Service<EngineCheats>();
    if (cheats) cheats->IsOpen() ? cheats->Close() : cheats->Show();
}

void EngineCheats::Describe(Engine::TypeBuilder<EngineCheats>& type) {
    // Show and Preset dereference the preset without a check, so it can't be left out.
    type.Field<&EngineCheats::_preset>().Needed();
    type.Field<&EngineCheats::_customPanelsContainer>().Needed();
}
void CheatsOpenButton::Describe(Engine::TypeBuilder<CheatsOpenButton>& type) { type.Field<&CheatsOpenButton::_openAt>(); }
static const Engine::Described<CheatsOpenCloseByShaking> described;

}  // namespace Orvo::Debugging::Cheats
