#pragma once

#include "framework/core/localization/LocalizedString.h"
#include "framework/core/presentation/visuals/VisualPresetBundle.h"
#include "framework/core/time/TimeSpan.h"
#include "framework/saving/DefinitionsTranslator.h"
#include "framework/saving/GlobalData.h"

namespace Engine {
class Sprite;
}

namespace Orvo::Currencies {

// Which sprite stands for a thing in texts.
class SpriteNameVisualPreset : public VisualPresets::AVisualPreset<VisualPresets::SpriteNameVisualID, std::string, 13> {
public:
    static constexpr std::string_view SaveName = "SpriteNameVisualPreset";
};

// A currency: what it is called, how it looks and sounds, and how much of it a new player has. Two are the same when they
// are the same sheet.
class ABaseCurrencyDefinition : public Saving::SavedDefinition {
public:
    static void Describe(Engine::TypeBuilder<ABaseCurrencyDefinition>& type);

    const Localization::EngineLocalizedString& CurrencyTitle() const { return _currencyTitle; }

    Engine::Sprite* Icon() const { return _icon.Get(); }
    const Engine::Color& Color() const { return _color; }
    // Transparent, and none, where its look has nothing for that place.
    Engine::Color GetColor(const VisualPresets::ColorVisualID* id) const;
    const std::string* GetSpriteName(const VisualPresets::SpriteNameVisualID* id) const;
    const VisualPresets::VisualPresetBundle& Visuals() const { return _visuals; }

    // Names of sounds; empty for none.
    const std::string& IncreaseSound() const { return _increaseSound; }
    const std::string& DecreasedSound() const { return _decreasedSound; }
    const std::string& ChunkSpawnedSound() const { return _chunkSpawnedSound; }

    // Most count in whole numbers.
    virtual bool CountsInFractions() const { return false; }
    double InitialAmount() const { return _initialAmount; }
    // What isn't saved lasts until the program ends.
    bool IsSaved() const { return _isSaved; }

protected:
    double _initialAmount = 0;

private:
    Localization::EngineLocalizedString _currencyTitle;
    Engine::Ref<Engine::Sprite> _icon;
    Engine::Color _color = Engine::Color::White;
    VisualPresets::VisualPresetBundle _visuals;
    std::string _increaseSound, _decreasedSound, _chunkSpawnedSound;
    bool _isSaved = true;
};

class CurrencyDefinitionInt : public ABaseCurrencyDefinition {};

class CurrencyDefinitionDouble : public ABaseCurrencyDefinition {
public:
    bool CountsInFractions() const override { return true; }
};

// Grows by itself up to a maximum, also while the game is closed. A new player starts with the maximum. The values in use
// may differ from the configured ones for a while, as with a VIP.
class CurrencyDefinitionRegenInt : public CurrencyDefinitionInt {
public:
    static void Describe(Engine::TypeBuilder<CurrencyDefinitionRegenInt>& type);

    int RegenMax() const { return _maxInUse; }
    int RegenPerDay() const { return _perDayInUse; }
    int RegenIncrement() const { return _incrementInUse; }
    void SetRegenMax(int max);
    void SetRegenPerDay(int amount);
    void SetRegenIncrement(int increment);
    int BaseRegenMax() const { return _regenMax; }
    void ResetBaseValues();
    Engine::Signal<>& OnRegenValuesChangedSignal() { return _regenValuesChanged; }

    // How long one increment takes. Zero for one that doesn't grow.
    TimeSpan RegenInterval() const;

private:
    void TakeBaseValues();

    int _regenMax = 0, _regenPerDay = 0, _regenIncrement = 1;
    int _maxInUse = 0, _perDayInUse = 0, _incrementInUse = 1;
    Engine::Signal<> _regenValuesChanged;
};

class CurrencyDefinitionsTranslator
    : public Saving::DefinitionsTranslator<ABaseCurrencyDefinition, CurrencyDefinitionsTranslator, CurrencyDefinitionInt> {};

// The currencies that code knows by name.
class CurrencyGlobalData : public Data::AGlobalDataObject<CurrencyGlobalData> {
public:
    static void Describe(Engine::TypeBuilder<CurrencyGlobalData>& type);

    Engine::Ref<CurrencyDefinitionInt> SoftCurrency;
    Engine::Ref<CurrencyDefinitionInt> Gems;
    Engine::Ref<CurrencyDefinitionRegenInt> Energy;  // the price of a run
    Engine::Ref<CurrencyDefinitionInt> RunCoins;     // earned and spent within one run
    Engine::Ref<CurrencyDefinitionInt> RunXP;        // what enemies leave
    Engine::Ref<CurrencyDefinitionInt> ProfileXP;
    Engine::Ref<CurrencyDefinitionInt> Reroll;       // pays for other skills to choose from
    Engine::Ref<CurrencyDefinitionInt> SkipIts;      // pays for skipping a video
};

}  // namespace Orvo::Currencies
