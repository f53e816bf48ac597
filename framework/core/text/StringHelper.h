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
    // Returns a unique random ID of letters and digits. The maximum length is 22.
    static std::string GetGloballyUniqueID(int length = 15);
    static std::string AddLeadingChars(std::string_view text, char character, int length);
    static std::string_view GetOrdinalSuffix(int number);  // returns "st" for 21
    static const std::string& GetDecimalSeparator();       // returns the decimal separator of the selected language
    static const std::string& GetThousandsSeparator();

    // Compares strings in the order of the device's language, and numbers in them by value: "item2" comes before "item10".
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
