#pragma once

#include "ui/widgets/Button.h"
#include "ui/widgets/PieceFrame.h"

#include <memory>

class CString;
struct BACKLOGRECORD;

// What the two buttons of a backlog line share: a frame as high as the line, which lights up with the focus.
class CBackLogButton : public CButton
{
public:
    void Update() override;
    void Draw(CSurface& target, int x, int y) override;

protected:
    CBackLogButton(int kind, const SystemData::Frame& frame, const SystemData::Frame& highlight);

    // Most of a backlog lies above the screen.
    bool IsInView() const;

    const PieceFrame m_frame;

private:
    const PieceFrame m_highlight;
    CCounter m_light;
};

// The narrow button beside a line: who spoke, and a mark when it can be heard again.
class CBackLogVoice final : public CBackLogButton
{
public:
    // `row`: of the character table; -1 no face.
    CBackLogVoice(int x, int bottom, int height, int row, CString* text);

    void Update() override;
    void Draw(CSurface& target, int x, int y) override;

    // In place of the voice that is playing. False when the line has none.
    bool PlayVoice();

private:
    void DrawFace(CSurface& target, int left, int top);
    bool HasVoice() const;

    const TObjectPointer<CString> m_text;
    const int m_nRow;
    SystemPicture m_mark;
    bool m_bFaceLoaded = false; // into m_surface, or looked for in vain
};

// A line of the backlog. A press leads back to its place in the story.
class CBackLog final : public CBackLogButton
{
public:
    // It grows upwards from `bottom`.
    CBackLog(int x, int bottom, const BACKLOGRECORD& record);

    void Close() override;
    void SetPos(int x, int y) override;

    // Null for a line with neither face nor voice. The caller registers it.
    std::unique_ptr<CBackLogVoice> MakeVoiceButton(int x);
    CBackLogVoice* GetVoiceButton() const { return m_voiceButton.Get(); }
    JumpPoint GetJumpPoint() const { return m_jumpPoint; }

private:
    const JumpPoint m_jumpPoint;
    const int m_nRow;
    TObjectPointer<CString> m_text;
    TObjectPointer<CBackLogVoice> m_voiceButton;
};

// Lines with a face are at least this high inside their padding.
inline int g_backlogPictureHeight = 0;
// Takes it from the first face of the character table that the game has.
void MeasureBacklogPictures();
