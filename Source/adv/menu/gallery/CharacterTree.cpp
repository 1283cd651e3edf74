/*
 * Turns the rows of a table into a tree and walks it with one chosen index per level plus a place
 * in the stand list. StepLevel and StepStand change these indices, then let SkipEmptyPlaces look
 * for a place that holds a stand. A step also mends the levels below it, because GetNode follows
 * the indices without checking them.
 */
#include "adv/menu/gallery/CharacterTree.h"

#include <algorithm>

CharacterTree::CharacterTree(const DataTable<CharacterViewerRow>& table)
{
    for (const CharacterViewerRow& row : table)
    {
        Node* node = &m_root;
        for (const int key : row.keys)
        {
            // Looks at the last child alone, so rows that share a key must be neighbours in the
            // table. The label comes from the row that made the node.
            if (node->children.empty() || node->children.back().key != key)
                node->children.push_back({.key = key, .labelSprite = row.labelSprite});
            node = &node->children.back();
        }
        node->stands.insert(node->stands.end(), row.stands.begin(),
                            std::ranges::find(row.stands, CharacterViewerRow::kEnd));
    }
    if (!IsEmpty())
        SkipEmptyPlaces(1);
}

const CharacterTree::Node& CharacterTree::GetNode(int level) const
{
    return level < 0 ? m_root : GetNode(level - 1).children[m_chosen[level]];
}

int CharacterTree::GetStand() const
{
    const std::vector<int>& stands = GetNode(kLevels - 1).stands;
    return m_nStand < std::ssize(stands) ? std::max(stands[m_nStand], -1) : -1;
}

void CharacterTree::StepLevel(int level, int step)
{
    const std::string formerSprite = GetLabelSprite();
    m_chosen[level] = StepAround(m_chosen[level], step, GetCount(level));

    // Another node of the second level is somebody else, who begins anew.
    bool keepsStand = level != 1;
    // Goes downwards because GetCount(lower) depends on the choices above. If 4 is chosen on the
    // last level and a step on level 2 leads to a node with 3 children, it becomes 2 and the
    // stands begin at 0.
    for (int lower = level + 1; lower < kLevels; ++lower)
    {
        const bool isTooFar = m_chosen[lower] >= GetCount(lower);
        if (level == 2 && isTooFar)
        {
            m_chosen[lower] = GetCount(lower) - 1;
            keepsStand = false;
        }
        else if (level == 1 || isTooFar)
            m_chosen[lower] = 0;
    }
    const int last = std::max(static_cast<int>(GetNode(kLevels - 1).stands.size()) - 1, 0);
    m_nStand = keepsStand && GetLabelSprite() == formerSprite ? std::min(m_nStand, last) : 0;
    SkipEmptyPlaces(1);
}

void CharacterTree::StepStand(int step)
{
    m_nStand = StepAround(m_nStand, step, static_cast<int>(GetNode(kLevels - 1).stands.size()));
    SkipEmptyPlaces(step);
}

// Once round at most.
void CharacterTree::SkipEmptyPlaces(int step)
{
    // If all places are empty, the index ends where it began and GetStand stays -1.
    const int count = static_cast<int>(GetNode(kLevels - 1).stands.size());
    for (int tried = 0; tried < count && GetStand() < 0; ++tried)
        m_nStand = StepAround(m_nStand, step, count);
}
