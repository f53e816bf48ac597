#pragma once

#include <memory>
#include <string>
#include <string_view>

#include <unicode/utypes.h>

U_NAMESPACE_BEGIN
class Collator;
U_NAMESPACE_END

namespace Orvo::Utils {

class StringHelper {
public:
    // Letters and digits that nobody has drawn before; at most 22.
    static std::string GetGloballyUniqueID(int length = 15);
    static std::string AddLeadingChars(std::string_view text, char character, int length);
    static std::string_view GetOrdinalSuffix(int number);  // 21 is the 21"st"
    static const std::string& GetDecimalSeparator();       // of the language that the player has chosen
    static const std::string& GetThousandsSeparator();

    // Orders texts as a reader of the player's language does, with numbers by their value: "item2" before "item10".
    //
    //     std::ranges::sort(files, StringHelper::AlphanumComparatorFast(), &File::name);
    class AlphanumComparatorFast {
    public:
        AlphanumComparatorFast();
        int Compare(std::string_view a, std::string_view b) const;
        bool operator()(std::string_view a, std::string_view b) const { return Compare(a, b) < 0; }

    private:
        std::shared_ptr<const icu::Collator> _collator;
    };
};

}  // namespace Orvo::Utils
