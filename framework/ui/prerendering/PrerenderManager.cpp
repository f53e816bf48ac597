/*
 * Renders figures into sprite textures on demand. A PrerenderedSprite that is painted or prepared
 * without a texture enters a static request list. OnFrame moves the requests to its queue, starts
 * missing loads and calls Draw, which photographs a stripped copy of the figure and gives the
 * sprite its own texture. GetPicture and ReleasePicture share one sprite among all requesters of a
 * figure and keep some unused ones for reuse. Textures can be dropped at any time, because the
 * next paint requests them again.
 */
#include "framework/ui/prerendering/PrerenderManager.h"

#include "engine/Log.h"
#include "engine/Time.h"
#include "engine/draw/Camera.h"
#include "engine/draw/GpuPicture.h"
#include "engine/draw/Mesh.h"
#include "engine/draw/RenderTexture.h"
#include "engine/draw/SpriteRenderer.h"
#include "engine/draw/Viewers.h"
#include "engine/math/Angles.h"
#include "engine/tasks/FrameWaits.h"
#include "engine/types/Type.h"
#include "engine/ui/Image.h"
#include "engine/ui/ScreenDrawing.h"
#include "framework/core/platform/MemoryTrimHookProcessor.h"
#include "framework/ui/prerendering/Framing.h"
#include "framework/ui/prerendering/PrerenderParts.h"

namespace Orvo::Render {

using Engine::MeshRenderer;
using Engine::SpriteRenderer;
using Engine::StageObject;
using Engine::Transform;

namespace {

// The list doesn't belong to the manager, so sprites can also ask while no manager exists. Sprites
// that are destroyed while they wait are skipped in OnFrame.
std::vector<Engine::Ref<PrerenderedSprite>>& RequestedSprites() {
    static std::vector<Engine::Ref<PrerenderedSprite>> sprites;
    return sprites;
}

using Disablers = std::vector<ObjectPrerenderDisabler*>;

// Copies only the visible parts, so that no component of the figure starts running.
void CopyVisibleParts(const StageObject& original, StageObject& copy, const Disablers& disablers) {
    auto* body = original.GetComponent<MeshRenderer>();
    if (body && body->IsEnabled() && body->GetMesh()) {
        auto& meshCopy = copy.AddComponent<MeshRenderer>();
        meshCopy.SetMesh(body->GetMesh());
        if (!body->GetMesh()->Halos.empty()) meshCopy.OwnMesh()->Halos.clear();  // the texture would cut off the halos
        meshCopy.SetMaterial(body->GetMaterial());
        meshCopy.OwnValues = body->OwnValues;
    }
    if (auto* picture = original.GetComponent<SpriteRenderer>(); picture && picture->IsEnabled()) {
        auto& spriteCopy = copy.AddComponent<SpriteRenderer>();
        spriteCopy.SetSprite(picture->GetSprite());
        spriteCopy.SetColor(picture->GetColor());
        spriteCopy.SetSize(picture->Size());
        spriteCopy.SetMaterial(picture->GetMaterial());
        spriteCopy.OwnValues = picture->OwnValues;
    }
    // CornersOf looks for this component on the root of the copy. Without it, the camera would be
    // fitted to the renderers instead.
    if (auto* boundsProvider = original.GetComponent<BoundsProvider>())
        copy.AddComponent<BoundsProvider>().SetLocalBounds(boundsProvider->LocalBounds());
    for (const auto& child : original.Children()) {
        auto hidesChild = [&](const ObjectPrerenderDisabler* disabler) { return disabler->Hides(*child); };
        // Skips the child together with everything below it.
        if (!child->IsActive() || std::ranges::any_of(disablers, hidesChild)) continue;
        StageObject& place = StageObject::Create(child->Name(), &copy);
        const Transform& pose = child->GetTransform();
        // Only the poses of children are copied. The root's own pose is left out, so a figure that
        // stands somewhere in a scene is drawn like one at the origin.
        place.GetTransform().SetLocalPosition(pose.LocalPosition());
        place.GetTransform().SetLocalRotation(pose.LocalRotation());
        place.GetTransform().SetLocalScale(pose.LocalScale());
        CopyVisibleParts(*child, place, disablers);
    }
}

}  // namespace

void PrerenderedSprite::Paint(Engine::Painter& painter, const Engine::Rect& area, const Engine::SpriteLook& look) const {
    // Without a texture, nothing is drawn in this frame; the sprite only requests its picture.
    if (GetTexture()) return Sprite::Paint(painter, area, look);
    Prepare();
}

void PrerenderedSprite::Prepare() const {
    // _isWanted keeps the request unique: if ten images paint the sprite before it is rendered, it
    // enters the list once.
    if (!GetTexture() && !std::exchange(_isWanted, true)) RequestedSprites().emplace_back(const_cast<PrerenderedSprite*>(this));
}

void PrerenderedSprite::SetPicture(Engine::Texture& picture) {
    _isWanted = false;  // so that the sprite is requested again if its texture is lost
    Engine::Destroy(GetTexture());
    SetTexture(&picture);
}

void PrerenderedSprite::ReleasePicture() {
    Engine::Destroy(GetTexture());
    SetTexture(nullptr);
    // Without this, Prepare would take the sprite for one that is already requested, and it would
    // stay empty.
    _isWanted = false;
}

void PrerenderedSprite::OnDestroy() {
    Engine::Destroy(GetTexture());
    Sprite::OnDestroy();
}

void PrerenderManager::ClearAll() {
    for (Engine::DataSheet* sheet : Engine::DataSheet::All()) {
        // Sprites without a texture are left alone, so a request that is still waiting stays
        // valid.
        if (auto* sprite = Engine::As<PrerenderedSprite>(sheet); sprite && sprite->GetTexture()) sprite->ReleasePicture();
    }
}

// Images that aren't drawn never call Paint, so their sprites are requested here before they
// appear.
void PrerenderManager::Prepare(const StageObject& hidden) {
    hidden.ForEachInChildren<Engine::Image>(true, [](Engine::Image& image) {
        if (auto* sprite = Engine::As<PrerenderedSprite>(image.ShownSprite())) sprite->Prepare();
    });
}

bool PrerenderManager::HasPendingPictures() {
    auto* manager = Core::AGame::Service<PrerenderManager>();
    // Without a manager or viewers nothing gets rendered, so the answer is false; otherwise
    // WaitForPictures would never end.
    return manager && Engine::HasViewers && (!RequestedSprites().empty() || !manager->_queue.empty() || Engine::Texture::AreAnyDecoding());
}

Engine::Task<> PrerenderManager::WaitForPictures() {
    if (!Core::AGame::Service<PrerenderManager>()) co_return;
    co_await Engine::Frames(2);  // because a sprite requests its texture only when it is drawn
    while (HasPendingPictures()) co_await Engine::NextFrame();
}

void PrerenderManager::OnCreate() {
    AServiceManager::OnCreate();
    _gpuGeneration = Engine::Gpu::Device::Generation();
    // A default sprite supplies the size, so that the shared render texture matches the sprites.
    Engine::Vector2 size = PrerenderedSprite().Size();
    _renderTexture = &Engine::RenderTexture::Create(static_cast<int>(size.x), static_cast<int>(size.y), {}, "prerendered");
    Utils::MemoryTrimHookProcessor::OnTrimMemoryReceived().AddListener({this, &PrerenderManager::OnTrimMemory});
}

void PrerenderManager::OnTrimMemory(int level) {
    if (level >= Utils::MemoryTrimHookProcessor::Background) ClearAll();
}

PrerenderedSprite& PrerenderManager::GetPicture(StageObject& figure, const Engine::Component& requester) {
    // The figure is in use again. If it stayed in this queue, DropOldPictures could destroy a
    // sprite that is being shown.
    std::erase(_released, figure.Id());
    SharedPicture& shared = _shared[figure.Id()];
    shared.requesters.insert(requester.Id());
    if (!shared.sprite) {
        shared.sprite = &Engine::DataSheet::Create<PrerenderedSprite>(figure.Name());
        shared.sprite->SetOriginal(figure);
    }
    return *shared.sprite;
}

void PrerenderManager::ReleasePicture(Engine::ObjectId figure, const Engine::Component& requester) {
    auto shared = _shared.find(figure);
    // Goes on only if this call removed the last requester. A second release by the same component
    // ends here, so no figure enters _released twice.
    if (shared == _shared.end() || !shared->second.requesters.erase(requester.Id()) || !shared->second.requesters.empty()) return;
    _released.push_back(figure);
    DropOldPictures();
}

void PrerenderManager::DropOldPictures() {
    // The oldest release is at the front. With a size of 2 and the releases A, B, C, only A is
    // destroyed. Each id in _released still has its entry in _shared, because entries are removed
    // only here, and extract relies on that.
    for (; _released.size() > _releaseQueueSize; _released.pop_front()) {
        Engine::Destroy(_shared.extract(_released.front()).mapped().sprite.Get());
    }
}

void PrerenderManager::OnDestroy() {
    for (const auto& [figure, shared] : _shared) Engine::Destroy(shared.sprite.Get());
    // Hands unfinished requests back for a later manager. Their sprites still have _isWanted set
    // and wouldn't ask again.
    for (const Request& request : _queue) RequestedSprites().push_back(request.sprite);
    Engine::Destroy(_renderTexture.Get());
    AServiceManager::OnDestroy();
}

// Renders at least one sprite per frame. Renders further ones if the slowest one so far would still fit into the time budget.
void PrerenderManager::OnFrame() {
    if (!Engine::HasViewers) return;
    auto previousGeneration = std::exchange(_gpuGeneration, Engine::Gpu::Device::Generation());
    if (_gpuGeneration != previousGeneration) ClearAll();  // textures are lost together with their graphics context
    // Empties the list before the loop, so that requests made during it go into the new list and
    // not into the one being walked.
    for (const auto& sprite : std::exchange(RequestedSprites(), {})) {
        if (!sprite) continue;
        Request& request = _queue.emplace_back(sprite);
        if (!sprite->Original()) request.figure = sprite->Figure().LoadAsync();
    }
    bool isCovered = !Core::AGame::IsLoaded();  // during the loading screen, the time budget is ignored
    double start = Engine::Time::RealSinceStart(), last = start, slowest = 0;
    // The predicate also does the rendering. It returns true for requests that are finished or
    // whose sprite is gone, and false for those that wait for a later frame.
    std::erase_if(_queue, [&](const Request& request) {
        if (!request.sprite) return true;
        bool isFigureLoaded = request.sprite->Original() || request.figure.IsDone();
        // The budget is in milliseconds, the times in seconds. With a budget of 5 and sprites that
        // take 2 ms, the second is drawn (2 + 2 = 4) and the third waits (4 + 2 = 6). The first
        // passes because both values are still 0.
        if (!isFigureLoaded || (!isCovered && (last - start + slowest) * 1000 > _frameRenderBudget)) return false;
        Engine::Guarded("Drawing the sprite " + request.sprite->Name(), [&] { Draw(request); });
        double now = Engine::Time::RealSinceStart();
        slowest = std::max(slowest, now - std::exchange(last, now));
        // The request is removed even if Draw made no picture. _isWanted then stays set, so the
        // sprite isn't queued again at each paint.
        return true;
    });
}

void PrerenderManager::Draw(const Request& request) {
    StageObject* original = request.sprite->Original();
    if (!original) {
        // Raises a load error inside the Guarded call of OnFrame.
        if (request.figure.Error()) std::rethrow_exception(request.figure.Error());
        original = request.figure.Result();
    }
    if (!original || !_renderingCamera) return;

    // Turns the figure's face to the light.
    StageObject& figure = StageObject::Create("Figure", &GetObject());
    figure.GetTransform().SetRotation(Engine::FromEuler({0, 180, 0}));
    // The disablers come from the original, because Hides is asked about the original's children
    // and the copy contains no disablers.
    CopyVisibleParts(*original, figure, original->GetComponentsInChildren<ObjectPrerenderDisabler>(true));
    std::vector<Engine::Vector3> corners = CornersOf(figure);
    // Adds the points of a reference object. A figure smaller than it then doesn't fill the
    // picture.
    if (_additiveBounds) std::ranges::copy(CornersOf(_additiveBounds->GetObject()), std::back_inserter(corners));
    if (!corners.empty()) {
        _renderingCamera->SetTarget(_renderTexture.Get());
        ScaleToFitCamera(*_renderingCamera, corners, _padding);
        Transform& cameraTransform = _renderingCamera->GetTransform();
        // Comes after the fitting, which sets the position anew. The rotation makes the offset
        // count along the camera's axes.
        cameraTransform.SetPosition(cameraTransform.Position() + cameraTransform.Rotation() * GetPrerenderOffsets(*original));
        _renderingCamera->SetOnlyScene(GetObject().GetScene());
        Engine::DrawCamera(*_renderingCamera);
        // The sprite needs its own copy, because the next request is rendered into the same
        // texture.
        request.sprite->SetPicture(Engine::GpuPicture::CopyOf(*_renderTexture, original->Name()));
        _gpuGeneration = Engine::Gpu::Device::Generation();  // the graphics context may have been created by this rendering
    }
    // Must happen at once: another sprite may be drawn in this frame, and its picture would show
    // this figure too.
    Engine::DestroyNow(&figure);
}

void PrerenderedSprite::Describe(Engine::TypeBuilder<PrerenderedSprite>& type) { type.Field<&PrerenderedSprite::_figure>().Needed(); }

void PrerenderManager::Describe(Engine::TypeBuilder<PrerenderManager>& type) {
    type.Base<ABaseServiceManager>();
    type.Field<&PrerenderManager::_renderingCamera>().Needed();
    type.Field<&PrerenderManager::_padding>().Between(0, 1);
    // With a _releaseQueueSize of 0, a picture is destroyed when its last requester releases it.
    type.Fields<&PrerenderManager::_frameRenderBudget, &PrerenderManager::_additiveBounds, &PrerenderManager::_releaseQueueSize>();
}

}  // namespace Orvo::Render
