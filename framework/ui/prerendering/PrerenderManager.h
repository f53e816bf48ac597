#pragma once

#include <deque>
#include <map>
#include <set>

#include "engine/content/AssetReference.h"
#include "engine/draw/Sprite.h"
#include "framework/core/game/AServiceManager.h"

namespace Orvo::Render {

class BoundsProvider;

// A sprite that is rendered from a 3D figure, such as a tower or an enemy on a card. It needs no image file, so it always matches the current
// template of the figure. Use it like any other sprite:
//
//     { "$type": "PrerenderedSprite", "figure": "templates/towers/cannon1" }
//
// It is rendered within a few frames after it first becomes visible, or in advance with PrerenderManager::Prepare. A BoundsProvider on the figure
// defines which part fills the sprite. An ObjectPrerenderDisabler hides parts of the figure.
class PrerenderedSprite : public Engine::Sprite {
public:
    static void Describe(Engine::TypeBuilder<PrerenderedSprite>& type);

    const Engine::AssetReference<Engine::StageObject>& Figure() const { return _figure; }
    // The figure as a loaded template or an object in a scene.
    Engine::StageObject* Original() const { return _original.Get(); }
    void SetOriginal(Engine::StageObject& original) { _original = &original; }
    void SetPicture(Engine::Texture& picture);
    // Requests the texture before the sprite is visible.
    void Prepare() const;
    // Releases the texture. It is rendered again when the sprite becomes visible.
    void ReleasePicture();

    Engine::Vector2 Size() const override { return Engine::Vector2(320); }
    void Paint(Engine::Painter& painter, const Engine::Rect& area, const Engine::SpriteLook& look) const override;

protected:
    void OnDestroy() override;

private:
    Engine::AssetReference<Engine::StageObject> _figure;
    Engine::Ref<Engine::StageObject> _original;
    mutable bool _isWanted = false;
};

// Renders the textures of PrerenderedSprites, within a time budget for each frame.
class PrerenderManager : public Core::AServiceManager<PrerenderManager> {
public:
    static void Describe(Engine::TypeBuilder<PrerenderManager>& type);

    // Releases all textures. Those of visible sprites are rendered again.
    static void ClearAll();

    // Requests the textures of all images below hidden, before it is shown.
    static void Prepare(const Engine::StageObject& hidden);

    // Returns whether a requested sprite still has no texture, or an image is still being decoded.
    static bool HasPendingPictures();
    // Completes when all visible sprites have their texture, including sprites that become visible in the next frames.
    static Engine::Task<> WaitForPictures();

    // Returns the sprite of a figure. All requesters of the same figure share one sprite. It shows the figure at the time of the first rendering.
    // After the last requester has released it, it is cached for a while, because many are requested again.
    PrerenderedSprite& GetPicture(Engine::StageObject& figure, const Engine::Component& requester);
    void ReleasePicture(Engine::ObjectId figure, const Engine::Component& requester);

protected:
    void OnCreate() override;
    void OnDestroy() override;
    void OnFrame() override;
    // Returns how far the camera moves along its own axes after it was placed for a figure. Override it for figures that need another view.
    virtual Engine::Vector3 GetPrerenderOffsets(const Engine::StageObject& figure) const { return {0, 0, 0}; }

private:
    void OnTrimMemory(int level);
    struct Request {
        Engine::Ref<PrerenderedSprite> sprite;
        Engine::AssetHandle<Engine::StageObject> figure;
    };
    void Draw(const Request& request);
    void DropOldPictures();

    Engine::Ref<Engine::Camera> _renderingCamera;  // its direction is used for all figures; its position is adjusted to each figure
    float _padding = 0.1f;                         // space around each figure, as a fraction of its size
    float _frameRenderBudget = 10;                 // time for rendering in each frame, in milliseconds
    // A box that each sprite shows in addition to its figure; the figure is placed at the position of the manager.
    Engine::Ref<BoundsProvider> _additiveBounds;

    Engine::Ref<Engine::RenderTexture> _renderTexture;
    std::vector<Request> _queue;
    std::uint32_t _gpuGeneration = 0;  // the graphics context that owns the textures

    struct SharedPicture {
        Engine::Ref<PrerenderedSprite> sprite;
        std::set<Engine::ObjectId> requesters;
    };
    std::map<Engine::ObjectId, SharedPicture> _shared;  // shared sprites; the key is the ID of the figure
    std::size_t _releaseQueueSize = 10;
    std::deque<Engine::ObjectId> _released;  // the IDs of figures whose sprites are cached but no longer used, the oldest first
};

}  // namespace Orvo::Render
