#pragma once

#include <cstdint>
#include <filesystem>
#include <functional>
#include <map>
#include <mutex>
#include <string>
#include <string_view>
#include <vector>

namespace sampledata
{

// The bytes of one file.
using Bytes = std::string;

// The archives of the sample game. The settings archive holds "System.dat" and the data tables; the
// others are the content archives that the game definition lists.
namespace archive
{
inline constexpr std::string_view kConfig = "Config";
inline constexpr std::string_view kScript = "Script";
inline constexpr std::string_view kPicture = "Picture";
inline constexpr std::string_view kSprite = "Sprite";
inline constexpr std::string_view kFont = "Font";
inline constexpr std::string_view kSound = "Sound";
inline constexpr std::string_view kMovie = "Movie";

inline constexpr std::string_view kContent[] = {kScript, kPicture, kSprite, kFont, kSound, kMovie};
} // namespace archive

// Collects what the writers make: archive name, entry name, bytes. Any thread may add.
//
// Entry names are CP932, as the game asks for them. A second entry of a name is an error of the sources, which names
// both places (At).
class Content
{
public:
    void Add(std::string_view archive, std::string name, Bytes bytes);
    void Add(std::string_view archive, std::string name, const std::vector<std::uint8_t>& bytes);

    // For what takes time (a painted picture, a rendered tune): `make` runs later, beside the others.
    void AddLater(std::string_view archive, std::string name, std::function<Bytes()> make);

    // A file that lies beside the program, outside the archives.
    void AddLoose(std::string name, Bytes bytes);

    // A second name for an entry that any step makes. It gives way to an entry of its own name.
    void AddAlias(std::string name, std::string target);

    // An entry that some step must make, with or without its extension. `place` is who asks for it, `kind` what it
    // should be: "sound", "script" and so on (kFileKinds), or anything.
    void Require(const std::string& name, const std::string& place, std::string_view kind = "");

    // A picture that must have this size, when somebody makes it.
    void RequireSize(const std::string& picture, const std::string& place, int width, int height);

    // Numbers that a step gives out ("unit group", 28), and those that others ask for.
    void AddNumber(const std::string& kind, int number);
    void RequireNumber(const std::string& kind, int number, const std::string& place);

    // Makes what was put off, and the second names.
    void Complete();

    // When all steps have had their say. Throws std::runtime_error with a line for each that is missing.
    void CheckRequired() const;

    // Packs the archives and writes everything into the game's folder. Only files that differ are touched, and each
    // takes the place of the old one when all are whole: a running game goes on with what it has open.
    void Write(const std::filesystem::path& gameFolder);

    // For the steps of the whole program, which share all processors.
    using Archives = std::map<std::string, std::map<std::string, Bytes>, std::less<>>;
    std::vector<std::function<void()>> TakeLater();
    const Archives& GetArchives() const { return m_archives; }
    // Where everything comes from, also what is still to be made: the places of "archive/name".
    const std::map<std::string, std::string>& GetPlaces() const { return m_places; }
    void Merge(Content& other);

private:
    void TakeName(std::string_view archive, const std::string& name, const std::string& place);
    void ResolveAliases();
    std::string GetWrongSize(const std::string& picture, std::string_view kind) const;

    std::mutex m_lock;
    Archives m_archives; // loose files: archive ""
    std::map<std::string, std::string> m_places;
    std::map<std::string, std::string> m_names; // as m_places has them, by the same in lower case
    std::vector<std::function<void()>> m_later;
};

// Runs all tasks beside each other; throws what the first failed one threw, when the others are done.
void RunAll(const std::vector<std::function<void()>>& tasks);

} // namespace sampledata
