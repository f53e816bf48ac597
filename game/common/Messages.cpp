/*
 * Shows short messages to the player and puts their objects back into a pool afterwards. Both ways
 * of spawning a message end in the private Show, which takes an object from one of two pools,
 * fills it through its MessageController, places it, waits for its animation and recycles it.
 * Hints appear at an object, big messages in the middle of the screen. Two components at the end
 * use this service: one reacts to a missing video ad, the other to a button click.
 */
#include "game/common/Messages.h"

#include "engine/Screen.h"
#include "engine/draw/Camera.h"
#include "engine/draw/Sprite.h"
#include "engine/input/EventSystem.h"
#include "engine/types/Type.h"
#include "engine/ui/Button.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "framework/core/events/EventAggregator.h"
#include "framework/core/presentation/AToggleableBehaviour.h"
#include "framework/core/presentation/tweens/ATweenAnimationPlayer.h"
#include "framework/core/text/Debug.h"
#include "services/ads/WatchVideo.h"

namespace Entities::Global {

using Engine::RectTransform;
using Engine::Vector2;
using Orvo::Adverts::EventVideoMissing;
using Orvo::Core::AGame;

void MessageController::SetTitle(std::string text) {
    if (_titleText) _titleText->SetText(std::move(text));
}

void MessageController::SetDescription(std::string text) {
    if (_desc) _desc->SetText(std::move(text));
}

void MessageController::SetColor(const Engine::Color& color) {
    if (_titleText) _titleText->SetColor(color);
}

// A null icon is assigned too, because the object is reused and would otherwise keep the icon of
// an earlier message.
void MessageController::SetIcon(Engine::Sprite* icon) {
    if (_icon) _icon->SetSprite(icon);
    if (_hasIconToggle) _hasIconToggle->SetState(icon != nullptr);
}

void MessageController::FitWidth(float maxWidth) {
    if (!_body) return;
    // The text was changed just before, so the layout must be computed again, or PreferredSize
    // could still give the width of the previous text.
    Engine::Layout::RebuildNow(*_body);
    RectTransform::Of(GetObject())
        .SetSizeAlong(Engine::Axis::Horizontal, std::min(Engine::Layout::PreferredSize(*_body, Engine::Axis::Horizontal), maxWidth));
}

Engine::Task<> MessageController::Animate(float delay) {
    // Rewinds before the delay, so that a reused message doesn't wait in the state in which its
    // last animation ended.
    if (_tweenAnimation) _tweenAnimation->Rewind();
    if (delay > 0) co_await Engine::UnscaledSeconds(delay);
    if (_tweenAnimation) co_await _tweenAnimation->PlayAsync();
}

void MessagesManager::OnCreate() {
    AServiceManager::OnCreate();
    if (_hintPrefab) _hints.Initialize("hint", *_hintPrefab, 2, false, &GetObject());
    if (_bigPrefab) _bigMessages.Initialize("message", *_bigPrefab, 1, false, &GetObject());
}

// Returns the screen position of place, or nothing if place isn't a UI element and has no camera.
// For a UI element this is its middle, the average of two opposite corners: (100, 200) and (300,
// 260) give (200, 230). Without a camera, the coordinates of a UI element already count as screen
// coordinates.
static std::optional<Vector2> OnScreen(const Engine::StageObject& place) {
    const Engine::Camera* camera = Engine::Canvas::CameraOf(place);
    auto* element = Engine::As<RectTransform>(&place.GetTransform());
    if (!element) return camera ? std::optional(Vector2(camera->WorldToScreen(place.GetTransform().Position()))) : std::nullopt;
    auto corners = element->WorldCorners();
    Engine::Vector3 middle = (corners[0] + corners[2]) / 2.f;
    return Vector2(camera ? camera->WorldToScreen(middle) : middle);
}

void MessagesManager::SpawnHintPopupMessage(Message message, const Engine::StageObject& place) {
    std::optional<Vector2> point = OnScreen(place);
    if (!point) return Debug::LogError("Unable to translate position to window space", this);
    Show(_hints, std::move(message), *point);
}

void MessagesManager::Show(const Orvo::Localization::EngineLocalizedString& text, const Engine::StageObject& place, Kind kind,
                           const Engine::Color& color) {
    auto* messages = AGame::Service<MessagesManager>();
    if (!messages || text.IsEmpty()) return;
    auto* icon = kind == Kind::Warning ? messages->WarningIcon() : kind == Kind::Success ? messages->CheckmarkIcon() : nullptr;
    messages->SpawnHintPopupMessage({.Title = text, .Color = color, .Icon = icon}, place);
}

void MessagesManager::SpawnHintMessageBig(Message message) { Show(_bigMessages, std::move(message), Engine::Screen::Size() / 2.f); }

Engine::Task<> MessagesManager::Show(Orvo::Utils::PooledObjects& pool, Message message, Vector2 place) {
    constexpr float Margin = 24;
    std::optional<Vector2> position = RectTransform::Of(GetObject()).ScreenToLocal(place);
    if (!position) co_return;
    Engine::Ref<Engine::StageObject> object = &pool.TakeOut(&GetObject(), false);
    auto& controller = *object->GetComponent<MessageController>();
    controller.SetTitle(std::move(message.Title));
    controller.SetDescription(std::move(message.Description));
    controller.SetColor(message.Color);
    controller.SetIcon(message.Icon);
    // Moves the message horizontally so that all of it is on the screen.
    float width = RectTransform::Of(GetObject()).Size().x - 2 * Margin;
    // The scale set below also enlarges the width, so the limit is divided by it: if the parent is
    // 1000 wide, 952 remain between the margins, and a message of size 2 may be 476 wide.
    controller.FitWidth(width / message.Size);
    // In the same parent, a message 352 wide at size 1 gets (952 - 352) / 2 = 300, so x = 450
    // becomes 300. A message wider than the space gets 0 and is centered; a negative value would
    // give std::clamp a lower bound above the upper one, which is undefined.
    float maxOffset = std::max((width - RectTransform::Of(*object).Size().x * message.Size) / 2, 0.f);
    position->x = std::clamp(position->x, -maxOffset, maxOffset);
    object->GetTransform().SetLocalPosition(Engine::Vector3(*position, 0));
    object->GetTransform().SetLocalScale(Engine::Vector3(message.Size));
    co_await controller.Animate(message.Delay);
    // The object can be destroyed while the animation plays, and then there is nothing to recycle.
    if (object) pool.Recycle(*object);
}

// Shows a message if the player wants to watch a video ad and none is available.
class NoVideoMessage : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<NoVideoMessage>& type) { type.Field<&NoVideoMessage::_text>(); }

protected:
    void OnCreate() override { AGame::GlobalEventAggregator().Register<EventVideoMissing>({this, &NoVideoMessage::Show}); }

private:
    void Show() {
        auto* messages = AGame::Service<MessagesManager>();
        if (!messages) return;
        Message message{.Title = _text, .Color = messages->ColorNegative()};
        // Appears at the selected object, or in the middle of the screen if nothing is selected.
        if (auto* touched = Engine::EventSystem::Selected()) messages->SpawnHintPopupMessage(std::move(message), *touched);
        else messages->SpawnHintMessageBig(std::move(message));
    }

    Orvo::Localization::EngineLocalizedString _text;
};

// Shows its own message when its button is clicked: the title as a hint at this object, or title
// and description as a big message if _showDescription is set.
class SpawnMessageButton : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<SpawnMessageButton>& type) {
        type.Fields<&SpawnMessageButton::_button, &SpawnMessageButton::_title, &SpawnMessageButton::_description,
                    &SpawnMessageButton::_showDescription>();
    }

protected:
    void OnCreate() override {
        if (_button) _button->Clicked.AddListener({this, &SpawnMessageButton::OnClicked});
    }

private:
    void OnClicked() {
        auto* messages = AGame::Service<MessagesManager>();
        if (!_showDescription) MessagesManager::Show(_title, GetObject());
        else if (messages) messages->SpawnHintMessageBig({.Title = _title, .Description = _description});
    }

    Engine::Ref<Engine::Button> _button;
    Orvo::Localization::EngineLocalizedString _title;
    Orvo::Localization::EngineLocalizedString _description;
    bool _showDescription = false;
};

void MessageController::Describe(Engine::TypeBuilder<MessageController>& type) {
    using Self = MessageController;
    type.Fields<&Self::_tweenAnimation, &Self::_titleText, &Self::_desc, &Self::_icon, &Self::_hasIconToggle, &Self::_body>();
}
void MessagesManager::Describe(Engine::TypeBuilder<MessagesManager>& type) {
    type.Base<ABaseServiceManager>();
    type.Fields<&MessagesManager::_hintPrefab, &MessagesManager::_bigPrefab, &MessagesManager::_colorNegative, &MessagesManager::_warningIcon,
                &MessagesManager::_checkmarkIcon>();
}

}  // namespace Entities::Global
