#pragma once

#include "game/party/ItemRecords.h"

#include <memory>
#include <string>

class CAnime;
class CSurface;

// What a list of found items says about one of them.
struct FoundItem
{
    FoundItem(const WeaponItem& item);
    FoundItem(const CommandItem& item);
    FoundItem(const CostumeItem& item);

    std::string GetName() const; // empty without a row

    int kind; // ItemKind
    int row;
    int rarity;
    std::string detail;
};

// One line of such a list as pictures: icon, name and detail.
class CItemLine
{
public:
    explicit CItemLine(const FoundItem& item);
    // Another text in place of name and icon.
    CItemLine(const std::string& name, const std::string& detail);

    // As line `index` of a paper whose corner is at (x, y).
    void Draw(CSurface& target, int x, int y, int index) const;

private:
    std::shared_ptr<CSurface> m_name;
    std::shared_ptr<CSurface> m_detail;
    std::shared_ptr<CSurface> m_icon;
};

// The paper that the lines are written on, from "Result.spm". It grows with their number.
int GetItemPaperWidth(const CAnime& sprite);
int GetItemPaperHeight(const CAnime& sprite, int lineCount);
void DrawItemPaper(CAnime& sprite, CSurface& target, int x, int y, int lineCount);
