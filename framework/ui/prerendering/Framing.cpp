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
    std::vector<Vector3> places;
    Engine::Bounds seen;
    for (const Vector3& corner : corners) seen.Grow(places.emplace_back(corner * fromEye));
    if (seen.IsEmpty()) return;
    float slope = std::tan(glm::radians(camera.FieldOfView()) / 2), aspect = camera.Aspect(), distance = 0;
    Vector3 middle = seen.Center();
    for (const Vector3& place : places) {
        float reach = std::max(std::abs(place.x - middle.x) / aspect, std::abs(place.y - middle.y));
        distance = std::max(distance, reach * (1 + padding) / slope - (place.z - middle.z));
    }
    eye.SetPosition(fromEye * middle - eye.Forward() * distance);
}

}  // namespace Orvo::Render
