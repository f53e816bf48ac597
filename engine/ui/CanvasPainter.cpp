/*
 * Turns the elements of a canvas into a list of quads and draw calls, and keeps both between
 * frames. Update has to run first: it collects the tree into nodes, repaints changed elements,
 * updates the masks, arranges the quads if their layout has changed, and looks for an element that
 * covers the screen. Prepare then uploads the quads and draws complex masks to textures, which
 * Draw uses when it issues the calls. The paintings belong to the graphics and are stored in
 * canvas space, so they outlive the nodes and can be kept when the canvas moves on the screen.
 */
#include "engine/ui/CanvasPainter.h"

#include <glm/gtc/matrix_transform.hpp>

#include "engine/Log.h"
#include "engine/Screen.h"
#include "engine/draw/Camera.h"
#include "engine/draw/GlyphAtlas.h"
#include "engine/draw/RenderTexture.h"
#include "engine/draw/gpu/DrawState.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/CanvasOrder.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/Mask.h"
#include "engine/ui/PaintedGraphic.h"
#include "engine/ui/Text.h"

namespace Engine {

namespace {

// Returns the matrix from world space to pixels of the screen. Without a camera, positions are already in pixels.
Matrix4 ScreenMatrix(const Camera* camera) {
    if (!camera) return Matrix4(1);
    Rect pixels = camera->PixelRect();
    // Maps -1..1 to the pixels of the camera. If these are 1920 wide and start at 0, x = 0.5
    // becomes 960 + 0.5 * 960 = 1440.
    Matrix4 toPixels = glm::translate(Matrix4(1), Vector3(pixels.Center(), 0)) * glm::scale(Matrix4(1), Vector3(pixels.size * 0.5f, 1));
    return toPixels * camera->Projection() * camera->View();
}

// Maps the canvas to clip space without depth, so that nothing of it is cut off.
Matrix4 ClipSpaceMatrix(const Vector2& screenSize) {
    return glm::translate(Matrix4(1), Vector3(-1, -1, 0)) * glm::scale(Matrix4(1), Vector3(2.f / screenSize, 0));
}

Vector2 Project(const Matrix4& matrix, const Vector3& point) {
    Vector4 projected = matrix * Vector4(point, 1);
    // A w of 0 is replaced, so that such a point gives very large coordinates instead of a
    // division by zero.
    return Vector2(projected) / (projected.w == 0 ? 1e-6f : projected.w);
}

bool IsSameOnScreen(const Matrix4& a, const Matrix4& b, const Rect& area) {
    auto isSame = [&](const Vector2& corner) {
        Vector2 movement = glm::abs(Project(a, Vector3(corner, 0)) - Project(b, Vector3(corner, 0)));
        return movement.x < 0.02f && movement.y < 0.02f;
    };
    // Without perspective, three corners determine the fourth, so it isn't tested.
    return isSame(area.min) && isSame(area.Max()) && isSame({area.min.x, area.Max().y});
}

float PixelsOfUnit(const Affine& toPixels) { return std::sqrt(std::abs(toPixels.Area())); }

bool IsSameSize(const Affine& before, const Affine& now) { return std::abs(PixelsOfUnit(before) / PixelsOfUnit(now) - 1) < 1e-4f; }

// Returns true if glyphs that were drawn for one transformation look good with another. Texts in the world move all the time, so their glyphs are
// only drawn again if they would be blurred.
bool LettersFit(const Affine& before, const Affine& now, bool liesOnScreen) {
    float growth = PixelsOfUnit(now) / PixelsOfUnit(before);
    // Glyphs drawn at 20 pixels per unit are kept while the size stays between 14 and 22 pixels
    // per unit.
    if (!liesOnScreen) return growth > 0.7f && growth < 1.1f;
    Vector2 movement = glm::abs(now.origin - before.origin);
    return IsSameSize(before, now) && movement.x < 0.02f && movement.y < 0.02f;
}

// Reserves some memory for texts, so that they can change without moving the quads of other elements.
std::size_t QuadsToReserve(const Painting& painting) { return painting.hasLetters ? (painting.quads.size() + 7) / 8 * 8 : painting.quads.size(); }

// Returns true if the painting can replace the old one without changing the draw calls.
bool FitsIn(const Painting& painting, std::size_t reservedQuads, const std::vector<Painting::Part>& parts) {
    if (painting.quads.size() > reservedQuads || painting.parts.size() != parts.size()) return false;
    for (std::size_t i = 0; i < parts.size(); ++i) {
        const Painting::Part &now = painting.parts[i], &before = parts[i];
        // The last part may change its count, because AddCalls gives it all quads up to the end of
        // the reserved range. A different count of an earlier part would shift the beginning of
        // the next one.
        bool takesTheRest = i + 1 == parts.size();
        if (now.texture != before.texture || now.map != before.map || now.repeats != before.repeats || (now.count != before.count && !takesTheRest))
            return false;
    }
    return true;
}

// Returns true if all images of the painting are decoded. Begins to decode the others.
bool ArePicturesReady(const Painting& painting) {
    bool areReady = true;
    for (const Painting::Part& part : painting.parts) {
        // The operator &= doesn't stop at the first false, so the remaining pictures are prepared
        // too.
        if (part.texture) areReady &= part.texture->Prepare();
        if (part.map) areReady &= part.map->Prepare();
    }
    return areReady;
}

// Returns whether the painting is a single opaque rectangle.
bool IsSolidRectangle(const Painting& painting) {
    if (painting.quads.size() != 1) return false;
    const Quad& quad = painting.quads.front();
    if (quad.radius > 0 || quad.softness > 0 || quad.ring > 0 || (quad.kind & ~(Quad::Textured | Quad::Gradient))) return false;
    if (std::ranges::any_of(quad.colors, [](std::uint32_t color) { return color >> 24 < 255; })) return false;
    auto* picture = As<const RenderTexture>(painting.parts.front().texture.Get());
    // A textured quad only counts if its texture is a RenderTexture marked as solid, since other
    // pictures may have transparent pixels.
    return !(quad.kind & Quad::Textured) || (picture && picture->IsSolid);
}

bool CoversAll(const Quad& quad, const Matrix4& toClipSpace, const Vector2& screenSize) {
    auto [low, high] = quad.Bounds(toClipSpace, screenSize);
    Vector2 rim = 1.01f / screenSize;  // the bounds contain an additional pixel on each side, for a smooth edge
    // On a screen 1000 pixels wide, a quad that exactly fills it has bounds of about -0.001 and
    // 1.001. The rim of 0.00101 brings them back to almost 0 and 1, within the tolerance.
    return low.x + rim.x <= 0.001f && low.y + rim.y <= 0.001f && high.x - rim.x >= 0.999f && high.y - rim.y >= 0.999f;
}

template <class T>
const T* EnabledOn(const StageObject& object) {
    const T* component = object.GetComponent<T>();
    return component && component->IsEnabled() ? component : nullptr;
}

}  // namespace

CanvasPainter& CanvasPainter::Of(const Canvas& canvas) {
    if (!canvas._painter) canvas._painter = std::make_shared<CanvasPainter>(canvas);
    return *canvas._painter;
}

// The new nodes start with hasMoved and isNew set, so the next pass computes their transformations
// again and Arrange writes their quads again. The paintings themselves stay with the graphics, and
// Paint keeps those that still fit.
void CanvasPainter::Collect() {
    _nodes.clear();
    _clips.clear();
    _isArranged = false;
    Collect(_canvas.GetObject(), -1, -1);
}

void CanvasPainter::Collect(const StageObject& object, int parent, int clip) {
    const auto* graphic = EnabledOn<Graphic>(object);
    const auto* mask = EnabledOn<Mask>(object);
    const auto* rectMask = EnabledOn<RectMask>(object);
    int index = static_cast<int>(_nodes.size());
    _nodes.push_back({
        .object = &object,
        .transform = &object.GetTransform(),
        .graphic = graphic,
        .group = EnabledOn<CanvasGroup>(object),
        .parent = parent,
        .clip = clip,
        .treeChanges = object.TreeChangeCount(),
        .isShown = !mask || mask->ShowsGraphic(),
    });
    // The node has already been stored with the outer clip, so a mask cuts off only its children
    // and not its own graphic. AddClip takes the last node as the owner of the mask, so it must
    // run before the children are collected. A Mask without an enabled graphic has no effect here.
    if (rectMask) clip = AddClip(clip, rectMask);
    if (mask && graphic) clip = AddClip(clip, nullptr);
    for (const auto& child : object.Children()) {
        if (child->IsActive() && CanvasOrder::IsOnParentCanvas(*child)) Collect(*child, index, clip);
    }
}

int CanvasPainter::AddClip(int outer, const RectMask* rectMask) {
    auto clip = std::make_unique<Clip>();
    clip->outer = outer;
    clip->node = static_cast<int>(_nodes.size()) - 1;
    clip->rectMask = rectMask;
    _clips.push_back(std::move(clip));
    return static_cast<int>(_clips.size()) - 1;
}

void CanvasPainter::Update(bool isVideo) {
    const Camera* camera = _canvas.GetCamera();
    const StageObject& object = _canvas.GetObject();
    _targetSize = camera && camera->Target() ? camera->Target()->Size() : Screen::Size();
    Matrix4 toScreen = ScreenMatrix(camera) * object.GetTransform().LocalToWorld();
    _toClipSpace = ClipSpaceMatrix(_targetSize) * toScreen;
    // Compares with the last matrix that was accepted, not with that of the last frame, so slow
    // movements add up until they reach 0.02 pixels. At this point, _rect is still the rectangle
    // of the previous update.
    _isRescaled = !IsSameOnScreen(toScreen, _toScreen, _rect);
    if (_isRescaled) {
        _toScreen = toScreen;
        LookChanged();
    }
    _outerAlpha = object.Parent() ? CanvasGroup::On(*object.Parent()).alpha : 1;
    // Must be compared before the two counters are overwritten below. Paint stores the new values
    // with each painting.
    _repaintsAll = _spriteChanges != Sprite::ChangeCount() || _glyphGeneration != GlyphAtlas::Generation();
    _spriteChanges = Sprite::ChangeCount();
    _glyphGeneration = GlyphAtlas::Generation();
    // The first pass may stop halfway because the tree has changed. The nodes then hold outdated
    // pointers and are collected again before the second pass. Elements that were painted in the
    // first pass aren't painted twice, because Paint recognizes them.
    if (_nodes.empty() || !UpdateNodes(isVideo)) {
        Collect();
        UpdateNodes(isVideo);
    }
    // The masks depend on hasMoved and isRepainted, which the pass over the nodes has just set.
    // FindCover in turn needs the quads and the isSolid values that Arrange may still change, so
    // it comes last.
    for (const std::unique_ptr<Clip>& clip : _clips) UpdateClip(*clip);
    if (!_isArranged) Arrange();
    const Node* cover = FindCover();
    _coversScreen = cover;
    _hiddenQuads = cover ? cover->first : 0;
}

void CanvasPainter::AddTextures(std::vector<const Texture*>& textures) const {
    auto add = [&](const auto& part) { textures.insert(textures.end(), {part.texture.Get(), part.map.Get()}); };
    for (const Call& call : _calls) {
        // Calls that lie completely behind the cover are left out. One that reaches beyond its
        // first quad is still drawn and needs its textures.
        if (call.first + call.count > _hiddenQuads) add(call);
    }
    for (const std::unique_ptr<Clip>& clip : _clips) std::ranges::for_each(clip->painting.parts, add);
}

const CanvasPainter::Node* CanvasPainter::FindCover() const {
    for (auto node = _nodes.rbegin(); node != _nodes.rend(); ++node) {
        // An element inside a mask may be partly cut off, so it can't serve as a cover.
        if (!node->reservedQuads || !node->isSolid || node->clip >= 0) continue;
        if (CoversAll(node->graphic->_painted->painting.quads.front(), _toClipSpace, _targetSize)) return &*node;
    }
    return nullptr;
}

bool CanvasPainter::UpdateNodes(bool isVideo) {
    for (Node& node : _nodes) {
        // If objects were added or removed below this one, stops before the following nodes, whose objects may have been destroyed.
        if (node.object->TreeChangeCount() != node.treeChanges) return false;
        UpdateNode(node, isVideo);
    }
    return true;
}

void CanvasPainter::UpdateNode(Node& node, bool isVideo) {
    const Node* parent = node.parent < 0 ? nullptr : &_nodes[node.parent];
    std::uint64_t poseChanges = node.transform->OwnChangeCount();
    if (parent) {
        // The parent comes earlier in the list, so its values already belong to this frame, and a
        // movement is passed down to all descendants in a single pass.
        node.hasMoved = parent->hasMoved || poseChanges != node.poseChanges;
        if (node.hasMoved) node.toCanvas = parent->toCanvas * node.transform->LocalToParent();
    } else {
        // Elements are placed relative to the canvas. So a new position of the canvas doesn't move them, but a new size does.
        Rect rect = As<RectTransform>(node.transform)->GetRect();
        node.hasMoved = rect != _rect || node.poseChanges == Never;
        _rect = rect;
    }
    node.poseChanges = poseChanges;
    node.isRepainted = false;

    float alpha = parent ? parent->alpha : _outerAlpha;
    // If 0.5 is inherited, a group with an alpha of 0.5 results in 0.25, or in 0.5 if it ignores
    // its parent groups.
    if (node.group) alpha = node.group->Alpha() * (node.group->IgnoresParentGroups() ? 1 : alpha);
    bool hasFaded = alpha != node.alpha;
    node.alpha = alpha;
    if (node.graphic && (node.hasMoved || hasFaded || _isRescaled || _repaintsAll || !node.graphic->_isPainted)) Paint(node, isVideo);
}

void CanvasPainter::Paint(Node& node, bool isVideo) {
    const Graphic& graphic = *node.graphic;
    // Without a painting, Arrange reserves no quads for the text. Nothing is marked as painted, so
    // the next update tries again.
    if (!graphic._painted && isVideo && GlyphAtlas::IsBusy() && Is<Text>(&graphic)) return;  // appears in one of the next frames
    if (!graphic._painted) graphic._painted = std::make_unique<PaintedGraphic>();
    PaintedGraphic& painted = *graphic._painted;
    Rect rect = graphic.GetRectTransform().GetRect();
    Affine toPixels = ToPixels(node.toCanvas);
    bool liesOnScreen = _canvas.GetRenderMode() != RenderMode::World || !_canvas.GetCamera();
    bool hadLetters = painted.painting.hasLetters;
    bool hasItsLooks = painted.spriteChanges == _spriteChanges && painted.glyphGeneration == _glyphGeneration;
    bool isSame = graphic._isPainted && hasItsLooks && painted.toCanvas == node.toCanvas && painted.rect == rect && painted.alpha == node.alpha;
    // A new screen transformation changes toPixels but not toCanvas. So elements without letters
    // keep their painting, and those with letters only if the glyphs still fit.
    if (isSame && (!hadLetters || LettersFit(painted.toPixels, toPixels, liesOnScreen))) return;

    bool isGrowing = isVideo && hadLetters && !IsSameSize(painted.toPixels, toPixels);
    painted.painting.Clear();
    Painter painter(painted.painting, node.toCanvas, toPixels, liesOnScreen && !isGrowing);
    painter.alpha = node.alpha;
    painter.shift = graphic.GetColorShift();
    painter.SetMaterial(graphic.GetMaterial());
    Guarded(graphic.Name(), [&] { graphic.Paint(painter); });
    if (isVideo) ArePicturesReady(painted.painting);  // begins to decode them
    painted.toCanvas = node.toCanvas;
    painted.toPixels = toPixels;
    painted.rect = rect;
    painted.alpha = node.alpha;
    painted.spriteChanges = _spriteChanges;
    painted.glyphGeneration = _glyphGeneration;
    // While the size changes, the graphic stays marked as unpainted, so the next update comes back
    // to it. As soon as two updates in a row have the same size, isGrowing is false and the
    // letters are drawn sharply.
    graphic._isPainted = !isGrowing;
    node.isRepainted = true;
    node.isNew = true;
    if (!node.isShown || !_isArranged) return;
    // Textures, maps and needs are part of the draw calls. If they are the same and the quads fit,
    // only the reserved range is overwritten. Otherwise Arrange builds the whole list again later
    // in the same update.
    if (FitsIn(painted.painting, node.reservedQuads, node.parts) && NeedsOf(painted.painting) == node.needs) Write(node);
    else _isArranged = false;
}

// Projects the origin and the ends of the two unit axes, with y counted from the top. With
// perspective, this is an approximation that fits best near the origin of the element.
Affine CanvasPainter::ToPixels(const Matrix4& transformation) const {
    Matrix4 toScreen = _toScreen * transformation;
    auto pixel = [&](float x, float y) {
        Vector2 point = Project(toScreen, {x, y, 0});
        return Vector2(point.x, _targetSize.y - point.y);
    };
    Vector2 origin = pixel(0, 0);
    return {pixel(1, 0) - origin, pixel(0, 1) - origin, origin};
}

void CanvasPainter::UpdateClip(Clip& clip) {
    const Node& node = _nodes[clip.node];
    Rect area = clip.rectMask ? clip.rectMask->Area() : Rect();
    // A rectangle is compared by its area. A graphic can change its shape without moving, so it
    // counts as changed whenever it was repainted.
    bool isSame = !node.hasMoved && !_isRescaled && !_repaintsAll && (clip.rectMask ? area == clip.area : !node.isRepainted);
    if (isSame) return;
    LookChanged();
    clip.area = area;
    clip.painting.Clear();
    // A matrix of zeros doesn't match a usable view, so DrawMask draws the picture again.
    clip.drawnFor = Matrix4(0);
    Painter painter(clip.painting, node.toCanvas, ToPixels(node.toCanvas));
    // The alpha of the node isn't passed to the painter, so fading a group doesn't weaken the
    // mask.
    if (clip.rectMask) painter.Fill(area, Color::White);
    else Guarded(node.graphic->Name(), [&] { node.graphic->Paint(painter); });
}

bool CanvasPainter::Clip::IsPicture() const {
    // A mask without quads hides everything, which ClipsFor expresses without a texture. The same
    // goes for a single opaque quad, even with rounded corners or a gradient.
    if (painting.quads.size() != 1) return !painting.quads.empty();
    const Quad& quad = painting.quads.front();
    return (quad.kind & ~Quad::Gradient) != 0 || quad.softness > 0 || quad.ring > 0 || quad.colors[0] >> 24 != 255 || quad.colors[2] >> 24 != 255;
}

void CanvasPainter::Arrange() {
    LookChanged();
    std::size_t first = 0;
    // Gives each node a range directly after the previous one. An image with 1 quad, a text with 9
    // and another image with 1 begin at 0, 1 and 17, because the text reserves 16. Nodes whose
    // range has changed are marked as new.
    for (Node& node : _nodes) {
        const Painting* painting = node.graphic && node.isShown && node.graphic->_painted ? &node.graphic->_painted->painting : nullptr;
        // Texts are rounded up to a multiple of 8, so one with 9 quads can grow to 16 before the
        // elements after it have to move.
        std::size_t reservedQuads = painting ? QuadsToReserve(*painting) : 0;
        node.isNew = node.isNew || node.first != first || node.reservedQuads != reservedQuads;
        node.first = first;
        node.reservedQuads = reservedQuads;
        if (painting) node.parts = painting->parts;
        if (painting) node.needs = NeedsOf(*painting);
        first += reservedQuads;
    }
    // Nodes that keep their range aren't written again below, so the store has to keep its
    // contents here.
    _quads.Resize(first);
    _calls.clear();
    for (Node& node : _nodes) {
        if (!node.reservedQuads) continue;
        if (node.isNew) Write(node);
        AddCalls(node);
    }
    _isArranged = true;
}

void CanvasPainter::Write(Node& node) {
    // Changes behind the cover can't be seen and leave the version as it is. The cover itself
    // begins exactly at _hiddenQuads, so its own changes count.
    if (node.reservedQuads && node.first >= _hiddenQuads) LookChanged();
    node.isNew = false;
    node.isSolid = IsSolidRectangle(node.graphic->_painted->painting);
    _quads.Write(node.first, node.graphic->_painted->painting.quads, node.reservedQuads);
}

void CanvasPainter::AddCalls(const Node& node) {
    int layer = node.object->Layer();
    std::size_t first = node.first, end = node.first + node.reservedQuads;
    for (std::size_t i = 0; i < node.parts.size(); ++i) {
        const Painting::Part& part = node.parts[i];
        std::size_t count = i + 1 < node.parts.size() ? part.count : end - first;
        Call* last = _calls.empty() ? nullptr : &_calls.back();
        bool hasTexture = part.texture.WasSet();
        // Parts without a texture fit into any call that otherwise matches. So a picture with
        // texture A, a plain rectangle and another picture with A need only one call, while a
        // following texture B begins a new one.
        bool fits = last && last->clip == node.clip && last->layer == layer && last->needs == node.needs &&
                    (!hasTexture || !last->texture.WasSet() || (last->texture == part.texture && last->repeats == part.repeats)) &&
                    (!part.map.WasSet() || !last->map.WasSet() || last->map == part.map);
        if (!fits) last = &_calls.emplace_back(Call{first, 0, {}, false, {}, node.clip, layer, node.needs});
        if (part.map.WasSet()) last->map = part.map;
        if (hasTexture) {
            last->texture = part.texture;
            last->repeats = part.repeats;
        }
        // Adding the counts is enough, because the ranges of consecutive nodes adjoin.
        last->count += count;
        first += count;
    }
}

int CanvasPainter::ClipsFor(int clip, const Vector2& targetSize, std::vector<QuadClip>& clips) const {
    clips.clear();
    // If there are too many masks, the loop still goes on outwards, so that a mask that is drawn
    // to a texture is found behind them.
    for (; clip >= 0 && !_clips[clip]->IsPicture(); clip = _clips[clip]->outer) {
        // A shader can only use a limited number of nested masks. The outermost ones are ignored.
        if (clips.size() == QuadRange::MostClips) continue;
        const Painting& painting = _clips[clip]->painting;
        // The negative size marks a mask without any area, which lets nothing through.
        QuadClip& quadClip = clips.emplace_back(painting.quads.empty() ? QuadClip{.size = {-1, -1, 0, 0}}
                                                                       : QuadClip::Of(painting.quads.front(), _toClipSpace, targetSize));
        const RectMask* mask = _clips[clip]->rectMask;
        if (!mask || mask->Fade() <= 0 || quadClip.size.y <= 0) continue;
        // Converts the fade to the units of size.y, which stands for half the height. With a
        // height of 200, a fade of 20 and a size.y of 0.5, it is 20 * 0.5 / 100 = 0.1, and size.y
        // grows to 0.6. The sign of size.w only tells whether the lower edge fades too.
        quadClip.size.w = mask->Fade() * quadClip.size.y / (_clips[clip]->area.size.y * 0.5f);
        quadClip.size.y += quadClip.size.w;
        if (!mask->FadesBelow()) quadClip.size.w *= -1;
    }
    return clip;
}

QuadRange CanvasPainter::RangeFor(int clip, const Vector2& targetSize) {
    QuadRange range;
    int picture = ClipsFor(clip, targetSize, _clipsInUse);
    range.clips = _clipsInUse;
    if (picture < 0) return range;
    // One texture is enough, because DrawMask has already applied the masks further out when it
    // drew this one.
    range.mask = &_clips[picture]->picture.Picture();
    range.maskWindow = _clips[picture]->window;
    return range;
}

void CanvasPainter::Prepare() {
    _quads.OnGpu();
    // Outer masks are collected before the ones inside them, so their pictures are finished when
    // an inner mask uses them.
    for (const std::unique_ptr<Clip>& clip : _clips) {
        if (clip->IsPicture()) DrawMask(*clip);
    }
}

void CanvasPainter::DrawMask(Clip& clip) {
    // True if the mask is inside another one; it is then drawn in every frame, because the outer mask may have changed.
    bool hasOuter = clip.outer >= 0;
    if (!hasOuter && clip.drawnFor == _toClipSpace && clip.picture.IsAlive()) return;
    clip.drawnFor = _toClipSpace;
    Vector2 from(1), to(0);
    for (const Quad& quad : clip.painting.quads) {
        auto [low, high] = quad.Bounds(_toClipSpace, _targetSize);
        from = glm::min(from, low);
        to = glm::max(to, high);
    }
    from = glm::clamp(from, Vector2(0), Vector2(1));
    // The window is limited to the screen but is at least one pixel large, so the divisions by
    // size below also work for a mask that is outside the screen.
    Vector2 size = glm::max(glm::clamp(to, Vector2(0), Vector2(1)) - from, 1.f / _targetSize);
    clip.window = Vector4(from, size);
    clip.quads.Resize(clip.painting.quads.size());
    clip.quads.Write(0, clip.painting.quads, clip.painting.quads.size());
    Vector2 pixels = glm::ceil(size * _targetSize);
    clip.picture.SetSize(static_cast<int>(pixels.x), static_cast<int>(pixels.y));

    QuadRange range = RangeFor(clip.outer, _targetSize);
    // Expresses the window of the outer mask relative to this picture. If it begins at 0.2 with a
    // width of 0.6, and this one begins at 0.4 with a width of 0.2, the result is -1 and 3.
    range.maskWindow = Vector4((Vector2(range.maskWindow) - from) / size, Vector2(range.maskWindow.z, range.maskWindow.w) / size);
    clip.picture.Begin();
    clip.picture.Clear(Color::Clear);
    // Transforms this part of the screen so that it fills the texture.
    Vector2 middle = (from + size * 0.5f) * 2.f - 1.f;
    // With from = 0.25 and size = 0.25, the middle is -0.25 in clip space. The left edge at -0.5
    // is moved to -0.25 and multiplied by 4, which gives -1, the edge of the texture.
    Matrix4 toPicture = glm::scale(Matrix4(1), Vector3(1.f / size, 1)) * glm::translate(Matrix4(1), Vector3(-middle, 0));
    Gpu::DrawState{.blend = Gpu::Blend::Over}.Apply();
    QuadDrawing(clip.quads, toPicture * _toClipSpace, pixels).Draw(clip.painting, range);
    if (!ArePicturesReady(clip.painting)) clip.drawnFor = Matrix4(0);  // draws the mask again in the next frame
}

void CanvasPainter::Draw(const Gpu::Target& target, std::uint32_t layers) {
    // The cover may be on a layer that isn't drawn, so the quads behind it are only skipped if all
    // layers are requested.
    std::size_t hidden = layers == ~0u ? _hiddenQuads : 0;
    Gpu::DrawState{.blend = Gpu::Blend::Over}.Apply();
    QuadDrawing drawing(_quads, _toClipSpace, target.Size());
    int clip = -1;
    QuadRange range;
    for (const Call& call : _calls) {
        // An element whose texture was set but is null now is skipped, instead of being drawn like
        // one that never had a texture.
        if (call.first + call.count <= hidden || !(layers >> call.layer & 1) || (call.texture.WasSet() && !call.texture)) continue;
        // The masks are only looked up when the clip changes. Calls without a mask at the
        // beginning use the empty range, as clip starts at -1.
        if (call.clip != clip) range = RangeFor(clip = call.clip, target.Size());
        range.first = call.first;
        range.count = call.count;
        range.texture = call.texture.Get();
        range.repeats = call.repeats;
        range.map = call.map.Get();
        range.needs = call.needs;
        drawing.Draw(range);
    }
}

}  // namespace Engine
