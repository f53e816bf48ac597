/*
 * Reports to the FeaturesManager that the player has visited a feature. VisitedFeature holds the
 * reference and does the reporting, so that the window controller and the button below can share
 * it as a field. The button reports on each click.
 */
#include "framework/ui/features/FeatureWindowController.h"

#include "engine/types/Type.h"
#include "engine/ui/Button.h"
#include "framework/stats/features/FeatureDefinition.h"
#include "framework/stats/features/FeaturesManager.h"

namespace Entities::Features {

void VisitedFeature::RecordVisit() const {
    auto* features = Orvo::Core::AGame::Service<FeaturesManager>();
    // The feature is optional: if none is assigned, or there is no manager, the visit is silently
    // skipped.
    if (features && _featureDefinition) features->RecordFeatureVisit(*_featureDefinition);
}

void VisitedFeature::Describe(Engine::TypeBuilder<VisitedFeature>& type) { type.OnlyField(&VisitedFeature::_featureDefinition); }

// Records a visit when the player touches the button. For features without a window of their own, such as a part of the shop.
class FeatureVisitButton : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<FeatureVisitButton>& type) { type.Field<&FeatureVisitButton::_feature>(); }

protected:
    void OnCreate() override {
        Component::OnCreate();
        // Needs a button on the same object; without one the component does nothing. Repeated
        // clicks are passed on unfiltered, so it is up to the manager to deal with them.
        if (auto* button = GetComponent<Engine::Button>()) button->Clicked.AddListener({this, [this] { _feature.RecordVisit(); }});
    }

private:
    VisitedFeature _feature;
};

void FeatureWindowController<>::Describe(Engine::TypeBuilder<FeatureWindowController>& type) {
    type.FormerName("FeatureWindowController").Base<BaseWindowController>();
    type.Field<&FeatureWindowController::_feature>().FormerName("featureDefinition");
}
static const Engine::Described<FeatureWindowController<>> described;

}  // namespace Entities::Features
