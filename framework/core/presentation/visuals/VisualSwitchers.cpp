/*
 * Shows the values of presets on components. A VisualSwitcherBundle passes each preset, in the
 * order that the preset bundle gives, to its switchers. A switcher looks up the IDs of its
 * elements in the preset and hands a value that it finds to ApplyValue, which tests the types of
 * value and target. Values for the same ID overwrite each other, so the last preset wins.
 */
#include "framework/core/presentation/visuals/VisualSwitchers.h"

#include "engine/draw/Sprite.h"
#include "engine/draw/SpriteRenderer.h"
#include "engine/draw/world/ParticleSystem.h"
#include "engine/objects/Instantiate.h"
#include "engine/types/Type.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "framework/core/assets/ReleaseBehaviours.h"
#include "framework/core/localization/LocalizeStringEvent.h"
#include "framework/core/localization/TranslatedVariable.h"
#include "framework/core/presentation/ColorGradient.h"
#include "framework/core/scene/TransformExtensions.h"

namespace Orvo::VisualPresets {

using Engine::As;
using Engine::Component;
using Engine::Ref;
using Engine::StageObject;
namespace FetchableReleaseUtils = FetchableAssets::FetchableReleaseUtils;
using Localization::EngineLocalizedString;
using Localization::LocalizeStringEvent;

void AVisualSwitcher::Element::Describe(Engine::TypeBuilder<Element>& type) {
    type.Field<&Element::Enabled>();
    type.Field<&Element::Target>().FormerName("updatedObject").Needed();
    type.Field("id", &Element::VisualId).FormerName("visualId").Needed();
}

void AVisualSwitcher::ApplyPreset(const IVisualPreset& preset) {
    for (const Element& element : Elements) {
        if (!element.Enabled || !element.Target || !element.VisualId) continue;
        // An empty value means that the preset doesn't contain the ID, and the target then keeps
        // what it shows. A preset that holds an empty reference does give a value, so that case
        // reaches ApplyValue.
        if (VisualValue value = preset.TryGet(element.VisualId.Get())) ApplyValue(*element.Target, value, *element.VisualId);
    }
}

// Returns a message for the first element whose target and ID don't fit together, or an empty
// string. Disabled elements are tested too, while those lacking a target or ID are passed over.
std::string AVisualSwitcher::FindMistake() const {
    for (const Element& element : Elements) {
        if (!element.Target || !element.VisualId || Fits(*element.Target, *element.VisualId)) continue;
        return fmt::format("The {} of '{}' can't show '{}'.", Engine::Type::NameOf(*element.Target), element.Target->GetObject().Name(),
                           element.VisualId->UniqueID());
    }
    return "";
}

// The ID has to be of this switcher's kind and the target has to match at least one of Targets.
// With an empty Targets list the fold gives false, so nothing fits.
template <class ID, class... Targets>
bool AVisualSwitcherFor<ID, Targets...>::Fits(const Component& target, const ABaseVisualID& id) const {
    return Engine::Is<ID>(&id) && (Engine::Is<Targets>(&target) || ...);
}

// A localized value goes to a LocalizeStringEvent as a term, but a Text only gets the string that
// it yields at this moment. A plain string is shown by a Text and ignored by a
// LocalizeStringEvent.
void StringVisualSwitcher::ApplyValue(Component& target, const VisualValue& value, const ABaseVisualID&) {
    auto* label = As<LocalizeStringEvent>(&target);
    auto* text = As<Engine::Text>(&target);
    if (const auto* localized = value.As<EngineLocalizedString>()) {
        if (label) label->SetTerm(*localized);
        if (text) text->SetText(localized->ToString());
    } else if (const auto* plain = value.As<std::string>(); plain && text) {
        text->SetText(*plain);
    }
}

void LocalizedParamVisualSwitcher::ApplyValue(Component& target, const VisualValue& value, const ABaseVisualID& visualID) {
    auto* label = As<LocalizeStringEvent>(&target);
    auto* id = As<const LocalizedParamVisualID>(&visualID);
    if (!label || !id) return;
    // Both branches set the parameter that the ID names: with the key "count" and the plain value
    // "5", the label's parameter count becomes 5. A localized value is wrapped in a variable
    // instead of being turned into a string here.
    if (const auto* localized = value.As<EngineLocalizedString>())
        label->StringReference().SetVariable(id->ParamKey(), Localization::TranslatedVariable(*localized));
    else if (const auto* plain = value.As<std::string>()) label->SetParameterValue(id->ParamKey(), *plain);
}

void ColorVisualSwitcher::ApplyValue(Component& target, const VisualValue& value, const ABaseVisualID&) {
    const auto* color = value.As<Engine::Color>();
    if (!color) return;
    if (auto* graphic = As<Engine::Graphic>(&target)) graphic->SetColor(*color);
    if (auto* sprite = As<Engine::SpriteRenderer>(&target)) sprite->SetColor(*color);
    if (auto* particles = As<Engine::ParticleSystem>(&target)) particles->StartColor = *color;
}

// Both the target and the value have to match, otherwise the target keeps its gradient.
void GradientVisualSwitcher::ApplyValue(Component& target, const VisualValue& value, const ABaseVisualID&) {
    auto* text = As<Engine::Text>(&target);
    const auto* gradient = value.As<DataStructures::ColorGradient>();
    if (text && gradient) text->SetGradient(gradient->Corners());
}

static void ShowSprite(Component& target, Engine::Sprite* sprite) {
    // Uses the loader if there is one, so that a sprite that is still loading doesn't replace this one later.
    if (auto* loader = target.GetComponent<FetchableAssets::SpriteReferenceReleaseBehaviour>()) return loader->SetSprite(sprite);
    if (auto* image = As<Engine::Image>(&target)) image->SetSprite(sprite);
    if (auto* renderer = As<Engine::SpriteRenderer>(&target)) renderer->SetSprite(sprite);
}

// Old children are destroyed before the new copy is made, because DestroyChildren would otherwise
// remove the copy too. With a null original the target just loses its children.
static void ShowTemplate(Component& target, StageObject* original) {
    if (auto* loader = target.GetComponent<FetchableAssets::PrefabAssetReferenceReleaseBehaviour>()) loader->Release();
    Core::TransformExtensions::DestroyChildren(target.GetObject());
    if (original) Engine::Instantiate(*original, &target.GetObject());
}

void SpriteVisualSwitcher::ApplyValue(Component& target, const VisualValue& value, const ABaseVisualID&) {
    if (const auto* sprite = value.As<Ref<Engine::Sprite>>()) return ShowSprite(target, sprite->Get());
    const auto* reference = value.As<Engine::AssetReference<Engine::Sprite>>();
    if (!reference) return;
    // A target that is a loader itself takes the reference directly. An Image or SpriteRenderer
    // goes through the helper, and other targets are left alone.
    if (auto* loader = As<FetchableAssets::ISpriteLoader>(&target)) loader->SetSpriteReference(*reference);
    else if (As<Engine::Image>(&target) || As<Engine::SpriteRenderer>(&target)) FetchableReleaseUtils::SetSpriteRef(target, *reference);
}

void RendererMaterialVisualSwitcher::ApplyValue(Component& target, const VisualValue& value, const ABaseVisualID&) {
    auto* renderer = As<Engine::Renderer>(&target);
    if (!renderer) return;
    // A value has exactly one type, so after an asset reference the cast below gives null and the
    // function ends there.
    if (const auto* reference = value.As<Engine::AssetReference<Engine::Material>>()) FetchableReleaseUtils::SetMaterialRef(*renderer, *reference);
    const auto* material = value.As<Ref<Engine::Material>>();
    if (!material) return;
    if (auto* loader = renderer->GetComponent<FetchableAssets::RendererMaterialAssetReferenceReleaseBehaviour>()) loader->Release();
    renderer->SetMaterial(material->Get());
}

void RendererMaterialMainTextureSpriteVisualSwitcher::ApplyValue(Component& target, const VisualValue& value, const ABaseVisualID&) {
    static const Engine::Property mainTexture = "_MainTex";
    auto* renderer = As<Engine::Renderer>(&target);
    const auto* sprite = value.As<Ref<Engine::Sprite>>();
    // An empty reference sets a null texture, while a value of another type, such as an asset
    // reference, leaves the renderer as it is.
    if (renderer && sprite) renderer->OwnValues.SetTexture(mainTexture, *sprite ? (*sprite)->GetTexture() : nullptr);
}

void PrefabVisualSwitcher::ApplyValue(Component& target, const VisualValue& value, const ABaseVisualID&) {
    if (const auto* original = value.As<Ref<StageObject>>()) ShowTemplate(target, original->Get());
    else if (const auto* reference = value.As<Engine::AssetReference<StageObject>>())
        FetchableReleaseUtils::SetPrefabRef(target.GetObject(), *reference);
}

void VisualSwitcherBundle::Describe(Engine::TypeBuilder<VisualSwitcherBundle>& type) { type.Field<&VisualSwitcherBundle::Switchers>(); }

void VisualSwitcherBundle::ApplyPreset(const IVisualPreset& preset) const {
    for (const auto& switcher : Switchers) {
        if (switcher) switcher->ApplyPreset(preset);
    }
}

// EnumeratePresets is virtual, so a bundle with Definitions gives its shared presets first. If a
// definition makes an ID red and the bundle's own preset makes it blue, red is set first and blue
// stays.
void VisualSwitcherBundle::ApplyPresets(const VisualPresetBundle* bundle) const {
    if (!bundle) return;
    for (const IVisualPreset* preset : bundle->EnumeratePresets()) ApplyPreset(*preset);
}

void VisualSwitcherBundle::ApplyPresets(const std::vector<const VisualPresetBundle*>& bundles) const {
    for (const VisualPresetBundle* bundle : bundles) {
        if (!bundle) return;
        ApplyPresets(bundle);
    }
}

// The definition's Bundle is a plain VisualPresetBundle, so just its own presets are applied. A
// null definition changes nothing.
void VisualSwitcherBundle::ApplyPresets(const VisualPresetDefinition* definition) const {
    if (definition) ApplyPresets(&definition->Bundle);
}

static const Engine::Described<StringVisualSwitcher, LocalizedParamVisualSwitcher, ColorVisualSwitcher, GradientVisualSwitcher, SpriteVisualSwitcher,
                               RendererMaterialVisualSwitcher, RendererMaterialMainTextureSpriteVisualSwitcher, PrefabVisualSwitcher,
                               VisualPresetDisplay>
    described;

}  // namespace Orvo::VisualPresets
