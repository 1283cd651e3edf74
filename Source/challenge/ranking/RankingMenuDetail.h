#pragma once

#include "challenge/checker/CheckerEntry.h"
#include "menu/common/MenuChar.h"
#include "ui/Object.h"

#include <cstdint>
#include <memory>
#include <string_view>
#include <vector>

// One run of the ranking in full: its comment, values and grades, and the two who fought it in what they wore. These
// are its children.
class CRankingMenuDetail final : public CObject
{
public:
    explicit CRankingMenuDetail(std::shared_ptr<CAnime> sprite);

    // An entry without an attacker empties it.
    void ShowEntry(const CHECKERENTRY& entry);
    const CHECKERENTRY& GetEntry() const { return m_entry; }

    void Draw(CSurface& target, int x, int y) override;
    // Texts from the server may be of any length.
    Rect GetClipRect() const override;

private:
    struct Text
    {
        std::shared_ptr<CSurface> picture;
        Point place;
    };

    bool IsEmpty() const { return m_entry.attacker.heroine < 0; }
    void ListTexts();
    // `align`: BoxAlign, at `at.x`.
    void AddText(std::string_view text, int font, std::uint32_t color, Point at, int align);
    void AddFigure(const CHECKERENTRY::Fighter& fighter, int x, CMenuChar::Mark role);

    const std::shared_ptr<CAnime> m_grades;
    CHECKERENTRY m_entry;
    std::vector<Text> m_texts;
};
