#pragma once

#include "menu/common/popup/PopupKit.h"
#include "state/WaitHold.h"
#include "ui/Object.h"

#include <string>

class CDressUpUnit;

// Tells of a new ability or a raised limit: a heroine and three texts on a panel over the dimmed screen, until the
// player confirms. The script and the experience popups wait meanwhile. Made by CPopupEffectManager.
class CGetItemRareEffect final : public CObject
{
public:
    // Heroine -1 is the leader; without one the panel has no figure.
    CGetItemRareEffect(const std::string& title, const std::string& secondLine, const std::string& description,
                       int heroine);
    ~CGetItemRareEffect() override;

    void Update() override;
    void Draw(CSurface& target, int x, int y) override;
    void Close() override;
    void Release() override;

private:
    void LoadModel(int heroine);
    void RenderTexts(const std::string& title, const std::string& secondLine, const std::string& description);
    void DrawEchoes(CSurface& target, int x, int y);

    CCounter m_appear;    // 256 to 0
    CCounter m_disappear; // the same, once it closes
    bool m_bClosing = false;
    int m_nFramesShown = 0;
    popup::Sound m_sound{"k_ReputationLevelup01.ogg"};
    std::unique_ptr<CDressUpUnit> m_model;
    CWaitHold m_hold;
};
