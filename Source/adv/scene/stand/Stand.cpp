/*
 * Moves a character's stand on and off the stage and chooses its eyes and mouth from frame to
 * frame. The constructor sets up the picture, fade and slide; after that Update runs the inherited
 * actions, then either a running cross-fade or the blink and lip counters, from which ChooseEyes
 * and ChooseMouth pick a frame and a layer. Overrides come before both. Blinking and lips also
 * depend on the settings and the row, and lips on g_currentVoice.
 */
#include "adv/scene/stand/Stand.h"

#include "adv/scene/PlaneObjects.h"
#include "adv/scene/sound/Voice.h"
#include "base/Random.h"
#include "engine/graphics/DrawMode.h"
#include "engine/graphics/sprite/Anime.h"
#include "engine/platform/file/MapData.h"
#include "state/BattleScene.h"
#include "state/ControllerState.h"
#include "state/DataTables.h"
#include "state/Settings.h"
#include "state/StateKeys.h"
#include "state/StateMap.h"
#include "state/SystemData.h"
#include "ui/DrawPriority.h"
#include "ui/EaseWord.h"
#include "ui/Units.h"

#include <algorithm>
#include <unordered_set>

namespace
{

constexpr int kFarthestViewZoom = 999;
constexpr int kPrioritiesPerViewZoom = 100;

// The frames of a stand's animation.
enum Eyes
{
    EyesOpen,
    EyesClosing,
    EyesClosed,
    EyesOpening,
};

// Holds plain pointers to stands, including those that have left g_planeObjects. The destructor
// takes each one out.
std::unordered_set<CStand*> g_liveStands;

bool IsSkipForced()
{
    return g_nSkipLevel == SkipLevel::Forced;
}

int DrawBlinkInterval()
{
    return HundredthsToFrames(g_randomEngine.Between(g_systemData.blinkIntervalMin, g_systemData.blinkIntervalMax - 1));
}

// One layer up or down.
int DrawNextMouth(int mouth, int layers)
{
    // The mouth moves through neighbouring layers and turns back at the ends. With three layers, 0
    // leads to 1, 2 leads to 1, and 1 leads to either by chance.
    if (layers <= 1)
        return 0;
    if (mouth == 0)
        return 1;
    if (mouth == layers - 1)
        return layers - 2;
    return g_randomEngine() % 2 ? mouth + 1 : mouth - 1;
}

} // namespace

CStand::CStand(int plane, int position, const StandEntry& entry)
    : CActionObject(nullptr, 0, 0), m_nPosition(position), m_offset(entry.offset)
{
    m_nId = entry.row;
    m_nPlane = plane;
    SetValue(ActionTrack::ViewZoom, entry.viewZoom);
    StartBlinking();
    UpdatePriority();
    if (g_battleScene.hasManager && !HasAnyScriptObject())
    {
        m_scrollRate = {};
        m_nLayer = Layer::SceneFront;
    }
    ApplyFilter(entry.filter);
    // A stand released by now gets no fade or slide and does not enter g_liveStands.
    if (IsReleased())
        return;

    Fade(entry.frames, 0, DrawMode::Alpha, 256);
    const Point place = GetPosition();
    // It is set down beside its place and then moves there. For leaving, the same slide number
    // gives the end point instead.
    const Point start = CalcSlidePosition(entry.slide, place);
    SetPos(start.x, start.y);
    if (entry.slide != 0)
        Move(entry.frames, kEaseOut, place.x, place.y);
    if (IsSkipForced())
    {
        CompleteFade();
        CompleteMove();
    }
    g_liveStands.insert(this);
}

CStand::~CStand()
{
    g_liveStands.erase(this);
}

// A row that the table lacks names no sprite.
const CharacterRow& CStand::GetRowData() const
{
    static const CharacterRow none = [] {
        CharacterRow row;
        row.character = -1;
        return row;
    }();
    const CharacterRow* const row = g_gameTables.characters.Find(m_nId);
    return row ? *row : none;
}

int CStand::GetCharacter() const
{
    return GetRowData().character;
}

// The nearer one stands in front.
void CStand::UpdatePriority()
{
    // A smaller view zoom is nearer. Zoom 256 at position 3 gives 743 * 100 + 3 = 74303 above the
    // base, so among stands of equal zoom the higher position is in front, and positions below 100
    // cannot outweigh a step of zoom.
    const int nearness = kFarthestViewZoom - std::max(GetValue(ActionTrack::ViewZoom), 0);
    m_nPriority = DrawPriority::Stands + nearness * kPrioritiesPerViewZoom + m_nPosition;
}

void CStand::Update()
{
    CActionObject::Update();
    UpdatePriority();
    // Blink and lips wait until the dissolve is over.
    if (m_crossFade.IsRunning())
    {
        UpdateCrossFade();
        return;
    }
    if (IsSkipForced())
        return;
    UpdateBlink();
    UpdateLips();
    // The overrides must be tested as well: setting one makes CanBlink or CanLipsynch false, and
    // the picture would not take on the forced frame or layer.
    if (CanBlink() || CanLipsynch() || m_nEyeOverride != kNoOverride || m_nMouthOverride != kNoOverride)
        ComposeFace();
}

bool CStand::IsBusy() const
{
    return CActionObject::IsBusy() || m_crossFade.IsRunning();
}

Point CStand::GetPosition() const
{
    const Point point = GetStandPoint(m_nPosition);
    return {point.x + m_offset.x, point.y + m_offset.y};
}

void CStand::MoveToPosition(int frames, int mode, Point offset, bool isQueued)
{
    // The new offset counts for GetPosition at once, even if the move itself is queued.
    m_offset = offset;
    const Point place = GetPosition();
    if (isQueued)
    {
        RequestMove(frames, mode, place.x, place.y);
        return;
    }
    FlushActionQueue();
    Move(frames, mode, place.x, place.y);
}

void CStand::ChangePosition(int position, int frames)
{
    if (!IsStandPosition(m_nPosition) || !IsStandPosition(position))
        return;
    m_nPosition = position;
    const Point place = GetPosition();
    Move(frames, kEaseOut, place.x, place.y);
    if (IsSkipForced())
        CompleteMove();
    // This comes after the move has been started, since the stand is to go only when it arrives.
    if (IsExitPosition(position))
        Delete();
}

void CStand::Leave(int slide, int frames)
{
    Fade(frames, 0, DrawMode::Alpha, 0);
    if (slide != 0)
    {
        const Point end = CalcSlidePosition(slide, GetPosition());
        Move(frames, kEaseOut, end.x, end.y);
    }
    if (IsSkipForced())
    {
        CompleteFade();
        CompleteMove();
    }
    Delete();
}

bool CStand::CanBlink() const
{
    // Only a row with open eyes, frame 0, blinks. Others keep the frame that they name.
    return !g_settings.noStandBlink && GetRowData().eyes == 0 && m_nEyeOverride == kNoOverride;
}

bool CStand::CanLipsynch() const
{
    return !g_settings.noStandLipsync && GetRowData().mouth >= 0 && m_nMouthOverride == kNoOverride;
}

bool CStand::IsVoiceCharacter() const
{
    const std::vector<std::uint8_t>* const speakers = g_stateMap.FindBinary(key::VoiceCharacters);
    // The list holds a byte for each speaker, so the id is cut to a byte before it is compared.
    return g_currentVoice && speakers && std::ranges::count(*speakers, static_cast<std::uint8_t>(GetCharacter())) > 0;
}

void CStand::StartBlinking()
{
    m_blink.SetStep(EyesOpen, DrawBlinkInterval());
    m_blink.SetStep(EyesClosing, HundredthsToFrames(g_systemData.blinkTimeA));
    m_blink.SetStep(EyesClosed, HundredthsToFrames(g_systemData.blinkTimeB));
    m_blink.SetStep(EyesOpening, HundredthsToFrames(g_systemData.blinkTimeA));
}

// As a blink begins, the time until the next one is drawn.
void CStand::UpdateBlink()
{
    if (!CanBlink())
        return;
    m_blink.Advance();
    // The next open time is drawn once for each blink, as the eyes start to close. The chance is
    // in thousandths: with 50, one blink in twenty is followed by another after only blinkTimeB.
    if (m_blink.CurrentStep() != EyesClosing || !m_blink.IsStepStart(1))
        return;
    const bool isDouble = g_randomEngine() % 1000 < g_systemData.doubleBlinkChance;
    m_blink.SetStep(EyesOpen, isDouble ? HundredthsToFrames(g_systemData.blinkTimeB) : DrawBlinkInterval());
}

void CStand::UpdateLips()
{
    // With a single frame in the row's animation the lips stay still.
    if (!CanLipsynch() || !m_sprite || m_sprite->Sequence(GetRowData().standAnimation).m_frames.size() <= 1)
        return;
    if (IsVoiceCharacter())
        ++m_nLipCounter;
    else if (m_nLipCounter > 0)
        m_nLipCounter = -1;
}

int CStand::ChooseEyes() const
{
    if (CanBlink())
        return m_blink.CurrentStep();
    return m_nEyeOverride != kNoOverride ? m_nEyeOverride : GetRowData().eyes;
}

int CStand::ChooseMouth()
{
    const int rest = std::max(GetRowData().mouth, 0);
    if (m_nMouthOverride != kNoOverride)
        return m_nMouthOverride;
    if (m_nLipCounter <= 0 || !g_currentVoice || !CanLipsynch())
        return rest;
    // A shape is held for at least this interval, so that the mouth does not change in every
    // frame.
    if (m_nLipCounter < HundredthsToFrames(g_systemData.lipsyncInterval))
        return m_nMouth;
    // Shortly before the end of the line the mouth already returns to rest.
    if (g_currentVoice->GetPosition() >= g_currentVoice->GetLength() - g_systemData.lipsyncEndMargin)
    {
        m_nLipCounter = 0;
        return rest;
    }
    // The level is set in hundredths of a percent of 65536: 500 gives a threshold of 3276. The
    // counter is not reset here, so the interval need not pass again before the mouth can open.
    if (g_currentVoice->GetLevel() < std::int64_t{g_systemData.lipsyncLevel} * 65536 / 10000)
        return 0; // the next sound opens it at once
    m_nLipCounter = 0;
    return DrawNextMouth(m_nMouth, m_sprite->GetLayerCount());
}

Point CalcSlidePosition(int slide, Point point)
{
    const int beside = g_nBaseScreenWidth / 16;
    const int across = g_nBaseScreenWidth / 8;
    const int down = g_nBaseScreenHeight / 4;
    // The slide number is the index. On a screen of 1280 by 720, slide 1 is 80 to the left, and
    // slide 5 is 160 to the left and 180 up.
    const Point ways[] = {{0, 0},           {-beside, 0},    {beside, 0},     {0, -down},    {0, down},
                          {-across, -down}, {across, -down}, {-across, down}, {across, down}};
    const Point way = slide >= 0 && slide < std::ssize(ways) ? ways[slide] : Point{};
    return {point.x + way.x, point.y + way.y};
}

bool IsStandPosition(int position)
{
    return g_gameTables.standPositions.Find(position) != nullptr;
}

Point GetStandPoint(int position)
{
    const StandPositionRow* const row = g_gameTables.standPositions.Find(position);
    return row ? Point{row->x, row->y} : Point{};
}

bool IsExitPosition(int position)
{
    const StandPositionRow* const row = g_gameTables.standPositions.Find(position);
    return row && row->isExit;
}

void DeleteAllStands()
{
    // No stand may be destroyed inside this loop, because its destructor erases from the set being
    // walked. The planes let go of theirs only afterwards.
    for (CStand* const stand : g_liveStands)
        stand->Release();
    for (auto& [number, plane] : g_planeObjects)
        plane.stands.clear();
}
