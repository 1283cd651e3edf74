#pragma once

#include <stdexcept>
#include <string>
#include <utility>

namespace sampledata
{

// A mistake in a source, with its place: "Tables/Bgm.tsv:3: what is wrong".
struct SourceMistake : std::runtime_error
{
    using std::runtime_error::runtime_error;
};

// The same from a reader that does not know the name of its file: "line 3: what is wrong".
struct LineMistake : std::runtime_error
{
    LineMistake(int number, const std::string& what)
        : std::runtime_error("line " + std::to_string(number) + ": " + what), line(number), reason(what)
    {
    }

    int line;
    std::string reason;
};

// The place whose work this thread does; empty outside of At().
inline thread_local std::string g_place;

// Calls `work`, whose mistakes get this place when they have none: a file, or a line of one. An empty place is none.
template <class Work>
decltype(auto) At(const std::string& place, Work work)
try
{
    struct Stay
    {
        explicit Stay(const std::string& place) : outer(std::exchange(g_place, place)) {}
        ~Stay() { g_place = std::move(outer); }
        std::string outer;
    };
    const Stay stay(place);
    return work();
}
catch (const SourceMistake&)
{
    throw;
}
catch (const LineMistake& mistake)
{
    if (place.empty())
        throw;
    throw SourceMistake(place + ':' + std::to_string(mistake.line) + ": " + mistake.reason);
}
catch (const std::exception& error)
{
    if (place.empty())
        throw;
    throw SourceMistake(place + ": " + error.what());
}

} // namespace sampledata
