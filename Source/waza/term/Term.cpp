/*
 * Stores a choice as numbers that lead through the menus of the term table. Collecting moves
 * follows the jumps of the chosen items from the start group, and describing is left to
 * g_termManager; without that table the one adds nothing and the other gives an empty text.
 */
#include "waza/term/Term.h"

#include "waza/asset/Anvelt.h"
#include "waza/file/ToolFields.h"
#include "waza/term/TermChange.h"
#include "waza/term/TermManager.h"

CTerm::CTerm(int startGroup, std::vector<int> items, std::vector<int> numbers, std::vector<int> object1,
             std::vector<int> object2)
    : m_nStartGroupIndex(startGroup), path(std::move(items)), values(std::move(numbers)),
      object1Selection(std::move(object1)), object2Selection(std::move(object2))
{
}

// Steps that are skipped become kUnset: setting step 3 of the path {2} gives {2, -1, -1, item}.
void CTerm::SetPathEntry(int step, int item)
{
    if (step < 0)
        step = static_cast<int>(path.size());
    if (step >= std::ssize(path))
        path.resize(step + 1, kUnset);
    path[step] = item;
}

std::string CTerm::GetDescription() const
{
    return m_nStartGroupIndex >= 0 && g_termManager ? g_termManager->GetDescription(*this) : std::string();
}

void CTerm::RegisterAnvelt(CAnvelt& set) const
{
    constexpr int kPlaysMove = 16; // among the unit states
    // Ends even if the jumps of the table form a circle: behind the last path entry the index is
    // kUnset, GetItem() finds nothing, and the group becomes kTermNone.
    for (int step = 0, group = m_nStartGroupIndex; group >= 0 && g_termManager; ++step)
    {
        const int index = GetPathEntry(step);
        // In both cases the first two values are the move group and the move.
        if ((group == kTermAction && index == kActionMove) || (group == kTermUnitState && index == kPlaysMove))
            set.AddWaza(GetValue(0), GetValue(1));
        const TermItem* item = g_termManager->GetItem(group, index);
        group = item ? item->jump : kTermNone;
    }
}

void CTerm::Fields(ToolFields& f)
{
    f("開始番号", m_nStartGroupIndex);
    f.IntList("グループ数", "グループ", path);
    f.IntList("数値リスト", "数値", values);
    f.IntList("オブジェ１数", "オブジェ１", object1Selection);
    f.IntList("オブジェ２数", "オブジェ２", object2Selection);
    f("反転フラグ", invert);
    f("角度補正フラグ", angleCorrection);
}
