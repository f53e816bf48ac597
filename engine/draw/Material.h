#pragma once

#include "engine/math/Color.h"
#include "engine/objects/DataSheet.h"
#include "engine/objects/Ref.h"

namespace Engine {

// The name of a shader's value, such as "_Alpha". Creating one is slow, so keep those that are used often in static variables.
class Property {
public:
    Property(std::string_view name);
    Property(const char* name) : Property(std::string_view(name)) {}
    Property(const std::string& name) : Property(std::string_view(name)) {}

    int Id() const { return _id; }
    const std::string& Name() const;
    bool operator==(const Property&) const = default;

private:
    int _id;
};

// Numbers, colours and textures for a shader, by name. Copies are independent.
class ShaderValues {
public:
    ShaderValues() = default;
    ShaderValues(const ShaderValues& other) { *this = other; }
    ShaderValues& operator=(const ShaderValues& other);

    bool Has(Property property) const;
    float GetFloat(Property property, float defaultValue = 0) const;
    void SetFloat(Property property, float value) { SetVector(property, Vector4(value, 0, 0, 0)); }
    Color GetColor(Property property, const Color& defaultValue = Color::White) const;
    void SetColor(Property property, const Color& value) { SetVector(property, {value.r, value.g, value.b, value.a}); }
    Vector4 GetVector(Property property, const Vector4& defaultValue = Vector4(0)) const;
    void SetVector(Property property, const Vector4& value);
    Texture* GetTexture(Property property) const;
    void SetTexture(Property property, Texture* texture);
    void Clear();

    // Returns a number that increases with each change. It is unique among all ShaderValues.
    std::uint64_t ChangeCount() const { return _changed; }
    static std::uint64_t LastChange();

    bool operator==(const ShaderValues& other) const;
    // In files, the values are written as a JSON object. Each value is a number, a colour or a list of four numbers.
    friend void WriteJson(JsonWriter& writer, const ShaderValues& values);
    friend void ReadJson(const JsonReader& reader, ShaderValues& values);

private:
    struct Value {
        int property;
        Vector4 value;
        bool operator==(const Value&) const = default;
    };
    const Value* Find(Property property) const;
    void Changed();

    std::vector<Value> _values;
    std::vector<std::pair<int, Ref<Texture>>> _textures;
    std::uint64_t _changed = 0;
};

// Defines how a surface is drawn: the name of a shader and its values. docs/world.md lists the shaders and their properties.
class Material : public DataSheet {
public:
    static void Describe(TypeBuilder<Material>& type);

    const std::string& Shader() const { return _shader; }
    void SetShader(std::string shader);
    Texture* MainTexture() const;  // the value of "_MainTex"
    void SetMainTexture(Texture* texture);

    // Returns true if the shader has this property, or if the value was set.
    bool Has(Property property) const;
    // Returns the value of the property, or the shader's default if the value wasn't set.
    float GetFloat(Property property) const;
    void SetFloat(Property property, float value) { Values.SetFloat(property, value); }
    Color GetColor(Property property) const { return Values.GetColor(property); }
    void SetColor(Property property, const Color& value) { Values.SetColor(property, value); }

    ShaderValues Values;

private:
    void SetUp();

    std::string _shader;
    Ref<Texture> _texture;
};

}  // namespace Engine
