#pragma once

#include "ui/Object.h"

#include <string>

class CString;

// The texts of the settings menu that change with the settings, by their entry numbers.
namespace ConfigEntry
{
enum : int
{
    Preview = 0, // sample sentences, typed as messages are
    Font = 1,
    FirstKey = 2,       // of A to D
    FirstPadButton = 6, // of A to D and Start
    FirstHotkey = 11,
    FirstColor = 18, // a name in its colour, for each row of the character colours
};
}

// One of them. It moves and fades with its menu, whose child it is.
class CConfigString final : public CObject
{
public:
    // `anchor`, from the menu's position, is the middle of the text; of the preview, its left top corner.
    CConfigString(CObject& menu, int entry, Point anchor);

    void Update() override;
    void Draw(CSurface& target, int x, int y) override;
    void Close() override;
    void Refresh() override;
    Rect GetClipRect() const override { return m_parent ? m_parent->GetClipRect() : Rect{}; }

    // What it shows now.
    const std::string& GetText() const { return m_text; }

private:
    void StartPreview();
    void EndPreview();

    std::string m_text;
    TObjectPointer<CString> m_preview;
    int m_nSample = 0; // the next
    int m_nReadFrames = 0;
    bool m_bClosing = false;
};
