/*
 * Evaluates a gradient of sorted keys: positions outside the keys get the first or last colour,
 * and others use the pair of keys around them. Describe declares the rules for edited data, which
 * Evaluate relies on.
 */
#include "framework/core/presentation/Gradient1D.h"

#include "engine/types/Type.h"

namespace Orvo::DataStructures {

void GradientMultiKey1D::GradientKey::Describe(Engine::TypeBuilder<GradientKey>& type) {
    type.Field<&GradientKey::color>();
    type.Field<&GradientKey::position>().Between(0, 1);
    type.Field("gradient", &GradientKey::gradientEnabled).FormerName("gradientEnabled");
}
void GradientMultiKey1D::Describe(Engine::TypeBuilder<GradientMultiKey1D>& type) {
    type.Field<&GradientMultiKey1D::_keys>().Needed("Set at least one color.");
    type.Check([](const GradientMultiKey1D& gradient) {
        // Equal positions pass the check, which allows a sharp change of colour.
        return std::ranges::is_sorted(gradient._keys, {}, &GradientKey::position) ? "" : "Sort the keys by their position.";
    });
}
void Gradient1DPreset::Describe(Engine::TypeBuilder<Gradient1DPreset>& type) { type.Field<&Gradient1DPreset::_gradient>(); }

GradientMultiKey1D GradientMultiKey1D::Create(int keyCount) {
    GradientMultiKey1D gradient;
    // These keys start clear, at position 0 and without blending. SetColor and SetPosition replace
    // a key and turn its blending on.
    gradient._keys.assign(keyCount, {.gradientEnabled = false});
    return gradient;
}

Engine::Color GradientMultiKey1D::Evaluate(float position) const {
    position = std::clamp(position, 0.0f, 1.0f);
    // at(0) throws if there are no keys, before front and back are used.
    if (position <= _keys.at(0).position) return _keys.front().color;
    if (position >= _keys.back().position) return _keys.back().color;

    // Finds the first pair around the position. With keys at 0, 0.4 and 1, position 0.7 stops at i
    // = 1. In sorted keys, a pair with equal positions is never chosen, so the division below has
    // a divisor above 0.
    std::size_t i = 0;
    while (i + 2 < _keys.size() && !(_keys[i].position <= position && position <= _keys[i + 1].position)) ++i;
    const GradientKey& from = _keys[i];
    const GradientKey& to = _keys[i + 1];
    if (!from.gradientEnabled) return from.color;
    // In the same example, (0.7 - 0.4) / 0.6 mixes both colours in equal parts.
    return from.color + (to.color - from.color) * std::clamp((position - from.position) / (to.position - from.position), 0.0f, 1.0f);
}

}  // namespace Orvo::DataStructures
