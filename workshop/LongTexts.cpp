#include "workshop/LongTexts.h"

#include <fmt/format.h>

#include <set>

#include "engine/Screen.h"
#include "engine/objects/Instantiate.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Image.h"
#include "engine/ui/Layout.h"
#include "engine/ui/Selectable.h"
#include "engine/ui/Text.h"
#include "framework/core/localization/LocalizeStringEvent.h"
#include "framework/core/presentation/AMultiStateBehaviour.h"
#include "framework/core/presentation/AToggleableBehaviour.h"
#include "framework/ui/widgets/progress/ProgressBarDisplays.h"
#include "framework/ui/widgets/timers/TimerViews.h"
#include "game/meta/skins/GachaSkinViews.h"
#include "game/meta/skins/SkinViews.h"
#include "workshop/CrowdedTexts.h"
#include "workshop/TemplateFiles.h"
#include "workshop/Touchables.h"
#include "workshop/UnreadableTexts.h"

namespace App {

using namespace Engine;
using Entities::Skins::AGachaSkinDefinition;
using Entities::Skins::GachaSkinCurrencyDisplay;
using Entities::Skins::SkinDefinitionTranslator;
using Entities::Skins::SkinDisplayController;
using Orvo::CustomUI::AnchoredProgressBarFill;
using Orvo::Localization::LocalizeStringEvent;
using Orvo::StateControls::AMultiStateBehaviour;
using Orvo::StateControls::AToggleableBehaviour;
using Orvo::Timer::ATimerView;

namespace {

constexpr auto LongestTime = std::chrono::hours(24) - std::chrono::minutes(1);  // "23h 59m", the widest text of a countdown

// Returns true for labels whose whole text is known, because they have one and it contains no placeholder.
bool IsKnown(const LocalizeStringEvent& label) {
    return label.GetText() && !label.StringReference().IsEmpty() && label.StringReference().GetLocalizedString().find('{') == std::string::npos;
}

// Shows a hidden object while an instance exists. Elements beside a hidden one are hidden instead, because they are its alternatives.
class Shown {
public:
    explicit Shown(StageObject& object) {
        for (StageObject* ancestor = &object; ancestor->Parent(); ancestor = ancestor->Parent()) {
            if (ancestor->IsActive()) continue;
            for (const auto& sibling : ancestor->Parent()->Children()) Set(*sibling, sibling.get() == ancestor);
        }
    }
    ~Shown() {
        for (StageObject* each : _changedObjects) each->SetActive(!each->IsActive());
    }

private:
    void Set(StageObject& object, bool isActive) {
        if (object.IsActive() == isActive) return;
        object.SetActive(isActive);
        _changedObjects.push_back(&object);
    }

    std::vector<StageObject*> _changedObjects;
};

// Prepares an object whose hooks don't run. Elements that appear with an animation begin with a scale or an opacity of 0.
void Prepare(StageObject& object) {
    if (object.GetComponent<Graphic>()) RectTransform::Of(object);
    if (object.GetTransform().LocalScale().x == 0) object.GetTransform().SetLocalScale(Vector3(1));
    if (auto* group = object.GetComponent<CanvasGroup>()) group->SetAlpha(1);
    if (object.GetComponent<Canvas>() || object.GetComponent<AnchoredProgressBarFill>()) RectTransform::Of(object).Stretch();
    auto* image = object.GetComponent<Image>();
    if (image && !image->ShownSprite() && image->GetColor() == Color::White) image->SetEnabled(false);  // its sprite is set by code
    for (const auto& child : object.Children()) Prepare(*child);
}

// Updates all layout groups. Must be called twice, because some groups need the final size of others.
void UpdateLayouts(StageObject& object) {
    Layout::RebuildNow(object);
    for (const auto& child : object.Children()) UpdateLayouts(*child);
}

// Returns the nearest object around the text that has a background, such as its button.
const StageObject& ElementOf(const Text& text) {
    const StageObject* element = &text.GetObject();
    while (element->Parent() && !element->GetComponent<Image>()) element = element->Parent();
    return *element;
}

// A copy of a template on a screen of its own. None of its hooks run.
class TemplateSearch {
public:
    explicit TemplateSearch(const StageObject& original) : _copy(_screen.AddChild(Copy(original))) {
        RectTransform::Of(_screen).SetSize(Screen::Size());
        _copy.SetName(_copy.Name() + "(Clone)");  // as TemplateOf expects
        Prepare(_copy);
        _copy.ForEachInChildren<AMultiStateBehaviour>(true, [](auto& look) { look.ApplyState(std::string(look.CurrentState())); });
        _copy.ForEachInChildren<AToggleableBehaviour>(true, [](auto& toggle) { toggle.UpdateState(true); });
    }

    std::vector<LongText> Run() {
        auto labels = _copy.GetComponentsInChildren<LocalizeStringEvent>(true);
        for (LocalizeStringEvent* label : labels) LookAt(*label);
        std::erase_if(labels, [](const auto* label) { return !label->GetObject().IsActive(); });  // nothing shows them again
        auto skinDisplays = _copy.GetComponentsInChildren<SkinDisplayController>(true);
        auto shardDisplays = _copy.GetComponentsInChildren<GachaSkinCurrencyDisplay>(true);
        if (!skinDisplays.empty() || !shardDisplays.empty()) {
            for (const auto& skin : SkinDefinitionTranslator::Instance()->GetDefinitions()) {
                for (SkinDisplayController* display : skinDisplays) display->DisplayData({.Definition = skin});
                for (GachaSkinCurrencyDisplay* display : shardDisplays) display->DisplayAmount(As<AGachaSkinDefinition>(skin.Get()), 1);
                for (LocalizeStringEvent* label : labels) LookAt(*label);
            }
        }
        for (ATimerView* timer : _copy.GetComponentsInChildren<ATimerView>(true)) {
            timer->ShowTime(LongestTime);
            if (timer->GetText()) LookAt(*timer->GetText());
        }
        return std::move(_longTexts);
    }

private:
    // Looks at the text of a label if it wasn't looked at before.
    void LookAt(LocalizeStringEvent& label) {
        if (!IsKnown(label)) return;
        label.OnLocalize();
        if (_seen.emplace(label.GetText(), label.GetText()->GetText()).second) LookAt(*label.GetText());
    }
    void LookAt(const Text& text) {
        Shown shown(text.GetObject());
        UpdateLayouts(_copy);
        UpdateLayouts(_copy);
        std::string problem = MissingSpaceOf(text);
        const StageObject& element = ElementOf(text);
        DrawnInterface drawn(element);
        if (!element.GetComponent<Selectable>()) drawn.KeepOnly(text.GetObject());  // panels also contain alternatives to the text
        for (const CrowdedText& crowded : FindCrowdedTexts(element, drawn)) {
            if (crowded.text == &text && problem.empty()) problem = crowded.problem;
        }
        if (problem.empty()) return;
        _longTexts.push_back({PathIn(_copy, text.GetObject()), fmt::format("'{}' {}", text.GetText(), problem), TemplateOf(text.GetObject())});
    }

    StageObject _screen{"Screen"};
    StageObject& _copy;
    std::set<std::pair<const Text*, std::string>> _seen;
    std::vector<LongText> _longTexts;
};

}  // namespace

std::vector<LongText> FindLongTexts(const StageObject& original) { return TemplateSearch(original).Run(); }

}  // namespace App
