/*
 * Turns the lines of the Models folder into item, parts, unit and sprite files, an item list and a
 * table of model types, all added to one Content. A Writer takes the lines one by one: an item or
 * parts line opens a set of drawings, which collects what follows until the next such line or a
 * sprite line closes it. Closing splits the shared sheet into a parts file for each skeleton
 * column that has looks. Unit and sprite lines are only stored until Finish, when every item is
 * known, so they may name items that come later.
 */
#include "sampledata/model/Models.h"

#include "dressup/model/DressUpItem.h"
#include "dressup/model/ModelMath.h"
#include "sampledata/Text.h"
#include "sampledata/formats/ModelFiles.h"
#include "sampledata/model/Motions.h"
#include "sampledata/model/Skeleton.h"
#include "sampledata/sprite/Sprite.h"
#include "sampledata/sprite/SpritePaint.h"

#include <algorithm>
#include <optional>
#include <utility>

namespace sampledata
{

namespace
{

constexpr int kPartsVersion = 206;
constexpr int kPlainDepth = 3000; // overlays lie nearer

// The drawings of one item, or of one parts file that belongs to none. They share a picture.
struct Drawings
{
    // Looks stand in the order of their part lines, and MakePartsFile pairs looks[i] with pattern
    // i of the sheet.
    struct Look
    {
        int column = 0;
        int depth = kPlainDepth;
        bool hidesParent = false;
    };

    std::string name;
    // Empty for a parts line: FinishDrawings then writes no item file and keeps nothing for
    // portraits.
    std::optional<int> itemId;
    ItemFile item;
    std::vector<Look> looks; // one for each pattern of the sheet
    std::vector<SpriteLine> lines;
};

// Every variant of a group shows the group's one look.
SpriteFile MakePartsFile(const SpriteSheet& sheet, const Drawings& drawings, int column, int variants)
{
    // Picks the looks of one column out of the sheet. Patterns are numbered anew, but the images
    // are those of the whole sheet, so all parts files of an item name the same pictures.
    SpriteFile file;
    file.isParts = true;
    file.version = kPartsVersion;
    file.modelType = Skeleton::kModelType;
    file.partEntry = static_cast<std::uint16_t>(column);
    file.images = sheet.file.images;
    for (std::size_t i = 0; i < drawings.looks.size(); ++i)
    {
        const Drawings::Look& look = drawings.looks[i];
        if (look.column != column)
            continue;
        ANIMESEQUENCE still;
        // The frame shows the pattern that is appended below, so its index must be taken before
        // emplace_back. With 3 variants, the first look fills sequences 0 to 2 with pattern 0 and
        // the second fills 3 to 5 with pattern 1. Pose::Solve counts a key's pattern in the same
        // steps.
        still.m_frames = {{{static_cast<int>(file.patterns.size())}, 0}};
        file.sequences.insert(file.sequences.end(), variants, still);
        ANIMEPATTERN& pattern = file.patterns.emplace_back(sheet.file.patterns[i]);
        pattern.m_nDepth = look.depth;
        pattern.m_bPartFlag = look.hidesParent;
    }
    return file;
}

// Call Read for each line in the order of the sources, then Finish once, since the last item stays
// open until then.
class Writer
{
public:
    Writer(const Sources& sources, Content& content)
        : m_content(content), m_skeleton(ReadSkeleton(sources)), m_motions(ListMotionsByKind(ReadMotions(sources)))
    {
    }

    void Read(const SpriteLine& line)
    {
        // Lines that begin with no command go to the open drawings, and to the last sprite only
        // when no drawings are open. A unit line closes nothing, so lines after it still belong to
        // the item before it.
        SpriteWords words(line);
        if (words.Take("item"))
            StartItem(words);
        else if (words.Take("parts"))
            StartDrawings(words.Word("the name"));
        else if (words.Take("part"))
            StartLook(line, words);
        else if (words.Take("unit"))
            m_units.push_back(line);
        else if (words.Take("sprite"))
            StartSprite(words.Word("the name"));
        else if (!m_drawings && !m_sprites.empty())
            m_sprites.back().lines.push_back(line);
        else if (m_drawings)
            m_drawings->lines.push_back(line);
        else
            line.Fail("this belongs to a part of an item");
    }

    void Finish()
    {
        // Portraits look up their item in m_items, which only FinishDrawings fills, so the last
        // item must be closed before the sprites are written.
        FinishDrawings();
        for (const SpriteLine& line : m_units)
            WriteUnit(line);
        for (const Drawings& sprite : m_sprites)
            WriteSprite(sprite);
        Add("ItemList.dat", WriteItemList(m_itemFiles));

        std::vector<ModelColumn> row;
        for (const Skeleton::Column& column : m_skeleton.columns)
        {
            // A root has a negative parent, and the cast turns -1 into 65535. The vector needs its
            // parentheses: 3 variants of order 2 give three entries of 2 * kOrderStep, where
            // braces would list two numbers.
            row.push_back({static_cast<std::uint16_t>(column.parent), column.kind,
                           std::vector<int>(column.variants, column.order * Skeleton::kOrderStep)});
        }
        Add(CModelTypeManager::kFileName, WriteModelTypes({row}));
    }

private:
    void Add(const std::string& name, const std::vector<std::uint8_t>& bytes)
    {
        m_content.Add(archive::kSprite, name, bytes);
    }

    void StartDrawings(const std::string& name)
    {
        FinishDrawings();
        m_drawings.emplace().name = name;
    }

    void StartSprite(const std::string& name)
    {
        // This also empties m_drawings, and Read sends lines to a sprite only while that is empty.
        FinishDrawings();
        m_sprites.emplace_back().name = name;
    }

    // item ID NAME slots N... [hides COLUMN...]
    void StartItem(SpriteWords& words)
    {
        const int id = words.Integer("the id");
        const std::string name = "Item" + std::to_string(id);
        // The id counts as known from here on, before the item's files are written. WriteUnit
        // checks against this map, and the item list is made from it in order of id.
        if (!m_itemFiles.try_emplace(id, name + ".itm").second)
            words.Fail("the id is taken");
        m_content.AddNumber("item", id);
        StartDrawings(name);
        m_drawings->itemId = id;
        ItemFile& item = m_drawings->item;
        item.name = ToSjis(words.Word("the name"));
        // The keyword is optional and taken once, then the loop runs while numbers follow. Slots 0
        // and 3 give 1 | 8 = 9.
        for (const bool hasSlots = words.Take("slots"); hasSlots && words.IsNumberNext();)
            item.slots |= GetBit(words, words.Integer("a slot"), CDressUpItem::kSlotCount);
        // The columns run to the end of the line, so hides has to be the last setting.
        for (const bool hides = words.Take("hides"); hides && !words.IsAtEnd();)
            item.hiddenColumns |= GetBit(words, m_skeleton.Take(words), CDressUpItem::kHideableColumns);
        words.End();
    }

    static std::uint32_t GetBit(SpriteWords& words, int number, int count)
    {
        // The check also keeps the shift defined, as long as count is at most 32, the width of the
        // result.
        if (number < 0 || number >= count)
            words.Fail("these go from 0 to " + std::to_string(count - 1));
        return 1u << number;
    }

    // part COLUMN LEFT TOP RIGHT BOTTOM [over N] [instead]
    void StartLook(const SpriteLine& line, SpriteWords& words)
    {
        if (!m_drawings)
            words.Fail("a part belongs to an item");
        // The pattern is named by the index of its look: look0, look1 and so on. Adding one line
        // here for each entry of looks keeps both in step, which MakePartsFile and AddPortrait
        // count on.
        SpriteLine pattern{line.place, {"pattern", "look" + std::to_string(m_drawings->looks.size())}};
        Drawings::Look& look = m_drawings->looks.emplace_back();
        look.column = m_skeleton.Take(words);
        while (words.IsNumberNext())
            pattern.words.push_back(words.Word("an edge"));
        // For example, over 10 gives a depth of 2990.
        if (words.Take("over"))
            look.depth = kPlainDepth - words.Integer("how far");
        look.hidesParent = words.Take("instead");
        words.End();
        m_drawings->lines.push_back(std::move(pattern));
    }

    void FinishDrawings()
    {
        if (!m_drawings)
            return;
        // Leaves m_drawings empty, so a second call does nothing.
        Drawings drawings = *std::exchange(m_drawings, std::nullopt);
        const auto sheet = std::make_shared<const SpriteSheet>(ReadSprite(drawings.lines, drawings.name));
        AddPictures(sheet, m_content);
        for (int column = 0; column < std::ssize(m_skeleton.columns); ++column)
        {
            const Skeleton::Column& own = m_skeleton.columns[column];
            const SpriteFile file = MakePartsFile(*sheet, drawings, column, own.variants);
            if (file.patterns.empty())
                continue;
            // The head of item 5 goes to Item5_head.prt. The names enter the item's part list in
            // the order of the columns, and a column without looks gets neither file nor entry.
            const std::string name = ToSjis(drawings.name + (drawings.itemId ? "_" + own.name : "") + ".prt");
            Add(name, file.Write());
            drawings.item.parts.push_back({name});
        }
        if (!drawings.itemId)
            return;
        Add(m_itemFiles[*drawings.itemId], drawings.item.Write());
        m_items[*drawings.itemId] = {drawings.looks, sheet};
    }

    void WriteSprite(const Drawings& sprite)
    {
        std::vector<SpriteLine> lines;
        // A portrait is replaced on the spot by the layers that it stands for, so the order of the
        // sprite's lines is kept. Every line needs at least one word here.
        for (const SpriteLine& line : sprite.lines)
            line.words[0] == "portrait" ? AddPortrait(line, lines) : lines.push_back(line);
        const auto sheet = std::make_shared<const SpriteSheet>(ReadSprite(lines, sprite.name));
        Add(ToSjis(sprite.name + ".spm"), sheet->file.Write());
        AddPictures(sheet, m_content);
    }

    PointF GetRestingPlace(int column) const
    {
        // Adds up the joints from the column to its root, without any turn: joints of 0,-20 and
        // 0,-30 in a chain give 0,-50. The recursion ends at the root's negative parent, which
        // counts as the origin.
        if (column < 0)
            return {};
        const Skeleton::Column& own = m_skeleton.columns[column];
        const PointF parent = GetRestingPlace(own.parent);
        return {parent.x + own.joint.x, parent.y + own.joint.y};
    }

    // portrait ITEM X,Y SCALE [native S]: a layer for the first look of each column, in the order of drawing.
    void AddPortrait(const SpriteLine& line, std::vector<SpriteLine>& lines) const
    {
        SpriteWords words(line);
        words.Take("portrait");
        const auto item = m_items.find(words.Integer("the item"));
        if (item == m_items.end())
            words.Fail("there is no such item");
        const PointF at = ReadPoint(words);
        const float scale = words.Number("the scale");
        const float drawnSize = words.Take("native") ? words.Number("the scale that it is drawn in") : 1;
        words.End();

        const auto& [looks, sheet] = item->second;
        // The map sorts by draw order, which becomes the order of the layers. try_emplace leaves
        // an order that is already there alone, so the first look stays.
        std::map<int, int> looksByOrder;
        for (int i = 0; i < std::ssize(looks); ++i)
        {
            const Skeleton::Column& column = m_skeleton.columns[looks[i].column];
            if (!column.isHidden && column.name != "weapon")
                looksByOrder.try_emplace(column.order, i);
        }
        // The point in the line is where the head's joint goes, and the others are placed around
        // it. With 50,40 and scale 2, a joint that rests 10 to the left of the neck and 15 below
        // it goes to 30,70.
        const PointF neck = GetRestingPlace(m_skeleton.Find("head"));
        for (const auto& [order, look] : looksByOrder)
        {
            const PointF joint = GetRestingPlace(looks[look].column);
            const std::string place = std::to_string(at.x + (joint.x - neck.x) * scale) + ',' +
                                      std::to_string(at.y + (joint.y - neck.y) * scale);
            // Distances grow by the full scale, but a drawing made at native 2 is large already,
            // so at scale 2 its layer gets 2 / 2 = 1.
            lines.push_back({line.place, {"layer", place, std::to_string(scale / drawnSize)}});
            std::ranges::copy(sheet->cells[look].drawing, std::back_inserter(lines));
        }
        lines.push_back({line.place, {"layer"}});
    }

    // unit FILE items ID... [scale S] [native] [shift COLUMN X,Y]...
    void WriteUnit(const SpriteLine& line)
    {
        SpriteWords words(line);
        words.Take("unit");
        const std::string name = ToSjis(words.Word("the name") + ".unt");
        UnitFile unit;
        unit.motions = m_motions;
        for (const bool hasItems = words.Take("items"); hasItems && words.IsNumberNext();)
        {
            unit.items.push_back(words.Integer("an item"));
            if (!m_itemFiles.contains(unit.items.back()))
                words.Fail("there is no item " + std::to_string(unit.items.back()));
        }
        if (words.Take("scale"))
            unit.scale = words.Number("the scale");
        // This needs the scale that was read above. A shift then sets only dx and dy, so the size
        // set here stays.
        if (words.Take("native"))
            KeepDrawnSize(unit);
        while (words.Take("shift"))
        {
            PartCorrection& correction = GetCorrection(unit, m_skeleton.Take(words));
            const PointF way = ReadPoint(words);
            correction.dx = RoundHalfAway(way.x);
            correction.dy = RoundHalfAway(way.y);
        }
        words.End();
        Add(name, unit.Write());
    }

    static PartCorrection& GetCorrection(UnitFile& unit, int column)
    {
        // The entry is made on first use and found again later, so native and shift settings of
        // one column end up in the same correction.
        return unit.corrections[static_cast<std::uint16_t>(column)][{0, 0}];
    }

    // The scale then only moves the joints apart: the parts are drawn as large as they are meant to be seen.
    void KeepDrawnSize(UnitFile& unit) const
    {
        for (int column = 1; column < std::ssize(m_skeleton.columns); ++column)
        {
            PartCorrection& correction = GetCorrection(unit, column);
            // Undoes the unit's scale: at scale 2 this is half of kWhole. Rounding up keeps a part
            // from coming out smaller than it was drawn.
            correction.scaleX = correction.scaleY = static_cast<int>(std::ceil(model::kWhole / unit.scale));
        }
    }

    Content& m_content;
    Skeleton m_skeleton;
    std::vector<std::string> m_motions;
    std::map<int, std::string> m_itemFiles;
    std::optional<Drawings> m_drawings;
    // By item id, for AddPortrait: the looks, and the sheet whose cells have the same indexes.
    std::map<int, std::pair<std::vector<Drawings::Look>, std::shared_ptr<const SpriteSheet>>> m_items;
    std::vector<SpriteLine> m_units;
    std::vector<Drawings> m_sprites; // only their names and lines
};

} // namespace

void WriteModels(const Sources& sources, Content& content)
{
    Writer writer(sources, content);
    for (const SpriteLine& line : ReadFolder(sources, "Models"))
        writer.Read(line);
    writer.Finish();
}

} // namespace sampledata
