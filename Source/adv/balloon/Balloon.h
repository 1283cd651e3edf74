#pragma once

#include "adv/balloon/BalloonFrame.h"
#include "adv/scene/message/ModeIcon.h"

#include <cstdint>
#include <string>
#include <vector>

class CMapData;
class CString;

struct BALLOONARGS
{
    Point position = {}; // the anchor: the point of the scene that the balloon belongs to
    Point offset = {};   // from there to the top left corner of the text
    std::string text = {};
    std::uint32_t color = 0;
    int character = 0; // whose voice the text has
    int type = BalloonType::Speech;
    int followCharId = -1; // the figure that it moves with
    int priority = DrawPriority::Balloons;
    std::string extraText = {}; // not shown: room for what will be appended
};

struct BALLOONTAIL
{
    int pattern = 0;
    Point position; // from the balloon's X and Y, before the zoom
    bool rotates = false;
    std::uint32_t flags = 0; // mirror bits; without them it hangs below a balloon that lies right of the speaker
};

// A text in a hand-drawn bubble, with tails that point at who speaks.
//
// Its anchor moves with the scroll and the zoom of the scene; its body keeps its size and its distance from the anchor.
// X and Y are the top left corner of the body, width and height those of the text inside. Text and shadow are its
// children. One without any text releases itself at once.
//
// The balloons of the story belong to CBalloonManager, which makes the text of the newest one the story's message.
class CBalloon : public CMessageHolder
{
public:
    explicit CBalloon(const BALLOONARGS& args);
    // From what Save has written: its text is there at once, and holds nobody.
    explicit CBalloon(const CMapData& record);

    void Save(CMapData& record) const;

    // Adds a tail. `flags`: see BALLOONTAIL.
    void SetTargetPosition(Point point, std::uint32_t flags);
    // The body moves, the anchor stays.
    void SetOffset(int x, int y);
    void MoveOffset(int dx, int dy) { SetOffset(m_offset.x + dx, m_offset.y + dy); }
    // Place and shape of a balloon that goes on below this one.
    BALLOONARGS GetContinuation(Point shift) const;
    std::vector<BALLOONTAIL> TakeTails();

    CString* GetText() const;
    const std::vector<BALLOONTAIL>& GetTails() const { return m_tails; }
    Point GetFrameSize() const; // of the body
    Point GetCenter() const;    // in the scene

    // Where a body with its corner there is seen.
    virtual int ToScreenX(int x) const;
    virtual int ToScreenY(int y) const;
    // On the screen.
    int GetTextRight() const;
    int GetTextBottom() const;

    Point GetMarkPosition() const override { return {GetTextRight(), GetTextBottom()}; }
    Point ToScreen(Point position) const override;
    void OnMessageEnded() override;

    void Update() override;
    void Draw(CSurface& target, int x, int y) override;
    void Close() override { Release(); }
    void Show() override;
    void Hide() override;
    void SetPos(int x, int y) override;
    void SetX(int x) override { SetPos(x, GetY()); }
    void SetY(int y) override { SetPos(GetX(), y); }

    // The body with its tails, `shift` pixels further right and down. Nothing before the first Draw.
    void DrawBody(CSurface& target, Point origin, int shift, std::uint32_t mode, int alpha) const;

protected:
    // Pixels by which an open balloon has risen from the screen, and its shadow has sunk.
    static constexpr int kLift = 4;

    void RenderFrame();
    int GetFade() const { return m_fade.GetValue(); }

    CObjectPointer m_opShadow;

private:
    enum class State
    {
        Opening, // and open, when its counters have arrived
        Hiding,  // and hidden
    };

    const BalloonShape& GetShape() const { return GetBalloonShape(m_nType); }
    void Measure(const std::string& text);
    int GetLongestLine() const;
    void Open(std::uint32_t textKind, const std::string& text, int character);
    void StartMove(State state, int lift, int alpha);
    void FollowCharacter();
    int GetTailX(const BALLOONTAIL& tail) const;

    const int m_nType;
    const std::uint32_t m_nTextColor;
    const int m_nFollowCharId;
    Point m_followed; // where that figure was seen last
    Point m_offset;   // from the anchor to X and Y
    std::vector<BALLOONTAIL> m_tails;
    TObjectPointer<CString> m_opString;
    State m_state = State::Hiding;
    CCounter m_lift;
    CCounter m_fade;
};

// A balloon that belongs to the screen, not to the scene: notices, answers.
class CSystemBalloon : public CBalloon
{
public:
    explicit CSystemBalloon(const BALLOONARGS& args);

    int ToScreenX(int x) const override { return x; }
    int ToScreenY(int y) const override { return y; }
};
