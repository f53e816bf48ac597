#pragma once

#include "engine/math/Bounds.h"
#include "engine/objects/StageObject.h"
#include "framework/core/events/SignalWithEOF.h"

namespace Orvo::Render {

// Defines the size of an object as a box in local space, for example for its sprite on a card. It doesn't depend on the meshes of the object.
class BoundsProvider : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<BoundsProvider>& type);

    Engine::Bounds LocalBounds() const { return Engine::Bounds::Around(_center, _size); }
    void SetLocalBounds(const Engine::Bounds& bounds);
    // Returns the axis-aligned box in world space. Returns exactly the box of SetBounds until the object moves.
    Engine::Bounds GetBounds() const;
    void SetBounds(const Engine::Bounds& bounds);
    // Sets the box to the size of all visible parts, without particles and trails.
    void AutoDetectBounds();

    Core::SignalWithEOF<> BoundsChangedSignal;

private:
    struct ExplicitBounds {
        Engine::Bounds bounds;
        Engine::Matrix4 localToWorld;
    };
    void Set(const Engine::Bounds& local, std::optional<ExplicitBounds> explicitBounds);

    Engine::Vector3 _center{0, 0, 0};
    Engine::Vector3 _size{1, 1, 1};
    std::optional<ExplicitBounds> _explicitBounds;
};

// Lists the parts of a figure that are hidden in its rendered sprite, such as its shadow.
class ObjectPrerenderDisabler : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<ObjectPrerenderDisabler>& type);

    bool Hides(const Engine::StageObject& part) const;

private:
    std::vector<Engine::Ref<Engine::StageObject>> _objectsToDisablePrerendering;
};

}  // namespace Orvo::Render
