#pragma once

#include "framework/core/Fwd.h"
#include "framework/core/game/AServiceManager.h"
#include "framework/core/localization/LocalizedString.h"
#include "framework/core/pools/PooledObjects.h"

namespace Entities::Global {

// A short message above all other UI. It disappears automatically.
class MessageController : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<MessageController>& type);
    void SetTitle(std::string text);
    void SetDescription(std::string text);
    void SetColor(const Engine::Color& color);
    void SetIcon(Engine::Sprite* icon);
    // Sets the width to that of the current text, up to maxWidth. Does nothing if there is no _body.
    void FitWidth(float maxWidth);
    // Plays the animation after delay seconds. Ends when the animation has ended.
    Engine::Task<> Animate(float delay);

private:
    Engine::Ref<Orvo::Tweening::TweenAnimationController> _tweenAnimation;
    Engine::Ref<Engine::Text> _titleText;
    Engine::Ref<Engine::Text> _desc;
    Engine::Ref<Engine::Image> _icon;
    Engine::Ref<Orvo::StateControls::AToggleableBehaviour> _hasIconToggle;
    Engine::Ref<Engine::StageObject> _body;
};

struct Message {
    std::string Title;
    std::string Description;
    Engine::Color Color{1, 1, 1, 1};
    Engine::Sprite* Icon = nullptr;
    float Delay = 0;
    float Size = 1;
};

// Shows short messages, either at the position of an object or in the middle of the screen.
class MessagesManager : public Orvo::Core::AServiceManager<MessagesManager> {
public:
    static void Describe(Engine::TypeBuilder<MessagesManager>& type);

    void SpawnHintPopupMessage(Message message, const Engine::StageObject& place);
    void SpawnHintMessageBig(Message message);
    enum class Kind { Plain, Warning, Success };
    // Shows a short message at the position of place, with an icon for Warning and Success. Does nothing if text is empty, or if this service doesn't
    // exist.
    static void Show(const Orvo::Localization::EngineLocalizedString& text, const Engine::StageObject& place, Kind kind = Kind::Plain,
                     const Engine::Color& color = {1, 1, 1, 1});

    const Engine::Color& ColorNegative() const { return _colorNegative; }
    Engine::Sprite* WarningIcon() const { return _warningIcon.Get(); }
    Engine::Sprite* CheckmarkIcon() const { return _checkmarkIcon.Get(); }

protected:
    void OnCreate() override;

private:
    Engine::Task<> Show(Orvo::Utils::PooledObjects& pool, Message message, Engine::Vector2 position);

    Engine::Ref<Engine::StageObject> _hintPrefab;
    Engine::Ref<Engine::StageObject> _bigPrefab;
    Engine::Color _colorNegative{1, 0.45f, 0.42f, 1};
    Engine::Ref<Engine::Sprite> _warningIcon, _checkmarkIcon;
    Orvo::Utils::PooledObjects _hints, _bigMessages;
};

}  // namespace Entities::Global
