#include "framework/ui/widgets/text/Typewriter.h"

#include "engine/Time.h"
#include "engine/content/AssetReview.h"
#include "engine/tasks/FrameWaits.h"
#include "engine/types/Type.h"
#include "engine/ui/Text.h"

namespace Orvo::CustomUI {

static const Engine::NeedsComponent<Typewriter, Engine::Text> typewriterNeedsText;

void Typewriter::OnShow() {
    AViewBehaviour::OnShow();
    Replay();
}

void Typewriter::OnHide() {
    _typing.Cancel();
    if (auto* text = GetComponent<Engine::Text>()) text->SetMaxVisibleCharacters(std::numeric_limits<int>::max());
    AViewBehaviour::OnHide();
}

void Typewriter::Replay() {
    _typing.Cancel();
    _typing = Type();
}

Engine::Task<> Typewriter::Type() {
    auto* text = GetComponent<Engine::Text>();
    if (!text) co_return;
    for (double time = 0;; time += _useUnscaledTime ? Engine::Time::UnscaledDelta() : Engine::Time::Delta()) {
        double letters = _delay > 0 ? time / _delay : static_cast<double>(text->GetText().size());
        if (letters >= static_cast<double>(text->GetText().size())) break;  // the size in bytes is never lower than the number of letters
        text->SetMaxVisibleCharacters(static_cast<int>(letters));
        co_await Engine::NextFrame();
    }
    text->SetMaxVisibleCharacters(std::numeric_limits<int>::max());
}

void Typewriter::Describe(Engine::TypeBuilder<Typewriter>& type) {
    type.Base<AViewBehaviour>();
    type.Field<&Typewriter::_delay>().AtLeast(0);
    type.Field<&Typewriter::_useUnscaledTime>();
    type.Action<&Typewriter::Replay>();
}

}  // namespace Orvo::CustomUI
