#include "widgets/BadWordFilter.h"
#include "ZorvikCore/Logger.h"
#include "ZorvikCore/Words.h"
#include "toolkit/LocalizationService.h"
#include <memory>
#define PCRE2_CODE_UNIT_WIDTH 8
#include <pcre2.h>

namespace
{
template <auto Free>
struct FreeWith
{
    template <class T>
    void operator()(T* object) const
    {
        Free(object);
    }
};

using Pattern = std::unique_ptr<pcre2_code, FreeWith<&pcre2_code_free>>;
using Found = std::unique_ptr<pcre2_match_data, FreeWith<&pcre2_match_data_free>>;
using Limits = std::unique_ptr<pcre2_match_context, FreeWith<&pcre2_match_context_free>>;

const unsigned char* Units(const std::string& text)
{
    return reinterpret_cast<const unsigned char*>(text.data());
}

// The compiled regular expression. It is compiled again when the player's language changes.
struct Filter
{
    std::optional<std::string> source;
    Pattern pattern;
    Found found;
    Limits limits{pcre2_match_context_create(nullptr)};

    Filter() { pcre2_set_match_limit(limits.get(), 100'000); }

    void Use(std::string text)
    {
        if (text == source) return;
        source = std::move(text);
        int error = 0;
        std::size_t place = 0;
        pattern.reset(Trim(*source).empty() ? nullptr
                                            : pcre2_compile(Units(*source), source->size(), PCRE2_UTF | PCRE2_UCP,
                                                            &error, &place, nullptr));
        found.reset(pattern ? pcre2_match_data_create_from_pattern(pattern.get(), nullptr) : nullptr);
        if (!pattern)
            Logger::Error("Failed to initialize bad word filter", Owner::Tag10, {{"place", std::to_string(place)}});
    }

    // Finds the next match. Returns false if there is none, or the search takes too long.
    bool Find(const std::string& text, std::size_t from, std::size_t& start, std::size_t& end) const
    {
        if (!pattern || pcre2_match(pattern.get(), Units(text), text.size(), from, 0, found.get(), limits.get()) < 1)
            return false;
        const std::size_t* places = pcre2_get_ovector_pointer(found.get());
        start = places[0];
        end = places[1];
        return end > start;
    }
};

const Filter& Current()
{
    static Filter filter;
    filter.Use(TranslateOr("bad_word_filter", ""));
    return filter;
}
} // namespace

bool BadWordFilter::Matches(const std::string& text)
{
    std::size_t start = 0, end = 0;
    return Current().Find(text, 0, start, end);
}

std::string BadWordFilter::Replace(const std::string& text, const std::string& replacement)
{
    const Filter& filter = Current();
    std::string clean;
    std::size_t done = 0, start = 0, end = 0;
    while (filter.Find(text, done, start, end))
    {
        clean.append(text, done, start - done).append(replacement);
        done = end;
    }
    return clean.append(text, done);
}
