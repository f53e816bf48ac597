#pragma once

#include "framework/core/localization/LocalizedString.h"
#include "framework/core/presentation/visuals/VisualPresetBundle.h"
#include "framework/core/time/TimeSpan.h"
#include "framework/saving/DefinitionsTranslator.h"
#include "framework/saving/GlobalData.h"

namespace Orvo::Currencies {

// Defines the names of a currency's sprites that texts can contain, by visual ID.
class SpriteNameVisualPreset : public VisualPresets::AVisualPreset<VisualPresets::SpriteNameVisualID, std::string, 13> {
public:
    static constexpr std::string_view SaveName = "SpriteNameVisualPreset";
};

// A currency: its title, look, sounds and initial amount. Two definitions are equal only if they are the same data sheet.
class ABaseCurrencyDefinition : public Saving::SavedDefinition {
public:
    static void Describe(Engine::TypeBuilder<ABaseCurrencyDefinition>& type);

    const Localization::EngineLocalizedString& CurrencyTitle() const { return _currencyTitle; }
    // Returns the title below an amount. It is in the singular if the amount is 1.
    const Localization::EngineLocalizedString& TitleFor(double amount) const {
        return amount == 1 && !_titleOfOne.IsEmpty() ? _titleOfOne : _currencyTitle;
    }

    Engine::Sprite* Icon() const { return _icon.Get(); }
    const Engine::Color& Color() const { return _color; }
    // If the currency's visuals have no entry for the ID, GetColor returns a transparent colour and GetSpriteName returns null.
    Engine::Color GetColor(const VisualPresets::ColorVisualID* id) const;
    const std::string* GetSpriteName(const VisualPresets::SpriteNameVisualID* id) const;
    const VisualPresets::VisualPresetBundle& Visuals() const { return _visuals; }

    // Names of sounds. An empty name plays no sound.
    const std::string& IncreaseSound() const { return _increaseSound; }
    const std::string& DecreasedSound() const { return _decreasedSound; }
    const std::string& ChunkSpawnedSound() const { return _chunkSpawnedSound; }

    // Returns true if amounts of this currency can have fractions, such as 0.5. Returns false if they are whole numbers.
    virtual bool CountsInFractions() const { return false; }
    double InitialAmount() const { return _initialAmount; }
    // If false, the amount is kept in memory only and is lost when the game closes.
    bool IsSaved() const { return _isSaved; }

protected:
    double _initialAmount = 0;

private:
    Localization::EngineLocalizedString _currencyTitle;
    Localization::EngineLocalizedString _titleOfOne;  // optional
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

// A currency that regenerates up to a maximum, even while the game is closed. New players start with the maximum. Designers configure the maximum,
// but code can change it temporarily, for example for VIP players.
class CurrencyDefinitionRegenInt : public CurrencyDefinitionInt {
public:
    static void Describe(Engine::TypeBuilder<CurrencyDefinitionRegenInt>& type);

    int RegenMax() const { return _maxInUse; }
    int RegenIncrement() const { return _regenIncrement; }
    void SetRegenMax(int max);
    int BaseRegenMax() const { return _regenMax; }
    void ResetBaseValues();
    Engine::Signal<>& OnRegenValuesChangedSignal() { return _regenValuesChanged; }

    // Returns the time between two increments, or zero if the currency doesn't regenerate.
    TimeSpan RegenInterval() const;

private:
    void TakeBaseValues();

    int _regenMax = 0, _regenPerDay = 0, _regenIncrement = 1;
    int _maxInUse = 0;
    Engine::Signal<> _regenValuesChanged;
};

class CurrencyDefinitionsTranslator
    : public Saving::DefinitionsTranslator<ABaseCurrencyDefinition, CurrencyDefinitionsTranslator, CurrencyDefinitionInt> {};

// The currencies that are used directly in code.
class CurrencyGlobalData : public Data::AGlobalDataObject<CurrencyGlobalData> {
public:
    static void Describe(Engine::TypeBuilder<CurrencyGlobalData>& type);

    Engine::Ref<CurrencyDefinitionInt> SoftCurrency;
    Engine::Ref<CurrencyDefinitionInt> Gems;
    Engine::Ref<CurrencyDefinitionRegenInt> Energy;  // paid to start a run
    Engine::Ref<CurrencyDefinitionInt> RunCoins;     // earned and spent within one run
    Engine::Ref<CurrencyDefinitionInt> RunXP;        // dropped by enemies
    Engine::Ref<CurrencyDefinitionInt> ProfileXP;
    Engine::Ref<CurrencyDefinitionInt> Reroll;   // paid to replace the skills that the player can choose from
    Engine::Ref<CurrencyDefinitionInt> SkipIts;  // paid to skip a video ad
};

}  // namespace Orvo::Currencies
