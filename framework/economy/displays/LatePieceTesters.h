#pragma once

#include "framework/core/definitions/SavedDefinition.h"
#include "framework/economy/displays/PieceTesters.h"
#include "framework/ui/widgets/atomic/AAsyncRefDisplay.h"

// What shows things that come later, for designers to see at work.
namespace Orvo::CustomUI {

// A thing that is in memory only while somebody shows it.
class LateThing : public Saving::SavedDefinition {
public:
    static void Describe(Engine::TypeBuilder<LateThing>& type);
    ExampleThing& Thing() { return _thing; }

private:
    ExampleThing _thing;
};

class LateThingsTranslator : public Saving::AsyncDefinitionsTranslator<LateThing> {};

// Shows one in the atomic displays on its object and below, and the next with each touch of the button there.
class LateThingDisplay : public AAsyncRefDisplay<LateThing> {
public:
    static void Describe(Engine::TypeBuilder<LateThingDisplay>& type);

protected:
    void OnStart() override;
    void UpdateDisplay(LateThing* thing) override;

private:
    void ShowNext();

    std::vector<Saving::AsyncDefRef<LateThing>> _things;
    std::size_t _next = 0;
};

// Promises the DynamicSpriteDisplay on its object a sprite and gives it a while later; anew with each touch of the button.
class PromisedSpriteTester : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<PromisedSpriteTester>& type);

protected:
    void OnStart() override;

private:
    void Promise();
    void Keep();

    Engine::Ref<Engine::Button> _button;
    Engine::Ref<Engine::Sprite> _sprite;
    float _seconds = 1;
    std::unique_ptr<Engine::Promise<Engine::Sprite*>> _promise;
};

}  // namespace Orvo::CustomUI
