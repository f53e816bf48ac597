#include "engine/draw/world/Solid.h"

#include <glm/gtc/constants.hpp>
#include <glm/gtc/quaternion.hpp>

#include "engine/draw/Mesh.h"
#include "engine/draw/world/SimplerShape.h"
#include "engine/json/JsonReader.h"
#include "engine/json/JsonSerializer.h"
#include "engine/json/JsonWriter.h"
#include "engine/types/Type.h"

namespace Engine {

namespace {

using Form = SolidPart::Form;
using Profile = std::vector<Vector2>;

constexpr int MaxSides = 64;
int SidesOf(const SolidPart& part) {
    if (part.sides >= 3) return std::min(part.sides, MaxSides);
    switch (part.form) {
        case Form::Box: return 4;
        case Form::Prism: return 6;
        case Form::Cone:
        case Form::Ball:
        case Form::Dome: return 10;
        default: return 16;
    }
}

// Returns the profile of a part of size 1. Each point is half the width of the part at a height, and that height.
Profile UnitProfile(const SolidPart& part) {
    Profile points;
    switch (part.form) {
        case Form::Profile: return part.profile;
        case Form::Cone: return {{0.5f, 0}, {0, 1}};
        case Form::Ring: {
            float inside = 0.5f * std::clamp(part.hole, 0.0f, 0.99f);
            return {{inside, 0}, {0.5f, 0}, {0.5f, 1}, {inside, 1}, {inside, 0}};
        }
        case Form::Ball:
        case Form::Dome: {
            int steps = std::max(SidesOf(part) / 2, 3);
            float from = part.form == Form::Ball ? -glm::half_pi<float>() : 0, span = glm::half_pi<float>() - from;
            for (int i = 0; i <= steps; ++i) {
                float angle = from + span * static_cast<float>(i) / static_cast<float>(steps);
                float height = part.form == Form::Ball ? 0.5f + 0.5f * std::sin(angle) : std::sin(angle);
                points.push_back({i == steps ? 0 : 0.5f * std::abs(std::cos(angle)), height});
            }
            return points;
        }
        default: return {{0.5f, 0}, {0.5f * part.top, 1}};
    }
}

bool IsCorner(const Vector2& before, const Vector2& after) {
    constexpr float Flat = 0.8f;  // the cosine of the smallest angle that counts as a corner
    return glm::dot(glm::normalize(before), glm::normalize(after)) < Flat;
}

constexpr float MaxBevel = 0.3f;  // the largest part of a side that the bevel of one corner may cut off
bool CutsCorners(int sides, float bevel) { return bevel > 0 && sides <= 8; }

// Adds a ring of points around the centre. The bevel cuts off its corners.
void AddRing(std::vector<Vector3>& points, const Vector2& half, float height, int sides, float bevel) {
    std::array<Vector2, MaxSides> corners;
    float step = glm::two_pi<float>() / static_cast<float>(sides), reach = 1 / std::cos(step / 2);
    for (int i = 0; i < sides; ++i) {
        float angle = (static_cast<float>(i) - 0.5f) * step;
        corners[i] = Vector2(std::sin(angle), std::cos(angle)) * reach * half;
    }
    bool cuts = CutsCorners(sides, bevel);
    for (int i = 0; i < sides; ++i) {
        const Vector2 &corner = corners[i], &before = corners[(i + sides - 1) % sides], &after = corners[(i + 1) % sides];
        auto along = [&](const Vector2& to) {
            float length = glm::length(to - corner);
            Vector2 point = length > 1e-6f ? corner + (to - corner) * std::min(bevel / length, MaxBevel) : corner;
            points.push_back({point.x, height, point.y});
        };
        if (cuts) {
            along(before);
            along(after);
        } else {
            points.push_back({corner.x, height, corner.y});
        }
    }
}

// Returns the distance between the middle of a ring and its farthest corner, if the ring and its bevel are scaled to a width of 2.
float CornerDistance(int sides, float bevel) {
    float toCorner = std::tan(glm::pi<float>() / static_cast<float>(sides));  // half the length of a side
    if (CutsCorners(sides, bevel)) toCorner -= std::min(bevel, 2 * MaxBevel * toCorner);
    return std::hypot(1.f, toCorner);
}

// Returns a part with fewer faces. Round forms have fewer sides, and only parts as wide as a tile of the ground keep their bevel, because it shows
// where the tile ends. The corners of balls stay where they were, so that a head doesn't cover its eyes and its hat.
SolidPart Simplified(SolidPart part) {
    constexpr int Round = 8;
    constexpr float Wide = 0.8f;
    int sides = SidesOf(part);
    float cornerDistance = CornerDistance(sides, 2 * part.bevel / part.size.x);
    if (sides > Round) part.sides = Round + (sides - Round) / 4;
    if (part.size.x < Wide) part.bevel = 0;
    if (part.form == Form::Ball) {
        float scale = cornerDistance / CornerDistance(SidesOf(part), 0);
        part.size.x *= scale;
        part.size.z *= scale;
    }
    return part;
}

class Builder {
public:
    explicit Builder(Mesh& mesh, bool isSimple = false) : _mesh(mesh), _isSimple(isSimple) { _mesh.Submeshes.resize(1); }

    void Add(const SolidPart& part) {
        int copies = std::clamp(part.around, 1, 256);
        for (int i = 0; i < copies; ++i) {
            Quaternion rotation = glm::angleAxis(glm::two_pi<float>() * static_cast<float>(i) / static_cast<float>(copies), Vector3(0, 1, 0));
            AddOne(part, rotation, false);
            if (part.mirror) AddOne(part, rotation, true);
        }
    }

private:
    // The corners of a part at one height.
    struct Ring {
        std::vector<Vector3> corners;
        Color color;
    };

    void AddOne(const SolidPart& part, const Quaternion& rotation, bool isMirrored) {
        _part = &part;
        _place = glm::mat4_cast(rotation);
        _place[3] = Vector4(rotation * part.at, 1);
        _place = _place * glm::mat4_cast(Quaternion(glm::radians(part.turn)));
        _isMirrored = isMirrored;

        Profile profile = Bevelled(Closed(UnitProfile(part)));
        int sides = SidesOf(part);
        std::size_t vertices = 4 * profile.size() * sides * (CutsCorners(sides, part.bevel) ? 2 : 1);
        Reserve(_mesh.Vertices, vertices);
        Reserve(_mesh.Normals, vertices);
        Reserve(_mesh.Colors, vertices);
        Reserve(_mesh.Glow, vertices);
        Ring below, above;
        for (const Vector2& point : profile) {
            above.corners.clear();
            Vector2 half = Vector2(part.size.x, part.size.z) * point.x;
            float height = point.y * part.size.y;
            AddRing(above.corners, half, height, sides, _isSimple ? 0 : part.bevel);
            for (Vector3& corner : above.corners) corner = Placed(corner);
            above.color = part.glow > 0 ? part.color : ShadeAt(height);
            // The bottom of a ground tile is never visible.
            bool isHidden = _isSimple && part.at.y + part.size.y <= 0 && &point == &profile[1];
            for (std::size_t i = 0; i < below.corners.size() && !isHidden; ++i) AddFace(below, above, i);
            std::swap(below, above);
        }
        AddHalo(profile);
    }

    // Makes room for a whole part, because a list that grows with each vertex is copied many times.
    template <class T>
    static void Reserve(std::vector<T>& list, std::size_t added) {
        if (list.capacity() - list.size() < added) list.reserve(std::max(list.size() + added, 2 * list.capacity()));
    }

    void AddHalo(const Profile& profile) {
        constexpr float Brightest = 0.8f;  // parts that glow less, such as eyes, have no halo
        if (_part->glow < Brightest || profile.empty()) return;
        float width = 0, top = 0;
        for (const Vector2& point : profile) {
            width = std::max(width, point.x * std::max(_part->size.x, _part->size.z));
            top = std::max(top, point.y * _part->size.y);
        }
        _mesh.Halos.push_back({Placed({0, top / 2, 0}), std::max(width, top / 2), _part->color});
    }

    // Adds a bottom and a top to a profile that doesn't begin or end in the centre.
    static Profile Closed(Profile profile) {
        if (profile.empty() || profile.front() == profile.back()) return profile;
        if (profile.front().x > 0) profile.insert(profile.begin(), {0, profile.front().y});
        if (profile.back().x > 0) profile.push_back({0, profile.back().y});
        return profile;
    }

    // Bevels the horizontal edges of a profile, except the lowest one, because the part stands on it.
    Profile Bevelled(const Profile& profile) const {
        Profile cut;
        Vector2 scale(std::max(_part->size.x, _part->size.z), _part->size.y);
        for (std::size_t i = 0; i < profile.size(); ++i) {
            const Vector2& point = profile[i];
            bool isWithin = i > 0 && i + 1 < profile.size() && point.y > profile.front().y + 1e-5f;
            Vector2 before = isWithin ? (profile[i - 1] - point) * scale : Vector2(0),
                    after = isWithin ? (profile[i + 1] - point) * scale : Vector2(0);
            float first = glm::length(before), second = glm::length(after);
            if (_part->bevel <= 0 || first < 1e-5f || second < 1e-5f || !IsCorner(-before, after)) {
                cut.push_back(point);
                continue;
            }
            cut.push_back(point + before / scale * std::min(_part->bevel / first, 0.4f));
            cut.push_back(point + after / scale * std::min(_part->bevel / second, 0.4f));
        }
        return cut;
    }

    // Returns the shade at a height. Parts are darker near their foot, because little light reaches it.
    Color ShadeAt(float height) const {
        constexpr float Reach = 0.3f, Darkest = 0.55f;
        float fraction = std::clamp(height / Reach, 0.0f, 1.0f);
        return (_part->color * (Darkest + (1 - Darkest) * fraction * (2 - fraction))).WithAlpha(_part->color.a);
    }

    Vector3 Placed(const Vector3& point) const {
        Vector3 placed(_place * Vector4(point, 1));
        if (_isMirrored) placed.x = -placed.x;
        return placed;
    }

    // Adds the face between two rings that begins at a corner.
    void AddFace(const Ring& below, const Ring& above, std::size_t corner) {
        std::size_t next = corner + 1 < below.corners.size() ? corner + 1 : 0;
        std::array<Vector3, 4> corners = {below.corners[corner], below.corners[next], above.corners[next], above.corners[corner]};
        std::array<Color, 4> colors = {below.color, below.color, above.color, above.color};
        if (_isMirrored) {
            std::swap(corners[1], corners[3]);
            std::swap(colors[1], colors[3]);
        }
        Vector3 normal = glm::cross(corners[2] - corners[0], corners[3] - corners[1]);
        float size = glm::length(normal);
        if (size < 1e-9f) return;
        normal /= size;
        int first = static_cast<int>(_mesh.Vertices.size());
        for (int i = 0; i < 4; ++i) {
            _mesh.Vertices.push_back(corners[i]);
            _mesh.Normals.push_back(normal);
            _mesh.Colors.push_back(colors[i]);
            _mesh.Glow.push_back(_part->glow);
        }
        std::vector<int>& indices = _mesh.Submeshes[0];
        auto triangle = [&](int a, int b, int c) {
            if (corners[a] == corners[b] || corners[b] == corners[c] || corners[a] == corners[c]) return;
            for (int index : {a, b, c}) indices.push_back(first + index);
        };
        triangle(0, 1, 2);
        triangle(0, 2, 3);
    }

    Mesh& _mesh;
    bool _isSimple;
    const SolidPart* _part = nullptr;
    Matrix4 _place{1};
    bool _isMirrored = false;
};

}  // namespace

struct Solid::CachedShape {
    std::vector<SolidPart> parts;
    Ref<Mesh> mesh;
};

struct Simplification {
    const std::vector<SolidPart>* parts;
    Ref<const Mesh> mesh;  // the original mesh
    Ref<Mesh> simple;
};
static std::unordered_map<const Mesh*, Simplification> simplifications;

Solid::Solid(std::vector<SolidPart> parts) {
    if (parts.empty()) return;
    static std::unordered_map<std::string, std::unique_ptr<CachedShape>> solids;
    std::unique_ptr<CachedShape>& cached = solids[JsonSerializer().Write(parts)];
    if (!cached) cached = std::make_unique<CachedShape>(std::move(parts));
    _cachedShape = cached.get();
}

Mesh* Solid::GetMesh() const {
    if (!_cachedShape) return nullptr;
    if (_cachedShape->mesh) return _cachedShape->mesh.Get();
    Mesh& mesh = DataSheet::Create<Mesh>("shape");
    _cachedShape->mesh = &mesh;
    simplifications[&mesh] = {&_cachedShape->parts, &mesh, {}};
    Builder builder(mesh);
    for (const SolidPart& part : _cachedShape->parts) builder.Add(part);
    return &mesh;
}

const Mesh& SimplerShape(const Mesh& mesh) {
    auto found = simplifications.find(&mesh);
    if (found == simplifications.end() || found->second.mesh != &mesh) return mesh;
    Simplification& simplification = found->second;
    if (!simplification.simple) {
        simplification.simple = &DataSheet::Create<Mesh>("simple shape");
        Builder builder(*simplification.simple, true);
        for (const SolidPart& part : *simplification.parts) builder.Add(Simplified(part));
    }
    return *simplification.simple;
}

void WriteJson(JsonWriter& writer, const Solid& solid) { writer.Write(solid._cachedShape ? solid._cachedShape->parts : std::vector<SolidPart>()); }
void ReadJson(const JsonReader& reader, Solid& solid) { solid = Solid(reader.Read<std::vector<SolidPart>>()); }

void SolidPart::Describe(TypeBuilder<SolidPart>& type) {
    type.Both<&SolidPart::form, &SolidPart::sides, &SolidPart::size, &SolidPart::at, &SolidPart::turn, &SolidPart::top, &SolidPart::hole,
              &SolidPart::bevel, &SolidPart::profile, &SolidPart::color, &SolidPart::glow, &SolidPart::around, &SolidPart::mirror>();
}

}  // namespace Engine
