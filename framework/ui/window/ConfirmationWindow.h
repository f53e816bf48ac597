#pragma once

#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "framework/core/localization/LocalizeStringEvent.h"
#include "framework/ui/window/BaseWindowController.h"

namespace Orvo::View {

using Localization::ColoredEngineLocalizedString;

// Defines a question and its two answers.
class ConfirmationWindowSetup : public Engine::DataSheet {
public:
    enum class Position { Left = 0, Right = 1 };
    struct Answer {
        static void Describe(Engine::TypeBuilder<Answer>& type);
        bool enabled = true;
        ColoredEngineLocalizedString term;
        Engine::Color buttonColor;
        Engine::Ref<Engine::Sprite> buttonBkgSprite;
    };
    static void Describe(Engine::TypeBuilder<ConfirmationWindowSetup>& type);
    ConfirmationWindowSetup();

    const ColoredEngineLocalizedString& TitleTerm() const { return _titleTerm; }
    const ColoredEngineLocalizedString& MainTextTerm() const { return _mainTextTerm; }
    ColoredEngineLocalizedString& MainTextTerm() { return _mainTextTerm; }  // allows the caller to set the parameters of the text
    Engine::Sprite* IconSprite() const { return _iconSprite.Get(); }
    const Answer& Yes() const { return _yes; }
    const Answer& No() const { return _no; }
    Position YesButtonPosition() const { return _yesButtonPosition; }
    // The button that is pressed by the back key.
    Position BackPressCall() const { return _backPressCall; }

private:
    ColoredEngineLocalizedString _titleTerm, _mainTextTerm;
    Engine::Ref<Engine::Sprite> _iconSprite;  // picture beside the text
    Answer _yes, _no;
    Position _yesButtonPosition = Position::Right;  // the side of the button for yes
    Position _backPressCall = Position::Left;       // the button that the back key presses
};

// Asks the player a question and closes with true or false. The context is a ConfirmationWindowSetup or just a text.
class ConfirmationWindowController : public BaseWindowController {
public:
    static void Describe(Engine::TypeBuilder<ConfirmationWindowController>& type);
    void HandleBackKeyPress() override;

protected:
    void PrepareToOpenWindow(const Core::Param& context) override;
    void OnShow() override;
    virtual void OnLeftClicked() { Answer(Position::Left); }
    virtual void OnRightClicked() { Answer(Position::Right); }

private:
    using Position = ConfirmationWindowSetup::Position;
    struct Label {
        static void Describe(Engine::TypeBuilder<Label>& type);
        void Show(const ColoredEngineLocalizedString& term) const;
        Engine::Ref<Localization::LocalizeStringEvent> localize;
        Engine::Ref<Engine::Text> text;
    };
    struct Side {
        static void Describe(Engine::TypeBuilder<Side>& type);
        void Show(const ConfirmationWindowSetup::Answer& answer) const;
        Engine::Ref<Engine::Button> button;
        Label label;
        Engine::Ref<Engine::Image> iconImage, bkgImage;
    };

    void ApplySetup(const ConfirmationWindowSetup& setup);
    void Answer(Position position) { CloseWindow(position == _yesPosition); }

    Label _title, _description;
    Engine::Ref<Engine::Image> _iconImage;
    Side _left, _right;
    Position _yesPosition = Position::Right;
    Position _backPressCall = Position::Left;
};

}  // namespace Orvo::View
