#pragma once

#include "framework/ui/view/AViewBehaviour.h"

namespace Orvo::CustomUI {

// The text on its object is written letter by letter, each time that the view is shown.
class Typewriter : public View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<Typewriter>& type);
    void Replay();

protected:
    void OnShow() override;
    void OnHide() override;

private:
    Engine::Task<> Type();

    float _delay = 0.03f;  // between two letters, in seconds
    bool _useUnscaledTime = true;
    Engine::Task<> _typing;
};

}  // namespace Orvo::CustomUI
