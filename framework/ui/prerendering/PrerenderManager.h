#pragma once

#include <deque>
#include <map>
#include <set>

#include "engine/content/AssetReference.h"
#include "engine/draw/Sprite.h"
#include "framework/core/game/AServiceManager.h"

namespace Engine {
class Camera;
class RenderTexture;
}  // namespace Engine

namespace Orvo::Render {

// The picture of a figure that stands in the world: a tower or an enemy on a card. It goes wherever a sprite does, and is always as
// the figure is now:
//
//     { "$type": "PrerenderedSprite", "figure": "templates/towers/cannon1" }
//
// It is drawn when it is first to be seen, within a few frames, or ahead with PrerenderManager::Prepare. A figure may say with a BoundsProvider how much of it fills the picture,
// and with an ObjectPrerenderDisabler what is missing in it.
class PrerenderedSprite : public Engine::Sprite {
public:
    static void Describe(Engine::TypeBuilder<PrerenderedSprite>& type);

    const Engine::AssetReference<Engine::StageObject>& Figure() const { return _figure; }
    // One that has been loaded, or that stands in a scene.
    Engine::StageObject* Original() const { return _original.Get(); }
    void SetOriginal(Engine::StageObject& original) { _original = &original; }
    void SetPicture(Engine::Texture& picture);
    // Has it drawn with the next frames, though nobody sees it yet.
    void Prepare() const;
    // Until it is to be seen again.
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

// Draws those pictures, as many in a frame as it has time for.
class PrerenderManager : public Core::AServiceManager<PrerenderManager> {
public:
    static void Describe(Engine::TypeBuilder<PrerenderManager>& type);

    // Gives back the memory of all pictures. Those that are to be seen are drawn anew.
    static void ClearAll();

    // Has the pictures of all images below it drawn, for what is about to open or to turn around.
    static void Prepare(const Engine::StageObject& hidden);

    // Whether something that is to be seen has no picture yet.
    static bool IsBehind();
    // Done when it has, also where it comes up only now.
    static Engine::Task<> CatchUp();

    // The picture of a figure that has no sprite of its own, as it is when it is first to be seen. All who ask for it share one, which is there
    // until the last of them has released it; and a while longer, since many come back.
    PrerenderedSprite& GetPicture(Engine::StageObject& figure, const Engine::Component& requester);
    void ReleasePicture(Engine::ObjectId figure, const Engine::Component& requester);

protected:
    void OnCreate() override;
    void OnDestroy() override;
    void OnFrame() override;

private:
    void OnTrimMemory(int level);
    struct Request {
        Engine::Ref<PrerenderedSprite> sprite;
        Engine::AssetHandle<Engine::StageObject> figure;
    };
    void Draw(const Request& request);
    void DropOldPictures();

    Engine::Ref<Engine::Camera> _renderingCamera;  // looks the way in which it is turned, from where a figure fills the picture
    float _padding = 0.1f;                         // as a part of the figure
    float _frameRenderBudget = 10;                 // milliseconds

    Engine::Ref<Engine::RenderTexture> _renderTexture;
    std::vector<Request> _queue;
    std::uint32_t _chip = 0;  // the context that has the pictures

    struct SharedPicture {
        Engine::Ref<PrerenderedSprite> sprite;
        std::set<Engine::ObjectId> requesters;
    };
    std::map<Engine::ObjectId, SharedPicture> _shared;  // by their figures
    std::size_t _releaseQueueSize = 10;
    std::deque<Engine::ObjectId> _released;  // the first ones go first
};

}  // namespace Orvo::Render
