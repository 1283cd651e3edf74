/*
 * Plays the scene that follows a checker battle as a chain of steps. The constructor draws the
 * comment, records the run and holds the script; from then on Update calls whichever step m_step
 * points to, and a step hands over to the next with GoOn. The told lines move onto the board, a
 * key clears them for the rank rows, and after the rows comes the ranking menu, whose closing
 * leads to Release and ends the hold. The steps share m_nLine, first for the telling and then for
 * the board. PrepareCheckerResult loads the two large pictures ahead.
 */
#include "challenge/checker/CheckerResult.h"

#include "adv/menu/MenuManager.h"
#include "adv/menu/MenuTable.h"
#include "adv/scene/sound/Bgm.h"
#include "adv/scene/stand/Stand.h"
#include "base/Format.h"
#include "base/Random.h"
#include "challenge/checker/CheckerRecords.h"
#include "challenge/checker/CheckerResultRank.h"
#include "challenge/checker/CheckerScore.h"
#include "challenge/ranking/RankingSettings.h"
#include "engine/graphics/DrawMode.h"
#include "engine/platform/file/DataTable.h"
#include "game/party/BattleStatus.h"
#include "game/party/ItemStorage.h"
#include "game/save/ConfigFile.h"
#include "menu/common/MenuKit.h"
#include "state/DataTables.h"
#include "state/GameData.h"
#include "state/GlobalState.h"
#include "state/InputState.h"
#include "state/SystemData.h"
#include "ui/EaseWord.h"
#include "ui/LoadSprite.h"
#include "ui/ObjectManager.h"
#include "ui/ScreenEffects.h"
#include "ui/widgets/Notices.h"

#include <algorithm>
#include <ctime>
#include <iterator>

using CBattleCommon::g_battleStatus;

namespace
{

constexpr int kInScene = ActionAttribute::SceneFront | ActionAttribute::NoScroll | ActionAttribute::NoPlane;
constexpr int kMusic = 18;

// Indexed by CheckerSound. Entry 1 has no name there and repeats the first; the last six run from
// E to S, so RankE plus a grade counted from 0 finds its sound.
constexpr const char* kSoundNames[CheckerSound::Count] = {
    "CheckerImpact1", "CheckerImpact1", "CheckerKansei", "CheckerOpen",  "CheckerInc",  "CheckerRankE",
    "CheckerRankD",   "CheckerRankC",   "CheckerRankB",  "CheckerRankA", "CheckerRankS"};

// The six who comment and watch.
struct Heroine
{
    const char* name;
    int firstPose; // rows of the character table
    // One past the last pose: 54 and 79 give rows 54 to 78.
    int poseEnd;
    int standRaise;
    Point smallPlace; // where her small picture begins to rise; x from her slot
};

// The order is that of the poses in a CheckerResultRow and of the rows for opening and closing
// lines, since one number picks from all of them.
constexpr Heroine kHeroines[CheckerResultRow::kSpeakers] = {
    {"Miruse", 54, 79, 0, {0, 627}},   {"Tavina", 378, 404, 20, {0, 629}},     {"Yomeli", 702, 722, 0, {-5, 620}},
    {"Kaseri", 963, 983, 0, {0, 634}}, {"Rinoha", 1215, 1256, 40, {-28, 617}}, {"Uro", 1683, 1719, 20, {0, 649}},
};

// Rows of "CheckerResult.dat" for each line of the comment.
struct CommentRows
{
    int first;
    int count;
    int fixed; // for the player with the special name
};

// The ranges lie end to end: 6 + 154 = 160, where the next begins, and the last ends at 714, just
// before the closing rows. The fixed rows lie inside their ranges, so a plain draw can hit them
// too.
constexpr CommentRows kCommentRows[] = {{6, 154, 150}, {160, 180, 339}, {340, 209, 548}, {549, 166, 712}};
constexpr int kFirstClosingRow = 715;

constexpr int kGapFrames = 16;
constexpr int kLineFrames = 63;
// Compared with a countdown from kLineFrames, so the stress comes 63 - 56 = 7 frames after a line
// appears.
constexpr int kStressFrame = 56;
constexpr int kToldLines = 5;
constexpr int kFramesPerWords = 8;
constexpr int kLeaveFrames = 8;

constexpr int kFirstSlotX = 100;
constexpr int kSlotPitch = 250;

constexpr const char* kBackground = "StageSelectBG.png";
constexpr const char* kBoard = "CheckerResultBoard.png";

CObjectPointer g_checkerResult;

// From the choice of a stage to its result.
std::unique_ptr<CLoadAhead> g_pictures;
const GlobalState kState([] { g_pictures.reset(); });

// From 0 to count - 1. The count must not be 0, as it divides.
int Pick(int count)
{
    return g_randomEngine() % count;
}

int GetRow(const ItemRecord& item)
{
    return item.id > 0 ? item.row : -1;
}

CHECKERENTRY::Fighter DescribeFighter(int heroine)
{
    if (!IsHeroine(heroine))
        return {};
    const HeroineStatus& status = g_battleStatus.heroines[heroine];
    CHECKERENTRY::Fighter fighter{heroine, GetRow(GetItemStorage().FindWeapon(status.weapon))};
    for (int slot = 0; slot < HeroineStatus::kCostumeSlots; ++slot)
        fighter.costumes[slot] = GetRow(GetItemStorage().FindCostume(status.costumes[slot]));
    return fighter;
}

void SetFocusLines(int frames, int count)
{
    GetScreenEffects().SetFocusLines(frames, count, g_nBaseScreenWidth / 2, g_nBaseScreenHeight / 2, 360, 520, 8, 60,
                                     12, 0xFFFFFF);
}

} // namespace

// An object that has not been faded yet is first put at full strength. One that has keeps its
// present strength, so the band in Flash goes from 160 to 0 without jumping to 256.
void FadeAway(CActionObject& object, int frames)
{
    if (!object.m_bFaded)
        object.Fade(0, 0, DrawMode::Alpha, 256);
    object.Fade(frames, 0, DrawMode::Alpha, 0);
    object.Delete();
}

void PrepareCheckerResult()
{
    g_pictures = std::make_unique<CLoadAhead>();
    g_pictures->AddPicture(kBackground);
    g_pictures->AddPicture(kBoard);
}

void ReleaseCheckerResult()
{
    g_pictures.reset();
    if (g_checkerResult)
        g_checkerResult->Release();
}

CCheckerResult::CCheckerResult()
    : m_marks(LoadSpriteOrEmpty("CheckerScore.spm")), m_balloons(LoadSpriteOrEmpty("MascotWord.spm"))
{
    m_nPriority = DrawPriority::CharacterBar;
    m_anime = LoadSpriteOrEmpty("CheckerResultParts.spm");
    for (int sound = 0; sound < CheckerSound::Count; ++sound)
        m_sounds[sound] = popup::Sound(kSoundNames[sound]);
    // Before RecordRun, which stores the comment's text with the run.
    ChooseLines();
    m_background.Set(Add(PictureFile{kBackground}, {0, 0}, DrawPriority::CheckerResultBack, kInScene));
    m_board.Set(Add(PictureFile{kBoard}, {20, 12}, DrawPriority::CheckerResultBack, kInScene));
    // Only now, when both objects have been made from the pictures it read.
    g_pictures.reset();
    m_hold.Begin(WaitWord::Stopped, CWaitHold::After::GoOn);
    GoOn(&CCheckerResult::ExecSeqDefault, kGapFrames);
    RecordRun();
    if (g_checkerResult)
        g_checkerResult->Release(); // there is one at a time
    g_checkerResult.Set(this);
}

// Fills m_lines with the opening, one row from each range and the closing. m_lines has room for
// exactly these six, so another range needs a larger kLines.
void CCheckerResult::ChooseLines()
{
    DataTable<CheckerResultRow> table;
    table.Load(g_settingsPack.get(), "CheckerResult.dat");
    // A row the table lacks becomes an empty one, whose text AddWords turns into no picture.
    const auto get = [&table](int row) { return table.Find(row) ? *table.Find(row) : CheckerResultRow{}; };
    const std::string specialName = ReadRankingSettings().specialName;
    // An empty special name matches nobody, not even a player without a name.
    const bool isFixed = !specialName.empty() && specialName == g_battleStatus.rankingUserName;

    m_nSpeaker = Pick(CheckerResultRow::kSpeakers);
    auto line = m_lines.begin();
    *line++ = get(m_nSpeaker);
    for (const CommentRows& rows : kCommentRows)
    {
        const int drawn = rows.first + Pick(rows.count);
        *line++ = get(isFixed ? rows.fixed : drawn);
    }
    *line = get(kFirstClosingRow + m_nSpeaker);
    if (const CharacterRow* const pose = g_gameTables.characters.Find(m_lines[0].poses[m_nSpeaker]))
        m_speaker.AddPictures(pose->stand);
}

void CCheckerResult::RecordRun()
{
    const int stage = GetCurrentCheckerStage();
    m_entry.versionKey = CCheckerRecords::GetCurrentVersionKey();
    SetTextField(m_entry.name, g_battleStatus.rankingUserName);
    // The opening and closing lines are left out; "@n" parts the four others into two pairs.
    SetTextField(m_entry.sentence, m_lines[1].text + m_lines[2].text + "@n" + m_lines[3].text + m_lines[4].text);
    for (int category = 0; category < CheckerCategory::Count; ++category)
    {
        const int value = CCheckerScore::GetValue(category);
        m_entry.scores[category] = {value, static_cast<std::uint8_t>(CCheckerScore::GetRank(stage, category, value))};
    }
    m_entry.attacker = DescribeFighter(g_battleStatus.leader);
    m_entry.partner = DescribeFighter(g_battleStatus.partner);
    m_entry.date = std::time(nullptr);

    CCheckerRecords::GetInstance().CountPlay(stage);
    CCheckerRecords::GetInstance().AddResult(stage, m_entry);
    SaveConfigFileSoon(); // where the records are
}

bool CCheckerResult::IsAdvanceInput()
{
    return IsDismissInput() || g_inputState.MiddleClick() || g_inputState.IsTriggered(InputBit::Third);
}

void CCheckerResult::PlaySound(int sound) const
{
    if (sound >= 0 && sound < CheckerSound::Count)
        m_sounds[sound].Play();
}

void CCheckerResult::Release()
{
    // WaitForRanking, the scene's reset or a newer screen may all get here; the hold is ended
    // once.
    if (IsReleased())
        return;
    m_hold.End();
    CObject::Release();
}

// Pictures

CActionObject* CCheckerResult::Add(const ActionSource& source, Point at, int priority = DrawPriority::UiObjects,
                                   int attributes = ActionAttribute::Ui)
{
    return MakeChild<CActionObject>(*this, nullptr, priority, source, at.x, at.y, attributes);
}

// Loads the picture named like the text and centers it on the point: one 300 wide around 640
// starts at 490. A line without text gives null, so callers test the result.
CActionObject* CCheckerResult::AddWords(int line, int middleX, int middleY)
{
    const std::string& text = m_lines[line].text;
    CActionObject* const words = text.empty() ? nullptr : Add(PictureFile{text + ".png"}, {});
    if (words)
        words->SetPos(middleX - words->m_nWidth / 2, middleY - words->m_nHeight / 2);
    return words;
}

void CCheckerResult::AddRow(int category, int y)
{
    m_rows.emplace_back(MakeChild<CCheckerResultRank>(*this, *this, category, m_entry.scores[category], y));
}

// Looks count from 0 and files from 1, so look 1 of Miruse is SD_Miruse02.png. She rises 100
// pixels, from 627 to 527.
void CCheckerResult::AddHeroine(int heroine, int look, int x)
{
    const char* const name = kHeroines[heroine].name;
    const Point place = kHeroines[heroine].smallPlace;
    if (CActionObject* picture = Add(PictureFile{Format("SD_%s%02d.png", name, look + 1)}, {x + place.x, place.y}))
    {
        picture->MoveY(kGapFrames, kEaseOut, place.y - 100);
        m_audience.emplace_back(picture);
    }
}

void CCheckerResult::AddBalloon(int heroine, int x)
{
    if (CActionObject* balloon =
            Add(SpriteAnime(m_balloons, heroine, Pick(6)), {x + 100, 550}, DrawPriority::UiObjects + 2))
    {
        balloon->Zoom(0, 0, 0, 0);
        balloon->Zoom(kGapFrames, kEaseOut, 256, 256);
        m_audience.emplace_back(balloon);
    }
}

void CCheckerResult::SetPose(int row)
{
    if (m_stand)
        return m_stand->Setup(row, 0);
    m_stand.Set(MakeChild<CStand>(*this, 0, 0, StandEntry{.row = row}));
    if (m_stand)
        m_stand->SetPos(g_nBaseScreenWidth / 2, g_nBaseScreenHeight - kHeroines[m_nSpeaker].standRaise);
}

// A white band across the screen, and a pulse of light over the scene.
void CCheckerResult::Flash(int top, int height, int sound)
{
    constexpr int kBandWidth = 1400;
    const Point place{(g_nBaseScreenWidth - kBandWidth) / 2, top};
    if (CActionObject* band = Add(ColorField{kBandWidth, height, 0xFFFFFF}, place, DrawPriority::UiObjects - 1))
    {
        band->Fade(0, 0, DrawMode::Alpha, 160);
        band->ZoomY(kGapFrames, kEaseIn, 0);
        FadeAway(*band, kGapFrames);
    }
    GetScreenEffects().SetScreenFilter(0, FilterType::Light, 32, 0, 0);
    GetScreenEffects().SetScreenFilter(12, FilterType::Light, 0, 0, 0);
    PlaySound(sound);
}

// Steps

void CCheckerResult::GoOn(Step step, int frames)
{
    m_step = step;
    m_nDelay = frames;
}

void CCheckerResult::Update()
{
    // GoOn with 3 frames lets two updates pass and runs the step in the third. The delay then
    // stays 0, so the step runs again in each frame until it calls GoOn; a step meant to run once
    // must do so.
    if (m_nDelay == 0 || --m_nDelay == 0)
        (this->*m_step)();
}

// She tells the lines one after the other.
void CCheckerResult::ExecSeqDefault()
{
    // Before the first line there is no stand, and input does not count. The countdown begins at
    // 0, so the first call falls through to TellLine, which sets it to 63; it reaches 56 seven
    // frames later and 0 after 56 more.
    if (m_stand && IsAdvanceInput())
        EndTelling();
    else if (--m_nCountdown == kStressFrame)
        StressLine();
    else if (m_nCountdown <= 0)
        m_nLine < kToldLines ? TellLine() : EndTelling();
}

void CCheckerResult::TellLine()
{
    const Heroine& speaker = kHeroines[m_nSpeaker];
    SetPose(m_nLine == 0 ? m_lines[0].poses[m_nSpeaker]
                         : speaker.firstPose + Pick(speaker.poseEnd - speaker.firstPose));
    if (m_told)
        m_told->Release();
    m_told.Set(AddWords(m_nLine, g_nBaseScreenWidth / 2, 560));
    if (m_told)
    {
        m_told->Zoom(0, 0, 1024, 1024);
        m_told->Zoom(kLineFrames - kStressFrame, kEaseIn, 448, 448);
    }
    SetFocusLines(0, 48);
    m_nCountdown = kLineFrames;
}

// m_nLine moves on only at the end, so the sound and the echo still belong to the line being told,
// and the next TellLine takes the new one.
void CCheckerResult::StressLine()
{
    constexpr int kBandTop = 200;
    constexpr int kBandHeight = 160;
    Flash(kBandTop, kBandHeight, m_nLine == kToldLines - 1 ? CheckerSound::Cheer : CheckerSound::Impact);
    if (CActionObject* echo = AddWords(m_nLine, g_nBaseScreenWidth / 2, kBandTop + kBandHeight / 2))
    {
        echo->Zoom(kGapFrames, kEaseOut, 640, 640);
        FadeAway(*echo, kGapFrames);
    }
    ++m_nLine;
}

void CCheckerResult::EndTelling()
{
    if (m_told)
        FadeAway(*m_told, kLeaveFrames);
    CloseInfoMessage(); // the outcome; the first line comes up there
    SetFocusLines(0, 0);
    if (m_stand)
    {
        m_stand->Setup(m_lines.back().poses[m_nSpeaker], 0);
        m_stand->MoveX(32, kEaseOut, 1100);
    }
    // ExecSeqOpening counts the lines anew, including those a key skipped.
    m_nLine = 0;
    GoOn(&CCheckerResult::ExecSeqOpening, kGapFrames);
}

// The lines come up on the board.
void CCheckerResult::ExecSeqOpening()
{
    const int line = m_nLine++;
    m_words[line].Set(AddWords(line, g_nBaseScreenWidth / 2 + 10, line * 90 + 60));
    if (m_words[line])
    {
        m_words[line]->Zoom(0, 0, 640, 640);
        m_words[line]->Zoom(kFramesPerWords, kEaseIn, 256, 256);
    }
    if (line > 0)
        Flash(line * 80 - 30, 90, m_nLine == kLines ? CheckerSound::Cheer : CheckerSound::Impact);
    m_nLine < kLines ? GoOn(m_step, kFramesPerWords) : GoOn(&CCheckerResult::ShowReactions, kGapFrames);
}

void CCheckerResult::ShowReactions()
{
    GetScreenEffects().SetScreenFilter(0, FilterType::None, 0, 0, 0);
    // The lines draw together from 90 to 80 pixels apart: the last goes from 510 to 460. MoveY
    // wants the top, hence half the height is taken off.
    for (int line = 0; line < kLines; ++line)
        if (const Picture& words = m_words[line])
            words->MoveY(32, kEaseOut, 80 * line + 60 - words->m_nHeight / 2);
    int x = kFirstSlotX;
    // The speaker is passed over without using up a slot, so the five others stand at 100, 350,
    // 600, 850 and 1100.
    for (int heroine = 0; heroine < std::ssize(kHeroines); ++heroine)
    {
        if (heroine == m_nSpeaker)
            continue;
        AddHeroine(heroine, Pick(10) < 5, x);
        if (CActionObject* mark = Add(SpriteAnime(m_marks, 0, Pick(10)), {x, 780}, DrawPriority::UiObjects + 1))
        {
            mark->MoveY(kGapFrames, kEaseOut, 720);
            m_audience.emplace_back(mark);
        }
        if (Pick(3) == 0)
            AddBalloon(heroine, x);
        x += kSlotPitch;
    }
    PlayBgm(kMusic, 100, 0, 100, 0);
    GoOn(&CCheckerResult::ExecSeqHiding);
}

// On a key the comment makes room for the categories.
void CCheckerResult::ExecSeqHiding()
{
    if (!IsAdvanceInput())
        return;
    if (m_stand)
        m_stand->MoveX(kGapFrames, kEaseOut, 1200);
    const auto shrink = [](const Picture& picture) {
        if (!picture)
            return;
        picture->Zoom(kGapFrames, kEaseIn, 128, 128);
        FadeAway(*picture, kGapFrames);
    };
    std::ranges::for_each(m_words, shrink);
    shrink(m_board);
    DismissAudience(kGapFrames);
    // These rows are made in one frame; they wait by themselves so as to start one after the
    // other. The total is kept back for ExecSeqOpen.
    for (int category = 0; category < CheckerCategory::Total; ++category)
        AddRow(category, 40 + 75 * category);
    GoOn(&CCheckerResult::ExecSeqOpen);
}

void CCheckerResult::DismissAudience(int frames)
{
    for (const Picture& picture : m_audience)
    {
        if (!picture)
            continue;
        picture->MoveY(frames, kEaseIn, picture->GetY() + 200);
        FadeAway(*picture, frames);
    }
    m_audience.clear();
}

// A row that has gone counts as done, or the screen would wait for it forever.
bool CCheckerResult::AreRowsDone() const
{
    return std::ranges::all_of(m_rows, [](const auto& row) { return !row || row->IsDone(); });
}

void CCheckerResult::ExecSeqOpen()
{
    if (!AreRowsDone())
        return;
    AddRow(CheckerCategory::Total, 595);
    GoOn(&CCheckerResult::ExecSeqShowing);
}

// Somebody has a word for the total.
void CCheckerResult::ExecSeqShowing()
{
    if (!AreRowsDone())
        return;
    const int heroine = Pick(std::size(kHeroines));
    AddHeroine(heroine, 0, kFirstSlotX);
    AddBalloon(heroine, kFirstSlotX);
    PlaySound(CheckerSound::Cheer);
    GoOn(&CCheckerResult::ExecSeqShow);
}

void CCheckerResult::ExecSeqShow()
{
    if (!IsAdvanceInput())
        return;
    DismissAudience(kLeaveFrames);
    if (m_stand)
        FadeAway(*m_stand, kLeaveFrames);
    for (const auto& row : m_rows)
        if (row)
            row->Close();
    // One frame more than the fades take, so that nothing is left half faded when the menu stops
    // the scene.
    GoOn(&CCheckerResult::OpenRanking, kLeaveFrames + 1);
}

// Under the menu the scene stands still, so the background fades when that has gone.
void CCheckerResult::OpenRanking()
{
    CMenuManager::GetInstance().SwitchMenu(MenuType::Ranking, -1);
    if (m_background)
        FadeAway(*m_background, kLeaveFrames);
    GoOn(&CCheckerResult::WaitForRanking);
}

void CCheckerResult::WaitForRanking()
{
    // The pointer empties when the background has faded and gone. An earlier release would cut
    // that fade short, as the background is a child of this object.
    if (!g_bMenuOpen && !m_background)
        Release();
}
