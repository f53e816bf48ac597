#pragma once

#include "engine/draw/Painter.h"
#include "engine/draw/QuadDrawing.h"
#include "engine/draw/gpu/Target.h"

namespace Engine {

class Canvas;
class CanvasGroup;
class Graphic;
class Mask;
class RectMask;
class StageObject;
class Transform;

// The last painting of a graphic, and the state that it was painted for.
struct PaintedGraphic {
    Painting painting;
    Matrix4 place{0};
    Affine toPixels;
    Rect rect;
    float alpha = 0;
    // With what looks: who isn't there when they change misses that.
    std::uint32_t spriteChanges = 0;
    int letters = 0;
};

// Paints a canvas with all elements that are drawn with it, and keeps that from frame to frame: only what changed is painted
// anew.
class CanvasPainter {
public:
    explicit CanvasPainter(const Canvas& canvas) : _canvas(canvas) {}

    // In a film, letters that grow or shrink become sharp once they rest; a picture by itself has only sharp ones.
    void Update(bool isFilm);
    // Whether something on it hides all that lies behind.
    bool CoversScreen() const { return Cover(); }
    // Brings to the chip what it needs, which can't happen once the target has begun.
    void Prepare();
    void Draw(const Gpu::Target& target, std::uint32_t layers);

private:
    static constexpr std::uint64_t Never = ~0ull;
    struct Node {
        const StageObject* object;
        const Transform* transform;
        const Graphic* graphic;
        const CanvasGroup* group;
        int parent;
        int clip;  // that hides it, or -1
        std::uint32_t treeChanges;
        std::uint64_t poseChanges = Never;
        Matrix4 place{1};  // on the canvas
        float alpha = -1;
        bool isShown;  // else it is only a mask for others
        bool hasMoved = true;
        bool isRepainted = true;  // in this frame
        bool isNew = true;        // its painting isn't among the quads yet
        bool isSolid = false;     // one rectangle, which may hide what lies behind
        std::size_t first = 0;  // of its quads,
        std::size_t room = 0;   // and for how many there is room
        std::vector<Painting::Part> parts;
        QuadNeeds needs = QuadNeeds::Everything;
    };
    // Hides what leaves a rectangle or a graphic.
    struct Clip {
        int outer;
        int node;
        const RectMask* rectMask;  // else it is the node's graphic
        Rect area;
        Painting painting;
        // A mask that is more than one rounded rectangle is drawn to a texture of its own.
        QuadStore quads;
        Gpu::Target picture;
        Vector4 window{0, 0, 1, 1};  // of the screen
        Matrix4 drawnFor{0};

        bool IsPicture() const;
    };
    struct Call {
        std::size_t first, count;
        Ref<const Texture> texture;
        bool repeats;
        Ref<const Texture> map;
        int clip;
        int layer;
        QuadNeeds needs;
    };

    const Node* Cover() const;  // the last that does
    void Collect();
    void Collect(const StageObject& object, int parent, int clip);
    int AddClip(int outer, const RectMask* rectMask);
    bool UpdateNodes(bool isFilm);
    void UpdateNode(Node& node, bool isFilm);
    void Paint(Node& node, bool isFilm);
    void UpdateClip(Clip& clip);
    void Arrange();
    void Write(Node& node);
    void AddCalls(const Node& node);

    Affine ToPixels(const Matrix4& place) const;
    // Collects the masks up to the next one that is a texture, and returns the index of that one.
    int ClipsFor(int clip, const Vector2& targetSize, std::vector<QuadClip>& clips) const;
    QuadRange RangeFor(int clip, const Vector2& targetSize);
    void DrawMask(Clip& clip);

    const Canvas& _canvas;
    std::vector<Node> _nodes;  // each after its parent, in the order in which they lie on top of each other
    std::vector<std::unique_ptr<Clip>> _clips;
    std::vector<Call> _calls;
    std::vector<QuadClip> _clipsInUse;
    QuadStore _quads;
    bool _isArranged = false;
    bool _isRescaled = false;
    bool _repaintsAll = false;
    Vector2 _whole{1, 1};      // the screen, or what its camera draws on
    Matrix4 _toScreen{0};      // in its pixels
    Matrix4 _toClipSpace{0};
    Rect _rect;
    float _outerAlpha = 1;
    std::uint32_t _spriteChanges = 0;
    int _letters = 0;
};

}  // namespace Engine
