#pragma once

#include <memory>
#include <span>
#include <vector>

#include "engine/Fwd.h"
#include "engine/objects/Ref.h"

namespace Orvo::Core {

// A parameter that a screen, window or task is opened with: an object or a plain value. An object is only referenced, unless it
// is passed as shared_ptr. In designers' data, it is an asset, an object of the same file, or an object with its "$type".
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
    Param(T value) : _value(std::make_shared<const T>(std::move(value))), _type(&typeid(T)) {}
    Param(const char* text) : Param(std::string(text)) {}

    // Returns a pointer to the object or value, or null if it isn't a T. An object is also found by its base classes and interfaces, a
    // value only by its exact type.
    template <class T>
    auto Get() const {
        if constexpr (std::is_polymorphic_v<T>) return Engine::As<T>(_object);
        else return _type && *_type == typeid(T) ? static_cast<const T*>(_value.get()) : nullptr;
    }

    // False if the parameter is empty or its object was destroyed.
    explicit operator bool() const { return _object || _type; }
    const std::type_info& Type() const {
        const Engine::Tracked* object = _object.Get();
        return object ? typeid(*object) : _type ? *_type : typeid(void);
    }

    bool operator==(const Param&) const = default;

    friend void WriteJson(Engine::JsonWriter& writer, const Param& param);
    friend void ReadJson(const Engine::JsonReader& reader, Param& param);
    friend void CopyValue(const Param& from, Param& to, Engine::CopyContext& context);

private:
    Engine::Ref<Engine::Tracked> _object;
    std::shared_ptr<const void> _value;     // a plain value, or keeps _object alive
    const std::type_info* _type = nullptr;  // the type of a plain value
};

using Params = std::vector<Param>;

class ParamsExtensions {
public:
    // Returns the first parameter that is a T, or null.
    template <class T>
    static auto TryGetParam(std::span<const Param> args) {
        return Find<T>(args, [](const T&) { return true; });
    }
    // Returns the first parameter whose class is exactly T, or null.
    template <class T>
    static auto TryGetExactParam(std::span<const Param> args) {
        return Find<T>(args, [](const T& param) { return typeid(param) == typeid(T); });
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
