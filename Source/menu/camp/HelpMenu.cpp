/*
 * Lists every page of help as a button in a scrolling window and opens the chosen one beside it,
 * in the shared g_helpWindow. Closing goes from the menu to the list and from there to the page
 * that the list has opened. The menu itself stays until its list has gone, and releases itself in
 * the next Update.
 */
#include "menu/camp/HelpMenu.h"

#include "adv/menu/FocusMemory.h"
#include "game/party/BattleStatus.h"
#include "menu/common/HelpInfoWindow.h"
#include "state/SystemData.h"
#include "ui/ObjectManager.h"
#include "ui/TellObjects.h"
#include "ui/widgets/AnimeButton.h"
#include "ui/widgets/ScrollBar.h"

using CBattleCommon::g_battleStatus;

namespace
{

constexpr int kPages = PartyConfig::kHelpPages;
constexpr int kTop = 35;
constexpr int kWidth = 282;
constexpr int kPitch = 25;

// The index is the page number that IsHelpSeen and CHelpInfoWindow get, so the order matters. With
// fewer titles than kPages the last ones would be null.
constexpr const char* kTitles[kPages] = {
    "ヘルプについて",
    "拠点選択画面",
    "自由行動",
    "住人・学生との会話",
    "クエスト",
    "メニュー画面",
    "メニュー画面のキャラ",
    "セットアップ画面",
    "バトルキャラ変更1",
    "バトルキャラ変更2",
    "アイテム",
    "武器",
    "技",
    "衣装",
    "アンヴェルタイズ",
    "クエスト一覧",
    "レベルアップボタン",
    "キャラパラメータ(1/3)",
    "キャラパラメータ(2/3)",
    "キャラパラメータ(3/3)",
    "信頼度(1/2)",
    "信頼度(2/2)",
    "リビドー",
    "リビドーブースト",
    "リビドーＨ",
    "周回プレイ",
    "幻想と現実の交差する場所",
    "ドヴリンチェッカー",
    "ロストruzev",
    "敵の状態アイコン",
    "フィールドマップの設置物",
    "探索の終了",
    "グループ部屋と増援",
    "バトルの基本操作(1/3)",
    "バトルの基本操作(2/3)",
    "バトルの基本操作(3/3)",
    "特殊行動(1/5)",
    "特殊行動(2/5)",
    "特殊行動(3/5)",
    "特殊行動(4/5)",
    "特殊行動(5/5)",
    "コンビネーション攻撃(1/2)",
    "コンビネーション攻撃(2/2)",
    "強武器攻撃(1/3)",
    "強武器攻撃(2/3)",
    "強武器攻撃(3/3)",
    "カウンターヒットを狙おう(1/4)",
    "カウンターヒットを狙おう(2/4)",
    "カウンターヒットを狙おう(3/4)",
    "カウンターヒットを狙おう(4/4)",
    "パートナー連携攻撃を決めよう(1/2)",
    "パートナー連携攻撃を決めよう(2/2)",
    "カタルシスカウンター(1/2)",
    "カタルシスカウンター(2/2)",
    "ジャストガード",
    "必殺技(1/2)",
    "必殺技(2/2)",
    "マルチロックアクト(1/2)",
    "マルチロックアクト(2/2)",
    "アンヴェルトアクト",
    "合体アンヴェルトアクト",
    "気絶援護",
    "パートナーカウンター",
    "フィニッシュ援護攻撃",
    "エンゲージバースト(1/3)",
    "エンゲージバースト(2/3)",
    "エンゲージバースト(3/3)",
};

class CHelpListWindow final : public CAnimeWindow
{
public:
    CHelpListWindow(int x, int y) : CAnimeWindow(x, y, kWidth, 32 + kPitch * kPages)
    {
        // The scrolling is set up before the buttons, which are placed by it below.
        CreateScrollBar(g_listScroll.help, g_nBaseScreenHeight - kTop, m_nHeight + 40);
        FollowScroll();
        DrawInnerFrame(8, 8, m_nWidth - 16, m_nHeight - 16);
        for (int page = 0; page < kPages; ++page)
        {
            const int top = 17 + kPitch * page;
            // A page not met yet keeps its row under a masked title, so that rows and page numbers
            // stay in step. OnNotify turns its button down.
            const char* title = g_battleStatus.IsHelpSeen(page) ? kTitles[page] : "？？？？";
            DrawBarParts(FrameStyle::Label, 15, top - 2, 252);
            if (CAnimeButton* button = AddButton(ButtonKind::Help, title, 17, top, 248, this, page))
                button->m_nPictureY = -GetButtonScroll(); // the first focus is given before the first update
        }
    }

    int OnNotify(int code, CObject*) override
    {
        // Each button was added with its page as number, which comes back on top of
        // kButtonPressed.
        const int page = code - kButtonPressed;
        if (!g_battleStatus.IsHelpSeen(page))
            return 0;
        // One page at a time, whoever opened the last one.
        if (g_helpWindow)
            g_helpWindow->Close();
        // The middle between the right edge of the screen and the list's, with the left margin
        // repeated there. With x = 6 on a screen 1280 wide: (1280 + 12 + 282) / 2 = 787.
        const int middle = (g_nBaseScreenWidth + 2 * m_nX + kWidth) / 2;
        g_helpWindow.Set(RegisterObject(
            std::make_unique<CHelpInfoWindow>(page, middle, g_nBaseScreenHeight / 2, CHelpInfoWindow::Use::Reading)));
        m_page = g_helpWindow;
        return 0;
    }

    void Close() override
    {
        ClosePage();
        CAnimeWindow::Close();
    }

    // The list may be released without having been closed, and its page must not stay behind then
    // either.
    void Release() override
    {
        ClosePage();
        CAnimeWindow::Release();
    }

private:
    // Only its own: the next menu may show one already.
    void ClosePage()
    {
        if (m_page)
            m_page->Close();
    }

    CObjectPointer m_page;
};

} // namespace

CHelpMenu::CHelpMenu()
{
    m_nPriority = DrawPriority::Window;
    m_list.Set(MakeChild<CHelpListWindow>(*this, 6, kTop));
}

void CHelpMenu::Update()
{
    // The pointer is empty once the list has gone, which may be some frames after Close.
    if (!m_list)
        Release();
}

void CHelpMenu::Close()
{
    // Closes the list only; Update does the rest.
    CloseChildren(*this);
}
