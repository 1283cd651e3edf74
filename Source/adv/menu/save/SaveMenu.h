#pragma once

#include "ui/SystemPicture.h"
#include "ui/widgets/Button.h"

#include <memory>
#include <string>
#include <vector>

class CString;
struct SlotContents;

// One row of the page of save slots: number, thumbnail, tag, comment and date of the slot that is scrolled to it.
//
// On the story screen it lies folded into the save bar. For the save and load menus it slides out to the left edge, and
// back when they close. A child of CSaveMenuManager.
class CSaveMenu final : public CButton
{
public:
    enum class Placement
    {
        Elsewhere = -1, // on its way, or off the screen
        OnBar = 0,
        InMenu = 1,
    };

    explicit CSaveMenu(int pagePosition);

    void Update() override;
    void Draw(CSurface& target, int x, int y) override;
    // Back into the bar; it stays a button.
    void Close() override;

    // Out of the bar, a little later than the row above it.
    void StartOpen();
    bool IsMoving() const { return m_state != State::Attached && m_state != State::Out; }
    Placement GetPlacement() const;

    // Reads its slot. After the list has scrolled by `shift` rows it takes what the row that far away has read, if the
    // page has one.
    void UpdateSlot(int shift = 0);
    int GetSlot() const;
    const SlotContents& GetContents() const { return *m_contents; }

    // The player writes over the comment; what he has written goes into the slot's file.
    void OpenCommentEdit();
    void ApplyCommentEdit(const std::string& typed);

private:
    enum class State
    {
        Attached,
        Delay,
        Opening,
        Out,
        Closing,
    };

    void Move();
    void StartSlide(State state);
    void AddText(std::uint32_t kind, const std::string& text, int x, std::uint32_t color, bool isCentered = false);
    void LayoutTexts();
    void DrawLight(const SystemPicture& picture, CSurface& target, int x, int y) const;
    void DrawTexts(CSurface& target, int x, int y) const;
    void DrawThumbnail(CSurface& target, int x, int y) const;
    void DrawNumber(CSurface& target, int x, int y) const;

    const int m_nPagePosition;
    State m_state = State::Attached;
    CCounter m_slide; // also counts the delay
    std::uint32_t m_light = 0;
    // These and the thumbnail, m_surface, go from row to row while the list scrolls.
    std::shared_ptr<const SlotContents> m_contents;
    std::vector<std::shared_ptr<CString>> m_texts;
};

// The row at a position of the page; null outside it.
CSaveMenu* FindSaveMenu(int pagePosition);
