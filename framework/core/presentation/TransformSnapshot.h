#pragma once

#include "engine/Fwd.h"
#include "engine/math/Vector.h"

namespace Orvo::DataStructures {

// Position, rotation and scale of an object, relative to its parent.
struct TransformSnapshot {
    Engine::Vector3 position{0, 0, 0};
    Engine::Quaternion rotation{1, 0, 0, 0};
    Engine::Vector3 scale{1, 1, 1};

    static TransformSnapshot Of(const Engine::Transform& transform);
    void ApplyTo(Engine::Transform& transform) const;

    bool operator==(const TransformSnapshot&) const = default;
    static void Describe(Engine::TypeBuilder<TransformSnapshot>& type);
};

// The layout of a UI element. The rotation is in world space, all else relative to the parent.
struct RectTransformSnapshot {
    Engine::Vector2 anchoredPosition{0, 0};
    Engine::Vector2 sizeDelta{0, 0};
    Engine::Vector2 anchorMin{0.5f, 0.5f};
    Engine::Vector2 anchorMax{0.5f, 0.5f};
    Engine::Vector2 pivot{0.5f, 0.5f};
    Engine::Quaternion rotation{1, 0, 0, 0};
    Engine::Vector3 scale{1, 1, 1};

    static RectTransformSnapshot Of(const Engine::RectTransform& transform);
    void ApplyTo(Engine::RectTransform& transform) const;
    // Animates the element from its current layout to this one. duration is in seconds.
    Engine::Sequence& DOMorph(Engine::RectTransform& transform, float duration) const;

    bool operator==(const RectTransformSnapshot&) const = default;
    static void Describe(Engine::TypeBuilder<RectTransformSnapshot>& type);
};

}  // namespace Orvo::DataStructures
