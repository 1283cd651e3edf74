/*
 * Loads and saves the menus of the term table and turns a term into text with them. GetDescription
 * walks from the term's start group: each path entry picks an item, the item adds its objects and
 * its filled-in format, and its jump names the next group. The menus of objects, places and points
 * are read from the same table, so their entries use the same formats.
 */
#include "waza/term/TermManager.h"

#include "engine/platform/Trace.h"
#include "waza/file/TablePaths.h"
#include "waza/file/ToolFields.h"

namespace
{

constexpr int kSmallestGroupBytes = 6;
constexpr int kSmallestItemBytes = 11;
constexpr const char* kBrokenPath = "ERROR:リンク途切れ";

void ItemFields(ToolFields& f, TermItem& item)
{
    f("アイテム名", item.name);
    f("表示フォーマット", item.format);
    f("ヘッダ名", item.headerName);
    f("オブジェクトカウント", item.objectCount);
    f("ジャンプインデックス", item.jump);
    f.NextLine();
}

void GroupFields(ToolFields& f, TermGroup& group)
{
    f("グループ名", group.name);
    f("ヘッダ名", group.headerName);
    f.BeginSection();
    f.Items(group.items, f.Count("アイテム数", group.items.size(), kSmallestItemBytes),
            [&](TermItem& item) { ItemFields(f, item); });
    f.EndSection();
    f.NextLine();
}

// '$' is never the second byte of a character, so the marks can be searched byte by byte.
void ReplaceNames(std::string& text, const std::string& name)
{
    // The search goes on behind the inserted name, so a name that contains "$s" itself cannot keep
    // the loop running.
    for (std::size_t at = text.find("$s"); at != std::string::npos; at = text.find("$s", at + name.size()))
        text.replace(at, 2, name);
}

// A mark without a digit from 1 to 9 stays, and so do all behind it.
void ReplaceValues(std::string& text, const char* mark, const CTerm& term, std::string (*print)(int))
{
    // The search resumes at the same place because the printed text may be empty and the next mark
    // may have moved up to it. Printed numbers hold no '$', so they are not matched again.
    for (std::size_t at = text.find(mark); at != std::string::npos; at = text.find(mark, at))
    {
        // For a mark at the very end this reads the string's closing null, which is no digit and
        // stops the search.
        const char digit = text[at + 2];
        if (digit < '1' || digit > '9')
            return;
        text.replace(at, 3, print(term.GetValue(digit - '1')));
    }
}

} // namespace

bool CTermManager::Load()
{
    const auto file = OpenToolFileFromPack(kTermPaths.entry);
    return file && LoadRecord(*file, *this);
}

bool CTermManager::Save(ToolForm form) const
{
    return SaveToolFile(form == ToolForm::Text ? kTermPaths.text : GetSavePath(kTermPaths.binary), form,
                        [this](CWazaToolFile& file) { SaveRecord(file, *this); });
}

void CTermManager::Fields(ToolFields& f)
{
    const int count = f.Count("グループ数", groups.size(), kSmallestGroupBytes);
    f.BeginSection();
    f.Items(groups, count, [&](TermGroup& group) { GroupFields(f, group); });
    f.EndSection();
}

// Names go in first, so value marks inside a name are filled too. Name "HP", format "$s $v1$w2"
// and values {50, 0} give "HP 50": $w prints nothing for 0, while $v would print it.
std::string CTermManager::FormatItem(const TermItem& item, const CTerm& term)
{
    std::string text = item.format;
    ReplaceNames(text, item.name);
    ReplaceValues(text, "$v", term, [](int value) { return std::to_string(value); });
    ReplaceValues(text, "$w", term, [](int value) { return value ? '(' + std::to_string(value) + ')' : ""; });
    return text;
}

std::string CTermManager::GetDescription(const CTerm& term) const
{
    std::string text = std::string(term.invert ? "【反】" : "") + (term.angleCorrection ? "【角度補正】" : "");
    // Carried from item to item: kSameObjects keeps the last count, so the objects are written
    // again before that item, until an item sets another count such as 0.
    int objectCount = TermItem::kSameObjects;
    // Each of the three end marks is negative and stops the walk. In a circle of jumps the path
    // runs out first, and the missing entry leads to kBrokenPath.
    for (int step = 0, group = term.m_nStartGroupIndex; group >= 0; ++step)
    {
        const TermItem* item = GetItem(group, term.GetPathEntry(step));
        // The error text replaces all that was put together so far, the marks in front included.
        if (!item)
            return kBrokenPath;
        if (item->objectCount != TermItem::kSameObjects)
            objectCount = item->objectCount;
        text += DescribeObjects(term, objectCount) + FormatItem(*item, term);
        group = item->jump;
    }
    return text;
}

// The sign chooses the menu and the size the number of selections: 2 gives two objects joined by
// an arrow, -2 two places with their points. Other counts, such as 3, are traced and add no text.
std::string CTermManager::DescribeObjects(const CTerm& term, int objectCount) const
{
    const bool isPlace = objectCount < 0;
    if (objectCount == 1 || objectCount == -1)
        return DescribeSelection(term, 0, isPlace);
    if (objectCount == 2 || objectCount == -2)
        return DescribeSelection(term, 0, isPlace) + "→" + DescribeSelection(term, 1, isPlace);
    if (objectCount != 0 && objectCount != TermItem::kSameObjects)
        TraceDetail("条件グループにあるオブジェクト選択数の値が不正 : %d", objectCount);
    return {};
}

// An entry that the table lacks gives an empty text instead of an error. For a place the brackets
// are left out as well when the point has no text.
std::string CTermManager::DescribeSelection(const CTerm& term, int selection, bool isPlace) const
{
    const auto describe = [&](int group, int index) {
        const TermItem* item = GetItem(group, index);
        return item ? FormatItem(*item, term) : std::string();
    };
    if (!isPlace)
        return describe(kTermObjects, term.GetObjectKind(selection));
    const std::string point = describe(kTermPoints, term.GetPoint(selection));
    return describe(kTermPlaces, term.GetObjectKind(selection)) + (point.empty() ? point : '(' + point + ')');
}
