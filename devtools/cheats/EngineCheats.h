#pragma once

#include "devtools/cheats/CustomPanels.h"
#include "framework/core/game/AService.h"
#include "framework/core/platform/ShakeDetection.h"

namespace Orvo::Debugging::Cheats {

class CheatsCategoryHierarchyView;
class TextPreviewPopupController;

// The panel with cheats for developers. Its pages are defined in devtools/cheats/pages. In builds for players, the service removes itself
// immediately.
class EngineCheats : public Core::AService<EngineCheats> {
public:
    static void Describe(Engine::TypeBuilder<EngineCheats>& type);
    // If true, a button on the screen opens the panel. Must be false if a program plays the game, because the program would touch the button.
    static inline bool HasButton = false;
    // If true, a development build looks like one for players. Must be set before the game starts.
    static inline bool AreHidden = false;

    void Open(const std::string& path);
    void Show();  // opens the panel at the page that was shown last
    void Close();
    void GoBack();  // opens the parent page
    bool IsOpen() const;
    const CheatsUIPreset& Preset() const { return *_preset; }
    void ShowText(const std::string& title, const std::string& text);

    // The panel that the developer is editing. ChoosePanel creates a panel if the name is new.
    CheatsCustomPanel& ChosenPanel() { return *_chosenPanel; }
    void ChoosePanel(const std::string& name);
    void ResetPanelPositions();
    void UpdatePanels();
    bool IsEditingPanel = false;  // if true, each entry has a checkbox that adds it to ChosenPanel
    bool CanPanelsBeMoved = true;

    float UIScale() const;
    void SetUIScale(float scale);

protected:
    void OnCreate() override;
    void OnDestroy() override;

private:
    void CloseText();

    Engine::Ref<CheatsUIPreset> _preset;
    Engine::Ref<Engine::StageObject> _customPanelsContainer;
    Engine::Ref<CheatsCategoryHierarchyView> _view;
    Engine::Ref<TextPreviewPopupController> _text;
    std::vector<std::unique_ptr<CheatsCustomPanel>> _panels;
    std::vector<Engine::Ref<CheatsCustomPanelView>> _panelViews;
    CheatsCustomPanel* _chosenPanel = nullptr;
};

// A button that opens the panel. If the build has no cheats, the button destroys its own object.
class CheatsOpenButton : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<CheatsOpenButton>& type);

protected:
    void OnCreate() override;

private:
    void OnClicked();
    std::string _openAt;  // the path of the page that the button opens; if empty, the page that was shown last
};

class CheatsOpenCloseByShaking : public Utils::ShakeDetection {
protected:
    void OnCreate() override;
    void HandleShakeDetected() override;
};

}  // namespace Orvo::Debugging::Cheats
