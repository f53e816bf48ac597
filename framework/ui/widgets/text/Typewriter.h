#pragma once

#include "framework/ui/view/AViewBehaviour.h"

namespace Orvo::CustomUI {

// Reveals the text on its object letter by letter, whenever the view is shown.
class Typewriter : public View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<Typewriter>& type);
    void Replay();

protected:
    void OnShow() override;
    void OnHide() override;

private:
    Engine::Task<> Type();

    float _delay = 0.05f;  // seconds between two letters
    bool _useUnscaledTime = true;
    Engine::Task<> _typing;
};

}  // namespace Orvo::CustomUI
