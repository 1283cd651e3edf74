/*
 * Runs the figures on the message window: they idle, act, hop when clicked and follow the mouse
 * when dragged. g_mascots is indexed by slot, and each slot mirrors its row and its resting place
 * in g_settings. Update() handles the mouse first, then RunStep() moves between Idle, Action and
 * Clicked, and the pattern is picked last. Slots stay put while their contents are swapped by
 * CopySettings(), which is how a clicked mascot comes to the front. PlaceMascots() fits them to a
 * message window.
 */
#include "adv/scene/Mascot.h"

#include "adv/scene/message/Message.h"
#include "adv/scene/message/MessageWindow.h"
#include "base/Random.h"
#include "engine/graphics/DrawMode.h"
#include "engine/graphics/sprite/Anime.h"
#include "engine/graphics/sprite/AnimeManager.h"
#include "state/ControllerState.h"
#include "state/DataTables.h"
#include "state/GlobalState.h"
#include "state/InputState.h"
#include "state/Settings.h"
#include "ui/ObjectManager.h"
#include "ui/SystemSounds.h"

#include <algorithm>
#include <iterator>

namespace
{

const GlobalState kState(g_mascots);

constexpr int kHalfWidth = 50;
constexpr int kShortestRest = 128;
constexpr int kLongestRest = 383;
constexpr int kClickedFrames = 256;
// Added to the base height, one entry per frame after a click; the closing 0 puts the mascot back
// at the base.
constexpr int kHop[] = {1, 2, 2, 3, 3, 3, 2, 2, 1, 0};
constexpr int kClickStates = ControllerState::Play | ControllerState::Auto | ControllerState::Skip;

int GetBaseY()
{
    return g_systemData.mascotBaseY + g_systemData.mascotWindow.y;
}

// False for null, so callers may use g_messageWindow once this has returned true.
bool CarriesMascots(const CMessageWindow* window)
{
    return window && (window->GetKind() == 0 || !g_settings.alternativeWindow);
}

// The right limit holds where the two contradict each other.
int KeepOnWindow(int x, int windowX, int windowWidth)
{
    // With a window at 100, 600 wide, mascotRight -40 and mascotLeft 30, the limits are 130 and
    // 660: an x of 90 becomes 130, 700 becomes 660, and 400 stays.
    const int right = windowX + windowWidth + g_systemData.mascotRight;
    return x > right ? right : std::max(x, windowX + g_systemData.mascotLeft);
}

// Empty slots hold -1, so FindMascot(-1) gives the first empty one.
CMascot* FindMascot(int row)
{
    const auto found =
        std::ranges::find_if(g_mascots, [=](const auto& mascot) { return mascot && mascot->GetMascot() == row; });
    return found == g_mascots.end() ? nullptr : found->Get();
}

} // namespace

CMascot::CMascot(int slot)
{
    m_nId = slot;
    m_nLayer = Layer::Message;
    m_nPriority = DrawPriority::Mascot;
    SetPos(g_settings.mascotX[slot], GetBaseY());
    SetMascot(g_settings.mascots[slot]);
    Start(Idle);
}

// Writes the setting as well, so the choice is kept there. The x and the running step stay, so a
// new mascot takes over the place of the one before. Needs m_nId, which picks the setting.
void CMascot::SetMascot(int row)
{
    m_nMascot = g_settings.mascots[m_nId] = row;
    m_bDragged = false;
    ReloadAnime();
}

void CMascot::ReloadAnime()
{
    const MascotRow* const row = g_gameTables.mascots.Find(m_nMascot);
    m_anime = row ? LoadAnimeShared(row->anime) : nullptr;
    // A row that is not in the table, such as -1, ends with no anime and pattern -1; Update(),
    // Draw() and HitTest() then do nothing for this slot.
    m_nPattern = m_anime ? m_anime->GetPatternIndex(m_nAnime, 0) : -1;
}

void CMascot::Start(Step step)
{
    m_nAnime = step;
    m_nAnimeTime = 0;
    // Idle counts down from here, Clicked counts up from 0, and Action does not use the count but
    // ends with its animation.
    m_nCount = step == Idle ? g_randomEngine.Between(kShortestRest, kLongestRest) : 0;
}

void CMascot::Update()
{
    if (!m_anime)
        return;
    if (m_bDragged)
        Drag();
    else if (g_inputState.LeftClick() && g_nControllerState & kClickStates && CarriesMascots(g_messageWindow.Get()) &&
             g_messageWindow->IsShown() && HitTest(g_inputState.mouseX, g_inputState.mouseY))
        OnClick();
    if (!m_anime) // the click has left this slot empty
        return;
    // Comes before the pattern is picked, so a step that begins now already shows in this frame.
    RunStep();
    m_nPattern = m_anime->GetPattern(m_nAnimeTime, m_nAnime, 1, 0, true);
}

void CMascot::RunStep()
{
    switch (m_nAnime)
    {
    case Idle:
        // A rest of 128 ends on the 128th call.
        if (--m_nCount < 1)
            Start(Action);
        break;
    case Action:
        if (m_anime->IsLastTick(m_nAnimeTime, Action))
            Start(Idle);
        break;
    case Clicked:
        // Counts 0 to 9 hop; the clicked animation then goes on in place until the 256th frame.
        if (m_nCount < std::ssize(kHop))
            m_nY = GetBaseY() + kHop[m_nCount];
        if (++m_nCount == kClickedFrames)
            Start(Action);
        break;
    }
}

void CMascot::Drag()
{
    // Holds the x from the start of the drag and is written only when the button is let go, so the
    // mouse's whole way is added to it each frame. Stored 200, pressed at 310 and now at 350 gives
    // 240, before the limits.
    std::int32_t& stored = g_settings.mascotX[m_nId];
    m_bDragged = g_messageWindow && g_inputState.mouseLeft & (MouseButton::Pressed | MouseButton::Held);
    if (m_bDragged)
        m_nX = KeepOnWindow(stored + g_inputState.mouseX - m_nDragX, g_systemData.mascotWindow.x,
                            g_messageWindow->m_nWidth);
    else
        stored = m_nX;
}

void CMascot::OnClick()
{
    // A mascot in a higher slot lies in front, so the click is left to it.
    const auto higher = g_mascots.begin() + m_nId + 1;
    const auto isHit = [](const auto& other) { return other->HitTest(g_inputState.mouseX, g_inputState.mouseY); };
    if (std::any_of(higher, g_mascots.end(), isHit))
        return;
    // Swaps the clicked one upwards step by step: with A, B, C and a click on A the slots become
    // B, A, C and then B, C, A. The others keep their order. Afterwards `this` holds another
    // mascot, so the work goes on with the last slot.
    for (auto next = higher; next != g_mascots.end(); ++next)
        next[-1]->CopySettings(**next);

    CMascot& clicked = *g_mascots.back();
    clicked.m_bDragged = true;
    clicked.m_nDragX = g_inputState.mouseX;
    g_settings.mascotX[clicked.m_nId] = clicked.m_nX; // the window may have moved it
    clicked.Start(Clicked);
    PlaySystemSe(SystemSe::Mascot);
}

// Swaps, although it is called a copy. The settings go along, so each slot still agrees with its
// entries there. The y, the drag flag and m_nDragX stay with the slot.
void CMascot::CopySettings(CMascot& other)
{
    std::swap(m_anime, other.m_anime);
    std::swap(m_nX, other.m_nX);
    std::swap(m_nCount, other.m_nCount);
    std::swap(m_nAnimeTime, other.m_nAnimeTime);
    std::swap(m_nAnime, other.m_nAnime);
    std::swap(m_nPattern, other.m_nPattern);
    std::swap(m_nMascot, other.m_nMascot);
    std::swap(g_settings.mascots[m_nId], g_settings.mascots[other.m_nId]);
    std::swap(g_settings.mascotX[m_nId], g_settings.mascotX[other.m_nId]);
}

// Moves only the shown x, not the stored one, so a narrower window does not change the setting by
// itself.
void CMascot::PlaceOn(const CMessageWindow& window)
{
    SetPos(KeepOnWindow(m_nX, window.GetX(), window.m_nWidth), window.GetY() + g_systemData.mascotRowOffset);
}

bool CMascot::HitTest(int x, int y) const
{
    if (!m_anime || !m_anime->HasPattern(m_nPattern))
        return false;
    const int top = m_anime->GetDestRect(m_nPattern, m_nX, m_nY).top;
    // The box is 50 to either side of m_nX whatever the picture's width, and reaches from the
    // pattern's top down to m_nY. At x 300 it spans 250 to 350.
    return Rect{m_nX - kHalfWidth, top, m_nX + kHalfWidth, m_nY}.Contains(x, y);
}

void CMascot::Draw(CSurface& target, int x, int y)
{
    if (m_anime && CarriesMascots(g_messageWindow.Get()))
        m_anime->Draw(target, m_nPattern, float(x + m_nX), float(y + m_nY), DrawMode::Alpha,
                      g_messageWindow->m_counter.GetValue());
}

void CreateMascots()
{
    // The list is emptied before the old ones are released, and the new ones are then added from
    // slot 0, so that index and slot agree.
    for (const auto& mascot : std::exchange(g_mascots, {}))
        if (mascot)
            mascot->Release();
    const int slots = g_gameTables.mascots.GetCount() > 0 ? g_systemData.mascotSlots : 0;
    for (int slot = 0; slot < std::min(slots, Settings::kMascotSlots); ++slot)
        g_mascots.emplace_back(RegisterObject(std::make_unique<CMascot>(slot)));
    if (g_messageWindow)
        PlaceMascots(*g_messageWindow);
}

bool IsMascotShown(int row)
{
    return FindMascot(row) != nullptr;
}

void ShowMascot(int row)
{
    if (g_mascots.empty() || IsMascotShown(row))
        return;
    CMascot* slot = FindMascot(-1);
    if (!slot)
    {
        slot = g_mascots.back().Get();
        if (g_mascots.size() > 1)
        {
            // Chooses who goes by two swaps. A, B, C becomes C, B, A and then C, A, B, so B in the
            // last slot is replaced. With two slots the swaps cancel out and the last one is
            // replaced.
            g_mascots.front()->CopySettings(*slot);
            g_mascots[g_mascots.size() - 2]->CopySettings(*slot);
        }
    }
    slot->SetMascot(row);
}

void HideMascot(int row)
{
    if (CMascot* const mascot = FindMascot(row))
        mascot->SetMascot(-1);
}

void PlaceMascots(const CMessageWindow& window)
{
    for (const auto& mascot : g_mascots)
        if (mascot && CarriesMascots(&window))
            mascot->PlaceOn(window);
}

bool IsMouseOnMascot()
{
    // A dragged mascot counts even when the mouse is outside its box, as happens once the window's
    // limits hold it back.
    return CarriesMascots(g_messageWindow.Get()) && std::ranges::any_of(g_mascots, [](const auto& mascot) {
               return mascot && (mascot->IsDragged() || mascot->HitTest(g_inputState.mouseX, g_inputState.mouseY));
           });
}
