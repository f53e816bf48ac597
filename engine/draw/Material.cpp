/*
 * Stores shader values by name and fills in a shader's defaults for those that weren't set. A
 * Property turns a name into a number through one table for the whole program, so that searches
 * for a value compare integers instead of strings. ShaderValues keeps numbers and textures in
 * separate lists, and its changes draw their counts from one shared counter, which tells a reader
 * when what it has read is outdated. Material adds the name of a shader and looks up defaults in
 * the built-in table of shaders. After loading, SetUp moves the texture from the file into the
 * values.
 */
#include "engine/draw/Material.h"

#include <deque>
#include <span>

#include "engine/content/KnownNames.h"
#include "engine/draw/Texture.h"
#include "engine/json/JsonReader.h"
#include "engine/json/JsonWriter.h"
#include "engine/types/Type.h"

namespace Engine {

namespace {

// The keys of ids view the strings in names. A deque leaves its elements in place when it grows at
// the end; a vector could move them and break the keys.
struct PropertyNames {
    std::deque<std::string> names;
    std::unordered_map<std::string_view, int> ids;
};
// The table is created at the first call, so constants of type Property in several source files
// can be initialised in any order.
PropertyNames& Names() {
    static PropertyNames names;
    return names;
}

const Property MainTex = "_MainTex";

struct ShaderProperty {
    Property name;
    float value = 0;
};
struct ShaderKind {
    std::string_view name;
    std::vector<ShaderProperty> properties;
};

// Returns all shaders.
std::span<const ShaderKind> Kinds() {
    // The first entry is special: KindOf falls back to it for unknown names, so callers never have
    // to handle a missing shader. A property without a number here has the default 0.
    static const ShaderKind kinds[] = {
        {"Body", {{"_Color"}, {"_MainTex"}, {"_MainTex_ST"}, {"_Emission"}, {"_Alpha", 1}, {"_Damage"}, {"_DamageColor"}, {"_Cooldown", 1}}},
        {"Bubble", {{"_Color"}, {"_Alpha", 1}, {"_Fill"}, {"_Damaged"}, {"_Break"}}},
        {"Sheet",
         {{"_Color"}, {"_MainTex"}, {"_Alpha", 1}, {"_Damage"}, {"_Columns", 1}, {"_Rows", 1}, {"_Speed"}, {"_PhaseOffset"}, {"_FrameIndex", -1}}},
        {"Paint", {{"_BlendMap"}, {"_BlendParam", 1}, {"_BlendRadius", 0.067f}}},
        {"Colorize", {{"_Shininess"}, {"_Glossiness"}, {"_MidtoneBoost"}}},
    };
    return kinds;
}

// Returns the shader with this name, or the first one.
const ShaderKind& KindOf(std::string_view shader) {
    auto found = std::ranges::find(Kinds(), shader, &ShaderKind::name);
    return found == Kinds().end() ? Kinds().front() : *found;
}

const KnownNames shaders("shader", [](const AssetReview::Names&) {
    std::vector<std::string> names;
    for (const ShaderKind& kind : Kinds()) names.emplace_back(kind.name);
    return names;
});
// A name that several shaders use, such as "_Color", is in the list once for each of them.
const KnownNames properties("shader property", [](const AssetReview::Names&) {
    std::vector<std::string> names;
    for (const ShaderKind& kind : Kinds()) {
        for (const ShaderProperty& property : kind.properties) names.push_back(property.name.Name());
    }
    return names;
});

const ShaderProperty* FindProperty(std::string_view shader, Property property) {
    for (const ShaderProperty& candidate : KindOf(shader).properties) {
        if (candidate.name == property) return &candidate;
    }
    return nullptr;
}

std::uint64_t lastChange = 0;

}  // namespace

// A known name costs one lookup in the hash table. A new one is copied into names first, and the
// key views that copy, since the text of the argument may not outlive the call.
Property::Property(std::string_view name) {
    PropertyNames& table = Names();
    auto found = table.ids.find(name);
    if (found == table.ids.end()) found = table.ids.emplace(table.names.emplace_back(name), static_cast<int>(table.names.size())).first;
    _id = found->second;
}

const std::string& Property::Name() const { return Names().names[static_cast<std::size_t>(_id - 1)]; }

// The copy gets a new change count instead of the other's, so two objects can be equal although
// their counts differ.
ShaderValues& ShaderValues::operator=(const ShaderValues& other) {
    _values = other._values;
    _textures = other._textures;
    Changed();
    return *this;
}

// The first change in the program gets 1, so a count of 0 means that the object has never changed.
void ShaderValues::Changed() { _changed = ++lastChange; }
std::uint64_t ShaderValues::LastChange() { return lastChange; }

const ShaderValues::Value* ShaderValues::Find(Property property) const {
    for (const Value& value : _values) {
        if (value.property == property.Id()) return &value;
    }
    return nullptr;
}

bool ShaderValues::Has(Property property) const {
    return Find(property) || std::ranges::any_of(_textures, [&](const auto& entry) { return entry.first == property.Id(); });
}

// SetFloat stores its number in x, so a colour that is read as a float gives its red part.
float ShaderValues::GetFloat(Property property, float defaultValue) const {
    const Value* found = Find(property);
    return found ? found->value.x : defaultValue;
}

Vector4 ShaderValues::GetVector(Property property, const Vector4& defaultValue) const {
    const Value* found = Find(property);
    return found ? found->value : defaultValue;
}

Color ShaderValues::GetColor(Property property, const Color& defaultValue) const {
    const Value* found = Find(property);
    return found ? Color{found->value.x, found->value.y, found->value.z, found->value.w} : defaultValue;
}

// An equal value keeps the change count, so that nobody reads the values again without need.
void ShaderValues::SetVector(Property property, const Vector4& value) {
    if (auto* found = const_cast<Value*>(Find(property))) {
        if (found->value == value) return;
        found->value = value;
    } else {
        _values.push_back({property.Id(), value});
    }
    Changed();
}

Texture* ShaderValues::GetTexture(Property property) const {
    auto found = std::ranges::find(_textures, property.Id(), &std::pair<int, Ref<Texture>>::first);
    return found == _textures.end() ? nullptr : found->second.Get();
}

// Null always counts as a change. Its entry stays in the list, so Has returns true for the
// property afterwards.
void ShaderValues::SetTexture(Property property, Texture* texture) {
    auto found = std::ranges::find(_textures, property.Id(), &std::pair<int, Ref<Texture>>::first);
    if (found == _textures.end()) found = _textures.insert(found, {property.Id(), nullptr});
    if (texture && found->second == texture) return;
    found->second = texture;
    Changed();
}

void ShaderValues::Clear() {
    _values.clear();
    _textures.clear();
    Changed();
}

// The lists are compared entry by entry, so the order in which properties were first set matters.
// The change counts don't.
bool ShaderValues::operator==(const ShaderValues& other) const { return _values == other._values && _textures == other._textures; }

// Writes all four components even for a value that was set as a single number. Textures are left
// out.
void WriteJson(JsonWriter& writer, const ShaderValues& values) {
    writer.BeginObject();
    for (const ShaderValues::Value& value : values._values) {
        writer.Key(Names().names[static_cast<std::size_t>(value.property - 1)]);
        writer.Write(value.value);
    }
    writer.EndObject();
}

// Adds to the values that are already there and replaces those with the same name; nothing is
// cleared first.
void ReadJson(const JsonReader& reader, ShaderValues& values) {
    if (!reader.Value().is_object()) reader.Fail("The values of a shader are an object.");
    for (const auto& [name, value] : reader.Value().items()) {
        JsonReader member = reader.Member(name, value);
        if (value.is_number()) values.SetFloat(name, member.Read<float>());
        else if (value.is_array()) values.SetVector(name, member.Read<Vector4>());
        else values.SetColor(name, member.Read<Color>());
    }
}

void Material::SetShader(std::string shader) {
    _shader = std::move(shader);
    Values = ShaderValues(Values);  // gives the values a new change count, so that renderers read them again
}

Texture* Material::MainTexture() const { return Values.GetTexture(MainTex); }
void Material::SetMainTexture(Texture* texture) { Values.SetTexture(MainTex, texture); }

bool Material::Has(Property property) const { return Values.Has(property) || FindProperty(_shader, property); }

// For a "Sheet" without values of its own, "_FrameIndex" gives -1 and "_Speed" gives 0. A property
// that the shader doesn't list gives 0 too.
float Material::GetFloat(Property property) const {
    const ShaderProperty* defaultProperty = FindProperty(_shader, property);
    return Values.GetFloat(property, defaultProperty ? defaultProperty->value : 0);
}

// A texture from the file replaces the one in Values. Clearing _texture afterwards leaves Values
// as the only place that holds it.
void Material::SetUp() {
    if (_texture) SetMainTexture(_texture.Get());
    _texture = nullptr;
}

void Material::Describe(TypeBuilder<Material>& type) {
    type.Field<&Material::_shader>().Names("shader");
    type.Field<&Material::_texture>();
    type.Field<&Material::Values>().Names("shader property");
    type.AfterLoad(&Material::SetUp);
}

}  // namespace Engine
