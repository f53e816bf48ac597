/*
 * Keeps lists of the renderers that were added and turns the visible ones into flat arrays for
 * drawing. Collect empties a Seen, lets each ParticleWriter append its sparks and batches, and
 * then appends the bands of the lines, turned towards the eye of the view. Texts are only listed
 * here and handed out by Texts. The lists hold plain pointers, so a renderer must be removed
 * before it is destroyed.
 */
#include "engine/draw/world/Sparks.h"

#include "engine/draw/Texture.h"
#include "engine/draw/world/Lines.h"
#include "engine/draw/world/ParticleSystem.h"
#include "engine/draw/world/WorldText.h"

namespace Engine {

namespace {

std::vector<LineRenderer*> lines;
std::vector<WorldText*> texts;

// Red goes into the lowest byte, so that little-endian memory holds red, green, blue and alpha in
// this order. Clamping keeps a bright channel from spilling into the next one; adding 0.5 rounds,
// so 0.5 becomes 128.
std::uint32_t Bytes(const Color& color) {
    auto byte = [](float fraction) { return static_cast<std::uint32_t>(std::clamp(fraction, 0.0f, 1.0f) * 255 + 0.5f); };
    return byte(color.r) | byte(color.g) << 8 | byte(color.b) << 16 | byte(color.a) << 24;
}

// A particle system with tables of how its particles change over their lifetime, because calculating the changes for each particle would take most of
// the time.
class ParticleWriter {
public:
    explicit ParticleWriter(ParticleSystem& system) : _system(&system) {}
    const ParticleSystem& System() const { return *_system; }

    void Write(Sparks::Seen& seen) {
        static const Property TintColor = "_Color";
        const std::vector<ParticleSystem::Particle>& particles = _system->Particles();
        const Material* material = _system->GetMaterial();
        const Texture* texture = material ? material->MainTexture() : nullptr;
        // Systems that follow each other with the same texture share a batch. Their order is kept,
        // so the textures A, B, A give three batches.
        if (seen.batches.empty() || seen.batches.back().texture != texture) seen.batches.push_back({texture, seen.count, 0});
        UpdateTables(_system->StartColor * _system->OwnValues.GetColor(TintColor, material ? material->GetColor(TintColor) : Color::White));

        const Matrix4 move = _system->MovesWithObject ? _system->GetTransform().LocalToWorld() : Matrix4(1);
        // Particles have a single size, so only the x scale of the object counts.
        const float scale = _system->MovesWithObject ? _system->GetTransform().LossyScale().x : 1;
        const std::uint32_t shine = _system->IsGlowing ? 255 : 0;
        const bool moves = _system->MovesWithObject, stretches = _system->Stretch > 0;
        // The pointer is valid only until the next call of Reserve, which may move the list.
        Spark* next = seen.Reserve(particles.size());
        for (const ParticleSystem::Particle& particle : particles) {
            // An age of 0.5 in a lifetime of 2 gives step 16. The limit keeps a particle that has
            // reached its lifetime within the tables.
            auto step = std::min(static_cast<unsigned>(particle.age / particle.lifetime * Steps), Steps);
            next->place = moves ? Vector3(move * Vector4(particle.position, 1)) : particle.position;
            next->size = particle.size * _sizes[step] * scale;
            // The 3x3 part of the matrix leaves out the translation, which must not affect a
            // velocity. A zero vector tells the shader not to stretch the spark.
            next->along = stretches ? glm::mat3(move) * particle.velocity * _system->Stretch : Vector3(0);
            next->angle = particle.angle;
            next->color = _shades[step];
            next->shine = shine;
            ++next;
        }
        seen.count += particles.size();
        seen.batches.back().count += particles.size();
    }

private:
    static constexpr unsigned Steps = 64;

    // Refills the tables only if something they depend on has changed since the last call, which
    // is why copies of the inputs are kept.
    void UpdateTables(const Color& tint) {
        if (_isFilled && tint == _tint && _system->Colors == _colors && _system->SizeOverLifetime == _curve) return;
        _isFilled = true;
        _tint = tint;
        _colors = _system->Colors;
        _curve = _system->SizeOverLifetime;
        // With a lifetime of Steps, an age of i means a progress of i / 64. White and size 1 leave
        // only the factors; Write multiplies the size by that of each particle.
        ParticleSystem::Particle particle{.color = Color::White, .size = 1, .age = 0, .lifetime = Steps};
        for (unsigned i = 0; i <= Steps; ++i, ++particle.age) {
            _shades[i] = Bytes(_system->ColorOf(particle) * tint);
            _sizes[i] = _system->SizeOf(particle);
        }
    }

    ParticleSystem* _system;
    // Forces the first filling, even if the system's values equal the initial ones of the copies.
    bool _isFilled = false;
    Color _tint;
    std::vector<Color> _colors;
    AnimationCurve _curve;
    // There is one entry more than steps, because both the start and the end of a lifetime have
    // their own.
    std::array<std::uint32_t, Steps + 1> _shades;
    std::array<float, Steps + 1> _sizes;
};
std::vector<std::unique_ptr<ParticleWriter>> particleWriters;

// Adds one band between each two neighbouring points. The line needs at least two points, because
// the index of the last one is a divisor; Collect checks this.
void Write(const LineRenderer& line, const Vector3& eye, Sparks::Seen& seen) {
    const Matrix4& world = line.GetTransform().LocalToWorld();
    auto at = [&](std::size_t index) { return line.IsLocal ? Vector3(world * Vector4(line.Points[index], 1)) : line.Points[index]; };
    std::size_t last = line.Points.size() - 1;
    Vector3 point = at(0), before = point, beforeSide(0);
    std::uint32_t beforeColor = 0;
    for (std::size_t i = 0; i <= last; ++i) {
        Vector3 next = i < last ? at(i + 1) : point;
        float fraction = static_cast<float>(i) / static_cast<float>(last);
        // Inside the line, the direction runs from the previous point to the next one, which makes
        // the joint lean evenly between both bands. At the ends, one of the two is the point
        // itself, so only one band counts.
        Vector3 side = glm::cross(next - before, eye - point);
        float length = glm::length(side);
        // Without a usable direction, such as when the line points at the eye, the previous side
        // is reused. Widths of 0.2 and 0.4 give 0.3 halfway, thus 0.15 to each side.
        side = length > 1e-9f ? side / length * (line.StartWidth + (line.EndWidth - line.StartWidth) * fraction) * 0.5f : beforeSide;
        std::uint32_t color = Bytes(line.StartColor + (line.EndColor - line.StartColor) * fraction);
        if (i > 0) seen.bands.push_back({before, beforeSide, point, side, beforeColor, color, line.IsGlowing ? 255u : 0u});
        before = point;
        beforeSide = side;
        beforeColor = color;
        point = next;
    }
}

}  // namespace

void Sparks::Add(Renderer& renderer) {
    if (auto* system = As<ParticleSystem>(&renderer)) particleWriters.push_back(std::make_unique<ParticleWriter>(*system));
    if (auto* line = As<LineRenderer>(&renderer)) lines.push_back(line);
    if (auto* text = As<WorldText>(&renderer)) texts.push_back(text);
}

void Sparks::Remove(Renderer& renderer) {
    if (Is<ParticleSystem>(&renderer)) std::erase_if(particleWriters, [&](const auto& writer) { return &writer->System() == &renderer; });
    else if (Is<WorldText>(&renderer)) std::erase(texts, &renderer);
    else if (Is<LineRenderer>(&renderer)) std::erase(lines, &renderer);
}

const std::vector<WorldText*>& Sparks::Texts() { return texts; }

// Makes room behind the first count sparks without changing count, which the caller must raise
// after writing. With 90 of 100 places used, 20 new sparks enlarge the list to 200, so that it
// rarely grows.
Spark* Sparks::Seen::Reserve(std::size_t newSparks) {
    if (sparks.size() < count + newSparks) sparks.resize(std::max(count + newSparks, sparks.size() * 2));
    return sparks.data() + count;
}

void Sparks::Collect(const View& view, Seen& seen) {
    // The sparks themselves aren't cleared, so their memory is reused without being initialized
    // again.
    seen.count = 0;
    seen.batches.clear();
    seen.bands.clear();
    auto isSeen = [&](const Renderer& renderer) { return renderer.IsActiveAndEnabled() && view.Sees(renderer.GetObject()); };
    for (const auto& writer : particleWriters) {
        const ParticleSystem& system = writer->System();
        if (!system.Particles().empty() && !system.IsOnCanvas && isSeen(system)) writer->Write(seen);
    }
    Vector3 eye(glm::inverse(view.toCamera)[3]);
    for (const LineRenderer* line : lines) {
        if (line->Points.size() > 1 && isSeen(*line)) Write(*line, eye, seen);
    }
}

}  // namespace Engine
