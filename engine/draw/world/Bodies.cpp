/*
 * Sorts mesh renderers into groups that one call can draw, and picks from them what a view shows.
 * Bodies::Add files a renderer under its mesh, texture, look and light, and writes its colours;
 * its matrix follows in Bodies::Collect. Collect first applies changed shader values, then
 * refreshes moved bodies and copies the visible instances into Seen, solid ones by group and
 * see-through ones by distance. Renderers remember their index in the shared groups vector, so
 * groups are reused but not erased.
 */
#include "engine/draw/world/Bodies.h"

#include <glm/gtc/packing.hpp>

#include "engine/draw/Mesh.h"
#include "engine/draw/Texture.h"

namespace Engine {

namespace {

const Property BodyColor = "_Color", Emission = "_Emission", Alpha = "_Alpha", Damage = "_Damage", DamageColor = "_DamageColor",
               Cooldown = "_Cooldown", Picture = "_MainTex";
const Property MainTexPlace = "_MainTex_ST";  // how often the texture is repeated, and its offset
const Property ShadowsOff = "_ShadowsOff";    // 1: the surface doesn't receive shadows
const Property ProbesOff = "_ProbesOff";      // 1: the light of the surroundings is the same from all sides
const Property Fill = "_Fill", Damaged = "_Damaged", Break = "_Break";
const Property Columns = "_Columns", Rows = "_Rows", Speed = "_Speed", PhaseOffset = "_PhaseOffset", FrameIndex = "_FrameIndex";

using Look = Bodies::Look;

// center and radius are in world space and valid once WriteTransform has run. moved and changed
// are the change counts handled last; a moved of 0 stands for a transform that isn't written yet.
struct Body {
    Vector3 center;
    float radius;
    const Transform* transform;
    std::uint64_t moved = 0;
    std::uint64_t changed = 0;
    MeshRenderer* renderer;
};

// The instance of bodies[i] is instances[i], and i is the renderer's _place, so both vectors must
// be changed together.
struct Group {
    Ref<const Mesh> mesh;
    Ref<const Texture> texture;
    Look look = Look::Solid;
    Bodies::Light light;
    Bounds bounds;  // the bounds of the mesh
    Vector3 center{0};
    float radius = 0;
    std::vector<Body> bodies;
    std::vector<BodyInstance> instances;
};
std::vector<Group> groups;

struct ClearBody {
    float distance;
    int group;
    BodyInstance instance;
};

std::uint8_t Byte(float part) { return static_cast<std::uint8_t>(std::clamp(part, 0.0f, 1.0f) * 255 + 0.5f); }
// Red is the lowest byte, so little-endian memory holds r, g, b, a in the shader's order. Alpha is
// converted before its shift, because 128 << 24 doesn't fit in a signed int.
std::uint32_t Bytes(float r, float g, float b, float a) {
    return static_cast<std::uint32_t>(Byte(r) | Byte(g) << 8 | Byte(b) << 16) | static_cast<std::uint32_t>(Byte(a)) << 24;
}

// Reads the shader values of a renderer. A value that the renderer doesn't set is read from its material.
class BodyValues {
public:
    explicit BodyValues(const Renderer& renderer) : _ownValues(renderer.OwnValues), _material(renderer.GetMaterial()) {}
    float Get(Property name) const {
        return _ownValues.GetFloat(name, _material ? _material->GetFloat(name) : name == Alpha || name == Cooldown ? 1.0f : 0.0f);
    }
    Color GetColor(Property name, const Color& defaultValue) const {
        return _ownValues.GetColor(name, _material ? _material->Values.GetColor(name, defaultValue) : defaultValue);
    }
    Vector4 GetVector(Property name, const Vector4& defaultValue) const {
        return _ownValues.GetVector(name, _material ? _material->Values.GetVector(name, defaultValue) : defaultValue);
    }
    Texture* GetTexture() const {
        Texture* texture = _ownValues.GetTexture(Picture);
        return texture || !_material ? texture : _material->MainTexture();
    }
    Look GetLook() const {
        if (!_material) return Look::Solid;
        return _material->Shader() == "Bubble" ? Look::Bubble : _material->Shader() == "Sheet" ? Look::Sheet : Look::Solid;
    }
    Bodies::Light GetLight(bool castsShadow) const { return {castsShadow, Get(ShadowsOff) == 0, Get(ProbesOff) != 0}; }
    std::uint64_t Changed() const { return std::max(_ownValues.ChangeCount(), _material ? _material->Values.ChangeCount() : 0); }

private:
    const ShaderValues& _ownValues;
    const Material* _material;
};

// Leaves the rows to WriteTransform. The bytes of values differ by look, and the shaders must read
// them the same way.
void WriteLook(const BodyValues& values, Look look, BodyInstance& instance) {
    Color tint = values.GetColor(BodyColor, Color::White), shine = values.GetColor(Emission, Color::Clear);
    float flash = std::clamp(values.Get(Damage), 0.0f, 1.0f);
    Color flashing = flash > 0 ? values.GetColor(DamageColor, Color::White) : Color::White;
    // The emission's alpha is its strength. Multiplying it in here frees the fourth byte of shine
    // for the flash.
    shine = shine * shine.a;
    if (flashing != Color::White) {  // the shader only draws white flashes, so other colours are mixed in here
        // Has to come before the next line, which sets flash to 0 so that the shader adds no white
        // on top. A red flash of 0.5 turns a white tint into (1, 0.5, 0.5).
        tint = (tint * (1 - flash) + flashing * flash).WithAlpha(tint.a);
        shine = shine + flashing * std::exchange(flash, 0);
    }
    instance.tint = Bytes(tint.r, tint.g, tint.b, tint.a * values.Get(Alpha));
    instance.shine = Bytes(shine.r, shine.g, shine.b, flash);
    if (look == Look::Solid) {
        Vector4 place = values.GetVector(MainTexPlace, {1, 1, 0, 0});
        instance.values[0] = Byte(1 - values.Get(Cooldown));  // the property is the part of the cooldown that is over
        for (int i = 0; i < 2; ++i) {
            // A repetition of 1.5 is stored as 24; the largest possible is 255 / 16. Only the
            // fraction of the offset is kept, because whole repetitions look the same and small
            // 16-bit floats are more precise.
            instance.values[2 + i] = static_cast<std::uint8_t>(std::clamp(place[i] * 16 + 0.5f, 0.0f, 255.0f));
            instance.moves[i] = glm::packHalf1x16(glm::fract(place[2 + i]));
        }
    }
    if (look == Look::Bubble) {
        instance.values[0] = Byte(values.Get(Fill));
        instance.values[1] = Byte(values.Get(Damaged));
        instance.values[2] = Byte(values.Get(Break));
    }
    if (look == Look::Sheet) {
        auto toByte = [&](Property name, float add) {
            return static_cast<std::uint8_t>(std::clamp(std::floor(values.Get(name)) + add, 0.0f, 255.0f));
        };
        instance.values[0] = std::max<std::uint8_t>(toByte(Columns, 0), 1);
        instance.values[1] = std::max<std::uint8_t>(toByte(Rows, 0), 1);
        instance.values[2] = toByte(FrameIndex, 1);  // the index of the shown frame plus 1; 0 if the frame depends on the time
        instance.moves[0] = glm::packHalf1x16(values.Get(Speed));
        instance.moves[1] = glm::packHalf1x16(values.Get(PhaseOffset));
    }
}

void WriteRows(const Matrix4& world, BodyInstance& instance) {
    for (int row = 0; row < 3; ++row) instance.rows[row] = {world[0][row], world[1][row], world[2][row], world[3][row]};
}

void WriteTransform(const Group& group, Body& body, BodyInstance& instance) {
    const Matrix4& world = body.transform->LocalToWorld();
    WriteRows(world, instance);
    // The largest squared length of the three axes: an axis stretched by 2 gives 4, which doubles
    // the radius. Comparing with 1 only saves the root.
    float scale = std::max({glm::dot(world[0], world[0]), glm::dot(world[1], world[1]), glm::dot(world[2], world[2])});
    body.center = Vector3(world * Vector4(group.center, 1));
    body.radius = scale == 1 ? group.radius : group.radius * std::sqrt(scale);
}

// The bounds of a mesh can change after bodies were added. Their spheres are outdated then, so
// moved is reset and Collector::Add writes them anew.
void Measure(Group& group) {
    const Bounds& bounds = group.mesh->GetBounds();
    if (bounds == group.bounds) return;
    group.bounds = bounds;
    group.center = bounds.IsEmpty() ? Vector3(0) : bounds.Center();
    group.radius = bounds.IsEmpty() ? 0 : glm::length(bounds.Extents());
    for (Body& body : group.bodies) body.moved = 0;
}

std::uint64_t seenChange = 0;
std::vector<MeshRenderer*> regroupedRenderers;

// Updates the look of the bodies whose values have changed. If the texture, shader or light is different, moves them to another group.
void UpdateLooks() {
    std::uint64_t previousChange = std::exchange(seenChange, ShaderValues::LastChange());
    if (seenChange == previousChange) return;
    regroupedRenderers.clear();
    for (Group& group : groups) {
        for (std::size_t i = 0; i < group.bodies.size(); ++i) {
            Body& body = group.bodies[i];
            BodyValues values(*body.renderer);
            std::uint64_t changed = values.Changed();
            if (changed == body.changed) continue;
            body.changed = changed;
            // castsShadow is no shader value, so the group's own flag is passed in and can't cause
            // a difference here.
            bool needsOtherGroup = values.GetTexture() != group.texture.Get() || values.GetLook() != group.look ||
                                   values.GetLight(group.light.castsShadow) != group.light;
            if (needsOtherGroup) regroupedRenderers.push_back(body.renderer);
            else WriteLook(values, group.look, group.instances[i]);
        }
    }
    // Done after the loops, because Remove reorders bodies and Add may enlarge groups, which would
    // invalidate the references used above.
    for (MeshRenderer* renderer : regroupedRenderers) {
        Bodies::Remove(*renderer);
        Bodies::Add(*renderer);
    }
}

// Tests whether a sphere is visible in a view. The test is approximate: some spheres that are a little outside also pass.
class ViewVolume {
public:
    // A point is in view if |x| and |y| are less than w in clip space. Moving it by the radius
    // changes w - x by at most the radius times the summed lengths of both rows, which is _reach.
    // The near and far planes aren't tested.
    explicit ViewVolume(const Matrix4& toClip) {
        auto row = [&](int i) { return Vector4(toClip[0][i], toClip[1][i], toClip[2][i], toClip[3][i]); };
        _x = row(0);
        _y = row(1);
        _depth = row(3);
        float depth = glm::length(Vector3(_depth));
        _reach = {glm::length(Vector3(_x)) + depth, glm::length(Vector3(_y)) + depth};
    }
    bool Contains(const Vector3& center, float radius) const {
        auto at = [&](const Vector4& row) { return row.x * center.x + row.y * center.y + row.z * center.z + row.w; };
        float depth = at(_depth);
        return std::abs(at(_x)) < depth + radius * _reach.x && std::abs(at(_y)) < depth + radius * _reach.y;
    }

private:
    Vector4 _x, _y, _depth;
    Vector2 _reach;
};

// Needs the radius from WriteTransform. body.radius / group.radius is the body's scale: at scale
// 2, a halo with radius 0.1 gets the size 0.1 * 5 * 2 = 1. The lower limit avoids a division by
// zero.
void AddHalos(const Group& group, const Body& body, const BodyInstance& instance, std::vector<Spark>& halos) {
    constexpr float Reach = 5;  // the radius of the glow, divided by the radius of the glowing part
    constexpr float Strength = 0.32f;
    const Matrix4& world = body.transform->LocalToWorld();
    for (const Mesh::Halo& halo : group.mesh->Halos) {
        float solid = static_cast<float>(instance.tint >> 24) / 255;
        halos.push_back({.place = Vector3(world * Vector4(halo.place, 1)),
                         .size = halo.radius * Reach * body.radius / std::max(group.radius, 1e-6f),
                         .color = Bytes(halo.color.r, halo.color.g, halo.color.b, Strength * solid),
                         .shine = 0x80ff});
    }
}

// Collects everything that one view shows.
class Collector {
public:
    // _shadowReach enlarges the spheres of shadow casters, so that bodies outside the view are
    // kept if their shadows may reach it. A sun direction of (0.6, -0.8, 0) gives 1 + 0.6 / 0.8 =
    // 1.75. The limit of 0.1 keeps it finite for a sun at the horizon.
    Collector(const View& view, const Vector3& sunDirection, Bodies::Seen& seen)
        : _view(view), _seen(seen), _viewVolume(view.projection * view.toCamera),
          _shadowReach(1 + glm::length(Vector2(sunDirection.x, sunDirection.z)) / std::max(-sunDirection.y, 0.1f)) {
        std::size_t bodyCount = 0;
        for (const Group& group : groups) bodyCount += group.bodies.size();
        // A body is written at most once per view, so with this much room Add and AddClear can
        // write through a plain pointer without checks.
        if (seen.instances.size() < bodyCount) seen.instances.resize(bodyCount);
        seen.count = 0;
        seen.solid.clear();
        seen.clear.clear();
        seen.halos.clear();
        clear.clear();
    }

    void Add(int index) {
        Group& group = groups[static_cast<std::size_t>(index)];
        if (group.bodies.empty() || !group.mesh) return;
        Measure(group);
        const float reach = group.light.castsShadow ? _shadowReach : 1;
        const bool seesAll = _view.SeesAll(), shines = !group.mesh->Halos.empty();
        BodyInstance* next = _seen.instances.data() + _seen.count;
        for (std::size_t i = 0; i < group.bodies.size(); ++i) {
            Body& body = group.bodies[i];
            BodyInstance& instance = group.instances[i];
            std::uint64_t moved = body.transform->ChangeCount();
            if (moved != body.moved) {
                body.moved = moved;
                WriteTransform(group, body, instance);
            }
            if (!_viewVolume.Contains(body.center, body.radius * reach)) continue;
            if (!seesAll && !_view.Sees(body.renderer->GetObject())) continue;
            if (shines) AddHalos(group, body, instance, _seen.halos);
            // The top byte of tint is the opacity. Bodies at 255 are solid unless they are
            // bubbles; the others wait in clear for sorting, and those at 0 are dropped.
            if (group.look != Look::Bubble && instance.tint >> 24 == 255) *next++ = instance;
            else if (instance.tint >> 24) clear.push_back({-(_view.toCamera * Vector4(body.center, 1)).z, index, instance});
        }
        EndBatch(_seen.solid, {group.mesh.Get(), group.texture.Get(), group.look, group.light}, next);
    }

    // Runs after the solid groups, so its instances follow theirs. Sorted groups A, A, B, A give
    // three batches, because joining the last A to the first two would break the order from far to
    // near.
    void AddClear() {
        std::ranges::sort(clear, std::greater(), &ClearBody::distance);
        for (std::size_t i = 0; i < clear.size();) {
            const Group& group = groups[static_cast<std::size_t>(clear[i].group)];
            BodyInstance* next = _seen.instances.data() + _seen.count;
            for (int index = clear[i].group; i < clear.size() && clear[i].group == index; ++i) *next++ = clear[i].instance;
            EndBatch(_seen.clear, {group.mesh.Get(), group.texture.Get(), group.look, group.light}, next);
        }
    }

private:
    void EndBatch(std::vector<Bodies::Batch>& batches, Bodies::Batch batch, const BodyInstance* end) {
        batch.first = _seen.count;
        _seen.count = static_cast<std::size_t>(end - _seen.instances.data());
        batch.count = _seen.count - batch.first;
        if (batch.count) batches.push_back(batch);
    }

    // Static to keep its memory between views, so only one Collector may be in use at a time.
    static inline std::vector<ClearBody> clear;

    const View& _view;
    Bodies::Seen& _seen;
    ViewVolume _viewVolume;
    float _shadowReach;
};

}  // namespace

// Keeps pointers to the renderer and its transform, so both must stay in place until Remove. The
// renderer mustn't be in a group already.
void Bodies::Add(MeshRenderer& renderer) {
    const Mesh* mesh = renderer.ShownMesh();
    if (!mesh) return;
    BodyValues values(renderer);
    const Texture* texture = values.GetTexture();
    Look look = values.GetLook();
    const Light light = values.GetLight(renderer.CastsShadows());
    std::size_t index = 0;
    for (; index < groups.size(); ++index) {
        const Group& group = groups[index];
        if (group.mesh == mesh && group.texture == texture && group.look == look && group.light == light) break;
    }
    if (index == groups.size()) {
        // An empty group is reused and not erased, because erasing would shift the indices that
        // renderers keep in _group.
        auto empty = std::ranges::find_if(groups, [](const Group& group) { return group.bodies.empty(); });
        if (empty == groups.end()) empty = groups.insert(empty, Group());
        index = static_cast<std::size_t>(empty - groups.begin());
        empty->mesh = mesh;
        empty->texture = texture;
        empty->look = look;
        empty->light = light;
        empty->bounds = {};
    }
    Group& group = groups[index];
    renderer._group = static_cast<int>(index);
    renderer._place = static_cast<int>(group.bodies.size());
    group.bodies.push_back({.transform = &renderer.GetTransform(), .changed = values.Changed(), .renderer = &renderer});
    WriteLook(values, look, group.instances.emplace_back());
}

// The last body fills the gap: removing place 1 of 4 moves the body from place 3 there. If the
// removed body is itself the last, its _place is written twice, so the reset to -1 must come at
// the end. A second call does nothing.
void Bodies::Remove(MeshRenderer& renderer) {
    if (renderer._group < 0) return;
    Group& group = groups[static_cast<std::size_t>(renderer._group)];
    auto place = static_cast<std::size_t>(renderer._place);
    group.bodies[place] = group.bodies.back();
    group.instances[place] = group.instances.back();
    group.bodies[place].renderer->_place = renderer._place;
    group.bodies.pop_back();
    group.instances.pop_back();
    renderer._group = renderer._place = -1;
}

// UpdateLooks comes first, because it can move bodies to other groups or new ones, which the
// Collector then counts and visits.
void Bodies::Collect(const View& view, const Vector3& sunDirection, Seen& seen) {
    UpdateLooks();
    Collector collector(view, sunDirection, seen);
    for (std::size_t i = 0; i < groups.size(); ++i) collector.Add(static_cast<int>(i));
    collector.AddClear();
}

}  // namespace Engine
