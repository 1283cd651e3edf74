/*
 * Reads a table of menus and their items into g_termManager, and turns a term written as one word
 * into a CTerm. ReadTermTable must have run before ReadTerm, which refuses to work without the
 * table. TermReader walks from menu to menu along each item's jump, with FindWay filling in the
 * menus that the text leaves out, and carries the current menu, the last item and its object count
 * from one part of the word to the next.
 */
#include "sampledata/master/Terms.h"

#include "host/Text.h"
#include "sampledata/Text.h"
#include "waza/term/TermManager.h"

#include <algorithm>
#include <deque>
#include <set>

namespace sampledata
{
namespace
{

// Takes an optional number, and fills the list up to it.
template <class Entry>
Entry& AddEntry(SpriteWords& words, std::vector<Entry>& entries)
{
    const int number = words.IsNumberNext() ? words.Integer("its number") : static_cast<int>(entries.size());
    if (number < std::ssize(entries))
        words.Fail("the number " + std::to_string(number) + " is taken");
    // A number past the end leaves default entries in between: with 3 entries, 5 leaves 3 and 4
    // blank and answers 5. The reference holds only until the list grows again.
    entries.resize(number + 1);
    entries.back().headerName = words.Word("a header name");
    entries.back().name = ToSjis(words.Word("a name"));
    return entries.back();
}

void ReadItem(SpriteWords& words, TermItem& item, const std::map<std::string, int>& groups)
{
    while (!words.IsAtEnd())
    {
        // One field holds both counts: places are stored as a negative number, which
        // TermReader::ReadSelection tells apart by the sign.
        if (words.Take("objects"))
            item.objectCount = words.Integer("how many objects");
        else if (words.Take("places"))
            item.objectCount = -words.Integer("how many places");
        else if (words.Take("values"))
        {
            item.jump =
                words.Integer("how many values") == 1 ? TermItem::kEndWithOneValue : TermItem::kEndWithTwoValues;
            item.format = item.GetValueCount() == 1 ? "$s $v1" : "$s $v1,$v2";
        }
        else if (words.Take("to"))
        {
            const auto group = groups.find(words.Word("a group"));
            if (group == groups.end())
                words.Fail("there is no such group");
            item.jump = group->second;
        }
        else
            words.End();
    }
}

// The shortest way from a menu to an item of that name; empty without one.
std::vector<int> FindWay(int startGroup, std::string_view name)
{
    std::deque<std::pair<int, std::vector<int>>> open = {{startGroup, {}}};
    // Menus can lead back to one another; each is queued once, so the search ends.
    std::set<int> seen = {startGroup};
    for (; !open.empty(); open.pop_front())
    {
        // The references stay valid while emplace_back grows the deque, and the front is popped
        // only after the inner loop.
        const auto& [group, way] = open.front();
        for (int index = 0; const TermItem* item = g_termManager->GetItem(group, index); ++index)
        {
            std::vector<int> further = way;
            further.push_back(index);
            // Compared before the jump is followed, so a menu's own item can be the goal. If item
            // 2 of the start leads to a menu whose item 1 has the name, the way is 2, 1.
            if (item->headerName == name)
                return further;
            if (item->jump >= 0 && seen.insert(item->jump).second)
                open.emplace_back(item->jump, std::move(further));
        }
    }
    return {};
}

class TermReader
{
public:
    TermReader(const SpriteLine& line, int startGroup) : term(startGroup), m_line(line), m_group(startGroup) {}

    void ReadPath(std::string_view text)
    {
        for (const std::string_view name : Split(text, '.'))
        {
            // One name can add several steps. An item with kSameObjects keeps the object count of
            // the items before it, and a jump below 0 ends the path.
            for (const int index : Find(m_group, name))
            {
                m_last = g_termManager->GetItem(m_group, index);
                term.path.push_back(index);
                if (m_last->objectCount != TermItem::kSameObjects)
                    m_objectCount = m_last->objectCount;
                m_group = m_last->jump;
            }
        }
        if (m_group >= 0)
            Fail("it must go on with an item of " + g_termManager->groups[m_group].headerName);
    }

    void SetValues(std::vector<int> values)
    {
        // Fewer values than the item takes are accepted. ReadPath must have run, since m_last is
        // null before.
        if (std::ssize(values) > m_last->GetValueCount())
            Fail("it takes " + std::to_string(m_last->GetValueCount()) + " values");
        term.values = std::move(values);
    }

    void ReadSelection(std::string_view text)
    {
        if (m_selections == std::abs(m_objectCount))
            Fail("it takes " + std::to_string(m_selections) + " objects");
        // The first call fills object1Selection, a later one object2Selection.
        std::vector<int>& selection = m_selections++ == 0 ? term.object1Selection : term.object2Selection;
        const std::vector<std::string_view> parts = Split(text, '.');
        if (parts.size() > (m_objectCount < 0 ? 2 : 1))
            Fail("\"" + std::string(text) + "\" can have no reference point here");
        selection = Find(m_objectCount < 0 ? kTermPlaces : kTermObjects, parts[0]);
        if (parts.size() == 2)
            selection.push_back(Find(kTermPoints, parts[1])[0]);
    }

    CTerm term;

private:
    std::vector<int> Find(int group, std::string_view name) const
    {
        if (group < 0)
            Fail("it is complete in front of \"" + std::string(name) + "\"");
        std::vector<int> way = FindWay(group, name);
        if (way.empty())
            m_line.Fail("the terms of " + g_termManager->groups.at(group).headerName + " have no \"" +
                        std::string(name) + "\"");
        return way;
    }

    // Needs m_last, so it serves only once an item has been found. Find reports an unknown name
    // through m_line, because that can be the first one.
    [[noreturn]] void Fail(const std::string& what) const
    {
        m_line.Fail("the term \"" + host::ToUtf8(m_last->name) + "\": " + what);
    }

    const SpriteLine& m_line;
    int m_group;
    const TermItem* m_last = nullptr;
    int m_objectCount = 0;
    int m_selections = 0;
};

} // namespace

void ReadTermTable(const Sources& sources)
{
    const std::vector<SpriteLine> lines = ReadMasterText(sources, "Moves/Terms.lst");
    std::map<std::string, int> groups;
    // A first pass notes the group numbers, so that `to` can name a group that stands further
    // down.
    for (const SpriteLine& line : lines)
    {
        if (SpriteWords words(line); words.Take("group"))
        {
            const int number = words.Integer("its number");
            groups[words.Word("a header name")] = number;
        }
    }

    g_termManager = std::make_unique<CTermManager>();
    for (const SpriteLine& line : lines)
    {
        SpriteWords words(line);
        if (words.Take("group"))
            AddEntry(words, g_termManager->groups);
        else if (g_termManager->groups.empty())
            line.Fail("an item stands in no group");
        else
            ReadItem(words, AddEntry(words, g_termManager->groups.back().items), groups);
        words.End();
    }
}

CTerm ReadTerm(const SpriteLine& line, std::string_view text, int startGroup, const MasterNames& names)
{
    if (!g_termManager)
        line.Fail("terms need the term table");
    TermReader reader(line, startGroup);
    reader.term.invert = text.starts_with('!');
    const std::vector<std::string_view> parts = Split(text.substr(reader.term.invert), ':');

    const std::size_t open = parts[0].find('(');
    reader.ReadPath(parts[0].substr(0, open));
    if (open != std::string_view::npos)
    {
        if (!parts[0].ends_with(')'))
            line.Fail("a ) is missing");
        // Cuts out what lies between the brackets: in `Hp.PercentBelow(30)` the ( is at 15 and the
        // size is 19, so 2 characters from 16 on are left.
        reader.SetValues(names.ReadNumbers(line, parts[0].substr(open + 1, parts[0].size() - open - 2)));
    }
    for (std::size_t i = 1; i < parts.size(); ++i)
    {
        if (parts[i] == "level")
            reader.term.angleCorrection = 1;
        else
            reader.ReadSelection(parts[i]);
    }
    return reader.term;
}

} // namespace sampledata
