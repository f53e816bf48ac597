/*
 * Finds a sprite, text or colour preset in an object and hands it to a switcher. DisplayObject
 * looks the preset up, and a preset that was found goes through DisplayTargetPreset to the
 * switcher. The lookup accepts both objects with a preset of their own and objects that only have
 * a bundle.
 */
#pragma once

#include "framework/core/presentation/visuals/VisualPresetBundle.h"
#include "framework/core/presentation/visuals/VisualPresets.h"
#include "framework/core/presentation/visuals/VisualSwitchers.h"
#include "framework/ui/widgets/atomic/AtomicDisplays.h"

namespace Orvo::CustomUI {

// An object with a bundle of visual presets.
class IVisualPresetBundleSource {
public:
    virtual ~IVisualPresetBundleSource() = default;
    virtual const VisualPresets::VisualPresetBundle* GetVisualPresetBundle() const = 0;
};

// An object with a single visual preset. Each type of preset has its own subclass, because an object can implement several of them.
template <class TPreset>
class IVisualPresetSource {
public:
    virtual ~IVisualPresetSource() = default;
    virtual const TPreset* Preset() const = 0;
};

class ISpritePresetSource : public IVisualPresetSource<VisualPresets::SpriteVisualPreset> {
public:
    // Needs its own name because an object with several sources couldn't override each Preset()
    // separately: those methods differ only in their return type.
    virtual const VisualPresets::SpriteVisualPreset* SpritePreset() const = 0;
    // Callers that know only the base template get the preset through this method. It is final, so
    // implementers override SpritePreset instead.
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

// Shows a visual preset of the displayed object. Uses the object's own preset of type TPreset if it has one, otherwise the first match in its bundle.
template <class TPreset>
class AChildVisualPresetAtomicDisplay : public View::AViewBehaviour, public IAtomicDisplay {
public:
    bool CanDisplay(const Core::Param& target) const override {
        // True means that the object is a suitable source, not that it has a preset. A source can
        // still return null, and then DisplayObject shows nothing.
        return target.Get<IVisualPresetSource<TPreset>>() || target.Get<IVisualPresetBundleSource>();
    }
    void DisplayObject(const Core::Param& target) override {
        // Without a preset nothing is called, so what was shown before stays.
        if (const TPreset* preset = PresetOf(target)) DisplayTargetPreset(*preset);
    }

protected:
    virtual void DisplayTargetPreset(const TPreset& preset) = 0;

private:
    static const TPreset* PresetOf(const Core::Param& target) {
        // A source of this type decides alone: if its Preset() is null, the bundle isn't searched,
        // even if the object has one.
        if (const auto* source = target.Get<IVisualPresetSource<TPreset>>()) return source->Preset();
        const auto* source = target.Get<IVisualPresetBundleSource>();
        const VisualPresets::VisualPresetBundle* bundle = source ? source->GetVisualPresetBundle() : nullptr;
        // Null if the object has no bundle source or the source has no bundle, so callers need
        // only one check.
        return bundle ? bundle->TryGetPreset<TPreset>() : nullptr;
    }
};

// TPreset selects what is looked up in the object, and TSwitcher applies it. The switcher must
// have an ApplyPreset that accepts a TPreset.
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

// For an ISpritePresetSource, the lookup calls Preset(), which returns SpritePreset(), and the
// result goes to the sprite switcher.
class SpritePresetAtomicUI : public PresetAtomicUI<VisualPresets::SpriteVisualPreset, VisualPresets::SpriteVisualSwitcher> {};
class LocalizationPresetAtomicUI : public PresetAtomicUI<VisualPresets::LocalizedStringVisualPreset, VisualPresets::LocalizedStringVisualSwitcher> {};
class ColorPresetAtomicUI : public PresetAtomicUI<VisualPresets::ColorVisualPreset, VisualPresets::ColorVisualSwitcher> {};

}  // namespace Orvo::CustomUI
