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

// Paints a canvas with all its elements. The result is kept, and only elements that have changed are painted again.
class CanvasPainter {
public:
    // Returns the painter of a canvas. Each canvas keeps its own.
    static CanvasPainter& Of(const Canvas& canvas);
    explicit CanvasPainter(const Canvas& canvas) : _canvas(canvas) {}

    // If isVideo is true, letters whose size changes are only drawn sharply when they stop changing, and many new texts appear over several frames.
    // Otherwise all letters are drawn sharply at once.
    void Update(bool isVideo);
    // Returns true if an element hides everything behind the canvas.
    bool CoversScreen() const { return _coversScreen; }
    // Returns a number that changes when the canvas looks different, except for changes of its textures. It is unique among all canvases.
    std::uint64_t Version() const { return _version; }
    // Appends all textures that the canvas shows and doesn't hide behind its cover. Some can be null or occur repeatedly.
    void AddTextures(std::vector<const Texture*>& textures) const;
    // Uploads data to the GPU. Must be called before the render target is activated.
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
        int clip;  // the index of the mask that hides parts of the element, or -1
        std::uint32_t treeChanges;
        std::uint64_t poseChanges = Never;
        Matrix4 toCanvas{1};  // the transformation from the element to the canvas
        float alpha = -1;
        bool isShown;  // false if the element isn't visible and is only a mask for other elements
        bool hasMoved = true;
        bool isRepainted = true;        // true if the element was painted again in this frame
        bool isNew = true;              // true if the painting of the element wasn't copied to the quads yet
        bool isSolid = false;           // true if the element is one opaque rectangle, which may hide elements behind it
        std::size_t first = 0;          // the index of the element's first quad
        std::size_t reservedQuads = 0;  // the number of quads that are reserved for the element
        std::vector<Painting::Part> parts;
        QuadNeeds needs = QuadNeeds::Everything;
    };
    // A mask in the shape of a rectangle or of a graphic.
    struct Clip {
        int outer;
        int node;
        const RectMask* rectMask;  // null if the mask is the graphic of the node
        Rect area;
        Painting painting;
        // The next members are only used if the mask isn't a single rounded rectangle. It is then drawn to the texture `picture`.
        QuadStore quads;
        Gpu::Target picture;
        Vector4 window{0, 0, 1, 1};  // the part of the screen that the texture covers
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

    const Node* FindCover() const;  // the last element that hides everything behind it, or null
    void Collect();
    void Collect(const StageObject& object, int parent, int clip);
    int AddClip(int outer, const RectMask* rectMask);
    bool UpdateNodes(bool isVideo);
    void UpdateNode(Node& node, bool isVideo);
    void Paint(Node& node, bool isVideo);
    void UpdateClip(Clip& clip);
    void Arrange();
    void Write(Node& node);
    void AddCalls(const Node& node);
    void LookChanged() { _version = ++_lastVersion; }

    Affine ToPixels(const Matrix4& transformation) const;
    // Collects the masks around an element, from the innermost one outwards. Stops at a mask that is drawn to a texture, and returns its index, or -1
    // if there is none.
    int ClipsFor(int clip, const Vector2& targetSize, std::vector<QuadClip>& clips) const;
    QuadRange RangeFor(int clip, const Vector2& targetSize);
    void DrawMask(Clip& clip);

    static inline std::uint64_t _lastVersion = 0;
    const Canvas& _canvas;
    std::vector<Node> _nodes;  // all elements in drawing order; each comes after its parent
    std::vector<std::unique_ptr<Clip>> _clips;
    std::vector<Call> _calls;
    std::vector<QuadClip> _clipsInUse;
    QuadStore _quads;
    bool _coversScreen = false;
    std::size_t _hiddenQuads = 0;  // the number of quads behind an element that hides everything behind it, at the last update
    bool _isArranged = false;
    bool _isRescaled = false;
    bool _repaintsAll = false;
    Vector2 _targetSize{1, 1};  // the size of the screen or of the camera's target
    Matrix4 _toScreen{0};       // transforms positions on the canvas to pixels of the screen
    Matrix4 _toClipSpace{0};
    Rect _rect;
    float _outerAlpha = 1;
    std::uint32_t _spriteChanges = 0;
    int _glyphGeneration = 0;
    std::uint64_t _version = 0;
};

}  // namespace Engine
