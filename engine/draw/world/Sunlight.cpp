/*
 * Keeps a list of the existing suns, from which a camera picks its light. Suns enter it when they
 * are created and leave it when they are destroyed. Being in the list also tells a sun on an
 * object from the static default, whose direction, centre and state are fixed because it has no
 * object to ask.
 */
#include "engine/draw/world/Sunlight.h"

#include "engine/draw/Camera.h"
#include "engine/types/Type.h"

namespace Engine {

static std::vector<const Sunlight*> suns;

const Sunlight& Sunlight::Of(const Camera& camera) {
    static const Sunlight defaultLight;
    const Sunlight* last = &defaultLight;
    for (const Sunlight* sun : suns) {
        if (camera.OnlyScene() && sun->GetObject().GetScene() != camera.OnlyScene()) continue;
        // The first active sun wins. Otherwise the last disabled one is returned, so its other
        // settings still apply.
        if (sun->IsActiveAndEnabled()) return *sun;
        last = sun;
    }
    return *last;
}

void Sunlight::OnCreate() { suns.push_back(this); }
void Sunlight::OnDestroy() { std::erase(suns, this); }

// Returns true if the light belongs to an object. Returns false for the default light.
static bool BelongsToObject(const Sunlight& sun) { return std::ranges::find(suns, &sun) != suns.end(); }

Vector3 Sunlight::Direction() const { return BelongsToObject(*this) ? GetTransform().Forward() : glm::normalize(Vector3(0.55f, -1, 0.42f)); }
Vector3 Sunlight::Center() const { return BelongsToObject(*this) ? GetTransform().Position() : Vector3(0); }
bool Sunlight::Shines() const { return !BelongsToObject(*this) || IsActiveAndEnabled(); }

void Sunlight::Describe(TypeBuilder<Sunlight>& type) {
    type.Fields<&Sunlight::SunColor, &Sunlight::SkyColor, &Sunlight::GroundColor, &Sunlight::Ambient, &Sunlight::Shadow, &Sunlight::FadeReach,
                &Sunlight::FadeWidth>();
}

}  // namespace Engine
