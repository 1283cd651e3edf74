// The picture viewer and the character viewer of the extra mode.

#include "adv/menu/gallery/ExtraMode.h"

#include "adv/menu/SystemCommand.h"
#include "adv/menu/gallery/Gallery.h"
#include "adv/menu/gallery/PlayList.h"
#include "adv/menu/gallery/Thumbnail.h"
#include "adv/scene/PlaneObjects.h"
#include "adv/scene/Scene.h"
#include "adv/scene/Visual.h"
#include "adv/scene/stand/Stand.h"
#include "engine/graphics/sprite/Anime.h"
#include "state/InputState.h"
#include "state/Settings.h"
#include "state/StateMap.h"
#include "ui/EaseWord.h"
#include "ui/ObjectManager.h"
#include "ui/SystemSounds.h"
#include "ui/Transition.h"
#include "ui/widgets/Button.h"

#include <algorithm>

namespace
{

// The labels of the character viewer; each has two arrows.
enum Label : int
{
    SecondLevel,
    FirstLevel,
    StandPlace,
    ThirdLevel,
    FourthLevel,
    StandList, // its sprite is named by the table, the others' by the definition
    Background,
};

// The first place is the middle of the screen: at a width of 1280 the three places lie at 640, 320
// and 960.
constexpr int kStandQuarters[] = {2, 1, 3}; // of the screen's width
constexpr int kMoveFrames = 30;
constexpr int kDissolveFrames = 12;
constexpr int kLabelFadeFrames = 10;

// A higher setting shortens the wait: 1 gives 340 frames, 10 gives 250. Zero is no speed here,
// since OnViewer runs the slideshow only above it.
int GetSlideFrames()
{
    return (35 - g_settings.slideshowSpeed) * 10;
}

// The pointer leads over a picture that is larger than the screen.
void PanWithPointer()
{
    const TObjectPointer<CVisual>& visual = GetCurrentPlaneObjects().visual;
    const auto pan = [](int size, int screen, int pointer) {
        // Clamping keeps a pointer outside the screen from leading beyond the picture's edge. A
        // picture 1600 wide on a screen of 1280, with the pointer at 640, is shifted by 320 * 640
        // / 1280 = 160; one of the screen's size stays at 0.
        return (size - screen) * std::clamp(pointer, 0, screen) / screen;
    };
    if (visual)
        visual->m_planeOffset = {pan(visual->m_nWidth, g_nBaseScreenWidth, g_inputState.mouseX),
                                 pan(visual->m_nHeight, g_nBaseScreenHeight, g_inputState.mouseY)};
}

} // namespace

// An entry of the play list brings all of the list along.
void CExtraMode::OpenViewer(int entry)
{
    // The pictures of all listed entries form one row, in the order of the list. ShowVariation
    // reads it unchecked, so the entry needs at least one seen picture, which is what
    // IsEntryUnlocked asks for in the CG gallery.
    m_variations.clear();
    for (const int listed : FindInPlayList(entry) >= 0 ? g_playList.entries : std::vector{entry})
    {
        // Taken before the entry's own pictures are added, so that it points at the first of them.
        // If the entry in front brought three pictures, the viewer starts at 3.
        if (listed == entry)
            m_nVariation = static_cast<int>(m_variations.size());
        std::ranges::copy(GetSeenPictures(listed), std::back_inserter(m_variations));
    }
    HidePage();
    ShowVariation(false);
    SetHandler(&CExtraMode::OnViewer);
}

// The one way by which a picture of the row gets onto the screen. An instant change only leaves
// out the cross fade.
void CExtraMode::ShowVariation(bool isInstant)
{
    SetPlaneVisual(m_variations[m_nVariation], {});
    // OnViewer does not pan while a transition runs, so the new picture needs its offset before
    // the cross fade starts.
    PanWithPointer();
    if (!isInstant)
        StartGalleryCrossFade();
    // Gives each picture the full time of the slideshow, however the player came to it.
    m_nIdleFrames = 0;
    std::vector<int> neighbours;
    // The next picture comes first, as the more likely one. At an end of the row only one
    // neighbour is left, and with a single picture none.
    for (const int number : {m_nVariation + 1, m_nVariation - 1})
        if (number >= 0 && number < std::ssize(m_variations))
            neighbours.push_back(m_variations[number]);
    LoadVisualsAhead(neighbours);
}

// In place of those that were loaded ahead before.
void CExtraMode::LoadVisualsAhead(const std::vector<int>& visuals)
{
    // The new loader is filled while the old one is still held; only the assignment at the end
    // lets go of the old one. Visuals without a row in the table are passed over.
    auto ahead = std::make_unique<CLoadAhead>();
    for (const int visual : visuals)
        if (const VisualRow* const row = g_gameTables.visuals.Find(visual))
            for (const std::string& picture : {row->picture, row->overlay})
                ahead->AddPicture(picture);
    m_ahead = std::move(ahead);
}

// False at either end.
bool CExtraMode::StepVariation(int step, bool isInstant)
{
    // Nothing changes on failure, so OnViewer can take false for the end of the row and leave.
    if (!IsInViewer() || m_nVariation + step < 0 || m_nVariation + step >= std::ssize(m_variations))
        return false;
    m_nVariation += step;
    ShowVariation(isInstant);
    return true;
}

// One action per frame, the first that applies. A button in focus keeps the click, Decide and the
// arrow keys from the viewer, while right click, Cancel and the wheel still work. Focus also halts
// the idle count without resetting it.
void CExtraMode::OnViewer()
{
    const InputState& input = g_inputState;
    if (g_activeTransition || input.swallowed)
        return;
    // A click and the slideshow share this step: behind the last picture both lead back to the
    // gallery. At speed 10 the slideshow takes it on the 251st idle frame.
    const auto advance = [&] {
        if (!StepVariation(1, false))
            BackToGallery();
    };
    if (!g_focus && (input.LeftClick() || input.IsTriggered(InputBit::Decide)))
    {
        advance();
        PlaySystemSe(SystemSe::Select);
    }
    else if (input.RightClick() || input.IsTriggered(InputBit::Cancel))
    {
        BackToGallery();
        PlaySystemSe(SystemSe::Cancel);
    }
    else if (input.wheel > 0 || (!g_focus && input.IsTriggered(InputBit::Left)))
        PrevVariation(true);
    else if (input.wheel < 0 || (!g_focus && input.IsTriggered(InputBit::Right)))
        NextVariation(true);
    else if (g_settings.slideshowSpeed > 0 && !g_focus && ++m_nIdleFrames > GetSlideFrames())
        advance();
    else
        PanWithPointer();
}

void CExtraMode::BackToGallery()
{
    // PressGalleryButton calls this without asking whether a viewer is open.
    if (!IsInViewer())
        return;
    GetSystemCommand().ClearFocus();
    ShowPage();
    // The background takes the picture's place before the cross fade starts, so that the fade
    // leads to the gallery.
    SetBackground();
    StartGalleryCrossFade();
    SetHandler(&CExtraMode::OnViewerReturn);
}

void CExtraMode::BuildCharacterViewer()
{
    if (m_characters.IsEmpty())
        return;
    int sprite = 0;
    // The definition numbers these sprites without a gap. StandList is left out, so Background
    // takes sprite 5 although its label is 6; ShowStand loads the missing one.
    for (const int label : {SecondLevel, FirstLevel, StandPlace, ThirdLevel, FourthLevel, Background})
        m_labels[label] = LoadGallerySprite(g_systemData.labelSprites[sprite++]);
    for (int arrow = 0; arrow < CCharaModeArrow::kCount; ++arrow)
        m_items.emplace_back(MakeChild<CCharaModeArrow>(*this, arrow));
    ShowStand();
}

// The lower edge of the screen, at the chosen quarter of its width.
Point CExtraMode::GetStandOffset() const
{
    return {g_nBaseScreenWidth * kStandQuarters[m_nStandPlace] / 4, g_nBaseScreenHeight};
}

void CExtraMode::ShowStand()
{
    // This label's sprite depends on the selected character, so it is loaded anew with each
    // change.
    m_labels[StandList] = LoadGallerySprite(m_characters.GetLabelSprite());
    const int row = m_characters.GetStand();
    // A selection without a row in the table leaves no stand. Otherwise an existing stand
    // dissolves into the new row, and a new one is made only when there is none, at the place
    // chosen last.
    if (!g_gameTables.characters.Find(row))
    {
        if (m_stand)
            m_stand->Release();
    }
    else if (m_stand)
        m_stand->Setup(row, kDissolveFrames);
    else
        m_stand.Set(
            MakeChild<CStand>(*this, GetCurrentPlane(), -1, StandEntry{.row = row, .offset = GetStandOffset()}));
}

void CExtraMode::StepCharacter(int arrow)
{
    // StandPlace is handled before the table is read, so its -1 only keeps the later labels in
    // step. StandList and Background lie behind the table's end and must not index it.
    constexpr int kLevels[] = {1, 0, -1, 2, 3}; // by label
    // Two arrows for each label, the odd one forward: arrow 7 is label 3, ThirdLevel, and steps
    // level 2 by 1.
    const int label = arrow / 2;
    const int step = arrow % 2 ? 1 : -1;
    if (label == StandPlace)
    {
        m_nStandPlace = StepAround(m_nStandPlace, step, std::ssize(kStandQuarters));
        if (m_stand)
            m_stand->MoveToPosition(kMoveFrames, kEaseOut, GetStandOffset(), false);
    }
    else if (label == Background)
    {
        m_nBackground = StepAround(m_nBackground, step, m_backgrounds.GetCount());
        SetBackground();
        if (m_stand)
            m_stand->FollowVisual();
        StartGalleryCrossFade();
    }
    else
    {
        label == StandList ? m_characters.StepStand(step) : m_characters.StepLevel(kLevels[label], step);
        ShowStand();
    }
}

void CExtraMode::Draw(CSurface& target, int x, int y)
{
    // The labels belong to the character viewer alone and are missing while any other handler
    // runs, as in a change of gallery.
    const bool isAppearing = m_handler == &CExtraMode::OnFocusDelay;
    if (IsGrid() || m_characters.IsEmpty() || !(isAppearing || m_handler == &CExtraMode::OnInput))
        return;
    // Frame 5 of the delay gives 5 * 256 / 10 = 128; from frame 10 on the labels are opaque.
    const int alpha = isAppearing ? std::min(m_nFrames * 256 / kLabelFadeFrames, 256) : 256;
    // In the order of Label, where the second level stands in front of the first. Each value picks
    // the animation that its label's sprite shows.
    const int values[] = {m_characters.GetKey(1), m_characters.GetKey(0),       m_nStandPlace, m_characters.GetKey(2),
                          m_characters.GetKey(3), m_characters.GetStandIndex(), m_nBackground};
    for (std::size_t label = 0; label < m_labels.size(); ++label)
    {
        const Point place = g_systemData.viewerLabels[label].label;
        if (CAnime* const sprite = m_labels[label].get())
            sprite->Draw(target, sprite->GetPatternIndex(values[label], 0), float(x + place.x), float(y + place.y),
                         DrawMode::Alpha, alpha);
    }
}
