/*
 * Shows the music's title and a note as two texts that slide 32 to the right and slow down, placed
 * anew in each update. g_bgmTitle holds the title on show: ShowBgmTitle replaces it with one that
 * closes itself after its 160 frames, while ShowBgmTitleInMenu keeps the one that is there or
 * makes one that neither hops nor closes by itself.
 */
#include "adv/scene/sound/BgmName.h"

#include "adv/scene/sound/Bgm.h"
#include "state/ControllerState.h"
#include "state/DataTables.h"
#include "state/Settings.h"
#include "state/SystemData.h"
#include "ui/ObjectManager.h"
#include "ui/Units.h"
#include "ui/text/String.h"

namespace
{

TObjectPointer<CBgmName> g_bgmTitle;

constexpr int kTop = 4;
constexpr int kSlide = 32;
constexpr int kFrames = 160;
constexpr int kFont = 11;

// How far the note moves down in a frame: it crouches, jumps and lands, twice.
constexpr struct
{
    int firstFrame;
    int lastFrame;
    // Positive is down. Each hop goes 4 down, 6 up and 2 down, so the note ends at the height
    // where it began.
    int step;
} kHops[] = {{32, 35, 1}, {38, 43, -1}, {46, 47, 1}, {52, 55, 1}, {58, 63, -1}, {66, 67, 1}};

bool IsExtraModeOpen()
{
    using namespace ControllerState;
    return g_nControllerState &
           (GalleryCg | GalleryBgm | GalleryScene | GalleryEvent | CharacterViewer | GalleryHidden);
}

CString* AddText(const char* text, int x, int y)
{
    TextFormat format;
    format.width = g_nBaseScreenWidth;
    format.color = g_systemData.textColor.Rgb();
    return RegisterObject(std::make_unique<CString>(TextKind::Notice, text, x, y, format));
}

} // namespace

// A title that is not animated starts at the last frame, behind every hop.
CBgmName::CBgmName(int bgm, bool isAnimated) : m_bAnimated(isAnimated), m_nFrame(isAnimated ? 0 : kFrames)
{
    m_counter.Start(CounterMode::Decelerate, MenuFrames(8), 0, kSlide);
    const BgmRow* const row = g_gameTables.bgms.Find(bgm);
    // Without texts the object still lives out its time, which is why the other methods test both
    // pointers.
    if (!row || row->title.empty() || IsExtraModeOpen())
        return;
    const int width = static_cast<int>(row->title.size()) * g_systemData.fontSizes[kFont].width / 2;
    // The 56 leave room for the slide of 32 and the title's offset of 18 in Update, so at rest the
    // title ends 6 short of the margin, going by the estimated width.
    m_nX = g_nBaseScreenWidth - width - g_systemData.bgmTitleMargin - 56;
    m_nY = kTop;
    m_note = AddText("♪", m_nX, m_nY);
    m_title = AddText(row->title.c_str(), m_nX + 16, m_nY + 1); // over the note's shadow
}

void CBgmName::Update()
{
    m_counter.Increment();
    const int x = m_nX + m_counter.GetValue();
    for (const auto& hop : kHops)
        if (m_nFrame >= hop.firstFrame && m_nFrame <= hop.lastFrame)
            m_nY += hop.step;
    if (m_title)
        m_title->SetPos(x + 18, kTop);
    if (m_note)
        m_note->SetPos(x, m_nY);

    if (m_nFrame < kFrames)
        ++m_nFrame;
    else if (m_bAnimated)
        Close();
}

// The texts fade away by themselves.
void CBgmName::Close()
{
    for (TObjectPointer<CString>* text : {&m_title, &m_note})
    {
        if (*text)
            (*text)->Close();
        // Cleared so that the Release() below does not find the texts and cut their fade short.
        text->Set(nullptr);
    }
    Release();
}

void CBgmName::Release()
{
    for (const TObjectPointer<CString>& text : {m_title, m_note})
        if (text)
            text->Release();
    CObject::Release();
}

void ShowBgmTitle(int bgm)
{
    // The old title goes even when the player wants no titles.
    CloseBgmTitle();
    if (g_settings.showBgmTitle)
        g_bgmTitle = RegisterObject(std::make_unique<CBgmName>(bgm, true));
}

void CloseBgmTitle()
{
    if (g_bgmTitle)
        g_bgmTitle->Close();
}

void ShowBgmTitleInMenu()
{
    if (!g_settings.showBgmTitle || !g_currentBgm)
        return;
    if (g_bgmTitle)
        g_bgmTitle->Stay();
    else
        g_bgmTitle = RegisterObject(std::make_unique<CBgmName>(g_currentBgm->GetNumber(), false));
}
