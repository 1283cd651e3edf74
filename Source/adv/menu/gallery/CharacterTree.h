#pragma once

#include "state/DataTables.h"

// What the character viewer offers, four levels deep with a list of stands at the end, and what the player has chosen
// of it. What the levels mean (who, in which clothes, in which pose) is up to the game's table.
class CharacterTree
{
public:
    static constexpr int kLevels = 4;

    explicit CharacterTree(const DataTable<CharacterViewerRow>& table = {});

    // All else is only for a tree that has something.
    bool IsEmpty() const { return m_root.children.empty(); }

    // `step`: -1 or 1; behind the last comes the first. What is chosen further down stays where it can.
    void StepLevel(int level, int step);
    void StepStand(int step);

    int GetKey(int level) const { return GetNode(level).key; }
    const std::string& GetLabelSprite() const { return GetNode(kLevels - 1).labelSprite; }
    int GetStandIndex() const { return m_nStand; }
    // Row of the character table; -1 when the list has none.
    int GetStand() const;

private:
    struct Node
    {
        int key = 0;
        std::vector<Node> children = {};
        std::string labelSprite = {};
        std::vector<int> stands = {};
    };

    // The chosen one; level -1 is the root.
    const Node& GetNode(int level) const;
    int GetCount(int level) const { return static_cast<int>(GetNode(level - 1).children.size()); }
    void SkipEmptyPlaces(int step);

    Node m_root;
    std::array<int, kLevels> m_chosen{};
    int m_nStand = 0;
};

// The neighbour in a ring of `count`; 0 in an empty one.
constexpr int StepAround(int index, int step, int count)
{
    return count > 0 ? (index + step + count) % count : 0;
}
