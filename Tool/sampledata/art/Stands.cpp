/*
 * Turns the drawn figures into sprite sheets whose eyes blink and whose mouths move. WriteStands
 * gathers from the character table which animation numbers belong to each sprite entry, and
 * MakeSource writes a sprite description as text for each figure that is in use. ReadSprite then
 * parses that text as if it were a source file, and the resulting sheet goes into the content
 * along with its pictures. An expression's index in the portrait is also its animation number, so
 * the table's standAnimation depends on the order of the expressions.
 */
#include "sampledata/art/Stands.h"

#include "sampledata/Mistakes.h"
#include "sampledata/Text.h"
#include "sampledata/art/Portrait.h"
#include "sampledata/formats/Table.h"
#include "sampledata/sprite/Sprite.h"
#include "state/DataTables.h"

#include <cmath>
#include <filesystem>
#include <map>
#include <set>
#include <sstream>

namespace sampledata
{
namespace
{

// Frames are the eyes (open, closing, closed, opening), layers the mouth (at rest, wider, widest).
constexpr int kEyes[] = {0, 1, 2, 1};
// Lids run from 0 to 2. The values in kEyes have to stay below this, because the frames name
// patterns by them.
constexpr int kLids = 3;
constexpr int kJaws = 3;

// A piece of the drawing as a cell around her foot, with whole pixels.
class StandSource
{
public:
    explicit StandSource(const Portrait& portrait, std::string name)
        : m_name(std::move(name)), m_foot(portrait.GetFoot())
    {
    }

    void Cell(const std::string& cell, const RectF& area, const PortraitLook& look)
    {
        // Rounds outwards so that no edge of the area is cut off: with the foot at x 100.5, an
        // area from 20.2 to 60.7 becomes -81 to -39.
        m_text << "cell " << cell << ' ' << std::floor(area.left - m_foot.x) << ' ' << std::floor(area.top - m_foot.y)
               << ' ' << std::ceil(area.right - m_foot.x) << ' ' << std::ceil(area.bottom - m_foot.y) << "\ndrawn "
               << m_name << ' ' << look.expression << " lids " << look.lids << " jaw " << look.jaw << " foot 0,0 1\n";
    }

    std::ostream& Text() { return m_text; }
    std::string Take() { return m_text.str(); }

private:
    std::string m_name;
    PointF m_foot;
    std::ostringstream m_text;
};

// Each pattern is the body with a patch for the eyes and one for the mouth. Expressions that differ only in their faces
// share the body. `used` are the numbers of those that somebody has.
std::string MakeSource(const Portrait& portrait, const std::string& name, const std::set<int>& used)
{
    const RectF whole{0, 0, portrait.GetSize().x, portrait.GetSize().y};
    const RectF mouth = portrait.GetArea({"mouth"});
    RectF eyes = portrait.GetArea({"eyes", "brows"});
    if (!mouth.IsEmpty())
        eyes.bottom = std::min(eyes.bottom, mouth.top); // neither may cover the other
    // From the drawing without its face to the first used expression that has it, whose name is
    // also that of the body's cell.
    std::map<std::string, std::string> bodies;
    StandSource source(portrait, name);
    for (int number = 0; number < std::ssize(portrait.GetExpressions()); ++number)
    {
        // Skipped expressions still count, so the animations that are written keep their numbers
        // and may have gaps between them.
        if (!used.contains(number))
            continue;
        const std::string& expression = portrait.GetExpressions()[number];
        // An entry that is already there stays as it is, so `body->second` may name an earlier
        // expression than this one.
        const auto [body, isNew] =
            bodies.try_emplace(portrait.GetRest(expression, {"eyes", "brows", "mouth"}), expression);
        if (isNew)
            source.Cell(expression, whole, {.expression = expression});
        // Without an area there are no cells, and the patterns below leave out the chip under the
        // same condition.
        for (int lids = 0; lids < kLids && !eyes.IsEmpty(); ++lids)
            source.Cell(expression + "-eyes" + std::to_string(lids), eyes, {.expression = expression, .lids = lids});
        for (int jaw = 0; jaw < kJaws && !mouth.IsEmpty(); ++jaw)
            source.Cell(expression + "-mouth" + std::to_string(jaw), mouth, {.expression = expression, .jaw = jaw});

        // All nine patterns are written even if eyes or mouth are missing, since the frames name
        // each of them.
        for (int lids = 0; lids < kLids; ++lids)
            for (int jaw = 0; jaw < kJaws; ++jaw)
            {
                source.Text() << "pattern " << expression << '-' << lids << '-' << jaw << "\nchip " << body->second
                              << '\n';
                if (!eyes.IsEmpty())
                    source.Text() << "chip " << expression << "-eyes" << lids << '\n';
                if (!mouth.IsEmpty())
                    source.Text() << "chip " << expression << "-mouth" << jaw << '\n';
            }
        source.Text() << "anime " << number << ' ' << expression << '\n';
        // For an expression "smile" the second frame reads "frame 1 smile-1-0 smile-1-1
        // smile-1-2": the lids are the same across a frame, and each layer has its own jaw.
        for (const int lids : kEyes)
        {
            source.Text() << "frame 1";
            for (int jaw = 0; jaw < kJaws; ++jaw)
                source.Text() << ' ' << expression << '-' << lids << '-' << jaw;
            source.Text() << '\n';
        }
    }
    return source.Take();
}

} // namespace

void WriteStands(const Sources& sources, Content& content)
{
    std::map<std::string, std::set<int>> used;
    constexpr const char* kCharacters = "Tables/Character.tsv";
    const std::string table = sources.Read(kCharacters);
    const std::vector<CharacterRow> rows = At(kCharacters, [&] { return ReadRows<CharacterRow>(table); });
    // Read a second time only for the line numbers in the message below; row i here has to be row
    // i of `rows`.
    const TableText lines = At(kCharacters, [&] { return ReadTableText(table, "..."); });
    for (const CharacterRow& row : rows)
        used[row.stand].insert(row.standAnimation);

    const SpriteReader read = [&](const std::string& name) { return sources.Read(name); };
    for (const std::string& path : sources.List("Pictures/Figures", ".svg"))
    {
        const std::string stand = path.substr(0, path.rfind('.')); // its source is written here
        const std::string name = std::filesystem::path(stand).filename().string();
        const std::string entry = ToSjis(name + ".spm");
        if (!used.contains(entry))
            continue;
        const Portrait portrait(read, name);
        const int expressions = static_cast<int>(portrait.GetExpressions().size());
        // With five expressions 0 to 4 pass, while -1 and 5 throw. MakeSource would silently write
        // no animation for such a number, so this has to come first.
        for (int i = 0; i < std::ssize(rows); ++i)
            if (rows[i].stand == entry && (rows[i].standAnimation < 0 || rows[i].standAnimation >= expressions))
                throw SourceMistake(kCharacters + (':' + std::to_string(lines.rows[i].line)) +
                                    ": Figures/Expressions.txt has no line " + std::to_string(rows[i].standAnimation) +
                                    " (standAnimation), only 0 to " + std::to_string(expressions - 1));
        const std::string source = MakeSource(portrait, name, used[entry]);
        // Only the name without its extension is answered with the text from memory; other names,
        // such as those of the drawings, are read from the sources.
        const SpriteReader readStand = [&](const std::string& file) { return file == stand ? source : read(file); };
        const auto sheet = std::make_shared<const SpriteSheet>(ReadSprite(readStand, stand));
        content.Add(archive::kSprite, entry, sheet->file.Write());
        AddPictures(sheet, content);
    }
}

} // namespace sampledata
