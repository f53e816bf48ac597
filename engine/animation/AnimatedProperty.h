#pragma once

#include "engine/math/Color.h"
#include "engine/objects/StageObject.h"

namespace Engine {

// A property of an object that clips can animate. It has up to four numbers, such as a position or the opacity of an image. Any component can
// register a property, with a line below its Describe:
//
//     static const Animated<Image, &Image::FillAmount, &Image::SetFillAmount> fillAmount("Image.fillAmount");
class AnimatedProperty {
public:
    static const AnimatedProperty* Find(std::string_view name);

    int Width() const { return _width; }
    bool IsAngle() const { return _isAngle; }  // true for angles in degrees: a fade to another clip turns them the shorter way

    // Returns the component or object that has the property, or null.
    virtual Object* FindOwner(StageObject& object) const = 0;
    virtual Vector4 Get(const Object& owner) const = 0;
    virtual void Set(Object& owner, const Vector4& value) const = 0;

protected:
    AnimatedProperty(std::string_view name, int width, bool isAngle);
    ~AnimatedProperty() = default;

private:
    int _width;
    bool _isAngle;
};

template <class V>
struct Numbers {
    static constexpr int Width = 1;
    static Vector4 From(V value) { return Vector4(static_cast<float>(value), 0, 0, 0); }
    static V To(const Vector4& numbers) {
        if constexpr (std::is_same_v<V, bool>) return numbers.x >= 0.5f;
        return static_cast<V>(numbers.x);
    }
};
template <glm::length_t L>
struct Numbers<glm::vec<L, float>> {
    static constexpr int Width = L;
    static Vector4 From(const glm::vec<L, float>& value) {
        Vector4 numbers(0, 0, 0, 0);
        for (int i = 0; i < L; ++i) numbers[i] = value[i];
        return numbers;
    }
    static glm::vec<L, float> To(const Vector4& numbers) { return glm::vec<L, float>(numbers); }
};
template <>
struct Numbers<Color> {
    static constexpr int Width = 4;
    static Vector4 From(const Color& color) { return {color.r, color.g, color.b, color.a}; }
    static Color To(const Vector4& numbers) { return {numbers.r, numbers.g, numbers.b, numbers.a}; }
};

template <class T, auto Getter, auto Setter>
class Animated final : public AnimatedProperty {
    using Value = Numbers<std::remove_cvref_t<std::invoke_result_t<decltype(Getter), const T&>>>;

public:
    explicit Animated(std::string_view name, bool isAngle = false) : AnimatedProperty(name, Value::Width, isAngle) {}

    Object* FindOwner(StageObject& object) const override {
        if constexpr (std::is_same_v<T, StageObject>) {
            return &object;
        } else {
            return object.GetComponent<T>();
        }
    }
    Vector4 Get(const Object& owner) const override { return Value::From(std::invoke(Getter, static_cast<const T&>(owner))); }
    void Set(Object& owner, const Vector4& value) const override { std::invoke(Setter, static_cast<T&>(owner), Value::To(value)); }
};

}  // namespace Engine
