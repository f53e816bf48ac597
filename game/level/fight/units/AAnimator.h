#pragma once

#include "engine/callbacks/Action.h"
#include "engine/objects/Component.h"
#include "framework/saving/DefinitionsTranslator.h"

namespace Entities::Level {

// Plays a unit's animations by name, whatever they are made of. Names go without regard to case.
class AAnimator : public Engine::Component {
public:
    // False when it has none of that name. The callback comes once: when the animation has ended, or when another takes
    // its place.
    virtual bool PlayAnimation(std::string_view key, Engine::Action<> completed = {}, bool skipCrossfade = false) = 0;
    virtual void ResetAnimations() {}
    // The names of all that it can play.
    virtual std::vector<std::string> Animations() const { return {}; }
};

// Names a spawn animation, so that waves can choose one.
class AnimationID : public Orvo::Saving::SavedDefinition {};
class AnimationIDTranslator : public Orvo::Saving::DefinitionsTranslator<AnimationID, AnimationIDTranslator> {};

}  // namespace Entities::Level
