#pragma once

#include "game/level/fight/hit_modifiers/AHitModifier.h"

namespace Entities::Level {

// The base of most hit modifiers. They are copied by the copy constructor, and replaced if an upgrade adds a modifier of the same class.
template <class Self>
class HitModifierOf : public AHitModifier {
public:
    bool IsConflictingWith(const AHitModifier& other) const override { return Engine::Is<Self>(&other); }

protected:
    std::shared_ptr<AHitModifier> CreateCopy() const override { return std::make_shared<Self>(static_cast<const Self&>(*this)); }
};

}  // namespace Entities::Level
