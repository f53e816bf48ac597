#include "engine/draw/Material.h"

#include "engine/draw/Texture.h"
#include "engine/types/Type.h"

namespace Engine {

bool ShaderValues::Has(std::string_view property) const { return _floats.contains(property) || _colors.contains(property); }

float ShaderValues::GetFloat(std::string_view property) const {
    auto found = _floats.find(property);
    return found == _floats.end() ? 0 : found->second;
}

void ShaderValues::SetFloat(std::string_view property, float value) { _floats.insert_or_assign(std::string(property), value); }

Color ShaderValues::GetColor(std::string_view property) const {
    auto found = _colors.find(property);
    return found == _colors.end() ? Color::White : found->second;
}

void ShaderValues::SetColor(std::string_view property, const Color& value) { _colors.insert_or_assign(std::string(property), value); }

void Material::SetMainTexture(Texture* texture) { _texture = texture; }

void Material::Describe(TypeBuilder<Material>& type) {
    type.Field("shader", &Material::_shader);
    type.Field("texture", &Material::_texture);
    type.Field("floats", &Material::_floats);
    type.Field("colors", &Material::_colors);
}
static const Described<Material> described;

}  // namespace Engine
