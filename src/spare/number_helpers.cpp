#include "spare/number_helpers.h"

namespace {

constexpr struct {
    int value;
    std::string_view text;
} kNumerals[] = {{1000, "M"}, {900, "CM"}, {500, "D"}, {400, "CD"}, {100, "C"}, {90, "XC"}, {50, "L"}, {40, "XL"}, {10, "X"}, {9, "IX"}, {5, "V"}, {4, "IV"}, {1, "I"}};

int letterValue(char letter) {
    for (const auto &numeral : kNumerals)
        if (numeral.text.size() == 1 && numeral.text[0] == letter)
            return numeral.value;
    return 0;
}

} // namespace

std::string RomanConvertor::To(int number) {
    std::string roman;
    for (const auto &numeral : kNumerals)
        for (; number >= numeral.value; number -= numeral.value)
            roman += numeral.text;
    return roman;
}

// Returns the value of a Roman numeral, such as 14 for XIV.
int RomanConvertor::From(std::string_view roman) {
    int sum = 0, previousValue = 0;
    for (const char letter : roman) {
        const int value = letterValue(letter);
        sum += value;
        if (previousValue < value) // as in IV: the previous letter was added, but has to be subtracted
            sum -= 2 * previousValue;
        previousValue = value;
    }
    return sum;
}
