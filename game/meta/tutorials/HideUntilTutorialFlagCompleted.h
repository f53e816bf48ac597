#pragma once

#include "framework/core/definitions/ICondition.h"
#include "framework/core/game/Subscriptions.h"
#include "framework/ui/tutorials/TutorialFlag.h"

namespace Engine {
class RectTransform;
}

namespace Entities::Tutorials {

// Hides parts of a screen from a new player until one of the tutorials is completed or a skill is chosen.
class HideUntilTutorialFlagCompleted : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<HideUntilTutorialFlagCompleted>& type);

protected:
    void OnStart() override;

private:
    void OnTutorialFlagCompleted(Orvo::Tutorials::TutorialFlag& flag);
    void Reveal();

    std::vector<Engine::Ref<Orvo::Tutorials::TutorialFlag>> _flags;  // one of them is enough
    std::shared_ptr<Orvo::Conditions::ICondition> _hideOnlyIf;
    std::vector<Engine::Ref<Engine::RectTransform>> _targets;
    float _fadeInDuration = 0.3f;
    Orvo::Core::Subscriptions _heardWhileHidden;
};

// Marks a tutorial as completed when the player equips a gem, because then it isn't needed any more.
class CompleteTutorialFlagOnGemEquipped : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<CompleteTutorialFlagOnGemEquipped>& type);

protected:
    void OnEnable() override;
    void OnDisable() override { _heardWhileEnabled.End(); }

private:
    void OnGemEquipped();
    Engine::Ref<Orvo::Tutorials::TutorialFlag> _flag;
    Orvo::Core::Subscriptions _heardWhileEnabled;
};

}  // namespace Entities::Tutorials
