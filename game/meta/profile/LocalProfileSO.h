#pragma once

#include "framework/economy/currencies/CurrencyAmount.h"
#include "framework/saving/containers/ReplaceableVariable.h"

namespace Entities::Profile {

class AProfileCosmeticDefinition;

// A name that the player has paid for. Stored until the backend has accepted or refused it.
struct PaidName {
    static void Describe(Engine::TypeBuilder<PaidName>& type);
    std::string Name;
    Orvo::Currencies::CurrencyAmount Price;  // an undefined amount if the change was free
};

// The profile in the player's save.
class LocalProfileSO : public Orvo::Saving::APersistentVariableSaveObjectDirty {
public:
    static constexpr const char* DefaultName = "Player";
    static void Describe(Engine::TypeBuilder<LocalProfileSO>& type);
    void WriteDefaults() override {
        _profileLevel = _maxClaimedLvlUpReward = 1;
        _name = DefaultName;
    }

    // ProfileLevel and MaxClaimedLvlUpReward return at least 1, even if a save contains no value.
    int ProfileLevel() const { return std::max(_profileLevel, 1); }
    void SetProfileLevel(int level) { Set(_profileLevel, level); }
    int MaxClaimedLvlUpReward() const { return std::max(_maxClaimedLvlUpReward, 1); }
    void SetMaxClaimedLvlUpReward(int level) { Set(_maxClaimedLvlUpReward, level); }

    const std::string& Name() const { return _name; }
    void SetName(std::string name) { Set(_name, std::move(name)); }
    int NameChangeCount() const { return _nameChangeCount; }
    void SetNameChangeCount(int count) { Set(_nameChangeCount, count); }
    const std::optional<PaidName>& UnconfirmedName() const { return _nameOnItsWay; }
    void SetUnconfirmedName(std::optional<PaidName> name) {
        _nameOnItsWay = std::move(name);
        SetDirty(Orvo::Saving::DirtyFlag::OnEndOfFrame);
    }
    // Returns the equipped avatar and all unlocked ones from older saves, which stored them here. Removes them, so that later calls return none.
    using Pictures = std::vector<Engine::Ref<AProfileCosmeticDefinition>>;
    std::pair<Engine::Ref<AProfileCosmeticDefinition>, Pictures> TakeOldAvatars();

private:
    // Sets a field. If its value changes, the save is written at the end of the frame, together with the spent experience and the granted rewards.
    template <class T>
    void Set(T& member, T value) {
        if (std::exchange(member, value) != value) SetDirty(Orvo::Saving::DirtyFlag::OnEndOfFrame);
    }

    int _profileLevel = 0;
    int _maxClaimedLvlUpReward = 0;
    std::string _name;
    int _nameChangeCount = 0;
    std::optional<PaidName> _nameOnItsWay;
    Engine::Ref<AProfileCosmeticDefinition> _avatar;
    std::optional<Pictures> _unlockedAvatars;
};

class LocalProfileVariable : public Orvo::Saving::AReplaceableVariable<LocalProfileSO> {};

}  // namespace Entities::Profile
