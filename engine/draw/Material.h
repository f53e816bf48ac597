#pragma once

#include "engine/math/Color.h"
#include "engine/objects/DataSheet.h"

namespace Engine {

class Texture;

// Numbers and colours by name, for a shader to work with.
class ShaderValues {
public:
    bool Has(std::string_view property) const;
    float GetFloat(std::string_view property) const;  // 0 where there is none
    void SetFloat(std::string_view property, float value);
    Color GetColor(std::string_view property) const;  // white where there is none
    void SetColor(std::string_view property, const Color& value);

protected:
    std::map<std::string, float, std::less<>> _floats;
    std::map<std::string, Color, std::less<>> _colors;
};

// How a surface is drawn: the name of a shader and the values that it works with.
class Material : public DataSheet, public ShaderValues {
public:
    static void Describe(TypeBuilder<Material>& type);

    const std::string& Shader() const { return _shader; }
    void SetShader(std::string shader) { _shader = std::move(shader); }
    Texture* MainTexture() const { return _texture.Get(); }
    void SetMainTexture(Texture* texture);

private:
    std::string _shader;
    Ref<Texture> _texture;
};

}  // namespace Engine
