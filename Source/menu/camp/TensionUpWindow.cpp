/*
 * Runs one window through opening, waiting and leaving on a single frame counter. The constructor
 * loads the dressed model, starts the fanfare and begins the hold on the script; Close starts the
 * leaving count, and Release ends the hold. g_tensionUp refers to the window last shown, so that a
 * new one or a reset can release it.
 */
#include "menu/camp/TensionUpWindow.h"

#include "dressup/costume/CostumeManager.h"
#include "dressup/model/DressUpUnit.h"
#include "engine/graphics/DrawMode.h"
#include "engine/graphics/sprite/Anime.h"
#include "engine/platform/file/Pack.h"
#include "engine/platform/sound/Wave.h"
#include "engine/platform/sound/WaveManager.h"
#include "menu/common/MenuKit.h"
#include "state/Settings.h"
#include "ui/LoadSprite.h"
#include "ui/ObjectManager.h"

namespace
{

constexpr int kOpenFrames = 60;
constexpr int kLeaveFrames = 30;

// Of "TensionAnim.spm".
constexpr int kDecorations = 0;
constexpr int kSparkle = 1;
constexpr int kBadgePattern = 0;

CObjectPointer g_tensionUp;

} // namespace

CTensionUpWindow::CTensionUpWindow(int heroine)
    : CStatusWindow(heroine, 430, 284), m_model(std::make_unique<CDressUpUnit>()),
      m_fanfare(LoadSoundOggOrWav("k_TensionLevelUp01")), m_nFramesLeft(kOpenFrames)
{
    m_nPriority = DrawPriority::TensionUp;
    m_anime = LoadSpriteOrEmpty("TensionAnim.spm");
    m_model->Load(g_contentPack.get(), CCostumeManager::GetHeroineUnitFile(heroine));
    GetCostumeManager().ApplyCostume(*m_model, heroine);
    m_model->ChangeMotion(0, true);
    if (m_fanfare)
    {
        m_fanfare->SetVolume(g_settings.bgmVolume * 8);
        m_fanfare->Play();
    }
    m_hold.Begin(WaitWord::Show, CWaitHold::After::GoOn);
}

CTensionUpWindow::~CTensionUpWindow() = default;

void CTensionUpWindow::Update()
{
    m_model->Update(1);
    m_nPattern = m_anime->GetPattern(m_nAnimeTime, kSparkle, 1, 0, true);
    // No input is read while the counter runs, so the first 60 updates cannot dismiss the window.
    // Close sets it to 30, and the thirtieth update after that releases the window.
    if (m_nFramesLeft > 0)
        --m_nFramesLeft;
    else if (IsDismissInput())
        Close();
    if (m_bLeaving && m_nFramesLeft == 0)
        Release();
    else
        CStatusWindow::Update();
}

void CTensionUpWindow::Draw(CSurface& target, int x, int y)
{
    const auto draw = [&](int pattern, int left, int top) {
        m_anime->Draw(target, pattern, float(x + left), float(y + top));
    };
    draw(m_anime->GetPatternIndex(kDecorations, 0), 240, 170);
    draw(m_anime->GetPatternIndex(kDecorations, 1), 664, 262);
    // The order sets the layers: the decorations lie behind the window's own contents, the model
    // and the badge in front.
    CStatusWindow::Draw(target, x, y);
    m_model->Draw(target, float(x + 350), float(y + 470), 256, 256, 0, DrawMode::Normal, 256, 4, DrawMode::Color,
                  0x666666);
    draw(kBadgePattern, 530, 302);
    draw(m_nPattern, 530, 302);
}

void CTensionUpWindow::Close()
{
    // A second call would start the leaving count afresh and put off the release.
    if (m_bLeaving)
        return;
    m_bLeaving = true;
    m_nFramesLeft = kLeaveFrames;
}

void CTensionUpWindow::Release()
{
    // The hold ends here and not in Close, because ReleaseTensionUp comes straight here without
    // the leaving frames.
    m_hold.End();
    CStatusWindow::Release();
}

void ShowTensionUp(int heroine)
{
    // The former window ends its hold before the new one's constructor begins another.
    ReleaseTensionUp();
    g_tensionUp.Set(RegisterObject(std::make_unique<CTensionUpWindow>(heroine)));
}

void ReleaseTensionUp()
{
    if (g_tensionUp)
        g_tensionUp->Release();
}
