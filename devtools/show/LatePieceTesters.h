#pragma once

#include "devtools/show/PieceTesters.h"
#include "framework/core/definitions/SavedDefinition.h"
#include "framework/ui/widgets/atomic/AAsyncRefDisplay.h"

// Examples for displays whose content is loaded asynchronously. Designers can try them in the scene "Showroom".
namespace Orvo::CustomUI {

// Example data that is loaded only while a display uses it.
class LateThing : public Saving::SavedDefinition {
public:
    static void Describe(Engine::TypeBuilder<LateThing>& type);
    ExampleThing& Thing() { return _thing; }

private:
    ExampleThing _thing;
};

class LateThingsTranslator : public Saving::AsyncDefinitionsTranslator<LateThing> {};

// Shows an example in every IAtomicDisplay on its object and on the child objects. Each tap on the button shows the next example.
class LateThingDisplay : public AAsyncRefDisplay<LateThing> {
public:
    static void Describe(Engine::TypeBuilder<LateThingDisplay>& type);

protected:
    void OnStart() override;
    void UpdateDisplay(LateThing* thing) override;

private:
    void ShowNext();

    std::vector<Saving::AsyncDefRef<LateThing>> _things;
    std::size_t _nextIndex = 0;
};

// Gives the DynamicSpriteDisplay on its object a promise, and resolves it with a sprite after a delay. A tap on the button starts again.
class PromisedSpriteTester : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<PromisedSpriteTester>& type);

protected:
    void OnStart() override;

private:
    void ShowPromise();
    void FulfilPromise();

    Engine::Ref<Engine::Button> _button;
    Engine::Ref<Engine::Sprite> _sprite;
    float _seconds = 1;
    std::unique_ptr<Engine::Promise<Engine::Sprite*>> _promise;
};

}  // namespace Orvo::CustomUI
