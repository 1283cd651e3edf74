#pragma once

#include "fieldmap/object/FieldMapObject.h"

#include <array>

namespace fieldmap
{

// A mark above a head that shows a mood: one main sprite and up to three parts, which draw themselves. It is a child
// of its owner, and as faint as that.
class CBalloon final : public CObject
{
public:
    CBalloon(CFieldMapObject& owner, BalloonKind kind);

    void Update() override;
    void Close() override;

    BalloonKind GetKind() const { return m_kind; }

private:
    struct Piece
    {
        TObjectPointer<CActionObject> sprite;
        CCounter fade;
    };

    CActionObject* CreateSprite(CObject* parent, int anime, int frame, Point at);
    // Null when the sprite file has no such part.
    CActionObject* AddPart(Point at, int frame = -1);
    void StartMainMotion(CActionObject& main);
    void CreateParts();
    void UpdateKind();
    void SwayParts();
    void RunTimeline(int gap, int hideFrame);
    void ShowPiece(Piece& piece, int ownerAlpha);

    TObjectPointer<CFieldMapObject> m_opOwner;
    BalloonKind m_kind;
    Piece m_main;
    std::array<Piece, 3> m_parts;
    int m_nPartCount = 0;
    int m_nFrame = 0;
    bool m_isClosing = false;
};

} // namespace fieldmap
