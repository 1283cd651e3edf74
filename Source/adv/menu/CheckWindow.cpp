/*
 * Puts yes-or-no questions on the screen and leaves the result in g_checkWindowAnswer. AskFirst
 * and Ask place a window in g_checkWindow; a button, the cancel input or a release then leads to
 * Answer, which works once per window: it stores the result, empties the slot, lets the derived
 * class react and closes. CCheckWindow takes text and on-off switch from a table and the settings,
 * CGenericCheckWindow takes any text and holds the controller state until the answer.
 */
#include "adv/menu/CheckWindow.h"

#include "adv/menu/SystemCommand.h"
#include "base/Sjis.h"
#include "state/InputState.h"
#include "state/Settings.h"
#include "ui/DrawPriority.h"
#include "ui/ObjectManager.h"
#include "ui/ObjectSlots.h"
#include "ui/SystemSounds.h"
#include "ui/widgets/AnimeButton.h"
#include "ui/widgets/ButtonList.h"

#include <algorithm>
#include <iterator>

namespace
{

// 500 by 152, centred on 1280 by 720: 390 + 890 = 1280 and 284 + 436 = 720.
constexpr Rect kPlace{390, 284, 890, 436};
constexpr int kQuestionY = 40;

// Two buttons of the generic question.
constexpr int kAnswerWidth = 120;
constexpr int kAnswerHeight = 32; // as in the other questions
constexpr int kAnswerY = 90;
// Both buttons sit symmetrically in the width of 500: 110 free, 120 for yes, 40 between, 120 for
// no, 110 free.
constexpr int kYesX = 110;
constexpr int kNoX = 270;
constexpr int kYes = 1;

struct Check
{
    const char* question;
    std::int32_t Settings::*isWanted;
    std::int32_t Settings::*isWantedInStory; // null: the same
};

// By CheckKind.
constexpr Check kChecks[] = {
    {"セーブしますか？", &Settings::confirmSaveMenu, &Settings::confirmSaveStory},
    {"ロードしますか？", &Settings::confirmLoadMenu, &Settings::confirmLoadStory},
    {"データを移動しますか？", &Settings::confirmMove, nullptr},
    {"データを削除しますか？", &Settings::confirmDelete, nullptr},
    {"初期設定に戻しますか？", &Settings::confirmDefaults, nullptr},
    {"一つ前に戻りますか？", &Settings::confirmBackOneStep, nullptr},
    {"次の選択肢までジャンプしますか？", &Settings::confirmNextChoice, nullptr},
    {"この場面まで戻りますか？", &Settings::confirmBacklogJump, nullptr},
    {"タイトルに戻りますか？", &Settings::confirmTitle, nullptr},
    {"ゲームを終了しますか？", &Settings::confirmExit, nullptr},
};

const Check& GetCheck(int kind)
{
    // A kind outside the table gets the nearest entry: -1 asks about saving, 12 about quitting.
    return kChecks[std::clamp(kind, 0, int(std::size(kChecks)) - 1)];
}

// Gives a reference into g_settings, through which CCheckWindow later writes. The result depends
// on the controller state at the time of the call: without the Menu bit, saving and loading use
// their story switch.
std::int32_t& GetSwitch(const Check& check)
{
    const bool isInStory = check.isWantedInStory && !(g_nControllerState & ControllerState::Menu);
    return g_settings.*(isInStory ? check.isWantedInStory : check.isWanted);
}

// Each sentence of a long question goes on a line of its own, and so does what it says in brackets.
std::string FitQuestion(const std::string& question)
{
    // Counted in bytes, so it is 25 characters of two bytes each.
    constexpr std::size_t kBytesOfLine = 50;
    if (question.size() <= kBytesOfLine || question.find('\n') != std::string::npos)
        return question;
    std::string fitted;
    bool isBehindSentence = false;
    for (std::size_t at = 0, length = 0; at < question.size(); at += length)
    {
        // Steps by whole characters, because the second byte of a Shift-JIS character can equal an
        // ASCII one.
        length = sjis::CharLength(question, at);
        const std::string character = question.substr(at, length);
        // Skipping leaves isBehindSentence set, so the break still comes before the next real
        // character, and blanks at the end add no empty line.
        if (isBehindSentence && (character == "　" || character == " "))
            continue;
        // Closing brackets and further question marks stay with their sentence: a long "A？（B。）C"
        // becomes "A？" and "（B。）C".
        const bool goesOn = character == "）" || character == "」" || character == "？";
        if (at > 0 && (character == "（" || (isBehindSentence && !goesOn)))
            fitted += '\n';
        fitted += character;
        isBehindSentence = character == "？" || character == "。";
    }
    return fitted;
}

} // namespace

CQuestionWindow::CQuestionWindow(const std::string& question)
    : CAnimeWindow(kPlace.left, kPlace.top, kPlace.Width(), kPlace.Height())
{
    SetTopMost(1);
    m_nPriority = DrawPriority::Confirmation;
    AddText(SystemFont::System18, FitQuestion(question), m_nWidth / 2, kQuestionY, TextAlign::Center,
            TextAlign::Center);
}

void CQuestionWindow::SetAnswers(CButton* yes, CButton* no, CButton* option, bool isHarmless)
{
    m_yes.Set(yes);
    m_no.Set(no);
    m_option.Set(option);
    // Has to be noted before SetFocus below moves the focus.
    m_formerFocus = g_focus;
    if (const CButton* first = isHarmless ? yes : no)
        GetSystemCommand().SetFocus(first->m_nId);
}

void CQuestionWindow::Answer(bool isYes)
{
    // Release also calls Answer(false) for a window that has been answered; without this check it
    // would turn a yes into a no.
    if (m_bAnswered)
        return;
    m_bAnswered = true;
    g_checkWindowAnswer = isYes;
    // Emptied only after the answer is stored, since an empty slot tells the asker to read it. A
    // slot that holds another question is left alone.
    if (g_checkWindow == this)
        g_checkWindow.Set(nullptr);
    OnAnswered();
    Close();
    if (m_formerFocus && (!isYes || ReturnsAfterYes()))
        GetSystemCommand().SetFocus(m_formerFocus->m_nId);
}

void CQuestionWindow::Release()
{
    m_formerFocus.Set(nullptr); // whatever closes the question may close the button, too
    if (!IsReleased())
        Answer(false);
    CAnimeWindow::Release();
}

void CQuestionWindow::Update()
{
    CAnimeWindow::Update();
    // An answered window is still updated while it closes but takes no more input.
    if (m_bAnswered)
        return;
    const InputState& input = g_inputState;
    if (input.RightClick() || input.IsTriggered(InputBit::Cancel))
    {
        PlaySystemSe(SystemSe::Cancel);
        Answer(false);
    }
    else if (const CButton* next = FindNextFocus())
        GetSystemCommand().SetFocus(next->m_nId);
}

const CButton* CQuestionWindow::FindNextFocus() const
{
    const InputState& input = g_inputState;
    const bool isOnOption = m_option && g_focus == m_option;
    // If several are triggered at once, left goes before right, down and up. A missing button
    // gives null, and Update then leaves the focus where it is.
    return input.IsTriggered(InputBit::Left)               ? m_yes.Get()
           : input.IsTriggered(InputBit::Right)            ? m_no.Get()
           : input.IsTriggered(InputBit::Down)             ? m_option.Get()
           : input.IsTriggered(InputBit::Up) && isOnOption ? m_no.Get()
                                                           : nullptr;
}

// m_isWanted is initialized from m_setting, so the two must stay declared in this order.
CCheckWindow::CCheckWindow(int kind, bool isHarmless)
    : CQuestionWindow(GetCheck(kind).question), m_setting(GetSwitch(GetCheck(kind))), m_isWanted(m_setting)
{
    // A question that is switched off is answered with yes before it gets any buttons. No former
    // focus is set yet, so the focus does not move.
    if (!m_isWanted || (kind == CheckKind::Quit && g_bQuitWithoutAsking))
    {
        Answer(true);
        Release();
        return;
    }
    const auto add = [&](int id) {
        CButton* button = MakeChild<CButton>(*this, this, id);
        if (button)
            button->m_nPriority = DrawPriority::Confirmation + 1;
        return button;
    };
    CButton* yes = add(SystemButton::Yes);
    CButton* no = add(SystemButton::No);
    CButton* doNotAsk = add(SystemButton::DoNotAsk);
    if (doNotAsk)
        doNotAsk->SetSetting(&m_isWanted);
    SetAnswers(yes, no, doNotAsk, isHarmless);
}

void CCheckWindow::Press(int button)
{
    if (button == SystemButton::DoNotAsk)
        m_isWanted = !m_isWanted;
    else
        Answer(button == SystemButton::Yes);
}

// Whoever says no keeps being asked.
void CCheckWindow::OnAnswered()
{
    if (g_checkWindowAnswer)
        m_setting = m_isWanted;
}

// In a menu, whoever plays with keys goes on from there.
bool CCheckWindow::ReturnsAfterYes() const
{
    return g_bMenuOpen && !g_inputState.mouseActive;
}

CGenericCheckWindow::CGenericCheckWindow(const std::string& question)
    : CQuestionWindow(question), m_nFormerState(g_nControllerState)
{
    // The former state was saved in the initializer list, before this line replaces it.
    g_nControllerState = ControllerState::Confirming;
    const auto add = [&](const char* label, int x, int value) {
        CAnimeButton* button = AddButton(ButtonKind::Alone, label, x, kAnswerY, kAnswerWidth, this, value);
        if (button)
        {
            button->StandAlone(kAnswerHeight);
            button->SetStateMask(ControllerState::Confirming | ControllerState::Menu);
            button->SetWaitMask(-1);
        }
        return button;
    };
    CButton* yes = add("はい", kYesX, kYes);
    // Yes is made in a statement of its own, because the order in which arguments are evaluated is
    // not fixed.
    SetAnswers(yes, add("いいえ", kNoX, !kYes));
}

int CGenericCheckWindow::OnNotify(int code, CObject*)
{
    // The button's value is added to the code: kButtonPressed + 1 is yes, + 0 is no; lower codes
    // are other notices.
    if (code >= kButtonPressed)
        Answer(code - kButtonPressed == kYes);
    return 0;
}

// A confirmation is carried out by the game manager, which then goes on as it thinks right.
void CGenericCheckWindow::OnAnswered()
{
    // A state that something else has set in the meantime is kept.
    if (g_pendingConfirmation == PendingConfirmation::None && g_nControllerState == ControllerState::Confirming)
        g_nControllerState = m_nFormerState;
}

void AskFirst(int checkKind, int confirmation, bool isHarmless)
{
    // The window must be made before the state changes, because its constructor picks the switch
    // by the Menu bit. It may already be answered with yes when it returns.
    g_checkWindow.Set(RegisterObject(std::make_unique<CCheckWindow>(checkKind, isHarmless)));
    g_pendingConfirmation = confirmation;
    g_nControllerState = ControllerState::Confirming;
}

void Ask(const std::string& question)
{
    g_checkWindow.Set(RegisterObject(std::make_unique<CGenericCheckWindow>(question)));
}
