#pragma once

#include "engine/objects/Component.h"
#include "engine/physics/ColliderShape.h"

namespace Engine {

// Implemented by components that are notified of contacts. They must be on the object of the collider, or on the object of its Rigidbody. Contacts
// are only calculated for colliders with listeners.
class IContactListener {
public:
    virtual ~IContactListener() = default;
    virtual void OnTriggerEnter(Collider& ownCollider, Collider& other) {}
    virtual void OnTriggerExit(Collider& ownCollider, Collider& other) {}
    virtual void OnCollisionEnter(Collider& ownCollider, Collider& other) {}
    // OnTriggerStay is called in each further step while the contact exists, if WantsStay returns true. In the first step, only OnTriggerEnter is
    // called.
    virtual bool WantsStay() const { return false; }
    virtual void OnTriggerStay(Collider& ownCollider, Collider& other) {}
};

// The shape of an object for contacts and queries. Contacts are only reported: objects are never pushed apart. A trigger is an area that reports
// which objects are inside.
class Collider : public Component {
public:
    static void Describe(TypeBuilder<Collider>& type);
    bool IsTrigger() const { return _isTrigger; }
    void SetTrigger(bool isTrigger) { _isTrigger = isTrigger; }
    Rigidbody* AttachedBody() const;

    // Returns the shape at the object's current position. Queries of Physics use the position at the last step instead.
    ColliderShape GetShape() const;
    Vector3 Extent() const { return GetShape().Extent(); }
    Vector3 ClosestPoint(const Vector3& point) const { return GetShape().Closest(point); }

    // The object that the collider represents, so that a hit doesn't have to search for it. It must exist as long as the collider.
    template <class T>
    void SetOwner(T* owner) {
        _owner = owner;
        _ownerKind = &KindOf<T>;
    }
    template <class T>
    T* Owner() const {
        return _ownerKind == &KindOf<T> ? static_cast<T*>(_owner) : nullptr;
    }

protected:
    void OnEnable() override;
    void OnDisable() override;
    void OnParentChanged() override { Changed(); }

    // Returns the shape in the local space of the object. Changed must be called when it changes.
    virtual ColliderShape LocalShape() const = 0;
    void Changed() const;

private:
    friend class Physics;
    friend class Contacts;
    template <class T>
    static constexpr char KindOf = 0;
    void FindBodyAndListeners();
    void GatherListeners(const StageObject& object);

    bool _isTrigger = false;
    void* _owner = nullptr;
    const char* _ownerKind = nullptr;
    Ref<Rigidbody> _body;
    std::vector<Ref<IContactListener>> _listeners;
    int _slot = -1;  // -1 while the collider is disabled
};

class SphereCollider : public Collider {
public:
    static void Describe(TypeBuilder<SphereCollider>& type);
    float Radius() const { return _radius; }
    void SetRadius(float radius) { _radius = radius, Changed(); }

protected:
    ColliderShape LocalShape() const override { return ColliderShape::Sphere(_center, _radius); }

private:
    float _radius = 0.5f;
    Vector3 _center{0, 0, 0};
};

// A capsule along the vertical axis of its object.
class CapsuleCollider : public Collider {
public:
    static void Describe(TypeBuilder<CapsuleCollider>& type);
    void SetRadius(float radius) { _radius = radius, Changed(); }
    void SetHeight(float height) { _height = height, Changed(); }  // including both caps

protected:
    ColliderShape LocalShape() const override {
        return {.centre = _center, .half = {0, std::max(_height / 2 - _radius, 0.0f), 0}, .radius = _radius};
    }

private:
    float _radius = 0.5f;
    float _height = 2;
    Vector3 _center{0, 0, 0};
};

class BoxCollider : public Collider {
public:
    static void Describe(TypeBuilder<BoxCollider>& type);
    void SetSize(const Vector3& size) { _size = size, Changed(); }

protected:
    ColliderShape LocalShape() const override { return {.centre = _center, .half = _size / 2.0f}; }

private:
    Vector3 _size{1, 1, 1};
    Vector3 _center{0, 0, 0};
};

}  // namespace Engine
