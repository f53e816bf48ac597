/*
 * Measures an object and places a camera so that the object fills the view. CornersOf collects
 * points in world space, and ScaleToFitCamera converts them to the camera's axes. There it finds
 * their middle and either the orthographic size or the distance that a perspective view needs.
 */
#include "framework/ui/prerendering/Framing.h"

#include "engine/draw/Camera.h"
#include "engine/draw/Mesh.h"
#include "engine/draw/SpriteRenderer.h"
#include "framework/ui/prerendering/PrerenderParts.h"

namespace Orvo::Render {

using Engine::Vector3;

std::vector<Vector3> CornersOf(const Engine::StageObject& object) {
    std::vector<Vector3> corners;
    auto add = [&](const Engine::Bounds& box, const Engine::Matrix4& transformation) {
        if (box.IsEmpty()) return;
        for (int corner = 0; corner < 8; ++corner) {
            // Each bit of the number selects one axis: corner 5 is binary 101 and takes max.x,
            // min.y and max.z.
            Vector3 point(corner & 1 ? box.max.x : box.min.x, corner & 2 ? box.max.y : box.min.y, corner & 4 ? box.max.z : box.min.z);
            corners.emplace_back(transformation * Engine::Vector4(point, 1));
        }
    };
    if (auto* boundsProvider = object.GetComponent<BoundsProvider>()) {
        add(boundsProvider->LocalBounds(), object.GetTransform().LocalToWorld());
        return corners;
    }
    object.ForEachInChildren<Engine::SpriteRenderer>(false, [&](const Engine::SpriteRenderer& picture) {
        // These bounds are already in world space, hence the identity matrix.
        if (picture.IsEnabled()) add(picture.WorldBounds(), Engine::Matrix4(1));
    });
    object.ForEachInChildren<Engine::MeshRenderer>(false, [&](const Engine::MeshRenderer& renderer) {
        if (!renderer.IsEnabled() || !renderer.GetMesh()) return;
        // Uses the vertices because the corners of a box around a round mesh would lie outside it.
        for (const Vector3& corner : renderer.GetMesh()->Vertices) corners.push_back(renderer.GetTransform().TransformPoint(corner));
    });
    return corners;
}

void ScaleToFitCamera(Engine::Camera& camera, const std::vector<Vector3>& corners, float padding) {
    Engine::Transform& cameraTransform = camera.GetTransform();
    // The columns are the camera's axes. A vector times this matrix gives camera coordinates, and
    // the matrix times a vector leads back to the world.
    glm::mat3 fromCamera(cameraTransform.Right(), cameraTransform.Up(), cameraTransform.Forward());
    std::vector<Vector3> positions;
    Engine::Bounds bounds;
    for (const Vector3& corner : corners) bounds.Grow(positions.emplace_back(corner * fromCamera));
    if (bounds.IsEmpty()) return;
    if (camera.IsOrthographic()) {
        Vector3 reach = bounds.Extents() * (1 + padding);
        // With a reach of 4 by 1 and an aspect of 2, the width decides: max(1, 4 / 2) = 2.
        camera.SetOrthographicSize(std::max(reach.y, reach.x / camera.Aspect()));
        Vector3 position = bounds.Center();
        position.z = bounds.min.z - camera.NearPlane() - 1;
        return cameraTransform.SetPosition(fromCamera * position);
    }
    float slope = std::tan(glm::radians(camera.FieldOfView()) / 2), aspect = camera.Aspect(), distance = 0;
    Vector3 middle = bounds.Center();
    for (const Vector3& position : positions) {
        float reach = std::max(std::abs(position.x - middle.x) / aspect, std::abs(position.y - middle.y));
        // Each point demands its own distance, and the largest wins. With a slope of 1 and no
        // padding, a point 2 off the middle and 1 nearer to the camera needs 2 + 1 = 3.
        distance = std::max(distance, reach * (1 + padding) / slope - (position.z - middle.z));
    }
    cameraTransform.SetPosition(fromCamera * middle - cameraTransform.Forward() * distance);
}

}  // namespace Orvo::Render
