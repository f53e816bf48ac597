#pragma once

#include "framework/core/presentation/visuals/VisualPresetBundle.h"
#include "framework/core/presentation/visuals/VisualPresets.h"
#include "framework/core/presentation/visuals/VisualSwitchers.h"
#include "framework/ui/widgets/atomic/AtomicDisplays.h"

// Shows how a thing looks by its visual presets.
namespace Orvo::CustomUI {

class IVisualPresetBundleSource {
public:
    virtual ~IVisualPresetBundleSource() = default;
    virtual const VisualPresets::VisualPresetBundle* GetVisualPresetBundle() const = 0;
};

// Has a preset of one kind. A thing may have several, so each kind asks for its own under another name.
template <class TPreset>
class IVisualPresetSource {
public:
    virtual ~IVisualPresetSource() = default;
    virtual const TPreset* Preset() const = 0;
};

class ISpritePresetSource : public IVisualPresetSource<VisualPresets::SpriteVisualPreset> {
public:
    virtual const VisualPresets::SpriteVisualPreset* SpritePreset() const = 0;
    const VisualPresets::SpriteVisualPreset* Preset() const final { return SpritePreset(); }
};
class ILocalizationPresetSource : public IVisualPresetSource<VisualPresets::LocalizedStringVisualPreset> {
public:
    virtual const VisualPresets::LocalizedStringVisualPreset* LocalizedStringPreset() const = 0;
    const VisualPresets::LocalizedStringVisualPreset* Preset() const final { return LocalizedStringPreset(); }
};
class IColorPresetSource : public IVisualPresetSource<VisualPresets::ColorVisualPreset> {
public:
    virtual const VisualPresets::ColorVisualPreset* ColorPreset() const = 0;
    const VisualPresets::ColorVisualPreset* Preset() const final { return ColorPreset(); }
};

// Takes its preset from a source of just that, or else out of a bundle.
template <class TPreset>
class AChildVisualPresetAtomicDisplay : public View::AViewBehaviour, public IAtomicDisplay {
public:
    bool CanDisplay(const Core::Param& target) const override {
        return target.Get<IVisualPresetSource<TPreset>>() || target.Get<IVisualPresetBundleSource>();
    }
    void DisplayObject(const Core::Param& target) override {
        if (const TPreset* preset = PresetOf(target)) DisplayTargetPreset(*preset);
    }

protected:
    virtual void DisplayTargetPreset(const TPreset& preset) = 0;

private:
    static const TPreset* PresetOf(const Core::Param& target) {
        if (const auto* source = target.Get<IVisualPresetSource<TPreset>>()) return source->Preset();
        const auto* source = target.Get<IVisualPresetBundleSource>();
        const VisualPresets::VisualPresetBundle* bundle = source ? source->GetVisualPresetBundle() : nullptr;
        return bundle ? bundle->TryGetPreset<TPreset>() : nullptr;
    }
};

template <class TPreset, class TSwitcher>
class PresetAtomicUI : public AChildVisualPresetAtomicDisplay<TPreset> {
public:
    template <class Kind>
    static void Describe(Engine::TypeBuilder<Kind>& type) {
        type.template Base<View::AViewBehaviour>();
        type.template Field<&Kind::_switcher>();
    }

protected:
    void DisplayTargetPreset(const TPreset& preset) override { _switcher.ApplyPreset(preset); }
    TSwitcher _switcher;
};

class SpritePresetAtomicUI : public PresetAtomicUI<VisualPresets::SpriteVisualPreset, VisualPresets::SpriteVisualSwitcher> {};
class LocalizationPresetAtomicUI
    : public PresetAtomicUI<VisualPresets::LocalizedStringVisualPreset, VisualPresets::LocalizedStringVisualSwitcher> {};
class ColorPresetAtomicUI : public PresetAtomicUI<VisualPresets::ColorVisualPreset, VisualPresets::ColorVisualSwitcher> {};

// Shows everything that a bundle has.
class VisualPresetBundleAtomicUI : public AChildAtomicDisplay<IVisualPresetBundleSource> {
public:
    static void Describe(Engine::TypeBuilder<VisualPresetBundleAtomicUI>& type);

protected:
    void DisplayTargetType(IVisualPresetBundleSource& target) override { _switchers.ApplyPresets(target.GetVisualPresetBundle()); }

private:
    VisualPresets::VisualSwitcherBundle _switchers;
};

}  // namespace Orvo::CustomUI
