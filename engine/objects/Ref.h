#pragma once

#include <functional>
#include <stdexcept>

#include "engine/objects/Cast.h"
#include "engine/objects/Tracked.h"

namespace Engine {

[[noreturn]] void ThrowMissing(const std::type_info& type, bool wasSet);
ObjectId IdOf(const Tracked* object, const std::type_info& type);

// The base of all references, independent of their type.
class AnyRef {
public:
    AnyRef() = default;
    AnyRef(void* object, ObjectId id) : _object(object), _id(id) {}

    void* Address() const { return _id.HasEnded() ? nullptr : _object; }
    // Returns true if the reference was set, even if the object has been destroyed since.
    bool WasSet() const { return _id.WasSet(); }
    ObjectId Id() const { return _id; }

private:
    void* _object = nullptr;
    ObjectId _id;
};

// Refers to an object, or to one of its interfaces, without owning it. It becomes null when the object is destroyed. Use a Ref for everything that is
// stored longer than one call, and a plain pointer otherwise.
template <class T>
class Ref : public AnyRef {
public:
    Ref() = default;
    Ref(std::nullptr_t) {}
    Ref(T* object) : AnyRef(const_cast<std::remove_const_t<T>*>(object), object ? IdOf(As<const Tracked>(object), typeid(T)) : ObjectId()) {}
    template <class U>
        requires std::is_convertible_v<U*, T*>
    Ref(const Ref<U>& other) : AnyRef(const_cast<std::remove_const_t<T>*>(static_cast<T*>(other.Get())), other.Id()) {}

    T* Get() const { return static_cast<T*>(Address()); }
    explicit operator bool() const { return Get() != nullptr; }
    T* operator->() const { return &**this; }
    T& operator*() const {
        T* object = Get();
        if (!object) ThrowMissing(typeid(T), WasSet());
        return *object;
    }

    template <class U>
    bool operator==(const Ref<U>& other) const {
        return Id() == other.Id();
    }
    bool operator==(const T* object) const { return Get() == object; }
    bool operator==(std::nullptr_t) const { return Get() == nullptr; }
    auto operator<=>(const Ref& other) const { return Id() <=> other.Id(); }
};

// Returns true if one of the references refers to the object.
template <class Refs, class T>
bool Holds(const Refs& refs, const T* object) {
    return std::find(std::begin(refs), std::end(refs), object) != std::end(refs);
}

template <class T, class U>
T* As(const Ref<U>& object) {
    return As<T>(object.Get());
}

}  // namespace Engine

template <>
struct std::hash<Engine::ObjectId> {
    std::size_t operator()(Engine::ObjectId id) const noexcept { return std::hash<std::uint64_t>()(id.Number()); }
};

template <class T>
struct std::hash<Engine::Ref<T>> {
    std::size_t operator()(const Engine::Ref<T>& ref) const noexcept { return std::hash<Engine::ObjectId>()(ref.Id()); }
};
