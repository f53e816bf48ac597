/*
 * Turns the elapsed time into a number of visible characters in every frame until the whole text
 * is shown. Showing the view starts this task from the beginning. Hiding it cancels the task and
 * lifts the limit, so that the text isn't left half revealed.
 */
#include "engine/Time.h"
#include "engine/content/AssetReview.h"
#include "engine/tasks/FrameWaits.h"
#include "engine/types/Type.h"
#include "engine/ui/Text.h"
#include "framework/ui/view/AViewBehaviour.h"

namespace Orvo::CustomUI {

// Reveals the text on its object letter by letter, whenever the view is shown.
class Typewriter : public View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<Typewriter>& type) {
        type.Base<AViewBehaviour>();
        type.Field<&Typewriter::_delay>().AtLeast(0);
        type.Field<&Typewriter::_useUnscaledTime>();
        type.Action<&Typewriter::Replay>();
    }
    void Replay() {
        _typing.Cancel();
        _typing = Type();
    }

protected:
    void OnShow() override {
        AViewBehaviour::OnShow();
        Replay();
    }
    void OnHide() override {
        _typing.Cancel();
        if (auto* text = GetComponent<Engine::Text>()) text->SetMaxVisibleCharacters(std::numeric_limits<int>::max());
        AViewBehaviour::OnHide();
    }

private:
    Engine::Task<> Type() {
        auto* text = GetComponent<Engine::Text>();
        if (!text) co_return;
        for (double time = 0;; time += _useUnscaledTime ? Engine::Time::UnscaledDelta() : Engine::Time::Delta()) {
            // With a delay of 0.05, a time of 0.12 gives 2.4, which is cut to 2 visible letters
            // below. A delay of 0 gives the full size, which ends the loop in the first pass and
            // avoids a division by zero.
            double letters = _delay > 0 ? time / _delay : static_cast<double>(text->GetText().size());
            // The size is read again in each pass, so the end moves along if the text changes
            // during typing.
            if (letters >= static_cast<double>(text->GetText().size())) break;  // the size in bytes is never lower than the number of letters
            text->SetMaxVisibleCharacters(static_cast<int>(letters));
            co_await Engine::NextFrame();
        }
        text->SetMaxVisibleCharacters(std::numeric_limits<int>::max());
    }

    float _delay = 0.05f;  // seconds between two letters
    bool _useUnscaledTime = true;
    Engine::Task<> _typing;
};

static const Engine::NeedsComponent<Typewriter, Engine::Text> typewriterNeedsText;

}  // namespace Orvo::CustomUI
