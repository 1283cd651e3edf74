/*
 * Builds a menu for tests out of two windows, a counter with gauges on the left and a scrolling
 * list of buttons on the right. The buttons report focus and presses to OnNotify. A plain payment
 * changes the purse at once, while a question is only marked there and settled by Update once its
 * window has gone. Close passes on to the children, and Update releases the menu when the last of
 * them has left.
 */
#pragma once

#include "adv/menu/CheckWindow.h"
#include "adv/menu/MenuTable.h"
#include "ui/ObjectManager.h"
#include "ui/ObjectSlots.h"
#include "ui/SystemSprites.h"
#include "ui/widgets/AnimeButton.h"
#include "ui/widgets/AnimeWindow.h"
#include "ui/widgets/ButtonList.h"
#include "ui/widgets/MenuGauge.h"
#include "ui/widgets/Notices.h"
#include "ui/widgets/PointGauge.h"
#include "ui/widgets/Slider.h"

#include <algorithm>
#include <cstdio>
#include <memory>
#include <string>
#include <utility>
#include <vector>

// A menu with one of everything: buttons of every kind, gauges, a question, and a list of a thousand rows.
class CSampleMenu final : public CObject
{
public:
    static constexpr int kRows = 1000;
    static constexpr int kRowHeight = 26;
    static constexpr Rect kList{500, 64, 1244, 640};

    enum Button : int
    {
        Pay = 0,
        Ask = 1,
        SoldOut = 2,
        Tile = 3, // and the next three
        // Values from here up stand for rows, 1999 being the last. They have to stay below
        // 0x10000, because OnNotify keeps only the lower 16 bits.
        Row = 1000,
    };

    CSampleMenu()
    {
        m_counterWindow.Set(MakeChild<CAnimeWindow>(*this, 24, 64, 460, 576));
        m_list.Set(MakeChild<CAnimeWindow>(*this, kList.left, kList.top, kList.Width(), kList.Height()));
        BuildCounter();
        BuildList();
    }

    void Update() override
    {
        // AddSetting registers these by itself instead of through the window's AddButton, so the
        // scroll is handed to them here: a button scroll of 40 becomes -40.
        for (const auto& button : m_settings)
            if (button)
                button->m_nPictureY = -m_list->GetButtonScroll();
        if (m_bAsking && !g_checkWindow)
        {
            // The mark goes first, so that one answer is settled once. A yes takes 500, from 800
            // down to 300; a no leaves the purse as it is.
            m_bAsking = false;
            if (g_checkWindowAnswer)
                Spend(500);
        }
        if (m_bClosing && !HasChildren())
            Release();
    }

    void Close() override
    {
        // Only a mark: the menu lives on until its children have gone, and Update does the rest.
        m_bClosing = true;
        for (const CObjectPointer& child : GetChildren())
            if (child)
                child->Close();
    }

    int OnNotify(int code, CObject* sender) override
    {
        const int value = code & 0xFFFF;
        // Without higher bits the code tells of a change of focus, otherwise of a press.
        if (code < 0x10000)
        {
            const bool isFocused = static_cast<CButton*>(sender)->IsFocused();
            // The gauge previews the price of the focused button, and 0 when the focus leaves or
            // the button costs nothing.
            m_purse->SetPreview(!isFocused ? 0 : value == Pay ? -50 : value == Ask ? -500 : 0);
            return 0;
        }
        if (value == Pay)
            Spend(50);
        else if (value == Ask)
        {
            // Nothing is paid before Update sees the answer. The call below needs its colons, as
            // the enumerator Ask hides the function inside this class.
            m_bAsking = true;
            ::Ask("五百個の石を、まとめて渡しますか？");
        }
        else if (value >= Row)
        {
            m_nChosenRow = value - Row;
            ShowInfoMessage(GetRowName(m_nChosenRow) + "を選んだ");
        }
        else
            ShowInfoMessage("小さな灯りが手の中でゆれた");
        return 0;
    }

    static std::string GetRowName(int row)
    {
        static const char* const names[] = {"灯り石",     "潮鳴り貝",   "もみの葉書",
                                            "真鍮のかぎ", "星くずパン", "うみねこの羽"};
        // Counts from one: row 0 becomes 0001 and row 999 becomes 1000. The six names repeat, so
        // row 999 has the one at index 3.
        char number[8];
        std::snprintf(number, sizeof number, "%04d", row + 1);
        return std::string(number) + "　" + names[row % std::size(names)];
    }

    int GetPurse() const { return m_nPurse; }
    int GetChosenRow() const { return m_nChosenRow; }
    CAnimeWindow& GetList() const { return *m_list; }

    // As the menu manager opens it.
    static MenuMaker GetMaker()
    {
        return {MenuType::Settings, [](int) -> CObject* { return RegisterObject(std::make_unique<CSampleMenu>()); },
                [] {
                    // BuildList gives the same content height to the window; were the two to
                    // differ, the scrolling and the list would disagree about where the end is.
                    return MenuMaker::Scroll{0, kList.Height(), kContentHeight};
                }};
    }

private:
    void BuildCounter()
    {
        CAnimeWindow& window = *m_counterWindow;
        window.SetTopMost(1);
        window.DrawInnerFrame(10, 10, 440, 556);
        window.DrawBarParts(FrameStyle::Label, 20, 18, 420);
        window.AddText(SystemFont::System16, "かもめ亭の帳場", 32, 31, TextAlign::Left, TextAlign::Center, 0xFFFFFF);
        const auto addRow = [&](int y, const char* label) {
            window.DrawFrame(FrameStyle::Label, 20, y, 96, 21);
            window.DrawFrame(FrameStyle::Value, 122, y, 318, 21);
            window.AddText(SystemFont::System14, label, 108, y + 19, TextAlign::Right, TextAlign::Bottom);
        };
        addRow(56, "灯り石");
        addRow(82, "体力");
        addRow(108, "信頼");
        m_purse.Set(window.DrawLine(5, 126, 62, 310, 9, 1000));
        m_purse->SetValue(m_nPurse, 5);
        CMenuGauge* health = window.DrawLine(4, 126, 88, 310, 9, 8000);
        health->SetValue(7200, 1);
        health->SetValue(5400, 4);
        health->SetGain(600);
        window.DrawPoints(4, 126, 110, 20, 3, 5)->SetText(true, SystemFont::Ascii14, CAnimeWindow::kTextColor);
        window.AddText(
            SystemFont::System16,
            "灯台の灯りが消えた夜から、宿の帳場には小さな石が並ぶようになった。\nひとつ手に取ると、遠い波の音がする。",
            28, 150, TextAlign::Left, TextAlign::Top, CAnimeWindow::kTextColor, 400, 24);
    }

    void BuildList()
    {
        CAnimeWindow& window = *m_list;
        window.SetContentHeight(kContentHeight);
        // Plates are 174 wide and start 182 apart, which leaves 8 between them; column 3 begins at
        // 558 and ends at 732.
        const auto addPlate = [&](const char* label, int column, int value) {
            return window.AddButton(ButtonKind::SettingChoice, label, 12 + 182 * column, 12, 174, this, value);
        };
        addPlate("五十個はらう", 0, Pay);
        addPlate("まとめて渡す", 1, Ask);
        addPlate("売り切れの品", 2, SoldOut)->m_nLock = ButtonLock::Equipped;
        addPlate("今夜はお休み", 3, SoldOut)->m_bEnabled = false;
        // The four tiles report the values 3 to 6 and are labelled 2, 5, 8 and 11.
        for (int i = 0; i < 4; ++i)
        {
            CAnimeButton* tile =
                window.CreateAnimeButton(ButtonKind::SettingChoice, g_systemSprites[SystemSprite::Cursor], kStarPattern,
                                         12 + 76 * i, 42, this, Tile + i);
            tile->m_nRarity = i;
            tile->SetLabel(std::to_string(3 * i + 2));
        }
        constexpr std::pair<int, const char*> labels[] = {{14, "太さ"}, {48, "別の枠"}, {88, "音量"}};
        for (const auto& [y, label] : labels)
            window.AddText(SystemFont::System14, label, 108, kSettingsY + y, TextAlign::Right, TextAlign::Center);
        for (const int id : {214, 215, 216})
            AddSetting(std::make_unique<CButton>(&window, id), 0);
        AddSetting(std::make_unique<CButton>(&window, SystemButton::AlternativeWindow), 34);
        AddSetting(std::make_unique<CSlider>(&window, SystemButton::MasterVolume), 88);
        for (int row = 0; row < kRows; ++row)
            window.AddButton(ButtonKind::SettingChoice, GetRowName(row), 12, kRowsY + row * kRowHeight, 720, this,
                             Row + row);
    }

    void AddSetting(std::unique_ptr<CButton> button, int y)
    {
        // The place the button was built with is shifted, not replaced. This and the priority have
        // to be set before the move below, which leaves the pointer empty.
        button->SetPos(button->GetX() + kSettingsX, button->GetY() + kSettingsY + y);
        button->m_nPriority = m_list->m_nPriority;
        m_settings.emplace_back(RegisterChildObject(*m_list, std::move(button)));
    }

    void Spend(int stones)
    {
        // The purse stops at zero: 500 out of 250 leaves 0.
        m_nPurse = std::max(m_nPurse - stones, 0);
        m_purse->SetValue(m_nPurse, 5);
    }

    static constexpr int kStarPattern = 3;
    static constexpr int kSettingsX = 124;
    static constexpr int kSettingsY = 120;
    static constexpr int kRowsY = 236;
    // 236 + 1000 * 26 + 8 = 26244. The last row ends at 26236, which leaves 8 free below it.
    static constexpr int kContentHeight = kRowsY + kRows * kRowHeight + 8;

    WindowPointer m_counterWindow;
    WindowPointer m_list;
    std::vector<TObjectPointer<CButton>> m_settings;
    TObjectPointer<CMenuGauge> m_purse;
    int m_nPurse = 800;
    // -1 until a row has been pressed.
    int m_nChosenRow = -1;
    bool m_bAsking = false;
    bool m_bClosing = false;
};
