#include "adv/menu/backlog/BackLogManager.h"

#include "adv/menu/CheckWindow.h"
#include "adv/menu/MenuTable.h"
#include "adv/menu/backlog/BackLog.h"
#include "adv/scene/sound/BgmName.h"
#include "adv/scene/sound/Voice.h"
#include "game/save/History.h"
#include "state/Backlog.h"
#include "ui/ObjectManager.h"
#include "ui/SystemSounds.h"
#include "ui/widgets/ButtonList.h"
#include "ui/widgets/Notices.h"
#include "ui/widgets/ScrollBar.h"

MenuMaker CBackLogManager::GetMaker()
{
    return {
        .type = MenuType::Backlog,
        .make = [](int) -> CObject* { return RegisterObject(std::make_unique<CBackLogManager>()); },
        .isAnimating = [] { return static_cast<CBackLogManager&>(*GetMenuObject(MenuType::Backlog)).IsAnimating(); }};
}

CBackLogManager::CBackLogManager() : m_keptVoice(g_currentVoice)
{
    const auto& layout = g_systemData.backlog;
    int bottom = g_nBaseScreenHeight;
    for (auto record = g_backlog.rbegin(); record != g_backlog.rend(); ++record)
    {
        CBackLog* const line = MakeChild<CBackLog>(*this, layout.lineX, bottom, *record);
        if (!line)
            continue;
        if (std::unique_ptr<CBackLogVoice> voice = line->MakeVoiceButton(layout.voiceX))
            RegisterChildObject(*this, std::move(voice));
        if (!m_newest)
            m_newest.Set(line);
        bottom = line->GetY();
    }
    CloseBgmTitle();

    const int total = g_nBaseScreenHeight - bottom;
    CreateScrollBar(total - g_nBaseScreenHeight, g_nBaseScreenHeight, total);
    m_nPosition = g_scrollBar ? g_scrollBar->GetPosition() : 0;
}

bool CBackLogManager::IsAnimating() const
{
    return m_bClosing || (m_newest && !m_newest->m_counter.IsAtEnd());
}

void CBackLogManager::Update()
{
    if (m_bClosing && !m_newest)
        Release();
}

void CBackLogManager::Refresh()
{
    if (!g_scrollBar || m_bClosing)
        return;
    const int way = m_nPosition - g_scrollBar->GetPosition();
    m_nPosition = g_scrollBar->GetPosition();
    for (const CObjectPointer& button : GetChildren())
        if (button)
            button->SetPos(button->GetX(), button->GetY() + way);
}

void CBackLogManager::Close()
{
    if (std::exchange(m_bClosing, true))
        return;
    if (g_currentVoice != m_keptVoice)
        StopCurrentVoice();
    // The oldest first: it stands last in the list of buttons, so that no other has to move up.
    for (auto button = GetChildren().rbegin(); button != GetChildren().rend(); ++button)
        if (*button)
            (*button)->Close();
    if (g_scrollBar)
        g_scrollBar->Close();
    g_scrollBar.Set(nullptr);
}

bool PressBacklogLine(int button)
{
    const auto* const line = dynamic_cast<const CBackLog*>(g_buttonList.Find(button));
    if (!line)
        return false;
    if (g_systemData.backlog.jump < 0)
    {
        if (CBackLogVoice* const voice = line->GetVoiceButton())
            voice->PlayVoice();
        return true;
    }
    g_backlogJump = line->GetJumpPoint();
    if (g_backlogJump.id < 0)
        return Refuse("ここには戻れません");
    if (!CanGoBackTo(g_backlogJump))
        return Refuse("これ以上戻れません");
    AskFirst(CheckKind::BacklogLine, PendingConfirmation::BacklogLine);
    return true;
}

bool PressBacklogVoice(int button)
{
    auto* const voice = dynamic_cast<CBackLogVoice*>(g_buttonList.Find(button));
    if (voice && voice->PlayVoice())
        return true;
    PlaySystemSe(SystemSe::Fail);
    return false;
}
