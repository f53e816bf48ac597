#include "framework/ui/prerendering/Framing.h"

#include "engine/draw/Camera.h"
#include "engine/draw/Mesh.h"

namespace Orvo::Render {

using Engine::Vector3;

std::vector<Vector3> CornersOf(const Engine::StageObject& object) {
    std::vector<Vector3> corners;
    object.ForEachInChildren<Engine::MeshRenderer>(false, [&](const Engine::MeshRenderer& body) {
        if (!body.IsEnabled() || !body.GetMesh()) return;
        for (const Vector3& corner : body.GetMesh()->Vertices) corners.push_back(body.GetTransform().TransformPoint(corner));
    });
    return corners;
}

void ScaleToFitCamera(Engine::Camera& camera, const std::vector<Vector3>& corners, float padding) {
    Engine::Transform& eye = camera.GetTransform();
    glm::mat3 fromEye(eye.Right(), eye.Up(), eye.Forward());
    Engine::Bounds seen;
    for (const Vector3& corner : corners) seen.Grow(corner * fromEye);
    if (seen.IsEmpty()) return;
    float slope = std::tan(glm::radians(camera.FieldOfView()) / 2), distance = 0;
    for (const Vector3& corner : corners) {
        Vector3 place = corner * fromEye - seen.Center();
        float reach = std::max(std::abs(place.x) / camera.Aspect(), std::abs(place.y));
        distance = std::max(distance, reach * (1 + padding) / slope - place.z);
    }
    eye.SetPosition(fromEye * seen.Center() - eye.Forward() * distance);
}

}  // namespace Orvo::Render
