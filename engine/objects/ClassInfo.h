#pragma once

#include "engine/objects/Cast.h"

namespace Engine {

// A C++ type as it is known at run time. Unlike std::type_info it can say, without an object at hand, whether it derives
// from some class or interface.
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
        if (*_info == typeid(Base)) return true;
        if (!_throw) return false;
        static constinit CastTable known;
        std::ptrdiff_t distance = known.Find(_info);
        if (distance == CastTable::Unknown) known.Remember(_info, distance = Catches<Base>(nullptr) ? 0 : CastTable::NotOne);
        return distance != CastTable::NotOne;
    }

    // The object is of exactly this class, and this class is a Base.
    template <class Base>
    Base* Cast(void* object) const {
        if (*_info == typeid(Base)) return static_cast<Base*>(object);
        std::ptrdiff_t distance = CastTableOf<Base>.Find(_info);
        if (distance == CastTable::Unknown) {
            Base* found = nullptr;
            Catches(object, &found);
            distance = reinterpret_cast<std::byte*>(found) - static_cast<std::byte*>(object);
            CastTableOf<Base>.Remember(_info, distance);
        }
        return reinterpret_cast<Base*>(static_cast<std::byte*>(object) + distance);
    }

private:
    constexpr ClassInfo(const std::type_info& info, void (*thrower)(void*)) : _info(&info), _throw(thrower) {}

    // A catch clause is the one place where the language itself tells whether an unknown class derives from a known one.
    template <class T>
    static void Throw(void* object) {
        throw static_cast<T*>(object);
    }
    template <class Base>
    bool Catches(void* object, Base** found = nullptr) const {
        try {
            _throw(object);
        } catch (Base* caught) {
            if (found) *found = caught;
            return true;
        } catch (...) {
        }
        return false;
    }

    const std::type_info* _info;
    void (*_throw)(void*);
};

template <class T>
inline constexpr ClassInfo ClassInfoOf = ClassInfo::Of<T>();

}  // namespace Engine
