#pragma once

#include <any>
#include <memory>
#include <span>
#include <vector>

#include "engine/objects/Ref.h"

namespace Orvo::Core {

// One of the loose values that a screen, window or task is opened with: an object, which is remembered and not owned
// (unless it comes as a shared_ptr), or a plain value.
class Param {
public:
    Param() = default;
    Param(std::nullptr_t) {}
    template <class T>
    Param(const Engine::Ref<T>& object) : _object(Engine::As<Engine::Tracked>(object)) {}
    template <class T>
        requires std::is_polymorphic_v<T>
    Param(T* object) : Param(Engine::Ref<T>(object)) {}
    template <class T>
        requires std::is_polymorphic_v<T>
    Param(std::shared_ptr<T> object) : Param(object.get()) {
        if (object) _value = std::move(object);
    }
    template <class T>
        requires(!std::is_polymorphic_v<T> && !std::is_same_v<T, Param>)
    Param(T value) : _value(std::move(value)) {}
    Param(const char* text) : _value(std::string(text)) {}

    // An object is also found as any of its bases and interfaces, a value only as what it is.
    template <class T>
    auto Get() const {
        if constexpr (std::is_polymorphic_v<T>) return Engine::As<T>(_object);
        else return std::any_cast<T>(&_value);
    }

    // False for none, and once the object is gone.
    explicit operator bool() const { return _object || _value.has_value(); }
    const std::type_info& Type() const {
        const Engine::Tracked* object = _object.Get();
        return object ? typeid(*object) : _value.type();
    }

private:
    Engine::Ref<Engine::Tracked> _object;
    std::any _value;
};

using Params = std::vector<Param>;

class ParamsExtensions {
public:
    // The first that is a T, or none.
    template <class T>
    static auto TryGetParam(std::span<const Param> args) {
        return Find<T>(args, [](const T&) { return true; });
    }
    // The first that is a T and nothing more.
    template <class T>
    static auto TryGetExactParam(std::span<const Param> args) {
        return Find<T>(args, [](const T& found) { return typeid(found) == typeid(T); });
    }
    static Params Combine(Params originalParamList, const Params& paramList) {
        originalParamList.insert(originalParamList.end(), paramList.begin(), paramList.end());
        return originalParamList;
    }

private:
    template <class T, class Test>
    static auto Find(std::span<const Param> args, Test test) {
        decltype(args[0].Get<T>()) found = nullptr;
        for (const Param& arg : args) {
            found = arg.Get<T>();
            if (found && test(*found)) return found;
        }
        return decltype(found)(nullptr);
    }
};

}  // namespace Orvo::Core
