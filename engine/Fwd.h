#pragma once

// Declares the classes of this folder that headers refer to without including them. Included by engine/objects/Object.h, so that headers of
// components and data sheets need no include for it.

namespace Engine {

template <class T>
class TypeBuilder;  // the parameter type of all Describe functions

class Animation;
class AnimationClip;
class Animator;
class Application;
class AssetReview;
class AudioClip;
class AudioFile;
class AudioMixerSnapshot;
class Button;
class Camera;
class Canvas;
class CanvasGroup;
class CanvasScaler;
class Collider;
class Component;
class ContentSizeFitter;
class CopyContext;
class Font;
class FontFace;
class Graphic;
class GraphicRaycaster;
class Image;
class InputField;
class JsonConverter;
class JsonReader;
class JsonSerializer;
class JsonWriter;
class LayoutElement;
class LineRenderer;
class LinearLayoutGroup;
struct LogEntry;
class Material;
class Mesh;
class MeshRenderer;
class Object;
class ParticleSystem;
class RadialLayoutGroup;
class RawImage;
class RectTransform;
class RenderTexture;
class Renderer;
class Rigidbody;
class Scene;
class ScrollRect;
class Selectable;
class SelectableSleep;
class Sequence;
class ShaderValues;
class Slider;
class Sprite;
class SpriteRenderer;
class StageObject;
class Text;
class Texture;
class Toggle;
class TrailRenderer;
class Transform;
class Tween;
class Type;
class TypeMember;
class WorldText;

}  // namespace Engine
