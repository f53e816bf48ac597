#pragma once

#include "framework/core/collections/SerializableDictionary.h"
#include "framework/core/definitions/AUniqueDefinition.h"
#include "framework/core/localization/LocalizedString.h"
#include "framework/ui/window/IInfoBubbleDefinition.h"

namespace Orvo::InfoBubbles {

// Defines the look and the behaviour of a type of bubble.
class InfoBubbleDefinition : public Data::AUniqueDefinition, public IInfoBubbleDefinition {
public:
    static void Describe(Engine::TypeBuilder<InfoBubbleDefinition>& type);

    ABaseInfoBubbleController* Prefab() const override { return _prefab.Get(); }
    bool HideAfterTime() const override { return _hideAfterTime; }
    InfoBubbleCloseOnDeselectTiming CloseOnDeselect() const override { return _closeOnDeselect; }
    float ShowDuration() const override { return _showDuration; }

private:
    Engine::Ref<ABaseInfoBubbleController> _prefab;  // the template of the bubble
    bool _hideAfterTime = false;                     // hides the bubble after showDuration
    // Whether touching or releasing the screen closes the bubble.
    InfoBubbleCloseOnDeselectTiming _closeOnDeselect = InfoBubbleCloseOnDeselectTiming::OnPointerUp;
    float _showDuration = 2;  // seconds
};

// A definition with a fixed title and description.
class SimpleInfoBubbleDefinition : public InfoBubbleDefinition {
public:
    static void Describe(Engine::TypeBuilder<SimpleInfoBubbleDefinition>& type);

    const Localization::EngineLocalizedString& Title() const { return _title; }
    const Localization::EngineLocalizedString& Description() const { return _description; }

private:
    Localization::EngineLocalizedString _title;
    Localization::EngineLocalizedString _description;
};

// A definition that is created at runtime for a single bubble, based on one in content. Without a base definition, no bubble is shown.
class ABaseRuntimeInfoBubbleDefinition : public Engine::Tracked, public IInfoBubbleDefinition {
public:
    ABaseInfoBubbleController* Prefab() const override;
    bool HideAfterTime() const override;
    InfoBubbleCloseOnDeselectTiming CloseOnDeselect() const override;
    float ShowDuration() const override;

protected:
    explicit ABaseRuntimeInfoBubbleDefinition(const InfoBubbleDefinition* baseDefinition) : _baseDefinition(baseDefinition) {}
    Engine::Ref<const InfoBubbleDefinition> _baseDefinition;
};

template <class TDefinition = InfoBubbleDefinition>
class ARuntimeInfoBubbleDefinition : public ABaseRuntimeInfoBubbleDefinition {
public:
    const TDefinition* BaseDefinition() const { return static_cast<const TDefinition*>(_baseDefinition.Get()); }

protected:
    explicit ARuntimeInfoBubbleDefinition(const TDefinition* baseDefinition) : ABaseRuntimeInfoBubbleDefinition(baseDefinition) {}
};

// A runtime definition that also contains the data for its bubble.
template <class TData, class TDefinition = InfoBubbleDefinition>
class RuntimeInfoBubbleDefinition : public ARuntimeInfoBubbleDefinition<TDefinition> {
public:
    explicit RuntimeInfoBubbleDefinition(const TDefinition* baseDefinition, TData data = {})
        : ARuntimeInfoBubbleDefinition<TDefinition>(baseDefinition), _data(std::move(data)) {}
    const TData& Data() const { return _data; }

private:
    TData _data;
};

// The parameters for the texts of a bubble.
class UniversalInfoBubbleData {
public:
    using ParameterTable = Utils::SerializableDictionary<std::string, std::string>;
    static void Describe(Engine::TypeBuilder<UniversalInfoBubbleData>& type);

    void AddParameter(const std::string& key, std::string value) { Parameters[key] = std::move(value); }
    void RemoveParameter(const std::string& key) { Parameters.erase(key); }

    ParameterTable Parameters;
};

using UniversalInfoBubbleDefinition = RuntimeInfoBubbleDefinition<UniversalInfoBubbleData, SimpleInfoBubbleDefinition>;

}  // namespace Orvo::InfoBubbles
