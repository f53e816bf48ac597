#pragma once

#include <optional>

#include "engine/objects/StageObject.h"
#include "engine/types/EnumNames.h"
#include "engine/types/FieldMeaning.h"
#include "engine/types/ValueKinds.h"

namespace Engine {

// Reads and writes a variable through functions of its class.
class Accessor {
public:
    virtual ~Accessor() = default;
    virtual void Get(void* object, FunctionRef<void(const void* value)> use) const = 0;
    virtual void Change(void* object, FunctionRef<void(void* value)> change) const = 0;
};

// A variable that a class registers in its Describe function, and its name in saves or in designers' data.
class TypeMember {
public:
    // Adds a name under which older data contain the member. The member is also read under this name, unless the value there is null.
    TypeMember& FormerName(std::string_view name);
    TypeMember& SkipNone();  // doesn't write the member if it is null or an empty list
    TypeMember& Replace();   // clears a list or map before reading into it
    TypeMember& Convert(std::shared_ptr<JsonConverter> converter);
    // Limits the numbers that are read. A number outside the range is replaced by the nearest limit, and a warning is logged.
    TypeMember& AtLeast(double lowest) { return Between(lowest, NumberRange().highest); }
    TypeMember& Between(double lowest, double highest);
    // Reports to designers if they haven't set the field, because the object can't work without it. The default message names the missing class.
    TypeMember& Needed(std::string_view message = "");

    // These functions say what the field refers to. ./play --check reports names that don't exist, and suggests the nearest one.
    //
    // The text is a name of this kind, such as "ad placement". Its class registers the names that exist: see KnownNames.
    TypeMember& Names(std::string_view kind);
    // The text names a state, a clip or another part of the object in another field: see IHasParts.
    TypeMember& NamesPartOf(std::string_view field);
    // The class shows these states of the object. Players would never see any others: see IHasParts.
    TypeMember& Shows(std::vector<std::string> states);
    // The class shows a state for each value of the enumeration.
    template <class E>
    TypeMember& Shows() {
        std::vector<std::string> names;
        for (const EnumNames::Entry& entry : EnumNames::Of<E>().Entries()) names.emplace_back(entry.name);
        return Shows(std::move(names));
    }
    // The game replaces these placeholders in the text, or in the text of the label in this field. Any others would be visible to players.
    TypeMember& Placeholders(std::vector<std::string> names);

    const std::string& Name() const { return _name; }
    const ValueKind& Kind() const { return *_kind; }
    const FieldMeaning& Meaning() const;

private:
    friend class Type;
    template <class T>
    friend class TypeBuilder;
    enum class Use : std::uint8_t { Both, Written, Read };

    // Doesn't write the member if it equals that of `defaults`, which can be null.
    void Write(JsonWriter& writer, const void* object, const void* defaults) const;
    void Read(const JsonReader& reader, void* object, bool isFormerName) const;
    bool Equals(const void* a, const void* b) const;
    void* In(const void* object) const { return static_cast<std::byte*>(const_cast<void*>(object)) + _offset; }

    std::string _name;
    std::string _quotedName;  // the name with quotes and colon, as it is written in JSON
    std::vector<std::string> _formerNames;
    const ValueKind* _kind = nullptr;
    std::ptrdiff_t _offset = 0;           // the offset of the variable in its object, or of the object that the accessor needs
    const Accessor* _accessor = nullptr;  // never deleted, like the type
    std::shared_ptr<JsonConverter> _converter;
    std::optional<NumberRange> _range;
    std::optional<std::string> _needed;  // the message if the field isn't set; may be empty
    std::shared_ptr<FieldMeaning> _meaning;
    Use _use = Use::Both;
    bool _skipNone = false;
    bool _replace = false;
};

// A variable that has the same name in saves and in designers' data.
struct TypeMembers {
    TypeMember& field;
    TypeMember& saved;

    TypeMembers& AtLeast(double lowest) { return Between(lowest, NumberRange().highest); }
    TypeMembers& Between(double lowest, double highest) {
        field.Between(lowest, highest);
        return *this;
    }
};

// A function that a class registers in its Describe function, so that designers can bind it to an event by its name: see EngineEvent.
class TypeAction {
public:
    const std::string& Name() const { return _name; }
    const ValueKind* Value() const { return _value; }  // the type of the action's argument, or null if the action has none
    void Run(Object& object, const void* value = nullptr) const;
    void WithNewValue(FunctionRef<void(void* value)> use) const { _makeValue(use); }

private:
    friend class Type;
    template <class T>
    friend class TypeBuilder;

    std::string _name;
    const ValueKind* _value = nullptr;
    void (*_makeValue)(FunctionRef<void(void* value)> use) = nullptr;
    std::function<void(void* object, const void* value)> _run;
    std::ptrdiff_t _offset = 0;  // the position of the class that registered the action within the objects of a derived class, in bytes
};

// The description of a class: its name in data, its base class, how to create an object, and its variables in designers' data and in saves.
class Type final : public ValueKind {
public:
    template <class T>
    static const Type& Of() {
        const Type& type = OfClass<T>();
        DescribeNewTypes();
        return type;
    }
    static const Type* Find(const std::type_info& type);
    static const Type& Get(const std::type_info& type);  // throws if the type has no Describe function
    // Finds a type by its full name, with or without ", Module", by its name for saves, by a former name, or by its short name if that is unique.
    // Returns null if there is none.
    static const Type* Find(std::string_view name);
    // Returns all types, sorted by their full names.
    static std::vector<const Type*> All();
    // Returns Base and all types that derive from it. Base may be a class or an interface.
    template <class Base>
    static std::vector<const Type*> Subtypes() {
        std::vector<const Type*> types = All();
        std::erase_if(types, [](const Type* type) { return !type->Is<Base>(); });
        return types;
    }
    // Returns the short name of the object's actual class, for messages in the log. Also works for classes without a Describe function.
    template <class T>
    static std::string NameOf(const T& object) {
        return NameOf(typeid(object));
    }
    static std::string NameOf(const std::type_info& type);

    const std::string& FullName() const { return _fullName; }  // "Orvo.Timers.TimerPreset"
    std::string ShortName() const;                             // "TimerPreset"
    std::string Module() const;                                // "Orvo"
    const std::string& SaveName() const { return _saveName; }  // empty if the class has no special name for saves

    // Returns the members in saves or in designers' data, those of the base class first.
    const std::vector<TypeMember>& Members(DataForm form) const { return form == DataForm::Saved ? _saved : _fields; }
    // Finds a member by its current or a former name. Returns null if there is none.
    const TypeMember* FindMember(DataForm form, std::string_view name) const;
    const std::vector<TypeAction>& Actions() const { return _actions; }

    const Type* Base() const { return _base; }
    bool DerivesFrom(const Type& other) const;  // also true for the same type
    template <class Base>
    bool Is() const {
        return Class().Is<Base>();
    }
    bool CanMake() const { return _maker.any || _maker.component; }  // false for an abstract class

    // Creates an object. Returns null if the class is abstract or doesn't derive from Base. Data sheets must then be passed to DataSheet::Adopt.
    template <class Base>
    std::unique_ptr<Base> New() const {
        if (!CanMake() || !Is<Base>()) return nullptr;
        return std::unique_ptr<Base>(Class().template Cast<Base>(Make()));
    }

    // Creates an object of any class except components. Returns null if the class is abstract.
    std::shared_ptr<void> NewShared() const;

    // Reports each needed field of designers' data that isn't set.
    using ReportField = FunctionRef<void(const std::string& field, const std::string& mistake)>;
    void FindUnsetFields(const void* object, ReportField report) const;
    // Calls visit for each field of designers' data that refers to something.
    void ForEachMeaning(const void* object, FunctionRef<void(const TypeMember& field, const void* value)> visit) const;

    // Copies all fields of designers' data. Both objects must be of exactly this class.
    void CopyFields(const Object& from, Object& to, CopyContext& context) const;

    void Write(JsonWriter& writer, const void* object) const override;
    void WriteMembers(JsonWriter& writer, const void* object, bool withName) const;
    void Read(const JsonReader& reader, void* object) const override;
    JsonConverter* Converter() const override { return _converter.get(); }
    void Copy(const void* from, void* to, CopyContext& context) const override;
    bool Equals(const void* a, const void* b) const override;
    // Limits the numbers in all fields of designers' data, such as both ends of a range.
    bool Limit(void* object, const NumberRange& range) const override;

private:
    template <class T>
    friend class TypeBuilder;
    template <class T>
    friend const ValueKind& TypeKind();
    friend struct AnyValue;

    // The events for which a class can register a hook.
    enum class Moment : std::uint8_t { BeforeStore, AfterLoad, BeforeWrite, AfterWrite, BeforeRead, AfterRead };
    using HookFunction = std::array<std::byte, sizeof(void (Type::*)())>;  // holds a pointer to a member function
    struct Hook {
        Moment moment;
        std::ptrdiff_t offset;
        HookFunction function;
        void (*run)(void* object, const HookFunction& function);
    };
    struct MistakeCheck {
        std::ptrdiff_t offset;
        std::function<std::string(const void* object)> find;
    };
    // A step of a copy: plain bytes, or a value with its own copy function.
    struct CopyStep {
        const ValueKind* kind;  // null for plain bytes
        std::ptrdiff_t offset;
        std::ptrdiff_t size;
    };

    struct Maker {
        void* (*any)() = nullptr;
        void (*destroy)(void* object) = nullptr;
        std::unique_ptr<Component> (*component)() = nullptr;

        template <class T>
        static constexpr Maker Of() {
            if constexpr (std::is_abstract_v<T>) {
                return {};
            } else if constexpr (std::is_base_of_v<Component, T>) {
                return {.component = &StageObject::NewComponent<T>};
            } else if constexpr (std::is_default_constructible_v<T>) {
                return {.any = []() -> void* { return new T(); }, .destroy = [](void* object) { delete static_cast<T*>(object); }};
            } else {
                return {};
            }
        }
    };
    using Describe = void (*)(Type&);
    Type(const ClassInfo& type, const Maker& maker, Describe describe);
    void* Make() const;

    template <class T>
    static Type& OfClass();
    // Calls the Describe functions of the types that were added since the last call. They may add more types.
    static void DescribeNewTypes();
    // Appends the arguments of a template, unless the name contains them.
    std::string WithArguments(std::string_view name) const;
    void SetName(std::string_view fullName);
    void SetSaveName(std::string_view name);
    void AddFormerName(std::string_view name);
    void Inherit();
    void Register();
    const std::vector<CopyStep>& CopySteps() const;
    void PlanCopy() const;
    void AddCopyStep(const CopyStep& step) const;

    // Returns the name in data of a variable that is the argument of a template: "duration" for "… [variable = &TimerPreset::_duration]". The
    // compiler writes this text.
    static std::string NameOfVariable(std::string_view function);
    static std::string Capitalized(std::string name);
    static std::string NameOfFunction(std::string_view function);  // returns "ShowAd" for "… [function = &VideoButton::ShowAd]"
    struct Variable {
        const ValueKind* kind;
        std::ptrdiff_t offset;
    };
    void Add(DataForm form, std::string_view function, std::initializer_list<Variable> variables, bool isCapitalized = false);
    TypeMember& Add(DataForm form, std::string_view name, const ValueKind& kind, std::ptrdiff_t offset);
    void ReadUnknown(const JsonReader& reader, void* object, const std::string& name) const;
    const TypeMember* OnlyMember(DataForm form) const;
    const TypeMember* FindMember(DataForm form, std::string_view name, std::size_t& next) const;
    void AddHook(const Hook& hook);
    void Run(Moment moment, const void* object) const;
    void ReportMistakes(const JsonReader& reader, const void* object) const;

    Maker _maker;
    Describe _describe;
    std::string _fullName;
    std::string _saveName;
    std::vector<std::string> _formerNames;
    const Type* _base = nullptr;
    std::ptrdiff_t _baseOffset = 0;
    bool _hasInherited = false;
    std::shared_ptr<JsonConverter> _converter;
    std::vector<TypeMember> _fields;
    std::vector<TypeMember> _saved;
    std::vector<Hook> _hooks;
    std::vector<TypeAction> _actions;
    std::vector<MistakeCheck> _checks;
    mutable std::once_flag _planned;
    mutable std::vector<CopyStep> _copySteps;
};

// Collects the description of the class T: its names, its variables and its actions. Passed to T::Describe.
template <class T>
class TypeBuilder {
public:
    explicit TypeBuilder(Type& type) : _type(type) {}

    // Sets the full name in data. The default is the C++ name with points instead of "::". The arguments of a template are appended.
    TypeBuilder& Name(std::string_view fullName) {
        Registered().SetName(fullName);
        return *this;
    }
    // Adds a name that older data use for the class. It can be the full or the short name, with or without a module.
    TypeBuilder& FormerName(std::string_view name) {
        Registered().AddFormerName(name);
        return *this;
    }
    // Sets the name for "$type" in save files. The arguments of a template are added.
    TypeBuilder& SaveName(std::string_view name) {
        Registered().SetSaveName(name);
        return *this;
    }
    // Names the base class, so that this class also has all variables and actions that the base class registers. Interfaces needn't be named.
    template <class B>
    TypeBuilder& Base() {
        static_assert(requires(B* base) { static_cast<T*>(base); }, "A virtual base can't be described");
        Registered()._base = &Type::OfClass<B>();
        Registered()._baseOffset = OffsetOfBase<B>();
        return *this;
    }

    // Sets a converter that writes and reads all objects of this class. If a member has its own converter, that one is used instead.
    TypeBuilder& Convert(std::shared_ptr<JsonConverter> converter) {
        Registered()._converter = std::move(converter);
        return *this;
    }

    // Describes a field of designers' data. Its name is that of the variable without underscore: "maxHealth" for _maxHealth. The same holds for all
    // functions below that don't take a name.
    template <auto variable>
    TypeMember& Field() {
        return Field(Type::NameOfVariable(__PRETTY_FUNCTION__), variable);
    }
    // Describes several fields that need no further settings.
    template <auto... variables>
    void Fields() {
        Registered().Add(DataForm::Fields, __PRETTY_FUNCTION__, {VariableOf(variables)...});
    }
    template <class V, class C>
    TypeMember& Field(std::string_view name, V C::* variable) {
        return Registered().Add(DataForm::Fields, name, KindOf<V>(), OffsetOf(variable));
    }
    // Designers write the value of this variable instead of an object: "duration": "00:05:00".
    template <class V, class C>
    TypeMember& OnlyField(V C::* variable) {
        return Field("", variable);
    }
    // Describes a member in saves. Members are written in the order of these calls, those of the base class first.
    template <auto variable>
    TypeMember& Saved() {
        return Saved(Type::NameOfVariable(__PRETTY_FUNCTION__), variable);
    }
    template <auto... variables>
        requires(sizeof...(variables) > 1)
    void Saved() {
        Registered().Add(DataForm::Saved, __PRETTY_FUNCTION__, {VariableOf(variables)...});
    }
    template <class V, class C>
    TypeMember& Saved(std::string_view name, V C::* variable) {
        return Registered().Add(DataForm::Saved, name, KindOf<V>(), OffsetOf(variable));
    }
    // Describes a variable that has the same name in designers' data and in saves.
    template <auto variable>
    TypeMembers Both() {
        return Both(Type::NameOfVariable(__PRETTY_FUNCTION__), variable);
    }
    template <auto... variables>
        requires(sizeof...(variables) > 1)
    void Both() {
        Fields<variables...>();
        Saved<variables...>();
    }
    template <class V, class C>
    TypeMembers Both(std::string_view name, V C::* variable) {
        return {Field(name, variable), Saved(name, variable)};
    }
    // The same, but the names in saves begin with a capital letter.
    template <auto variable>
    TypeMembers BothCapitalized() {
        return {Field<variable>(), Saved(Type::Capitalized(Type::NameOfVariable(__PRETTY_FUNCTION__)), variable)};
    }
    template <auto... variables>
        requires(sizeof...(variables) > 1)
    void BothCapitalized() {
        Fields<variables...>();
        Registered().Add(DataForm::Saved, __PRETTY_FUNCTION__, {VariableOf(variables)...}, true);
    }
    // Describes a member in saves that is read and written by functions of the class, or by lambdas whose first argument is the object.
    template <class Get, class Set>
    TypeMember& Saved(std::string_view name, Get get, Set set) {
        return Add<ValueOf<Get>>(name, TypeMember::Use::Both, std::move(get), std::move(set));
    }
    template <class Get>
    TypeMember& Written(std::string_view name, Get get) {
        return Add<ValueOf<Get>>(name, TypeMember::Use::Written, std::move(get), nullptr);
    }
    template <class V>
    TypeMember& Read(std::string_view name, void (T::*set)(V)) {
        return Add<std::remove_cvref_t<V>>(name, TypeMember::Use::Read, nullptr, set);
    }

    // Describes an action that designers can bind to events. It can have one argument. Its name is that of the function.
    template <auto function>
    void Action() {
        Action(Type::NameOfFunction(__PRETTY_FUNCTION__), function);
    }
    template <class Function>
        requires std::is_invocable_v<Function, T&>
    void Action(std::string_view name, Function function) {
        AddAction(name)._run = [function](void* object, const void*) { std::invoke(function, *static_cast<T*>(object)); };
    }
    template <class Result, class C, class V>
    void Action(std::string_view name, Result (C::*function)(V)) {
        Action<std::remove_cvref_t<V>>(name, function);
    }
    // Registers a lambda as an action. Its arguments are the object and one value: type.Action<bool>("SetState", [](Lamp& lamp, bool state) { … }).
    template <class V, class Function>
        requires std::is_invocable_v<Function, T&, const V&>
    void Action(std::string_view name, Function function) {
        static_assert(Kinds::IsPlain<V>(), "Designers can give an action numbers, texts and the like");
        TypeAction& action = AddAction(name);
        action._value = &KindOf<V>();
        action._makeValue = [](FunctionRef<void(void*)> use) {
            V value{};
            use(&value);
        };
        action._run = [function](void* object, const void* value) { std::invoke(function, *static_cast<T*>(object), Kinds::At<V>(value)); };
    }

    // Register functions that are called for designers' data. BeforeStore is called before fields are copied from the object, AfterLoad after they
    // were loaded or copied into the object.
    TypeBuilder& BeforeStore(void (T::*hook)()) { return On(Type::Moment::BeforeStore, hook); }
    TypeBuilder& AfterLoad(void (T::*hook)()) { return On(Type::Moment::AfterLoad, hook); }
    // Adds a check for objects that were read. The function returns a message to designers, or an empty string. The object isn't changed. Checks run
    // after AfterLoad, but not for copies.
    template <class Function>
        requires std::is_invocable_r_v<std::string, Function, const T&>
    void Check(Function function) {
        Registered()._checks.push_back(
            {0, [function](const void* object) -> std::string { return std::invoke(function, *static_cast<const T*>(object)); }});
    }
    // Register functions that are called before or after an object is written to a save, or read from one.
    TypeBuilder& BeforeWrite(void (T::*hook)()) { return On(Type::Moment::BeforeWrite, hook); }
    TypeBuilder& AfterWrite(void (T::*hook)()) { return On(Type::Moment::AfterWrite, hook); }
    TypeBuilder& BeforeRead(void (T::*hook)()) { return On(Type::Moment::BeforeRead, hook); }
    TypeBuilder& AfterRead(void (T::*hook)()) { return On(Type::Moment::AfterRead, hook); }

private:
    template <class Get>
    using ValueOf = std::remove_cvref_t<std::invoke_result_t<Get, T&>>;

    template <class V, class Getter, class Setter>
    class Functions final : public Accessor {
    public:
        Functions(Getter get, Setter set) : _get(std::move(get)), _set(std::move(set)) {}
        void Get(void* object, FunctionRef<void(const void*)> use) const override {
            V value = Current(object);
            use(&value);
        }
        void Change(void* object, FunctionRef<void(void*)> change) const override {
            V value = Current(object);
            change(&value);
            if constexpr (!std::is_null_pointer_v<Setter>) std::invoke(_set, *static_cast<T*>(object), std::move(value));
        }

    private:
        V Current(void* object) const {
            if constexpr (std::is_null_pointer_v<Getter>) {
                return V{};
            } else {
                return std::invoke(_get, *static_cast<T*>(object));
            }
        }
        Getter _get;
        Setter _set;
    };

    template <class V, class Get, class Set>
    TypeMember& Add(std::string_view name, TypeMember::Use use, Get get, Set set) {
        TypeMember& member = Registered().Add(DataForm::Saved, name, KindOf<V>(), 0);
        member._accessor = new Functions<V, Get, Set>(std::move(get), std::move(set));
        member._use = use;
        return member;
    }
    TypeBuilder& On(Type::Moment moment, void (T::*hook)()) {
        using Function = void (T::*)();
        auto run = [](void* object, const Type::HookFunction& function) { (static_cast<T*>(object)->*__builtin_bit_cast(Function, function))(); };
        Registered().AddHook({moment, 0, __builtin_bit_cast(Type::HookFunction, hook), run});
        return *this;
    }

    TypeAction& AddAction(std::string_view name) {
        TypeAction& action = Registered()._actions.emplace_back();
        action._name = name;
        return action;
    }

    template <class V, class C>
    static Type::Variable VariableOf(V C::* variable) {
        return {&KindOf<V>(), __builtin_bit_cast(std::ptrdiff_t, static_cast<V T::*>(variable))};
    }
    // Uses a built-in function, because a function of our own would be compiled for each variable.
    template <class V, class C>
    static std::ptrdiff_t OffsetOf(V C::* variable) {
        return __builtin_bit_cast(std::ptrdiff_t, static_cast<V T::*>(variable));
    }
    template <class B>
    static std::ptrdiff_t OffsetOfBase() {
        constexpr std::uintptr_t somewhere = 4096;
        return reinterpret_cast<std::uintptr_t>(static_cast<B*>(reinterpret_cast<T*>(somewhere))) - somewhere;
    }

    // Registers the class at start-up in each program that contains its Describe, because that calls one of the functions above.
    static inline const bool _isRegistered = (Type::OfClass<T>(), true);
    Type& Registered() {
        static_cast<void>(&_isRegistered);
        return _type;
    }
    Type& _type;
};

// Makes the name Describe ambiguous in classes that have or inherit it, so that this can be detected.
struct HasDescribe {
    int Describe;
};
template <class T>
struct NothingNamedDescribe : T, HasDescribe {
    static constexpr bool value = requires { &NothingNamedDescribe::Describe; };
};
template <class T>
    requires std::is_final_v<T>
struct NothingNamedDescribe<T> : std::true_type {};

template <class T>
Type& Type::OfClass() {
    static Type& type = *new Type(ClassInfoOf<T>, Maker::Of<T>(), [](Type& type) {
        TypeBuilder<T> builder(type);
        if constexpr (DescribesItself<T>) T::Describe(builder);
        else if constexpr (Describable<T>) builder.template Base<std::remove_pointer_t<decltype(DescribedBy(&T::Describe))>>();
        else static_assert(NothingNamedDescribe<T>::value, "Two bases describe themselves: this class needs a Describe that names one of them");
    });
    return type;
}

template <class T>
const ValueKind& TypeKind() {
    return Type::OfClass<T>();
}

// Registers classes without a Describe of their own when the program starts, so that data can name them. Others register themselves:
//
//     static const Engine::Described<ShopPages, List<int>, List<float>> described;  // inherit theirs, or are instantiations of a template
template <class... T>
struct Described {
    Described() { (Type::Of<T>(), ...); }
};

template <class T>
AnyValue AnyValue::Of(const T& value) {
    if constexpr (std::is_polymorphic_v<T> && !WritesItself<T>) {
        return {Type::Get(typeid(value)), const_cast<void*>(dynamic_cast<const void*>(&value))};
    } else {
        const ValueKind& kind = KindOf<T>();
        Type::DescribeNewTypes();
        return {kind, const_cast<T*>(&value)};
    }
}

template <class Pointer>
class Kinds::OwnedIn final : public OwnedBase {
    using T = typename Pointer::element_type;

public:
    OwnedIn() : OwnedBase(ClassInfoOf<Pointer>, KindOfTarget()) {}
    void Clear(void* owner) const override { At<Pointer>(owner).reset(); }
    bool Accepts(const Type& type) const override { return type.Is<T>(); }

protected:
    // Polymorphic objects are written as their actual class, so their declared class needs no description of its own.
    static const ValueKind& KindOfTarget() {
        if constexpr (std::is_polymorphic_v<T> && !WritesItself<T>) return TypeKind<T>();
        else return KindOf<T>();
    }
    Content Get(const void* owner) const override {
        const T* object = At<Pointer>(owner).get();
        if constexpr (std::is_polymorphic_v<T>) {
            if (object) return {&typeid(*object), dynamic_cast<const void*>(object)};
        }
        return {&typeid(T), object};
    }
    void Replace(void* owner, const Type& type, FunctionRef<void(void*)> fill) const override {
        Pointer pointer(type.New<T>().release());
        fill(const_cast<void*>(Get(&pointer).address));
        At<Pointer>(owner) = std::move(pointer);
    }
};

}  // namespace Engine
