/*
 * Gives each engine snippet the names and the scope that it needs in order to compile. A macro
 * selects the snippet and the include puts it right there: within a function it must consist of
 * statements, at namespace level of declarations. Each docs page has its own namespace, so that
 * names such as Example and Shop can be used again. Many functions are only declared, which is
 * enough for a snippet that calls them to compile.
 */
#include "docs/examples/Example.h"
#include "engine/Application.h"
#include "engine/Time.h"
#include "engine/animation/Animator.h"
#include "engine/callbacks/Signal.h"
#include "engine/content/AssetReference.h"
#include "engine/content/Assets.h"
#include "engine/content/KnownNames.h"
#include "engine/draw/Camera.h"
#include "engine/draw/GpuPicture.h"
#include "engine/draw/Material.h"
#include "engine/draw/Mesh.h"
#include "engine/draw/RenderTexture.h"
#include "engine/draw/gpu/Buffer.h"
#include "engine/draw/gpu/DrawState.h"
#include "engine/draw/gpu/Program.h"
#include "engine/input/Input.h"
#include "engine/json/JsonSerializer.h"
#include "engine/objects/Instantiate.h"
#include "engine/objects/Scene.h"
#include "engine/physics/Physics.h"
#include "engine/tasks/FrameWaits.h"
#include "engine/tween/Animate.h"
#include "engine/types/EngineEvent.h"
#include "engine/types/Type.h"
#include "engine/ui/Button.h"
#include "engine/ui/Layout.h"
#include "engine/ui/RawImage.h"
#include "engine/ui/Slider.h"
#include "framework/ui/window/CachedRenderTextures.h"
#include "game/level/fight/units/IUnit.h"

using namespace Engine;

namespace AnimationPage {
void Example(Animator* _animator) {
#define animation_1
#include "examples.inc"
}
}  // namespace AnimationPage

namespace ContentPage {
struct Weapon : DataSheet {};
struct Enemy : Component {};
void Prepare();
struct Place : Component {
    // The return type allows co_await in the snippet. The coroutine keeps just references to
    // position and rotation, so the caller's values must live until the task is done.
    Task<> Example(const Vector3& position, const Quaternion& rotation, StageObject* parent) {
        // A local variable of the coroutine, so it survives each wait within the snippet.
        AssetReference<Weapon> _offer;
#define content_1
#include "examples.inc"
    }
    // Visible in the method above, since method bodies are compiled as if they came after the
    // whole class.
    Ref<Enemy> _template;
};
}  // namespace ContentPage

namespace DrawingPage {
namespace CachedRenderTextures = Orvo::View::CachedRenderTextures;
struct Corner {
    Vector2 place;
};
// Layout is a parameter here, so within this function the name means this span of attributes.
void Draw(Gpu::Buffer& _corners, Gpu::VertexArray& _array, Gpu::Program& _program, const std::vector<Corner>& corners,
          std::span<const Gpu::Attribute> Layout) {
#define drawing_1
#include "examples.inc"
}
void Example(Camera& camera, RawImage& rawImage) {
#define drawing_2
#include "examples.inc"
}
}  // namespace DrawingPage

namespace EnginePage {
void Lamps() {
#define engine_1
#include "examples.inc"
}
struct Shop : Component {
    void OnPriceChanged(int);
    void Example() {
#define engine_2
#include "examples.inc"
    }
};
// The snippets needn't follow the order of their numbers, since each include is preceded by its
// own macro. Two methods keep their local names apart.
struct Purse : Component {
    void Example(StageObject& coin, const Vector3& place) {
#define engine_4
#include "examples.inc"
    }
    void Call() {
#define engine_3
#include "examples.inc"
    }
    void OnArrived();
    Action<> _onDone;
};
}  // namespace EnginePage

namespace PhysicsPage {
using Entities::Level::IDamageable;
// Must stay above the include: a snippet at namespace level sees only what is declared before it.
void Spring(IDamageable&);
#define physics_1
#include "examples.inc"
void Example(const Vector3& centre, const Vector3& muzzle, const Vector3& direction, float range, int enemyLayers, Collider& own, Collider& wall,
             Vector3& position) {
#define physics_2
#include "examples.inc"
}
}  // namespace PhysicsPage

namespace TypesPage {
struct AQuest {
    virtual ~AQuest() = default;
    static void Describe(TypeBuilder<AQuest>&) {}
};
struct Loot {
    float _chance = 0;
};
// Describe is static and has no object, so a snippet there can name a field only through its
// class, as in &Building::_level. The inherited _chance can be reached in the same way.
struct Building : Loot {
    static void Describe(TypeBuilder<Building>& type) {
#define types_2
#include "examples.inc"
    }
    int _level = 0;
};
namespace DataSheets {
struct Lamp : DataSheet {
    static void Describe(TypeBuilder<Lamp>& type) {
#define types_3
#include "examples.inc"
    }
    Ref<DataSheet> _socket, _bulb;
};
}  // namespace DataSheets
struct VideoButton {
    std::string _placement;
};
struct OfferDisplay {
    std::string _discount;
};
struct SkillParts {
    Ref<Component> _count;
};
enum class QuestDisplayState { Locked, Claimable };
struct QuestDisplay {
    Ref<Component> _state;
};
struct TutorialWindow {
    std::vector<std::string> _stepIds;
};
// Collects the fields of five small types so that one Describe can name them all. No two of these
// bases may have a field of the same name, or that name would be ambiguous here.
struct Page : VideoButton, OfferDisplay, SkillParts, QuestDisplay, TutorialWindow {
    static void Describe(TypeBuilder<Page>& type) {
#define types_4
#include "examples.inc"
    }
};
struct AdPlacementDefinition : DataSheet {
    std::string UniqueID() const;
};
#define types_5
#include "examples.inc"
// Stands above types_1, which can use this type only if it is complete by then.
struct ATimerPreset : DataSheet {
    void Fix();
    std::string _icon, _title;
    float _duration = 0;
};
#define types_1
#include "examples.inc"
struct Fixed64 {
    std::string ToString() const;
    static Fixed64 Parse(const std::string& text);
};
#define types_6
#include "examples.inc"
void Example(Building& save) {
#define types_7
#include "examples.inc"
}
#define types_8
#include "examples.inc"
}  // namespace TypesPage

namespace UiPage {
struct Shop : Component {
    void OnBuy();
    void Example(Button& button, Slider& slider) {
#define ui_1
#include "examples.inc"
    }
};
void Test() {
#define ui_2
#include "examples.inc"
}
}  // namespace UiPage

namespace WorldPage {
// The snippet world_2 is in framework.cpp, as it needs the MeshMerger. The function around it is
// also called WorldPage::Example, but has other parameters, so the two are overloads and don't
// clash.
void Example(MeshRenderer& renderer) {
#define world_1
#include "examples.inc"
}
void Place(Camera& camera, MeshRenderer& renderer, const Vector2& finger, StageObject& enemy) {
#define world_3
#include "examples.inc"
}
}  // namespace WorldPage
