#pragma once

#include "devtools/cheats/CustomPanels.h"
#include "framework/core/game/AService.h"
#include "framework/core/platform/ShakeDetection.h"

namespace Orvo::Debugging::Cheats {

class CheatsCategoryHierarchyView;
class TextPreviewPopupController;

// The panel of those who build the game: what it lists stands in devtools/cheats/pages. In a build for players it goes as soon as it is there.
class EngineCheats : public Core::AService<EngineCheats> {
public:
    static void Describe(Engine::TypeBuilder<EngineCheats>& type);
    // Off where a program plays by touches, which would come upon it.
    static inline bool HasButton = false;
    // Makes a build for developers look like the one that players get. Set it before the game starts.
    static inline bool AreHidden = false;

    void Open(const std::string& path);
    void Show();  // where one was
    void Close();
    void GoBack();  // to the page above
    bool IsOpen() const;
    const CheatsUIPreset& Preset() const { return *_preset; }
    void ShowText(const std::string& title, const std::string& text);

    // Those that a developer puts together by choosing entries. A new name makes a new one.
    CheatsCustomPanel& ChosenPanel() { return *_chosenPanel; }
    void ChoosePanel(const std::string& name);
    void ResetPanelPositions();
    void UpdatePanels();
    bool ChoosesEntries = false;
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

// Its object goes with it where there is nothing to open.
class CheatsOpenButton : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<CheatsOpenButton>& type);

protected:
    void OnCreate() override;

private:
    void OnClicked();
    std::string _openAt;  // the path of a page; empty for where one was
};

class CheatsOpenCloseByShaking : public Utils::ShakeDetection {
protected:
    void OnCreate() override;
    void HandleShakeDetected() override;
};

}  // namespace Orvo::Debugging::Cheats
