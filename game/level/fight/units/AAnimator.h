#pragma once

#include "engine/callbacks/Action.h"
#include "engine/objects/Component.h"
#include "framework/saving/DefinitionsTranslator.h"

namespace Entities::Level {

// Plays the animations of a unit by name. Names are not case-sensitive.
class AAnimator : public Engine::Component {
public:
    // Plays an animation. Returns false if there is no animation with this name. completed is called once, when the animation has ended or is
    // replaced by another.
    virtual bool PlayAnimation(std::string_view key, Engine::Action<> completed = {}, bool skipCrossfade = false) = 0;
    virtual void ResetAnimations() {}
    // Returns the names of all animations.
    virtual std::vector<std::string> Animations() const { return {}; }
};

// The name of a spawn animation, by which waves choose one.
class AnimationID : public Orvo::Saving::SavedDefinition {};
class AnimationIDTranslator : public Orvo::Saving::DefinitionsTranslator<AnimationID, AnimationIDTranslator> {};

}  // namespace Entities::Level
