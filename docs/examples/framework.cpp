/*
 * Does for the snippets about the framework what engine.cpp does for those about the engine. The
 * using directives at the top open the namespaces that the snippets share, and each page adds
 * those which it alone needs. Small types and functions before an include supply the names that
 * its snippet may use, so their order matters. Where a type here only declares a method, a snippet
 * at namespace level may supply the body.
 */
#include "docs/examples/Example.h"
#include "engine/Time.h"
#include "engine/tasks/FrameWaits.h"
#include "engine/types/Type.h"
#include "engine/ui/Button.h"
#include "engine/ui/Text.h"
#include "framework/core/collections/CollectionUtils.h"
#include "framework/core/collections/Params.h"
#include "framework/core/collections/SerializableDictionary.h"
#include "framework/core/definitions/SavedDefinition.h"
#include "framework/core/definitions/ToggleableField.h"
#include "framework/core/events/AwaitkitUtils.h"
#include "framework/core/events/EventAggregator.h"
#include "framework/core/game/AGame.h"
#include "framework/core/game/AServiceManager.h"
#include "framework/core/game/IUpdateHandler.h"
#include "framework/core/game/Reboot.h"
#include "framework/core/loader/ALoadableServiceManager.h"
#include "framework/core/meshes/MeshMerger.h"
#include "framework/core/numbers/AFunction.h"
#include "framework/core/numbers/AIncrementalValue.h"
#include "framework/core/numbers/Fixed64.h"
#include "framework/core/pools/StageObjectPools.h"
#include "framework/core/presentation/FluentExtensions.h"
#include "framework/core/random/DrawInAdvance.h"
#include "framework/core/random/RandomHelper.h"
#include "framework/core/random/WeightedRandomBag.h"
#include "framework/core/scene/RectTransformExtensions.h"
#include "framework/core/scene/SceneComponentExtensions.h"
#include "framework/core/scene/StageObjectExtensions.h"
#include "framework/core/scene/TransformExtensions.h"
#include "framework/core/sound/ISoundManager.h"
#include "framework/core/sound/MusicChange.h"
#include "framework/core/sound/SoundEffectPlayer.h"
#include "framework/core/text/Debug.h"
#include "framework/core/text/Log.h"
#include "framework/core/time/DateTimeHelper.h"
#include "framework/core/time/UDateTime.h"
#include "framework/core/time/UTimeSpan.h"
#include "framework/saving/DefinitionsTranslator.h"
#include "framework/saving/async/AsyncDefRef.h"
#include "framework/saving/containers/PersistentSaveTree.h"
#include "framework/saving/containers/PersistentVariables.h"
#include "framework/scheduling/timers/Period.h"
#include "framework/scheduling/timers/TimerHandler.h"
#include "framework/stats/conditions/AComparingCondition.h"
#include "framework/stats/modifiers/DescribedModifier.h"
#include "framework/stats/modifiers/IModifierTemplate.h"
#include "framework/stats/modifiers/ModifiableVariable.h"
#include "framework/stats/unlockables/ARequirement.h"
#include "framework/ui/screen/BaseScreenController.h"
#include "framework/ui/screen/ScreenManager.h"
#include "framework/ui/view/AViewBehaviour.h"
#include "framework/ui/view/ParentViewBehaviour.h"
#include "framework/ui/window/WindowController.h"
#include "framework/ui/window/WindowDefinition.h"

using namespace Engine;
using namespace Orvo;
using namespace Orvo::Core;
using namespace Orvo::Utils;

// ServicesPage and WindowsPage have a Hud of their own, which hides this one there.
struct Hud : Component {};

namespace BootPage {
#define boot_1
#include "examples.inc"
}  // namespace BootPage

namespace ConditionsPage {
int Minutes();
#define conditions_1
#include "examples.inc"
using Unlockables::ARequirement;
struct Membership {
    Signal<> Changed;
};
Membership& Vip();
// The snippet conditions_2 follows outside the struct, so a body for RegisterListeners has to be
// written there with the full name VipRequirement::RegisterListeners.
struct VipRequirement : ARequirement {
    void RegisterListeners() override;
};
#define conditions_2
#include "examples.inc"
using View::AViewBehaviour;
struct Badge : AViewBehaviour {
    void OnShow() override;
    void Refresh();
    // The badge owns its requirement, which is destroyed along with it.
    std::unique_ptr<ARequirement> _requirement;
};
#define conditions_3
#include "examples.inc"
}  // namespace ConditionsPage

namespace DefinitionsPage {
using namespace Saving;
#define definitions_1
#include "examples.inc"
struct Hero {
    static void Describe(TypeBuilder<Hero>& type) {
#define definitions_2
#include "examples.inc"
    }
    Ref<SkinDefinition> _skin;
};
struct MapDefinition : SavedDefinition {};
// Example is a coroutine within a component, so its snippet can wait and also call Draw. Draw
// takes a reference, so a definition must have been loaded before it's called.
struct Map : Component {
    Task<> Example() {
#define definitions_3
#include "examples.inc"
    }
    void Draw(MapDefinition&);
};
}  // namespace DefinitionsPage

namespace EventsPage {
struct Quest : Component {
    void OnCreate() override;
    // Any accepts the event's argument but keeps nothing of it, so a listener like this can react
    // to the event but can't read its value.
    void OnWaveCompleted(Any);
};
#define events_1
#include "examples.inc"
void Notify() {
#define events_2
#include "examples.inc"
}
}  // namespace EventsPage

namespace SavingPage {
using namespace Saving;
using DataStructures::AVariable;
// The listener gets the variable itself instead of a copy of its number. The first snippet is
// within a method and can use this, the second one stands at namespace level and can't.
struct LevelEnd : Component {
    void OnBellsRung(AVariable<int>& bells);
    void Example() {
#define saving_1
#include "examples.inc"
    }
};
#define saving_2
#include "examples.inc"
}  // namespace SavingPage

namespace ScreensPage {
struct Offer {};
#define screens_1
#include "examples.inc"
// The coroutine gets its own copy of _shop but only a reference to offer, so the offer must live
// until the task is done.
Task<> Example(View::ScreenManager& screens, Ref<View::ScreenDefinition> _shop, Offer& offer) {
#define screens_2
#include "examples.inc"
}
}  // namespace ScreensPage

namespace ServicesPage {
struct Loot {};
#define services_1
#include "examples.inc"
struct LevelManager : IService {};
struct Hud : Component {
    void OnLootManager(ILootManager&);
    // Takes two arguments, whatever their types, and ignores their values.
    void OnReady(Any, Any);
    // Like other coroutines with reference parameters, this one needs its loot to outlive the
    // task.
    Task<> Example(const Loot& coins) {
#define services_2
#include "examples.inc"
    }
};
// Declared ahead of services_3, which stands at namespace level and sees only earlier names.
struct Cache {};
void StopTweens();
#define services_3
#include "examples.inc"
}  // namespace ServicesPage

namespace SoundPage {
using namespace Audio;
// The handle comes by reference, so that a sound started here can still be stopped after the
// function has returned. The two definitions are passed as values.
void Example(Ref<SoundEffectDefinition> _shotSound, Ref<SoundEffectDefinition> _beamSound, SoundHandle& _hum) {
#define sound_1
#include "examples.inc"
}
}  // namespace SoundPage

namespace StatsPage {
using namespace Modifiers;
// Damage returns a reference, so that a modifier changes the owner's own variable and not a copy.
// Being purely virtual, it must be implemented by each concrete owner.
struct IDamageOwner : IModifierReceiver {
    virtual FloatModifiableVariable& Damage() = 0;
};
#define stats_1
#include "examples.inc"
struct Reader : Component {
    void Refresh();
    // Within this method, Tower is another name for Reader, so that &Tower::Refresh means the
    // method declared above.
    void Example(FloatModifiableVariable& _damage) {
        using Tower = Reader;
#define stats_2
#include "examples.inc"
    }
};
#define stats_3
#include "examples.inc"
// A skill is itself a provider of modifiers, so the snippet can pass this where one is needed. The
// list comes by reference and can be extended; its shared pointers keep a modifier alive for as
// long as someone holds it.
struct Skill : IModifierProvider {
    void Example(std::vector<std::shared_ptr<IModifier>>& modifiers, int level, Localization::LocalizedString& description) {
#define stats_4
#include "examples.inc"
    }
};
}  // namespace StatsPage

namespace TimersPage {
#define timers_1
#include "examples.inc"
struct Data {
    DateTime LastVisit;
};
// The data comes as a pointer, so a snippet that sets LastVisit through it changes the caller's
// object.
void Example(Data* _data) {
#define timers_2
#include "examples.inc"
}
}  // namespace TimersPage

namespace WidgetsPage {
using DataStructures::AVariable;
using Saving::PersistentIntVariable;
#define widgets_1
#include "examples.inc"
}  // namespace WidgetsPage

namespace WindowsPage {
#define windows_1
#include "examples.inc"
struct Hud : Component {
    void OnGiftClosed(Any);
    // The local using makes WindowReturnData available in this method alone. _giftWindow is copied
    // into the coroutine and so stays valid while the task waits for the window.
    Task<> Example(Ref<View::WindowDefinition> _giftWindow) {
        using View::WindowReturnData;
#define windows_2
#include "examples.inc"
    }
};
}  // namespace WindowsPage

namespace ToolboxPage {
using Core::Log;
using DataStructures::UTimeSpan;
using namespace std::chrono_literals;
struct Offer {
    bool IsOpen() const;
};
struct Unit : Component {
    bool IsAlive() const;
    void Heal();
};
// Each Boss is a Unit, so it can be passed as one; the way back from a Unit needs a cast that can
// fail.
struct Boss : Unit {};
void Show(const Offer&);
void Warn(const Boss&);
// The snippet is within a method of a component, so it can use this, for instance as the source of
// a message.
struct WindowManager : Component {
    void Example(const std::string& id, const std::vector<int>& saves) {
#define toolbox_1
#include "examples.inc"
    }
};
// One list holds its offers as values, the other one pointers to units, so a condition for the
// first gets an object and one for the second a pointer.
void Lists(std::vector<Offer>& offers, std::vector<Unit*>& units) {
#define toolbox_2
#include "examples.inc"
}
enum class ShopTab { Gems };
void Screens(View::ScreenManager& screens, View::ScreenDefinition& shop, Offer& offer, const Params& params) {
#define toolbox_3
#include "examples.inc"
}
void Times(double seconds, Text& label) {
#define toolbox_4
#include "examples.inc"
}
void Use();
// The time comes by reference, so that a snippet which sets it starts the next cooldown for the
// caller, too.
void Cooldown(DataStructures::UDateTime& _lastUse) {
#define toolbox_5
#include "examples.inc"
}
struct Skin {};
struct Price {};
struct ICurrencySkin {};
// The include stands directly in the class, so toolbox_6 must consist of member declarations; a
// statement wouldn't compile here. The aliases above it shorten two names for these members.
struct Fields {
    using AFunction = Entities::Utils::AFunction;
    using IncrementalIntValue = Entities::Utils::IncrementalIntValue;
#define toolbox_6
#include "examples.inc"
};
struct Enemy {};
struct Quest {
    float Weight() const;
    bool IsOpen() const;
};
using Reward = int;
Reward Generate(int);
void OfferQuest(Quest&);
// The local variable Offer points to the function OfferQuest and hides the struct Offer of this
// namespace. So Offer(quest) calls that function here, and doesn't create an Offer.
void Chances(std::vector<Enemy*>& enemiesInRange, std::vector<float>& chances, Utils::IRandom& _levelRandom, std::vector<Quest*>& quests, int level) {
    auto Offer = OfferQuest;
#define toolbox_7
#include "examples.inc"
}
struct Chest : Component {
    void Open();
    Task<> Example(StageObject& list, RectTransform& badge, Transform& coin, Transform& purse) {
        // A type without a name, made for a single variable. It lives in the coroutine, so its
        // signal lasts as long as the task and can be awaited in the snippet.
        struct {
            Signal<int> WaveEnded;
        } spawner;
#define toolbox_8
#include "examples.inc"
    }
};
// The pools come as a pointer and the template as a reference, so the snippet uses -> for the one
// and a dot for the other.
void Pools(StageObjectPools* pools, StageObject& chunkTemplate, StageObject* parent, const Vector3& position, const Quaternion& rotation) {
#define toolbox_9
#include "examples.inc"
}
}  // namespace ToolboxPage

namespace WorldPage {
// Belongs to the same page as world_1 and world_3 in engine.cpp. The parameters must remain
// different from those of the Example there, or the program would have two definitions of one
// function.
void Example(Render::MeshMerger& merger, MeshRenderer& renderer) {
    using Render::MergedMeshID;
#define world_2
#include "examples.inc"
}
}  // namespace WorldPage
