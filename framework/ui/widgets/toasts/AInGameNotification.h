#pragma once

#include "engine/math/Color.h"
#include "framework/core/events/IEvent.h"
#include "framework/core/localization/UniversalTranslation.h"

namespace Orvo::CustomUI::InGameNotifications {

class InGameNotificationView;

// The content of a toast.
class AInGameNotification {
public:
    virtual ~AInGameNotification() = default;
    virtual void Apply(InGameNotificationView& view) const = 0;
};

// The content of a toast with a single line of text.
class InGameInfoNotification : public AInGameNotification {
public:
    using Text = Localization::ConditionalLocalizedString;

    explicit InGameInfoNotification(Text infoText, Engine::Ref<Engine::Sprite> icon = {}) : _infoText(std::move(infoText)), _icon(icon) {}
    void Apply(InGameNotificationView& view) const override;

private:
    Text _infoText;
    Engine::Ref<Engine::Sprite> _icon;
};

// The content of a toast with a title and a description.
class InGameNotification : public AInGameNotification {
public:
    using Text = Localization::ConditionalLocalizedString;

    InGameNotification(Text titleText, Text descriptionText, const Engine::Color& titleColor = {}, Engine::Ref<Engine::Sprite> icon = {})
        : _titleText(std::move(titleText)), _descriptionText(std::move(descriptionText)), _titleColor(titleColor), _icon(icon) {}
    void Apply(InGameNotificationView& view) const override;

private:
    Text _titleText;
    Text _descriptionText;
    Engine::Color _titleColor;
    Engine::Ref<Engine::Sprite> _icon;
};

// Shows a toast when it is published. Without a title, the toast has a single line.
struct CustomNotificationEvent : Core::IEvent {
    std::string InfoText;
    Engine::Ref<Engine::Sprite> Icon;
    std::string TitleText;
    Engine::Color TitleColor;
};
// Shows a toast when it is published. InfoText and TitleText are localization terms, and LocalizeParams are the parameters for both. Without a title,
// the toast has a single line.
struct CustomLocalizedNotificationEvent : Core::IEvent {
    std::string InfoText;
    Engine::Ref<Engine::Sprite> Icon;
    std::vector<Localization::LocalizeParam> LocalizeParams;
    std::string TitleText;
    Engine::Color TitleColor;
};
struct CustomUniversalNotificationEvent : Core::IEvent {
    Localization::EngineLocalizedString Translation;
    Engine::Ref<Engine::Sprite> Icon;
};

void ShowToast(const Localization::EngineLocalizedString& words);

}  // namespace Orvo::CustomUI::InGameNotifications
