#pragma once

#include <vector>

#include "engine/tween/Tween.h"

namespace Engine {

// Plays several tweens as one tween, one after another or at the same time. It owns its tweens, which keep their own ease, delay and loops.
//
//     NewSequence().Append(Move(card, above, 0.2f)).Join(Scale(card, Vector3(1), 0.1f)).AppendCallback({this, &Deck::OnDealt});
class Sequence : public Tween {
public:
    Sequence() : Tween(0) { SetEase(Ease::Linear); }

    Sequence& Append(Tween& tween) { return Insert(Duration(), tween); }
    Sequence& Join(Tween& tween) { return Insert(_lastStart, tween); }
    Sequence& Prepend(Tween& tween);
    Sequence& Insert(float time, Tween& tween);
    Sequence& AppendInterval(float seconds);
    Sequence& PrependInterval(float seconds);
    Sequence& AppendCallback(Action<> callback) { return InsertCallback(Duration(), std::move(callback)); }
    Sequence& InsertCallback(float time, Action<> callback);

private:
    struct Step {
        float start;
        std::unique_ptr<Tween> tween;
        float End() const { return start + tween->FullDuration(); }
    };
    void Show(float time) override;
    void BeginAgain() override;

    std::vector<Step> _steps;  // sorted by start
    float _lastStart = 0;
    float _shown = 0;
};

Sequence& NewSequence();

}  // namespace Engine
