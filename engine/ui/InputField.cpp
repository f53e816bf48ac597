/*
 * Edits a UTF-8 string at a caret that is counted in bytes. Typed text is filtered by Accepted;
 * insertions and deletions then go through Replace, which stores the text, shows it and notifies
 * listeners. The caret must stay at the first byte of a letter or at the end of the text, which
 * Before and After ensure when it moves. Show builds the label anew from the text, the caret and
 * the selection state, so it has to follow a change of any of them.
 */
#include "engine/ui/InputField.h"

#include <unicode/uchar.h>
#include <unicode/utf8.h>

#include "engine/input/EventSystem.h"
#include "engine/types/Type.h"
#include "engine/ui/Text.h"

namespace Engine {

// In UTF-8, the bytes after the first one of a letter have the form 10xxxxxx. A letter here is one
// code point.
static bool BeginsLetter(char byte) { return (byte & 0xc0) != 0x80; }

void InputField::SetText(std::string text) {
    if (text == _text) return;
    SetTextWithoutNotify(std::move(text));
    TextChanged.Dispatch(_text);
}

void InputField::SetTextWithoutNotify(std::string text) {
    _text = std::move(text);
    // The old caret could lie beyond the new text or inside one of its letters.
    _caret = _text.size();
    Show();
}

void InputField::SetLabel(Text* label) {
    _label = label;
    Show();
}

// Returns the part of the text that can be inserted: complete letters only, and at most as many as the limit allows.
std::string InputField::Accepted(std::string_view text) const {
    // Starts with the letters already present, because the limit applies to the whole text: with 3
    // letters and a limit of 5, only 2 of 4 typed ones are added. Skipped bytes don't count.
    auto count = std::count_if(_text.begin(), _text.end(), BeginsLetter);
    std::string accepted;
    for (char byte : text) {
        bool isControl = static_cast<unsigned char>(byte) < ' ', isDigit = byte >= '0' && byte <= '9';
        if (isControl || (_content == InputContent::Digits && !isDigit)) continue;
        if (BeginsLetter(byte) && _characterLimit > 0 && ++count > _characterLimit) break;
        accepted += byte;
    }
    return accepted;
}

void InputField::Replace(std::size_t from, std::size_t to, std::string_view with) {
    std::string text = _text.substr(0, from).append(with).append(_text, to);
    std::size_t caret = from + with.size();
    // Backspace at the start and Delete at the end replace nothing with nothing, and so send no
    // signal.
    if (text == _text) return;
    _text = std::move(text);
    _caret = caret;
    Show();
    // Comes last, so that a listener that reads or sets the text finds the text, caret and label
    // already updated.
    TextChanged.Dispatch(_text);
}

std::size_t InputField::Before(std::size_t caret) const {
    // Steps back at least one byte, then on to the first byte of a letter. At 0 it stays there.
    while (caret > 0 && !BeginsLetter(_text[--caret])) {
    }
    return caret;
}

std::size_t InputField::After(std::size_t caret) const {
    // At the end, the string yields its terminating zero, which counts as the beginning of a
    // letter and stops the loop.
    while (caret < _text.size() && !BeginsLetter(_text[++caret])) {
    }
    return caret;
}

void InputField::OnTyped(std::string_view text) {
    if (CanAct()) Replace(_caret, _caret, Accepted(text));
}

void InputField::OnKeyTyped(Key key) {
    if (!CanAct()) return;
    switch (key) {
        // Replace shows the text itself, so editing keys return at once; keys that only move the
        // caret reach Show below.
        case Key::Backspace: return Replace(Before(_caret), _caret, "");
        case Key::Delete: return Replace(_caret, After(_caret), "");
        case Key::Left: _caret = Before(_caret); break;
        case Key::Right: _caret = After(_caret); break;
        case Key::Home: _caret = 0; break;
        case Key::End: _caret = _text.size(); break;
        case Key::Enter: return Submitted.Dispatch(_text);
        case Key::Escape: return EventSystem::Select(nullptr);
        case Key::Tab: return SelectNext();
        default: return;
    }
    Show();
}

void InputField::SelectNext() const {
    const StageObject* parent = GetObject().Parent();
    if (!parent) return;
    std::vector<InputField*> fields = parent->GetComponentsInChildren<InputField>();
    std::erase_if(fields, [](const InputField* field) { return !field->CanAct(); });
    // This field must be in the list, because going beyond its end is undefined. OnKeyTyped has
    // checked CanAct, so the filter above keeps it. After the last field comes the first.
    auto next = std::ranges::find(fields, this) + 1;
    (next == fields.end() ? fields.front() : *next)->Select();
}

void InputField::OnEnable() {
    Selectable::OnEnable();
    _caret = _text.size();
    Show();
}

void InputField::OnDeselect(PointerEvent* event) {
    Selectable::OnDeselect(event);
    Show();
}

// IsFocused depends on the state, so the caret and the placeholder must be updated with each
// transition.
void InputField::DoStateTransition(SelectionState state, bool instant) {
    Selectable::DoStateTransition(state, instant);
    Show();
}

// Returns true if the last word before the byte `end` is read from right to left. Digits and signs follow the letters before them.
static bool IsRightToLeft(const std::string& text, std::size_t end) {
    for (auto at = static_cast<std::int32_t>(end); at > 0;) {
        UChar32 letter = 0;
        // Moves `at` back by a whole code point. In "abc 12" the loop passes the digits and the
        // space and stops at c; a text of digits alone ends with false.
        U8_PREV(text.data(), 0, at, letter);
        UCharDirection direction = u_charDirection(letter);
        if (direction == U_LEFT_TO_RIGHT) return false;
        if (direction == U_RIGHT_TO_LEFT || direction == U_RIGHT_TO_LEFT_ARABIC) return true;
    }
    return false;
}

// Returns the text of the caret. After a right-to-left word it contains a mark that keeps it beside the word, because otherwise it would be shown at
// the other end of the line.
std::string InputField::Caret() const {
    static const std::string mark = "\u200f";
    if (_content == InputContent::Password) return "|";
    // At the start there is no word before the caret, so the first letter decides. In both cases
    // the bar stands between the mark and the word.
    if (_caret == 0) return IsRightToLeft(_text, After(0)) ? mark + "|" : "|";
    return IsRightToLeft(_text, _caret) ? "|" + mark : "|";
}

void InputField::Show() const {
    if (_placeholder) _placeholder->SetEnabled(_text.empty() && !IsFocused());
    if (!_label) return;
    std::string shown = _text;
    std::size_t caret = _caret;
    if (_content == InputContent::Password) {
        // Each letter becomes a star of one byte, so the caret has to be converted from bytes to
        // letters: after "aé" it is 3 in the text, but 2 in "**".
        caret = std::count_if(_text.begin(), _text.begin() + static_cast<std::ptrdiff_t>(_caret), BeginsLetter);
        shown.assign(std::count_if(_text.begin(), _text.end(), BeginsLetter), '*');
    }
    if (IsFocused()) shown.insert(caret, Caret());
    // Typed markup has to appear as plain letters instead of changing the look of the label.
    _label->SetRichText(false);
    _label->SetText(std::move(shown));
}

void InputField::Describe(TypeBuilder<InputField>& type) {
    using Self = InputField;
    type.Base<Selectable>();
    type.Fields<&Self::_text, &Self::_characterLimit, &Self::_content, &Self::_label, &Self::_placeholder>();
}

}  // namespace Engine
