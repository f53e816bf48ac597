/*
 * Describes the modifications under save names that tell integer and float versions apart.
 */
#include "framework/stats/effects/Modifications.h"

#include "engine/types/Type.h"

namespace Orvo::EffectSystem {

template <class T>
void ModificationAdd<T>::Describe(Engine::TypeBuilder<ModificationAdd>& type) {
    // Both versions come from one template, so the name depends on T. Any type but int would get
    // the float name.
    type.SaveName(std::is_same_v<T, int> ? "IntModAdd" : "FloatModAdd");
    type.Both("V", &ModificationAdd::Value);
}

template <class T>
void ModificationOverride<T>::Describe(Engine::TypeBuilder<ModificationOverride>& type) {
    type.SaveName(std::is_same_v<T, int> ? "IntModOvrd" : "FloatModOvrd");
    type.Both("V", &ModificationOverride::Value);
}

void FloatModificationMultiply::Describe(Engine::TypeBuilder<FloatModificationMultiply>& type) {
    type.SaveName("FloatModMult");
    type.Both("V", &FloatModificationMultiply::Value);
}

void IntModificationMultiply::Describe(Engine::TypeBuilder<IntModificationMultiply>& type) {
    type.SaveName("IntModMult");
    type.Both("V", &IntModificationMultiply::Value);
    type.Both("RM", &IntModificationMultiply::RoundingMode);
}

// The templates' Describe methods are defined only in this file, so the versions in use are listed
// here. The multiplications aren't templates and don't need it.
static const Engine::Described<IntModificationAdd, FloatModificationAdd, IntModificationOverride, FloatModificationOverride> described;

}  // namespace Orvo::EffectSystem
