#pragma once

#include "engine/callbacks/Signal.h"
#include "engine/input/Input.h"
#include "engine/ui/Selectable.h"

namespace Engine {

enum class InputContent { Any = 0, Digits = 1, Password = 2 };

// A line of text that the player can edit while the field is selected. The enter key submits it, and the tab key selects the next field below the same
// parent.
class InputField : public Selectable, public IPointerClickHandler, public ITypingHandler {
public:
    static void Describe(TypeBuilder<InputField>& type);

    Signal<const std::string&> TextChanged;
    Signal<const std::string&> Submitted;

    const std::string& GetText() const { return _text; }
    void SetText(std::string text);
    void SetTextWithoutNotify(std::string text);
    // The maximum number of letters, or 0 for no limit.
    void SetCharacterLimit(int limit) { _characterLimit = limit; }
    InputContent Content() const { return _content; }
    void SetContent(InputContent content) { _content = content; }

    // Sets the element that shows the text.
    void SetLabel(Text* label);
    bool IsFocused() const { return State() == SelectionState::Selected; }

    void OnPointerClick(PointerEvent&) override {}
    void OnTyped(std::string_view text) override;
    void OnKeyTyped(Key key) override;
    void OnDeselect(PointerEvent* event) override;

protected:
    void OnEnable() override;
    void DoStateTransition(SelectionState state, bool instant) override;

private:
    std::string Accepted(std::string_view text) const;
    void Replace(std::size_t from, std::size_t to, std::string_view with);
    std::size_t Before(std::size_t caret) const;
    std::size_t After(std::size_t caret) const;
    std::string Caret() const;
    void Show() const;
    void SelectNext() const;

    std::string _text;
    int _characterLimit = 0;
    InputContent _content = InputContent::Any;
    Ref<Text> _label;
    Ref<Graphic> _placeholder;
    std::size_t _caret = 0;  // the position in the text, in bytes
};

}  // namespace Engine
