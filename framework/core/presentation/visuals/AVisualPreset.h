#pragma once

#include "engine/content/AssetReference.h"
#include "engine/objects/Names.h"
#include "framework/core/presentation/visuals/VisualIDs.h"

namespace Orvo::VisualPresets {

// Refers to a value of any type inside a preset, or to nothing. Only valid during the call that it is passed to.
class VisualValue {
public:
    VisualValue() = default;
    template <class T>
    explicit VisualValue(const T& value) : _type(&typeid(T)), _address(&value) {}

    explicit operator bool() const { return _address; }
    template <class T>
    const T* As() const {
        return _type && *_type == typeid(T) ? static_cast<const T*>(_address) : nullptr;
    }

private:
    const std::type_info* _type = nullptr;
    const void* _address = nullptr;
};

class IVisualPreset {
public:
    virtual ~IVisualPreset() = default;

    virtual int SortOrder() const = 0;  // presets with a lower number come first in a bundle
    virtual std::size_t ElementsCount() const = 0;
    virtual void ClearElements() = 0;

    // Return the value that is assigned to the ID, or an empty VisualValue if the preset doesn't contain the ID.
    virtual VisualValue TryGet(const ABaseVisualID* visualID) const = 0;
    virtual VisualValue TryGetValueByUniqueID(std::string_view uniqueID) const = 0;
    // Assigns value to visualID. Returns false if the ID or the value has another type than this preset, if the value is an empty reference, or if
    // the preset refers to assets by key.
    virtual bool TrySet(ABaseVisualID* visualID, const VisualValue& value) = 0;
};

// Assigns values to visual IDs of one kind. In saves, "$type" is the name of the class, unless the class defines another SaveName:
//
//     class ColorVisualPreset : public AVisualPreset<ColorVisualID, Engine::Color, 20> {};
template <class TVisualID, class TPreset, int Order>
class AVisualPreset : public IVisualPreset {
public:
    using Value = TPreset;
    // True if the values are references to assets, which are loaded when they are shown. Only designers can set those.
    static constexpr bool IsAsync = std::is_base_of_v<Engine::AnyAssetReference, TPreset>;
    struct Element {
        Engine::Ref<TVisualID> VisualId;
        TPreset PresetValue{};

        static void Describe(Engine::TypeBuilder<Element>& type) {
            type.Field("id", &Element::VisualId).FormerName("visualId");
            type.Field("value", &Element::PresetValue).FormerName("presetValue");
            type.Saved("Id", &Element::VisualId);
            type.Saved("Val", &Element::PresetValue);
        }
    };
    template <class Kind>
    static void Describe(Engine::TypeBuilder<Kind>& type) {
        if constexpr (requires { Kind::SaveName; }) type.SaveName(Kind::SaveName);
        else type.SaveName(Engine::ShortName(typeid(Kind)));
        type.template Field<&Kind::Elements>();
        if constexpr (!IsAsync) type.Saved("Elems", &Kind::Elements);
    }

    int SortOrder() const override { return Order; }
    std::size_t ElementsCount() const override { return Elements.size(); }
    void ClearElements() override { Elements.clear(); }

    const TPreset* Find(const ABaseVisualID* visualID) const {
        return ValueOf(Elements, [&](const Element& element) { return element.VisualId.Get() == visualID; });
    }
    const TPreset* Find(std::string_view uniqueID) const {
        return ValueOf(Elements, [&](const Element& element) { return element.VisualId && element.VisualId->UniqueID() == uniqueID; });
    }
    void Set(TVisualID* visualID, TPreset value) {
        TPreset* present = ValueOf(Elements, [&](const Element& element) { return element.VisualId.Get() == visualID; });
        if (present) *present = std::move(value);
        else Elements.push_back({visualID, std::move(value)});
    }

    VisualValue TryGet(const ABaseVisualID* visualID) const override { return AsAny(Find(visualID)); }
    VisualValue TryGetValueByUniqueID(std::string_view uniqueID) const override { return AsAny(Find(uniqueID)); }
    bool TrySet(ABaseVisualID* visualID, const VisualValue& value) override {
        auto* fitting = Engine::As<TVisualID>(visualID);
        const TPreset* preset = value.As<TPreset>();
        if (IsAsync || !fitting || !preset) return false;
        if (!IsSet(*preset)) return false;
        Set(fitting, *preset);
        return true;
    }
    // Returns the first value that isn't an empty reference, or null.
    const TPreset* TryGetFirstPresetValue() const {
        return ValueOf(Elements, [](const Element& element) { return IsSet(element.PresetValue); });
    }

    std::vector<Element> Elements;  // the visual IDs and their values

private:
    static bool IsSet(const TPreset& value) {
        if constexpr (requires { value.WasSet(); }) return static_cast<bool>(value);
        else return true;
    }
    static auto ValueOf(auto& elements, auto matches) {
        auto found = std::find_if(elements.begin(), elements.end(), matches);
        return found == elements.end() ? nullptr : &found->PresetValue;
    }
    static VisualValue AsAny(const TPreset* value) { return value ? VisualValue(*value) : VisualValue(); }
};

}  // namespace Orvo::VisualPresets
