#pragma once

#include "framework/core/collections/SerializableDictionary.h"
#include "framework/core/definitions/AUniqueDefinition.h"
#include "framework/core/localization/LocalizedString.h"
#include "framework/ui/window/IInfoBubbleDefinition.h"

namespace Orvo::InfoBubbles {

// How the bubbles of one kind look and behave.
class InfoBubbleDefinition : public Data::AUniqueDefinition, public IInfoBubbleDefinition {
public:
    static void Describe(Engine::TypeBuilder<InfoBubbleDefinition>& type);

    ABaseInfoBubbleController* Prefab() const override { return _prefab.Get(); }
    bool HideAfterTime() const override { return _hideAfterTime; }
    InfoBubbleCloseOnDeselectTiming CloseOnDeselect() const override { return _closeOnDeselect; }
    float ShowDuration() const override { return _showDuration; }

private:
    Engine::Ref<ABaseInfoBubbleController> _prefab;
    bool _hideAfterTime = false;
    InfoBubbleCloseOnDeselectTiming _closeOnDeselect = InfoBubbleCloseOnDeselectTiming::OnPointerUp;
    float _showDuration = 2;
};

// One with its texts.
class SimpleInfoBubbleDefinition : public InfoBubbleDefinition {
public:
    static void Describe(Engine::TypeBuilder<SimpleInfoBubbleDefinition>& type);

    const Localization::EngineLocalizedString& Title() const { return _title; }
    const Localization::EngineLocalizedString& Description() const { return _description; }

private:
    Localization::EngineLocalizedString _title;
    Localization::EngineLocalizedString _description;
};

// Made by the game for a single bubble, on top of a definition of the designers. Without one there is nothing to show.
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

// Adds what only the running game knows.
template <class TData, class TDefinition = InfoBubbleDefinition>
class RuntimeInfoBubbleDefinition : public ARuntimeInfoBubbleDefinition<TDefinition> {
public:
    explicit RuntimeInfoBubbleDefinition(const TDefinition* baseDefinition, TData data = {})
        : ARuntimeInfoBubbleDefinition<TDefinition>(baseDefinition), _data(std::move(data)) {}
    const TData& Data() const { return _data; }

private:
    TData _data;
};

// Values for the placeholders of the bubble's texts.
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
