#pragma once

#include "adv/menu/gallery/CharacterTree.h"
#include "ui/LoadAhead.h"
#include "ui/Object.h"
#include "ui/widgets/FocusSearch.h"

class CStand;

// The screen with the galleries: pictures, music, scenes, events and the character viewer. A script opens it and waits
// until it is gone; a scene or event that was chosen is replayed then.
//
// It is g_extraMode, and the state word names its gallery. Thumbnails, arrows and bars are its children. The bars'
// buttons have the system's focus; the page has a focus of its own.
class CExtraMode final : public CObject
{
public:
    // `gallery`: Gallery.
    explicit CExtraMode(int gallery);

    void Update() override;
    void Draw(CSurface& target, int x, int y) override;
    void Close() override;
    // Everything but the background goes until the next click or button.
    void Hide() override;
    void Show() override;
    // The scroll bar has moved.
    void Refresh() override;

    // False when that gallery is not offered.
    bool SwitchKind(int gallery);
    // Back to the script, with the result -1.
    void Leave();

    // ExtraModeMusic.cpp
    void PrevBgm() { StepBgm(-1); }
    void NextBgm() { StepBgm(1); }
    void PlayGalleryBgm();
    void StopGalleryBgm();

    // ExtraModeViewers.cpp
    void PrevVariation(bool isInstant) { StepVariation(-1, isInstant); }
    void NextVariation(bool isInstant) { StepVariation(1, isInstant); }
    void BackToGallery();

    bool IsInViewer() const { return m_handler == &CExtraMode::OnViewer; }
    bool IsClosing() const { return m_handler == &CExtraMode::OnClosing; }
    // The cell or arrow with the page's focus; -1 none.
    int GetFocus() const { return m_focus ? m_focus->m_nId : -1; }

private:
    using Handler = void (CExtraMode::*)();

    void SetHandler(Handler handler);
    void OnStart();
    void OnBuildDelay();
    void OnFocusDelay();
    void OnHidden();
    void OnViewerReturn();
    void OnClosing();

    bool IsGrid() const;
    void BuildPage();
    void ClearPage();
    void ShowPage();
    void HidePage();
    void RemoveFurniture();
    void SetBackground();
    void CloseWithScene();
    static void StartGalleryCrossFade();

    // ExtraModeInput.cpp
    void OnInput();
    void OnCancel();
    void OnSwitchFocus();
    void OnDirection(Direction direction);
    bool ScrollAtEdge(Direction direction);
    void FollowPointer();
    void FocusItem(int number);
    void FocusPage();
    void MoveItemFocus(Direction direction);
    int GetFocusedEntry() const;
    bool CheckUnlocked() const;
    void SelectThumbnail();
    void MarkThumbnail();

    bool HasBgmList() const;
    void UpdateBgmList();
    void StepBgm(int step);
    void SelectBgm(int entry);
    void PlayNumber(int bgm);

    void OpenViewer(int entry);
    void OnViewer();
    bool StepVariation(int step, bool isInstant);
    void ShowVariation(bool isInstant);
    void LoadVisualsAhead(const std::vector<int>& visuals);

    void BuildCharacterViewer();
    void StepCharacter(int arrow);
    void ShowStand();
    Point GetStandOffset() const;

    int m_nGallery;
    Handler m_handler = &CExtraMode::OnStart;
    int m_nFrames = 0; // of the handler
    CObjectPointer m_tabBar;
    CObjectPointer m_soundBar;

    std::vector<CObjectPointer> m_items; // thumbnails or arrows
    CObjectPointer m_focus;
    int m_nLastCell = 0;
    int m_nLastArrow = 0;

    int m_nSilentFrames = 0; // since the play list's music has ended
    int m_nBgmPosition = 0;  // milliseconds, a frame ago

    std::vector<int> m_variations; // visuals that the picture viewer goes through
    int m_nVariation = 0;
    int m_nIdleFrames = 0;
    std::unique_ptr<CLoadAhead> m_ahead; // what the viewer shows next

    CharacterTree m_characters;
    DataTable<NumberRow> m_backgrounds;
    int m_nBackground = 0;
    int m_nStandPlace = 0;
    TObjectPointer<CStand> m_stand;
    std::array<std::shared_ptr<CAnime>, 7> m_labels;
};

// Null while it is not open.
CExtraMode* FindExtraMode();
