#pragma once

#include "framework/ui/window/WindowController.h"

namespace Entities::Features {

class FeatureDefinition;

// Refers to the feature that a window belongs to.
class VisitedFeature {
public:
    static void Describe(Engine::TypeBuilder<VisitedFeature>& type);
    void RecordVisit() const;

private:
    Engine::Ref<FeatureDefinition> _featureDefinition;
};

// The base of a feature's window. Each opening is recorded as a visit to the feature. Overrides of PrepareToOpenWindow must call the base first.
template <class TContext = void>
class FeatureWindowController : public Orvo::View::WindowController<TContext> {
public:
    static void Describe(auto& type) {
        type.template Base<Orvo::View::BaseWindowController>();
        type.template Field<&FeatureWindowController::_feature>().FormerName("featureDefinition");
    }

protected:
    using Context = typename Orvo::View::WindowController<TContext>::Context;
    void PrepareToOpenWindow(Context& context) override {
        Orvo::View::WindowController<TContext>::PrepareToOpenWindow(context);
        _feature.RecordVisit();
    }

private:
    VisitedFeature _feature;
};

template <>
class FeatureWindowController<void> : public Orvo::View::WindowController<> {
public:
    static void Describe(Engine::TypeBuilder<FeatureWindowController>& type);

protected:
    void PrepareToOpenWindow() override {
        WindowController::PrepareToOpenWindow();
        _feature.RecordVisit();
    }

private:
    VisitedFeature _feature;
};

}  // namespace Entities::Features
