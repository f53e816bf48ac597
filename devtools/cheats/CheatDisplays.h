#pragma once

#include "devtools/cheats/CheatWidgets.h"
#include "devtools/cheats/CheatsUIPreset.h"
#include "framework/core/presentation/AToggleableBehaviour.h"

namespace Orvo::Debugging::Cheats {

// The base class of displays that show one entry of the cheat panel.
class CheatDisplayBase : public CheatsBaseToggle {
public:
    static void Describe(Engine::TypeBuilder<CheatDisplayBase>& type);
    const CheatEntry& Entry() const { return _entry; }
    // Shows an entry. Called again with the same entry to show its current state.
    void Show(CheatEntry entry, const CheatsUIPreset& preset);

protected:
    virtual void Refresh() {}
    void HandleSelectionChange(bool isChosen) override;
    // Runs a change and shows whether it has succeeded. Errors are logged.
    void RunChange(std::function<void()> change);
    template <class T>
    const T& ContentAs() const {
        return std::get<T>(_entry.Content);
    }
    const CheatsGUIColorPreset& Colors() const { return _preset->GUIColorPreset(); }
    virtual void ShowColors(const CheatsColorSet& set);

private:
    void ShowSelection();
    Engine::Task<> ShowOutcome(bool hasWorked);

    Engine::Ref<Engine::Text> _title;
    Engine::Ref<Engine::Image> _backgroundImage;
    CheatEntry _entry;
    Engine::Ref<const CheatsUIPreset> _preset;
    int _lastOutcome = 0;  // counts the shown outcomes, so that an older one doesn't reset the colour of a newer one
};

// Shows an entry that runs an action or opens another page.
class CheatsButtonDisplay : public CheatDisplayBase {
public:
    static void Describe(Engine::TypeBuilder<CheatsButtonDisplay>& type);

protected:
    void OnCreate() override;
    void ShowColors(const CheatsColorSet& set) override;
    virtual void OnClicked() = 0;

private:
    Engine::Ref<Engine::Button> _button;
};
class CheatsMethodDisplay : public CheatsButtonDisplay {
public:
    static void Describe(Engine::TypeBuilder<CheatsMethodDisplay>& type);

protected:
    void Refresh() override;
    void OnClicked() override;

private:
    Engine::Ref<Engine::StageObject> _expandingViewIndicator;  // visible if the entry opens a long text
};
class CheatsSelectItemDisplay : public CheatsButtonDisplay {
public:
    static void Describe(Engine::TypeBuilder<CheatsSelectItemDisplay>& type);

protected:
    void Refresh() override;
    void OnClicked() override;

private:
    Engine::Ref<Engine::StageObject> _chosenMark;
};
class CheatsSubCategoryDisplay : public CheatsButtonDisplay {
public:
    static void Describe(Engine::TypeBuilder<CheatsSubCategoryDisplay>& type);

protected:
    void Refresh() override;
    void OnClicked() override;

private:
    Engine::Ref<Engine::Image> _icon;
};

// The base class of displays for entries with a value. If several displays can show an entry, the one with the highest priority is used.
class CheatsValueDisplay : public CheatDisplayBase {
public:
    static void Describe(Engine::TypeBuilder<CheatsValueDisplay>& type);
    int DisplayUsagePriority() const { return _displayUsagePriority; }
    virtual bool CanShow(const CheatEntry& entry) const = 0;

protected:
    void ShowColors(const CheatsColorSet& set) override;
    Engine::Ref<Engine::Text> _valueText;

private:
    int _displayUsagePriority = 0;
};
template <class Kind>
class CheatsValueDisplayOf : public CheatsValueDisplay {
public:
    bool CanShow(const CheatEntry& entry) const override { return std::holds_alternative<Kind>(entry.Content); }

protected:
    const Kind& Value() const { return ContentAs<Kind>(); }
};

class CheatsReadOnlyDisplay : public CheatsValueDisplayOf<CheatFact> {
protected:
    void Refresh() override;
};

class CheatsBoolDisplay : public CheatsValueDisplayOf<CheatBool> {
public:
    static void Describe(Engine::TypeBuilder<CheatsBoolDisplay>& type);

protected:
    void OnCreate() override;
    void Refresh() override;

private:
    void OnClicked();
    Engine::Ref<Engine::Button> _button;
    Engine::Ref<StateControls::AToggleableBehaviour> _toggle;
};

class CheatsNumberDisplay : public CheatsValueDisplayOf<CheatNumber> {
public:
    static void Describe(Engine::TypeBuilder<CheatsNumberDisplay>& type);
    // Changes the value by `steps` increments.
    void Step(double steps);

protected:
    void OnCreate() override;
    void Refresh() override;

private:
    void OnSubmitted(const std::string& text);
    Engine::Ref<NumberSpinnerInputField> _numberSpinner;
};
// A button that increases or decreases the number of a CheatsNumberDisplay.
class IncrementNumberButton : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<IncrementNumberButton>& type);

protected:
    void OnCreate() override;

private:
    void OnClicked() { _cheatsNumberDisplay->Step(_incrementAmount); }
    double _incrementAmount = 1;
    Engine::Ref<CheatsNumberDisplay> _cheatsNumberDisplay;
};

// Shows an entry that has one of several named values. Buttons select the next or the previous value, or open a list of all values.
class CheatsEnumDisplay : public CheatsValueDisplayOf<CheatEnum> {
public:
    static void Describe(Engine::TypeBuilder<CheatsEnumDisplay>& type);

protected:
    void OnCreate() override;
    void Refresh() override;

private:
    void StepUp() { Step(1); }
    void StepDown() { Step(-1); }
    void Step(int steps);
    void OpenList();
    Engine::Ref<Spinner> _spinner;
    Engine::Ref<Engine::Button> _listButton;
    Engine::Ref<Engine::Button> _upButton;
    Engine::Ref<Engine::Button> _downButton;
};

class CheatsStringDisplay : public CheatsValueDisplayOf<CheatString> {
public:
    static void Describe(Engine::TypeBuilder<CheatsStringDisplay>& type);

protected:
    void OnCreate() override;
    void Refresh() override;

private:
    void OnSubmitted(const std::string& text);
    Engine::Ref<Engine::InputField> _inputField;
};

// Shows a group of entries.
class CheatsCategoryGroupDisplay : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<CheatsCategoryGroupDisplay>& type);
    void Show(const External::PropertyGroupAttribute& group, const CheatsGUIColorPreset& colors);
    Engine::StageObject& Container() const { return *_container; }

protected:
    void OnCreate() override;

private:
    void Toggle() const { _container->SetActive(!_container->IsActive()); }
    Engine::Ref<Engine::StageObject> _container;
    Engine::Ref<Engine::Text> _title;
    Engine::Ref<Engine::Image> _titleBar;
    Engine::Ref<Engine::Button> _foldButton;
    Engine::Ref<Engine::LinearLayoutGroup> _layout;
};

}  // namespace Orvo::Debugging::Cheats
