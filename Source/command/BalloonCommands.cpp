/*
 * Lets scripts show speech balloons, extend them, aim their tails and offer choices in them.
 * AddBalloon stores the message, builds the balloon around the speaker's head and places it; then
 * it either hands the balloon to the manager or, while g_bStateReplay is set, writes it to the
 * state map and releases it. RebuildBalloons later gives such records their final place, loads
 * them, and brings back the message wait or the choice menu. Replay and live play share
 * PlaceBalloon, so both follow the same rules for position and tail.
 */
#include "command/BalloonCommands.h"

#include "adv/balloon/Balloon.h"
#include "adv/balloon/BalloonManager.h"
#include "adv/balloon/BalloonRecord.h"
#include "adv/balloon/SelectBalloonMenu.h"
#include "adv/balloon/Speaker.h"
#include "adv/command/ChoiceCommands.h"
#include "adv/menu/MenuManager.h"
#include "adv/scene/message/Message.h"
#include "adv/scene/message/MessageRecord.h"
#include "battle/script/ScriptManager.h"
#include "battle/stage/Camera.h"
#include "battle/unit/Meka.h"
#include "engine/graphics/DrawMode.h"
#include "engine/platform/file/MapData.h"
#include "engine/script/CommandTable.h"
#include "game/save/SaveSlots.h"
#include "state/ControllerState.h"
#include "state/PersistentTables.h"
#include "state/Settings.h"
#include "state/StateKeys.h"
#include "state/StateMap.h"
#include "state/WaitHold.h"
#include "ui/ObjectManager.h"
#include "ui/ScreenAccess.h"
#include "ui/ScreenEffectTracks.h"
#include "ui/text/String.h"

#include <algorithm>
#include <set>

namespace
{

// As the character of CloseBalloons it means all balloons at once.
constexpr int kEverybody = -1;

CBalloonManager& GetBalloons()
{
    return CBalloonManager::GetInstance();
}

// The figure may have been placed in this very frame.
std::optional<SpeakerHead> FindHead(int charId)
{
    // Has to come before the search, or the head would be found where the figure stood earlier.
    FollowScriptUnits();
    return FindSpeakerHead(charId);
}

// The anchor when there is no head to speak from: where the camera looks, or the middle of the
// screen without a camera.
Point GetMiddleOfView()
{
    if (m_opCamera)
        return {m_opCamera->GetX(), m_opCamera->GetY()};
    return {g_nBaseScreenWidth / 2, g_nBaseScreenHeight / 2};
}

// False when it lies inside already.
bool MoveOntoScreen(CBalloon& balloon)
{
    const int left = balloon.ToScreenX(balloon.GetX());
    // On a screen 800 wide, a frame of 200 at 700 goes back to 600, and one at -30 goes to 0. The
    // lower bound is applied last, so a frame wider than the screen shows its left edge.
    const int inside = std::max(std::min(left, g_nBaseScreenWidth - balloon.GetFrameSize().x), 0);
    balloon.MoveOffset(inside - left, 0);
    return inside != left;
}

// Around its anchor: over or under the head, with a tail; in the middle without one.
void PlaceBalloon(CBalloon& balloon, const std::optional<SpeakerHead>& head, std::uint32_t flags, bool staysOnScreen)
{
    // How far the balloon rises from its anchor: by half its height without a head, by nothing
    // when it hangs below the head, and by its full height when it stands on top.
    const int raise = !head ? balloon.m_nHeight / 2 : flags & DrawMode::MirrorY ? 0 : balloon.m_nHeight;
    balloon.MoveOffset(-balloon.m_nWidth / 2, -raise);
    const bool isMoved = staysOnScreen && MoveOntoScreen(balloon);
    if (!head)
        return;
    // The shift may have carried the balloon past the head, so left or right is decided again from
    // the real centers. It was sideways only, so above or below stays as it was.
    if (isMoved)
        flags = GetTailFlags(balloon.GetCenter().x < head->GetCenter().x, flags & DrawMode::MirrorY);
    // The same flags choose the corner of the head and the tail's direction, which keeps the two
    // in agreement.
    balloon.SetTargetPosition(head->GetCorner(flags), flags);
}

CMapData& GetLatestRecord()
{
    // Creates both levels when they are missing, so the caller can write at once.
    return g_stateMap.m_mapChild[key::Balloons].m_mapChild[balloonKey::Latest];
}

void RecordKeptChar(int charId, bool isKept)
{
    CMapData& records = g_stateMap.m_mapChild[key::Balloons];
    std::set<int> chars = ReadKeptChars(records);
    if (isKept)
        chars.insert(charId);
    else
        chars.erase(charId);
    // Written anew as a whole, so that the numbers have no gaps: 3, 7 and 9 without the 7 become
    // entry 0 for 3 and entry 1 for 9. This clears every integer at this level, so nothing else
    // can be kept beside them.
    records.m_mapInt.clear();
    int n = 0;
    for (const int kept : chars)
        records.m_mapInt[balloonKey::Numbered(balloonKey::KeptChar, n++)] = kept;
}

// A replay of the story keeps only the record.
void RecordBalloon(CBalloon& balloon, int charId, const std::string& text, bool isKept, Point side, bool staysOnScreen)
{
    CMapData& record = GetLatestRecord();
    record.m_mapInt[balloonKey::CharId] = charId;
    balloon.Save(record);
    // Set after Save, so that the full text has the last word in the record.
    record.m_mapString[balloonKey::Message] = text;
    // These three mark the record as not placed yet; PlaceRecord needs them and then removes them.
    record.m_mapInt[balloonKey::SideX] = side.x;
    record.m_mapInt[balloonKey::SideY] = side.y;
    record.m_mapInt[balloonKey::StaysOnScreen] = staysOnScreen;
    RecordKeptChar(charId, isKept);
    balloon.Release();
}

// Where it would stand now, as the replay had neither figures nor camera.
void PlaceRecord(CMapData& record)
{
    // A record without a side already has its final place and must not be moved again.
    if (!record.m_mapInt.contains(balloonKey::SideX))
        return;
    const Point side{record.GetInt(balloonKey::SideX), record.GetInt(balloonKey::SideY)};
    const std::optional<SpeakerHead> head = FindHead(record.GetInt(balloonKey::CharId));
    // The same test of signs as in AddBalloon, so the tail comes out as it would have in live
    // play.
    const std::uint32_t flags = GetTailFlags(side.x < 0, side.y >= 0);
    const std::string text = record.GetString(balloonKey::Message);
    // Exists only to be measured and placed: the new position goes back into the record, and the
    // balloon is released at the end.
    CBalloon* const balloon = RegisterObject(std::make_unique<CBalloon>(
        BALLOONARGS{.position = head ? head->GetCorner(flags) : GetMiddleOfView(),
                    .offset = side,
                    .text = "",
                    .color = static_cast<std::uint32_t>(record.GetInt(balloonKey::TextColor)),
                    .type = record.GetInt(balloonKey::Type),
                    .followCharId = record.GetInt(balloonKey::FollowCharId),
                    .priority = record.GetInt(balloonKey::Priority),
                    .extraText = text}));
    if (!balloon)
        return;
    PlaceBalloon(*balloon, head, flags, record.GetInt(balloonKey::StaysOnScreen) != 0);
    // Without this, the next rebuild would place the record once more, from wherever the figure
    // stands by then.
    for (const char* name : {balloonKey::SideX, balloonKey::SideY, balloonKey::StaysOnScreen})
        record.m_mapInt.erase(name);
    balloon->Save(record);
    record.m_mapString[balloonKey::Message] = text;
    balloon->Release();
}

void ShowBalloon(CBalloon& balloon, int charId, bool isKept)
{
    GetBalloons().AddBalloon(balloon, charId);
    GetBalloons().SetKeptChar(charId, isKept);
    g_bSkippingRead = g_settings.skipReadAutomatically && IsReadCheckDisabled();
    // When the message is only heard, the text and the game windows go away; otherwise the windows
    // are brought up.
    if (!IsMessageOnlyHeard())
    {
        CMenuManager::GetInstance().ShowGameWindows();
        return;
    }
    g_messageText->Vanish();
    CMenuManager::GetInstance().HideGameWindows();
}

// The text itself can change the wait word.
void WaitForReader()
{
    g_nWaitWord = WaitWord::Message;
    // Automatic advance starts counting from zero for this message.
    g_nAutoCounter = 0;
}

// The signs of the side choose the layout: a negative `sideX` turns the tail one way, and a
// `sideY` of 0 or more hangs the balloon below its anchor. A side of (-60, -40) therefore stands
// above the head.
void AddBalloon(int charId, std::string name, std::string text, int sideX, int sideY, int type, bool follows,
                bool isKept, std::string continuation, int speaker, bool staysOnScreen)
{
    DeleteLatestBalloon();
    // A negative speaker means the character's own number, which then decides the stored message
    // and the text color.
    if (speaker < 0)
        speaker = GetSpeakerNumber(charId);
    StoreMessage(speaker, -1, name, text);
    MarkMessageInBalloon();
    // Comes before the balloon is built, so that a wait word set by its text is not overwritten. A
    // replay does not wait for anyone.
    if (!g_bStateReplay)
        WaitForReader();

    const std::optional<SpeakerHead> head = FindHead(charId);
    const std::uint32_t flags = GetTailFlags(sideX < 0, sideY >= 0);
    // In a replay the whole text goes in as extra text, with the continuation attached, and the
    // main text stays empty. Live, only the continuation is extra.
    CBalloon* const balloon = RegisterObject(
        std::make_unique<CBalloon>(BALLOONARGS{.position = head ? head->GetCorner(flags) : GetMiddleOfView(),
                                               .offset = {sideX, sideY},
                                               .text = g_bStateReplay ? "" : text,
                                               .color = GetCharTextColorNo(speaker),
                                               .character = speaker,
                                               .type = type,
                                               .followCharId = follows ? charId : -1,
                                               .priority = GetBalloons().GetNextPriority(),
                                               .extraText = g_bStateReplay ? text + continuation : continuation}));
    // The message has been stored by now, so without a balloon only the display is lost.
    if (!balloon)
        return;
    PlaceBalloon(*balloon, head, flags, staysOnScreen);
    if (g_bStateReplay)
        RecordBalloon(*balloon, charId, text + continuation, isKept, {sideX, sideY}, staysOnScreen);
    else
        ShowBalloon(*balloon, charId, isKept);
}

void RecordAttachedBalloon(const std::string& text, int x, int y)
{
    CMapData& latest = GetLatestRecord();
    // Takes the first free number: with 0 and 1 in use, the next attached balloon is 2.
    int n = 0;
    while (latest.FindChild(balloonKey::Numbered(balloonKey::Attached, n)))
        ++n;
    CMapData& record = latest.m_mapChild[balloonKey::Numbered(balloonKey::Attached, n)];
    record.m_mapString[balloonKey::Message] = text;
    record.m_mapInt[balloonKey::AttachedX] = x;
    record.m_mapInt[balloonKey::AttachedY] = y;
}

void AddBalloonMessage(std::string text, int x, int y)
{
    StoreMessageText(text);
    if (g_bStateReplay)
    {
        RecordAttachedBalloon(text, x, y);
        return;
    }
    CBalloon* const latest = GetBalloons().GetLatestBalloon();
    // Without a balloon to attach to, the text is stored, but the script is not made to wait.
    if (!latest)
        return;
    if (g_messageText)
        g_messageText->Close();
    MarkMessageInBalloon();
    WaitForReader();
    FollowScriptUnits();
    CreateAttachedBalloon(*latest, GetBalloons().GetLatestCharId(), text, x, y);
}

CBalloon* FindNewestBalloon(int charId)
{
    const std::vector<CBalloon*> balloons = GetBalloons().GetBalloonsOfChar(charId);
    return balloons.empty() ? nullptr : balloons.back();
}

void AddBalloonTarget(int charId, int model)
{
    // `charId` owns the balloon and `model` is whom the tail points at, so a balloon can be aimed
    // at somebody other than its speaker.
    CBalloon* const balloon = FindNewestBalloon(charId);
    const std::optional<SpeakerHead> head = FindHead(model);
    if (!balloon || !head)
        return;
    const Point center = balloon->GetCenter();
    // Decided from where both really are: a balloon centered at (100, 50) is left of and above a
    // head at (200, 120), which gives true and false.
    const std::uint32_t flags = GetTailFlags(center.x < head->GetCenter().x, center.y >= head->GetCenter().y);
    balloon->SetTargetPosition(head->GetCorner(flags), flags);
}

void AddBalloonTargetPos(int charId, int x, int y)
{
    // The target is a fixed point, so no figure has to be there.
    if (CBalloon* const balloon = FindNewestBalloon(charId))
        balloon->SetTargetPosition({x, y}, GetTailFlags(balloon->GetCenter().x<x, balloon->GetCenter().y> y));
}

void CloseBalloons(int charId)
{
    // A replay drops the records too, or the closed balloons would be back after the rebuild.
    if (g_bStateReplay && charId == kEverybody)
        g_stateMap.m_mapChild.erase(key::Balloons);
    else if (g_bStateReplay)
        DeleteBalloonRecords(g_stateMap.m_mapChild[key::Balloons], charId);
    if (charId == kEverybody)
        GetBalloons().CloseAll();
    else
        GetBalloons().CloseBalloonsOfChar(charId);
}

int ZoomAbout(int place, const CCounter& center, int zoom)
{
    // A zoom of 256 changes nothing. With 512 and a center of 200, a place at 300 moves to 200 +
    // 100 * 512 / 256 = 400.
    return center.GetValue() + ((place - center.GetValue()) * zoom >> 8);
}

// On the screen: the top of the player's head, or the middle without her.
Point GetChoiceAnchor()
{
    const CMeka* const player = GetPlayerUnit();
    if (!player)
        return {g_nBaseScreenWidth / 2, g_nBaseScreenHeight / 2};
    // The height is negated because units count upwards and the screen counts downwards.
    Point anchor{player->m_nX - GetScrollXClamped(true), -(player->m_nY + GetScrollYClamped(true))};
    if (player->m_model.unit)
    {
        const SpeakerHead head(*player->m_model.unit, anchor);
        const Point left = head.GetCorner(GetTailFlags(true, false));
        const Point right = head.GetCorner(GetTailFlags(false, false));
        // Halfway between the two upper corners: (100, 80) and (140, 80) give (120, 80).
        anchor = {(left.x + right.x) / 2, (left.y + right.y) / 2};
    }
    // The zoom comes last, on the finished point, as the head was measured without it.
    return {ZoomAbout(anchor.x, g_screenZoom.centerX, GetZoomX()),
            ZoomAbout(anchor.y, g_screenZoom.centerY, GetZoomY())};
}

void OpenBalloonChoice()
{
    OpenChoiceMenu(std::make_unique<CSelectBalloonMenuManager>(GetChoiceAnchor()));
}

int SelectWithBalloon(int first, bool isCancelable, bool isRecorded, int timeLimit)
{
    // The choice was already made, so the script gets its value without a menu. The record is used
    // up, and the next choice asks again.
    if (IsChoiceRecorded())
    {
        g_stateMap.m_mapChild.erase(key::Choices);
        return ScriptValueHook(0);
    }
    StoreChoiceRules(first, isCancelable, isRecorded, timeLimit);
    // Tells RebuildBalloons that the pending choice belongs in balloons.
    g_stateMap.m_mapInt[key::IsBalloonChoice] = 1;
    g_nWaitWord = WaitWord::ChoiceMenu;
    // The rules, the flag and the wait word are enough for a replay; RebuildBalloons opens the
    // menu if the script still waits there.
    if (g_bStateReplay)
        return 0;
    OpenBalloonChoice();
    // Saved last, when all that describes the choice is in place.
    SaveAtChoice();
    return 0;
}

} // namespace

void RebuildBalloons()
{
    // The order matters: figures first, then the records placed by them, then Load, which needs
    // the finished positions.
    FollowScriptUnits();
    if (CMapData* const records = g_stateMap.FindChild(key::Balloons))
        for (auto& [name, record] : records->m_mapChild)
            PlaceRecord(record);
    if (GetBalloons().Load())
        RebuildMessageWait();
    // Looks at the wait word below a hold, so a choice is found even when something else is
    // holding the script.
    if (CWaitHold::GetWordBelow() == WaitWord::ChoiceMenu && g_stateMap.GetInt(key::IsBalloonChoice))
        OpenBalloonChoice();
}

void AddBalloonCommands()
{
    AddCommands({
        {452, AddBalloon},
        {453, AddBalloonMessage},
        {454, AddBalloonTarget},
        {455, AddBalloonTargetPos},
        {459, CloseBalloons},
        {460, SelectWithBalloon},
    });
}
