#include "ZorvikCore/ClosestWord.h"
#include "ZorvikCore/Words.h"
#include <algorithm>
#include <numeric>
#include <utility>

// The edit distance: letters to add, remove, change or swap with the next one.
static std::size_t Distance(const std::string& a, const std::string& b)
{
    std::vector<std::size_t> beforeLast, last, row(b.size() + 1);
    std::iota(row.begin(), row.end(), 0);
    for (std::size_t i = 1; i <= a.size(); i++)
    {
        beforeLast = std::exchange(last, row);
        row[0] = i;
        for (std::size_t j = 1; j <= b.size(); j++)
        {
            row[j] = std::min({last[j] + 1, row[j - 1] + 1, last[j - 1] + (a[i - 1] != b[j - 1])});
            if (i > 1 && j > 1 && a[i - 1] == b[j - 2] && a[i - 2] == b[j - 1])
                row[j] = std::min(row[j], beforeLast[j - 2] + 1);
        }
    }
    return row.back();
}

std::string DidYouMean(std::string_view word, const std::vector<std::string>& known)
{
    const std::string wanted = ToLower(word);
    if (wanted.size() < 3) return {}; // too short: nearly every word would be similar
    const std::string* closest = nullptr;
    std::size_t least = wanted.size() / 3 + 1;
    for (const std::string& other : known)
        if (const std::size_t distance = Distance(wanted, ToLower(other)); distance < least)
        {
            least = distance;
            closest = &other;
        }
    return closest ? " (did you mean " + *closest + "?)" : "";
}

std::string DidYouMeanOneOf(std::string_view word, const std::vector<std::string>& known)
{
    std::string all = DidYouMean(word, known);
    if (all.empty())
        for (const std::string& one : known) all += (all.empty() ? "; there are " : ", ") + one;
    return all;
}
