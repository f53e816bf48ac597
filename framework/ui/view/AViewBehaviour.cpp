/*
 * Describes the link fields of simple views to the engine and checks that a view with the Manual
 * link type is listed by its parent.
 */
#include "framework/ui/view/AViewBehaviour.h"

#include "engine/content/AssetReview.h"
#include "engine/types/Type.h"

namespace Orvo::View {

void ParentLink::Describe(Engine::TypeBuilder<ParentLink>& type) { type.Fields<&ParentLink::type, &ParentLink::relinkOnParentChange>(); }

void AViewBehaviour::Describe(Engine::TypeBuilder<AViewBehaviour>& type) { type.Field<&AViewBehaviour::_link>(); }

static const Engine::Reviewed<AViewBehaviour> reviewed([](const AViewBehaviour& view, Engine::AssetReview& review) {
    // Only Manual views depend on the parent's list, so for the other link types parent stays null
    // and nothing is reported.
    IParentViewBehaviour* parent = view.LinkType() == ViewBehaviourLinkType::Manual ? view.GetParentViewBehaviour() : nullptr;
    if (parent && !Engine::Holds(parent->ManualChildViewBehaviours(), static_cast<const ABaseViewBehaviour*>(&view)))
        review.Report("The view is never shown. Add it to the manualChildren of its parent.", view.GetObject().Path().substr(1));
});

}  // namespace Orvo::View
