/*
 * Puts a prefix and a suffix around the text of a LocalizeStringEvent. When the label has written
 * a new text, it dispatches TextUpdated; the modifier then stores that text in _original and
 * writes the combined text over it. Show always starts from _original, so the additions don't pile
 * up.
 */
#include "framework/core/localization/LocalizedStringModifier.h"

#include "engine/content/AssetReview.h"
#include "engine/tasks/FrameWaits.h"
#include "engine/types/Type.h"
#include "engine/ui/Text.h"
#include "framework/core/localization/Locale.h"
#include "framework/core/text/Debug.h"

namespace Entities::Utils {

namespace Locale = Orvo::Localization::Locale;
using Orvo::Localization::LocalizeStringEvent;

void LocalizedStringModifier::Addition::Describe(Engine::TypeBuilder<Addition>& type) {
    type.Field("enabled", &Addition::isEnabled);
    type.Field<&Addition::text>();
}
void LocalizedStringModifier::Describe(Engine::TypeBuilder<LocalizedStringModifier>& type) {
    type.Fields<&LocalizedStringModifier::_prefix, &LocalizedStringModifier::_suffix>();
}
static const Engine::NeedsComponent<LocalizedStringModifier, LocalizeStringEvent> modifierNeedsLabel;

void LocalizedStringModifier::OnCreate() {
    _label = GetComponent<LocalizeStringEvent>();
    if (_label) return;
    Debug::LogError("LocalizedStringModifier requires a LocalizeStringEvent component on the same StageObject!", this);
    SetEnabled(false);
}

void LocalizedStringModifier::OnEnable() {
    if (!_label) return;
    _subscriptions.Listen(_label->TextUpdated, {this, &LocalizedStringModifier::OnTextUpdated});
    // Show fetches the prefix and the suffix again, so they follow the language even if the label
    // sends no update.
    _subscriptions.Listen(Locale::Changed(), {this, &LocalizedStringModifier::Show});
    RefreshText();
}

void LocalizedStringModifier::OnTextUpdated(const std::string& text) {
    _original = text;
    Show();
}

void LocalizedStringModifier::RefreshText() {
    Engine::Text* text = _label ? _label->GetText() : nullptr;
    // A text that differs from _shown was written by other code and becomes the new original. An
    // equal one already contains the additions: with the prefix "+", taking "+5" as the original
    // would show "++5".
    if (text && text->GetText() != _shown) _original = text->GetText();
    Show();
}

void LocalizedStringModifier::SetPrefix(LocalizedText prefix) {
    _prefix = {true, std::move(prefix)};
    Show();
}

void LocalizedStringModifier::SetSuffix(LocalizedText suffix) {
    _suffix = {true, std::move(suffix)};
    Show();
}

void LocalizedStringModifier::ClearModifications() {
    // Only switches the additions off; their texts are kept.
    _prefix.isEnabled = _suffix.isEnabled = false;
    Show();
}

Engine::Task<> LocalizedStringModifier::ShowLater() {
    co_await Engine::NextFrame();
    Engine::Text* text = _label ? _label->GetText() : nullptr;
    // If TextUpdated arrived in the meantime, _original is filled and nothing remains to be done.
    // If the Text is still empty, the routine ends without starting another.
    if (_original.empty() && text && !text->GetText().empty()) RefreshText();
}

void LocalizedStringModifier::Show() {
    Engine::Text* text = _label ? _label->GetText() : nullptr;
    if (!text) return;
    // Without an original there is nothing to surround yet, so the Text gets one frame to be
    // filled.
    if (_original.empty()) return static_cast<void>(StartRoutine(ShowLater()));
    _shown = _prefix.Get() + _original + _suffix.Get();
    text->SetText(_shown);
}

}  // namespace Entities::Utils
