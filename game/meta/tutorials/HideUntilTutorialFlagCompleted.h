#pragma once

#include "framework/core/definitions/ICondition.h"
#include "framework/ui/tutorials/TutorialFlag.h"

namespace Engine {
class RectTransform;
}
namespace Entities::Equipment {
struct EventGemEquipped;
}
namespace Entities::Level::GameplayEvents {
struct SkillChoiceSelectedEvent;
}

namespace Entities::Tutorials {

// Hides parts of a screen from a new player until one of the tutorials is completed or a skill is chosen.
class HideUntilTutorialFlagCompleted : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<HideUntilTutorialFlagCompleted>& type);

protected:
    void OnStart() override;
    void OnDestroy() override { UnregisterListeners(); }

private:
    void OnTutorialFlagCompleted(Orvo::Tutorials::TutorialFlag& flag);
    void OnSkillChosen(const Level::GameplayEvents::SkillChoiceSelectedEvent&) { Reveal(); }
    void Reveal();
    void UnregisterListeners();

    std::vector<Engine::Ref<Orvo::Tutorials::TutorialFlag>> _flags;  // one of them is enough
    std::shared_ptr<Orvo::Conditions::ICondition> _hideOnlyIf;
    std::vector<Engine::Ref<Engine::RectTransform>> _targets;
    float _fadeInDuration = 0.3f;
};

// Marks a tutorial as completed when the player equips a gem, because then it isn't needed any more.
class CompleteTutorialFlagOnGemEquipped : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<CompleteTutorialFlagOnGemEquipped>& type);

protected:
    void OnEnable() override;
    void OnDisable() override;

private:
    void OnGemEquipped(const Equipment::EventGemEquipped&);
    Engine::Ref<Orvo::Tutorials::TutorialFlag> _flag;
};

}  // namespace Entities::Tutorials
