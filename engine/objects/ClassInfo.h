#pragma once

#include "engine/objects/Cast.h"

namespace Engine {

// Describes a C++ type at run time. Unlike std::type_info, it can tell whether the type derives from a class or interface, without an object of the
// type.
class ClassInfo {
public:
    template <class T>
    static consteval ClassInfo Of() {
        if constexpr (std::is_polymorphic_v<T>) {
            return ClassInfo(typeid(T), &Throw<T>);
        } else {
            return ClassInfo(typeid(T), nullptr);
        }
    }

    const std::type_info& Info() const { return *_info; }
    bool operator==(const ClassInfo& other) const { return *_info == *other._info; }

    template <class Base>
    bool Is() const {
        static constinit CastTable cache;
        return IsInstanceOf(typeid(Base), cache, &Catch<Base>);
    }

    // Returns the Base part of an object. The object must be of exactly this class, and the class must derive from Base.
    template <class Base>
    Base* Cast(void* object) const {
        return static_cast<Base*>(PartOf(object, typeid(Base), CastTableOf<Base>, &Catch<Base>));
    }

private:
    using Thrower = void (*)(void*);
    // Changes object, the address of an object, to the address of its Base part. Returns false if the object's class doesn't derive from Base.
    using Catcher = bool (*)(Thrower thrower, void*& object);
    constexpr ClassInfo(const std::type_info& info, Thrower thrower) : _info(&info), _throw(thrower) {}

    // Throws the object, because a catch clause is the only way in C++ to find out whether an unknown class derives from a known one.
    template <class T>
    static void Throw(void* object) {
        throw static_cast<T*>(object);
    }
    template <class Base>
    static bool Catch(Thrower thrower, void*& object) {
        try {
            thrower(object);
        } catch (Base* caught) {
            object = caught;
            return true;
        } catch (...) {
        }
        return false;
    }
    bool IsInstanceOf(const std::type_info& base, CastTable& cache, Catcher catcher) const;
    void* PartOf(void* object, const std::type_info& base, CastTable& cache, Catcher catcher) const;

    const std::type_info* _info;
    Thrower _throw;
};

template <class T>
inline constexpr ClassInfo ClassInfoOf = ClassInfo::Of<T>();

}  // namespace Engine
