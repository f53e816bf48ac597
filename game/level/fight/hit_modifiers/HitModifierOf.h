#pragma once

#include "game/level/fight/hit_modifiers/AHitModifier.h"

namespace Entities::Level {

// What most kinds have in common: copies are made by their copy constructor, and one of a kind replaces another.
template <class Self>
class HitModifierOf : public AHitModifier {
public:
    bool IsConflictingWith(const AHitModifier& other) const override { return Engine::Is<Self>(&other); }

protected:
    std::shared_ptr<AHitModifier> CreateCopy() const override { return std::make_shared<Self>(static_cast<const Self&>(*this)); }
};

}  // namespace Entities::Level
