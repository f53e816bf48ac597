/*
 * Verifies presets that change objects to match a named state or a toggle. Values are read from
 * JSON as in real data and then applied to a target, directly or through a state behaviour that
 * picks them by name. Much of it concerns what must be left alone: unsuitable, destroyed or null
 * targets, and objects that the chosen state doesn't mention. Particle helpers are tested here as
 * well, since one preset plays and stops particle systems.
 */
#include <gmock/gmock.h>

#include "engine/Application.h"
#include "engine/draw/world/ParticleSystem.h"
#include "engine/json/JsonSerializer.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "framework/core/presentation/AMultiStateBehaviour.h"
#include "framework/core/presentation/ParticleSystemExtensions.h"
#include "framework/core/presentation/ToggleState.h"

namespace Orvo::StateControls {
namespace {

using Engine::Color;
using Engine::StageObject;

// The names matter, not the numbers: states are matched to these as text.
enum class Look { Locked, Open };

StateValuePresets Values(std::string_view json) {
    // Unknown members are an error, so a misspelt one in a test's JSON can't pass unnoticed.
    return Engine::JsonSerializer({.form = Engine::DataForm::Fields, .failOnUnknownMembers = true}).Read<StateValuePresets>(json);
}

class States : public testing::Test {
protected:
    Engine::Application application;
    StageObject& object = StageObject::Create("object");
    Engine::Image& image = object.AddComponent<Engine::Image>();
};

TEST_F(States, ValuePresetsApplyOnlyToSuitableTargets) {
    auto& group = object.AddComponent<Engine::CanvasGroup>();
    auto& rect = Engine::RectTransform::Of(object);
    StateValuePresets values = Values(R"([
        {"$type": "GraphicAlphaPreset", "value": 0.5},
        {"$type": "CanvasGroupAlphaPreset", "value": 0.25},
        {"$type": "RectTransformOffsetsPreset", "value": {"left": 10, "right": 20, "top": 30, "bottom": 40}},
        {"$type": "StageObjectActivePreset", "value": false}])");
    image.SetColor({1, 0, 0, 1});
    // Only the alpha preset fits an image. Red stays, and neither the group nor the object
    // changes, though both belong to the same object.
    for (const auto& value : values) value->ApplyTo(&image);
    EXPECT_EQ(image.GetColor(), (Color{1, 0, 0, 0.5f}));
    EXPECT_EQ(group.Alpha(), 1);
    EXPECT_TRUE(values[0]->IsValidFor(&image));
    // A preset doesn't look for a fitting component on the object it is given. It needs the
    // component itself.
    EXPECT_FALSE(values[1]->IsValidFor(&object));
    for (const auto& value : values) value->ApplyTo(&rect);
    // The values are insets from each edge: left and bottom are used as they are, right and top
    // are negated.
    EXPECT_EQ(rect.OffsetMin(), Engine::Vector2(10, 40));
    EXPECT_EQ(rect.OffsetMax(), Engine::Vector2(-20, -30));
    EXPECT_TRUE(object.IsActive());
    for (const auto& value : values) value->ApplyTo(&object);
    EXPECT_FALSE(object.IsActive());
    // A null target is skipped without an error.
    for (const auto& value : values) value->ApplyTo(nullptr);
}

TEST_F(States, ParticlePresetsIncludeChildSystems) {
    namespace Particles = Core::ParticleSystemExtensions;
    auto& smoke = object.AddComponent<Engine::ParticleSystem>();
    StageObject& child = StageObject::Create("child", &object);
    auto& sparks = child.AddComponent<Engine::ParticleSystem>();
    // Child systems are included unless the preset says otherwise, as the next one does.
    Values(R"([{"$type": "ParticleSystemPlayingPreset", "value": false}])")[0]->ApplyTo(&smoke);
    EXPECT_FALSE(sparks.IsPlaying());
    Values(R"([{"$type": "ParticleSystemPlayingPreset", "value": true, "withChildren": false}])")[0]->ApplyTo(&smoke);
    EXPECT_TRUE(smoke.IsPlaying());
    EXPECT_FALSE(sparks.IsPlaying());

    smoke.StartLifetime = {100, 100};
    sparks.StartLifetime = {1, 300};
    sparks.StartDelay = 5;
    // The child lasts longest: a delay of 5 plus a lifetime of up to 300. Without children only
    // the 100 of smoke counts.
    EXPECT_EQ(Particles::GetMaxRemainingDuration(&smoke), 305);
    EXPECT_EQ(Particles::GetMaxRemainingDuration(&smoke, false), 100);
    child.SetActive(false);
    // Systems on inactive objects are ignored, so the child's 305 drops out.
    EXPECT_EQ(Particles::GetDuration(smoke), 100);

    Particles::EmitParticlesOverTime(smoke, 5, 1);
    std::vector<std::size_t> counts{smoke.Particles().size()};
    for (int i = 0; i < 5; ++i) application.Frame(0.25), counts.push_back(smoke.Particles().size());
    // The first particle comes at once, the other four at intervals of 0.25 s up to 1 s. The last
    // frame adds none, and a lifetime of 100 keeps them all alive.
    EXPECT_THAT(counts, testing::ElementsAre(1, 2, 3, 4, 5, 5));
}

TEST_F(States, StatesAreAppliedByEnumName) {
    auto& text = StageObject::Create("text").AddComponent<Engine::Text>();
    auto& states = StageObject::Create("states").AddComponent<MultiStatePresetBehaviour>();
    auto add = [&](std::string id, std::string_view json) {
        states.StatePresets.emplace_back(std::move(id)).ObjectPresets.push_back(std::make_unique<ObjectStatePreset>(&text, Values(json)));
    };
    add("Open", R"([{"$type": "GlyphtextTextTextPreset", "value": "open"}])");
    // A second preset with the same name is never applied, since the first match wins. It still
    // shows up in the list of available states.
    add("Open", R"([{"$type": "GlyphtextTextTextPreset", "value": "never"}])");
    EXPECT_TRUE(states.ApplyState(Look::Open));
    EXPECT_EQ(text.GetText(), "open");
    EXPECT_FALSE(states.ApplyState(Look::Locked));
    // No preset exists for Locked, so applying it returns false, but it becomes the current state
    // all the same.
    EXPECT_EQ(states.CurrentState(), "Locked");
    EXPECT_THAT(states.GetAvailableStates(), testing::ElementsAre("Open", "Open"));
    Engine::DestroyNow(&text);
    // The text is gone by now. The state still counts as applied, because its preset was found.
    EXPECT_TRUE(states.ApplyState("Open"));
}

TEST_F(States, ObjectsOfOtherStatesAreDeactivated) {
    StageObject& shared = StageObject::Create("shared");
    StageObject& locked = StageObject::Create("locked");
    auto& states = object.AddComponent<MultiStateStageObjectBehaviour>();
    // "shared" belongs to both states and must stay active when Open is applied. The null entry is
    // passed over.
    states.StatePresets = {{"Locked", {&locked, &shared}}, {"Open", {&shared, nullptr}}};
    EXPECT_TRUE(states.ApplyState(Look::Open));
    EXPECT_FALSE(locked.IsActive());
    EXPECT_TRUE(shared.IsActive());

    auto& others = object.AddComponent<MultiStateStageObjectActiveBehaviour>();
    others.StatePresets = {{"Locked", {{&locked, true}}}, {"Open", {{&shared, false}}}};
    others.ApplyState(Look::Locked);
    EXPECT_TRUE(locked.IsActive());
    others.ApplyState(Look::Open);
    // Unlike the behaviour above, this one touches only objects listed in the new state, so
    // "locked" keeps what the state before gave it.
    EXPECT_TRUE(locked.IsActive());
    EXPECT_FALSE(shared.IsActive());
}

TEST_F(States, ToggleAppliesTheValuesOfItsState) {
    auto& toggle = object.AddComponent<ToggleState>();
    auto preset = std::make_unique<ObjectToggleStatePreset>(&image);
    // Order matters: a color also sets alpha, as the off state shows by returning it to 1. With
    // alpha first, the 0.5 would be lost.
    preset->OnStateValuePresets = Values(R"([{"$type": "GraphicColorPreset", "value": "red"}, {"$type": "GraphicAlphaPreset", "value": 0.5}])");
    preset->OffStateValuePresets = Values(R"([{"$type": "GraphicColorPreset", "value": "#00ff00"}])");
    toggle.ObjectPresets.push_back(std::move(preset));
    // An empty slot must not stop the toggle from applying the others.
    toggle.ObjectPresets.push_back(nullptr);
    toggle.SetState(true);
    EXPECT_EQ(image.GetColor(), (Color{1, 0, 0, 0.5f}));
    toggle.SetState(false);
    EXPECT_EQ(image.GetColor(), (Color{0, 1, 0, 1}));
}

}  // namespace
}  // namespace Orvo::StateControls
