/*
 * Shows one quest as a sheet that fades in, holds the script, and fades out once it is answered or
 * dismissed. The constructor loads the models, composes the unchanging parts into one surface and
 * begins the hold; Update then runs the fade and reads the input. Close only turns the fade round,
 * and Update calls Release when the alpha is back at zero. Release is where the hold ends and the
 * shared state changed by the constructor is put back, so the script cannot go on before the
 * answer is stored.
 */
#include "quest/QuestInformationWindow.h"

#include "adv/menu/SystemCommand.h"
#include "dressup/model/DressUpUnit.h"
#include "engine/graphics/SurfaceManager.h"
#include "engine/graphics/sprite/Anime.h"
#include "engine/platform/file/MapData.h"
#include "engine/platform/file/Pack.h"
#include "engine/script/Script.h"
#include "game/GameManager.h"
#include "game/party/BattleStatus.h"
#include "menu/common/LocationSprite.h"
#include "menu/common/MenuKit.h"
#include "quest/QuestKit.h"
#include "quest/QuestManager.h"
#include "state/InputState.h"
#include "state/StateKeys.h"
#include "state/StateMap.h"
#include "state/SystemData.h"
#include "ui/LoadSprite.h"
#include "ui/ObjectManager.h"
#include "ui/SystemSounds.h"
#include "ui/Units.h"
#include "ui/widgets/Button.h"

namespace
{

constexpr int kFadeFrames = 8;
constexpr int kInputDelay = 10;

// On the sheet.
constexpr Point kSheetSize{530, 580};
constexpr Point kDescriptionTop{265, 150};
constexpr Point kLocationPlace{380, 300};
constexpr int kLocationScale = 384;
constexpr Point kRewardStart{200, 487};

// On the screen.
constexpr Point kSheetPlace{375, 85};
constexpr int kTitleY = 175;
constexpr Point kKindEnd{870, 185};
constexpr int kFeetY = 460;
constexpr int kLoneModelX = 550;
constexpr int kModelX[] = {500, 600};
constexpr int kOutlineColor = 0x666666;
constexpr int kPlateY = 657;

constexpr int kButtonKind = 24;
// With a width of 220 the buttons cover -225 to -5 and 5 to 225, which leaves a gap of 10 around
// the middle.
constexpr int kButtonX[] = {-225, 5}; // from the middle of the screen
constexpr int kButtonY = 620;
constexpr Point kButtonSize{220, 31};
constexpr int kPlateFrame = 0; // the answers lie between these
constexpr int kFocusFrame = 3;

// Cancel belongs to somebody else then.
constexpr int kCoveredStates =
    ControllerState::WindowsHidden | ControllerState::MenuOpening | ControllerState::Menu | ControllerState::MenuClosed;

class CQuestInformationButton final : public CButton
{
public:
    // Takes the sprite from the window, which must have loaded it by then, and lies one priority
    // above it.
    CQuestInformationButton(CQuestInformationWindow& window, int x, int y, int answer)
        : CButton(kButtonKind, kMenuWaits | WaitWord::Show, ControllerState::Play), m_window(&window), m_nAnswer(answer)
    {
        m_anime = window.m_anime;
        m_nX = x;
        m_nY = y;
        m_nWidth = kButtonSize.x;
        m_nHeight = kButtonSize.y;
        m_nPriority = window.m_nPriority + 1;
    }

    void Update() override
    {
        CButton::Update();
        m_blink.Step();
    }

    void Draw(CSurface& target, int x, int y) override
    {
        // The answer itself is the frame number, Accept 1 and Decline 2, so the enum and the
        // sprite must keep the same order.
        m_anime->Draw(target, m_anime->GetPatternIndex(QuestAnime::Buttons, m_nAnswer), x + m_nX, y + m_nY);
        if (IsFocused())
            m_anime->Draw(target, m_anime->GetPatternIndex(QuestAnime::Buttons, kFocusFrame), x + m_nX, y + m_nY,
                          DrawMode::Alpha, m_blink.GetAlpha());
    }

    // Ends its life as a button without releasing the object.
    void Close() override { RemoveFromButtonList(); }

    void Execute() override { m_window->Choose(m_nAnswer); }

private:
    TObjectPointer<CQuestInformationWindow> m_window; // its parent
    const int m_nAnswer;
    quest::FocusBlink m_blink;
};

} // namespace

void AnswerQuest(int id, bool isAccepted)
{
    CQuestManager::GetInstance().SetQuestState(id, isAccepted ? QuestState::Accepted : QuestState::Declined);
    // The script finds 1 for accepted and 0 for declined.
    g_mainScript->m_nRegisterA = isAccepted;
}

// The initialisers remember whether the bars were shown and whether the quest menu was open. Both
// must be read now: the body clears MenuShown, and the menu type may be another by the time of
// Release.
CQuestInformationWindow::CQuestInformationWindow(int id, const QUESTINFO& quest, bool withButtons)
    : m_nQuest(id), m_nKind(quest.Kind), m_bWithButtons(withButtons),
      m_bMenuWasShown(g_stateMap.GetInt(key::MenuShown) != 0), m_bFromQuestMenu(g_currentMenuType == MenuType::Quest),
      m_nInputDelay(kInputDelay)
{
    m_counter.SetRange(ScaleWindowFrames(kFadeFrames), 0, 256);
    m_nAlpha = 0;
    m_nPriority = m_bFromQuestMenu ? DrawPriority::TopMostWindow : DrawPriority::QuestSheet;
    m_anime = LoadSpriteWithPictures(quest::kSprite);
    LoadModels(quest);
    ComposeSheet(quest);
    if (withButtons)
        AskForAnswer();
    else
        m_hold.Begin(WaitWord::Show);
    g_stateMap.m_mapInt[key::MenuShown] = 0;
    PlaySystemSe(SystemSe::Menu);
}

// Defined here because the header only declares CDressUpUnit, and unique_ptr needs the complete
// type to delete it.
CQuestInformationWindow::~CQuestInformationWindow() = default;

void CQuestInformationWindow::LoadModels(const QUESTINFO& quest)
{
    const std::string names[] = {quest.Model1, quest.Model2};
    for (int i = 0; i < 2; ++i)
    {
        // The unit stays null for an empty name, and Draw passes over it.
        if (names[i].empty())
            continue;
        Model& model = m_models[i];
        model.unit = std::make_unique<CDressUpUnit>();
        model.unit->Load(g_contentPack.get(), names[i]);
        model.unit->ChangeMotion(0, true);
        model.unit->SetMotionTime(1.0);
        // A second model decides the layout: without it the first stands at 550, with it they
        // stand at 500 and 600.
        model.place = {quest.Model2.empty() ? kLoneModelX : kModelX[i], kFeetY};
    }
}

void CQuestInformationWindow::ComposeSheet(const QUESTINFO& quest)
{
    // Composed once, so that Draw can fade the whole sheet as a single image. If the surface
    // cannot be made, title, kind and models still appear without it.
    m_surface = CreateSurfaceShared(kSheetSize.x, kSheetSize.y, SurfaceType::Texture | SurfaceType::RenderTarget);
    if (!m_surface)
        return;
    // The background has to come first, as the rest is drawn over it.
    m_anime->DrawOpaque(*m_surface, QuestPattern::Sheet, 0, 0);
    quest::DrawDescription(*m_surface, quest.Text, kDescriptionTop);
    const std::shared_ptr<CAnime> map = LoadSpriteOrEmpty("LocationSelect.spm");
    for (const int anime : {LocationAnime::Icons, LocationAnime::Plates})
        map->DrawScaled(*m_surface, map->GetPatternIndex(anime, quest.LocationPicture), kLocationPlace.x,
                        kLocationPlace.y, kLocationScale, kLocationScale);
    quest::DrawReward(*m_anime, *m_surface, quest.Reward, kRewardStart);
}

void CQuestInformationWindow::AskForAnswer()
{
    g_stateMap.m_mapInt[key::ShownQuestId] = m_nQuest;
    // Button i stands for answer Accept + i; GetFocusedAnswer and SetButtonFocus count on this
    // order.
    for (int i = 0; i < 2; ++i)
        m_buttons[i] = MakeChild<CQuestInformationButton>(*this, *this, g_nBaseScreenWidth / 2 + kButtonX[i], kButtonY,
                                                          Accept + i);
    m_hold.Begin(WaitWord::ChoiceMenu);
    // The player starts with neither button in focus, so Decide does nothing until one is picked.
    GetSystemCommand().ClearFocus();
    if (g_nControllerState != ControllerState::Loading) // which goes on to Play by itself
        g_nControllerState = ControllerState::Play;
}

void CQuestInformationWindow::Choose(int answer)
{
    // The sheet still takes input while it fades out, so a later answer must not overwrite the
    // first. An answer of 0, from Decide without a focused button, is dropped here too.
    if (m_bAnswered || (answer != Accept && answer != Decline))
        return;
    m_bAnswered = true;
    AnswerQuest(m_nQuest, answer == Accept);
    Close();
}

int CQuestInformationWindow::GetFocusedAnswer() const
{
    for (int i = 0; i < 2; ++i)
        if (m_buttons[i] && m_buttons[i]->IsFocused())
            return Accept + i;
    return 0;
}

void CQuestInformationWindow::SetButtonFocus(int answer)
{
    if (answer == Accept || answer == Decline)
    {
        // The pointer is tested because a sheet made without buttons leaves both entries null.
        if (const TObjectPointer<CButton>& button = m_buttons[answer - Accept])
            GetSystemCommand().SetFocus(button->m_nId);
    }
    else if (GetFocusedAnswer())
        GetSystemCommand().ClearFocus();
}

void CQuestInformationWindow::Update()
{
    // The value is also zero at the very start, but the counter is not at its end then. Only the
    // range set by Close ends at zero.
    if (m_counter.IsAtEnd() && m_counter.GetValue() < 1)
        return Release();
    m_counter.Increment();
    m_nAlpha = m_counter.GetValue();

    // The first ten updates ignore keys, so the press that opened the sheet does not also answer
    // it. A button's own Execute does not pass through this delay.
    if (m_nInputDelay > 0)
        --m_nInputDelay;
    else if (m_bWithButtons)
        TakeButtonInput();
    else if (IsDismissInput())
        Close();
}

void CQuestInformationWindow::TakeButtonInput()
{
    const InputState& input = g_inputState;
    const int focused = GetFocusedAnswer();
    if (input.IsTriggered(InputBit::Up | InputBit::Down | InputBit::Left | InputBit::Right))
    {
        // With a focus, any direction moves to the other button. Without one, Up or Left picks
        // Accept, and Down or Right picks Decline.
        const bool isToFirst = focused ? focused == Decline : input.IsTriggered(InputBit::Up | InputBit::Left);
        SetButtonFocus(isToFirst ? Accept : Decline);
    }
    else if (input.IsTriggered(InputBit::Decide))
        Choose(focused);
    else if ((input.IsTriggered(InputBit::Cancel) || input.RightClick()) && !(g_nControllerState & kCoveredStates))
        Choose(Decline);
}

void CQuestInformationWindow::Close()
{
    // Starts from the present alpha, so closing during the fade-in, say at 128, goes down from 128
    // without a jump.
    m_counter.SetRange(ScaleWindowFrames(kFadeFrames), m_nAlpha, 0);
}

// A sheet of the quest menu may outlive the menu by its fade.
void CQuestInformationWindow::Release()
{
    // The steps below change shared state and must run only once.
    if (IsReleased())
        return;
    // A sheet that was only read in the quest menu changes neither the battle units nor the quest.
    // A sheet without buttons accepts its quest here and leaves the script's register alone; one
    // with buttons has already stored its answer through AnswerQuest.
    if (!m_bFromQuestMenu && g_currentMenuType != MenuType::Quest)
    {
        CBattleCommon::g_battleStatus.battleUnits.clear();
        if (!m_bWithButtons)
            CQuestManager::GetInstance().SetQuestState(m_nQuest, QuestState::Accepted);
    }
    m_hold.End();
    // Bars that were hidden before the sheet stay hidden.
    if (m_bMenuWasShown)
        g_stateMap.m_mapInt[key::MenuShown] = 1;
    CObject::Release();
    if (!m_bWithButtons)
        return;
    g_stateMap.m_mapInt.erase(key::ShownQuestId);
    // Any other state has taken over since AskForAnswer set Play, and is left as it is.
    if (g_nControllerState == ControllerState::Play)
        GetGameManager().SelectPlayState(); // auto and skip mode go on as behind a choice
}

void CQuestInformationWindow::DrawFrameOf(CSurface& target, int anime, int frame, int x, int y)
{
    m_anime->Draw(target, m_anime->GetPatternIndex(anime, frame), x, y, DrawMode::Alpha, m_nAlpha);
}

void CQuestInformationWindow::Draw(CSurface& target, int x, int y)
{
    const int middle = x + g_nBaseScreenWidth / 2;
    // The kind is drawn around its centre, so half its width is taken off to keep the right edge
    // fixed: a width of 120 is drawn at 810 and ends at 870.
    const int kindWidth = m_anime->Pattern(m_anime->GetPatternIndex(QuestAnime::Kinds, m_nKind)).m_nWidth;
    if (m_surface)
        m_surface->DrawAll(target, x + kSheetPlace.x, y + kSheetPlace.y, DrawMode::Alpha, m_nAlpha);
    DrawFrameOf(target, QuestAnime::Titles, m_nQuest, middle, y + kTitleY);
    DrawFrameOf(target, QuestAnime::Kinds, m_nKind, x + kKindEnd.x - kindWidth / 2, y + kKindEnd.y);
    for (const Model& model : m_models)
        if (model.unit)
            model.unit->Draw(target, x + model.place.x, y + model.place.y, 256, 256, 0, DrawMode::Alpha, m_nAlpha, 1,
                             DrawMode::ColorHalf, kOutlineColor);
    // Only the plate is drawn here; the buttons are objects of their own and lie above it.
    if (m_bWithButtons)
        DrawFrameOf(target, QuestAnime::Buttons, kPlateFrame, middle, y + kPlateY);
}
