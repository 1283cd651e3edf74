#pragma once

#include "base/Geometry.h"
#include "dressup/model/ModelTypeManager.h"

#include <array>
#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <vector>

class CAnime;
class CSurface;
class CSurfaceManager;

namespace collision
{
class CShapeList;
}

// Top left, top right, bottom right, bottom left.
using PartCorners = std::array<Point, 4>;

// One sprite layer of a layered model, in a tree of such layers.
//
// A plain part fills a column of the body plan and is posed by the motion. A host part (the depth of its
// first pattern is not 3000) is an overlay such as a sleeve: it hangs under the part of its column and takes
// pattern, mirroring, visibility and zoom from it.
//
// Units and items own parts. Parts point at each other, and forget each other when one is reset or
// destroyed. `redraw` asks for the positions to be computed anew. Main thread only.
class CDressUpParts
{
public:
    // Patterns from here on are animations of the default part: the closed eyes that everybody shares.
    static constexpr int kDefaultPatterns = 10000;

    // Without a surface manager no sprite loads.
    explicit CDressUpParts(CSurfaceManager* surfaces);
    virtual ~CDressUpParts();
    CDressUpParts(const CDressUpParts&) = delete;
    CDressUpParts& operator=(const CDressUpParts&) = delete;

    // A parts file, which also names model type and column. False, and an empty part, when it is missing.
    virtual bool Load(const CPack* pack, const std::string& name);
    void Reset();
    // Another part of the same file, as that was loaded. The two share what the file holds.
    std::shared_ptr<CDressUpParts> Duplicate() const;
    // Gives up sprite and pattern, but keeps its place in the tree.
    void ReleaseSprite();
    // Takes over the pose of the part that it replaces.
    void CopyState(const CDressUpParts& other);

    const std::string& GetFileName() const { return m_fileName; }
    std::uint16_t GetRow() const { return m_row; }
    std::uint16_t GetColumn() const { return m_column; }
    void SetRow(std::uint16_t row) { m_row = row; }
    void SetColumn(std::uint16_t column, bool redraw);
    bool IsHost() const { return m_isHost; }
    virtual bool IsNull() const { return false; }
    virtual bool HasAnimations() const;
    // The sprite in use: its own, or the default part's.
    CAnime& GetAnime() const;

    // A parent that would close a circle counts as none.
    void SetParent(CDressUpParts* parent, bool redraw);
    CDressUpParts* GetParent() const { return m_parent; }
    // Each pattern of a host part may name two parts that its draw priority follows.
    void AttachChild(int pattern, int slot, CDressUpParts* child, bool redraw);
    void ClearAttachSlots();
    int GetAttachPatternCount() const { return static_cast<int>(m_attachSlots.size()); }
    std::uint16_t GetAttachColumn(int pattern, int slot) const;

    // A pattern number is group * variants + variant; a change of group keeps the variant.
    void SetPattern(int number, bool redraw);
    void SetPatternGroup(int number);
    int GetPattern() const { return m_pattern; }
    int GetPatternFrame() const { return m_patternFrame; }
    virtual void Advance(double frames);

    void SetLocalPosition(float x, float y);
    void SetAngle(int angle, bool redraw);
    void SetInheritedAngle(int angle);
    void SetZoom(int x, int y, bool redraw);
    void SetAlpha(int alpha);
    void SetPriority(int base, bool redraw);
    void SetVisible(bool isVisible, bool redraw);
    void SetFlips(bool x, bool y);
    // Mirrors the whole tree that the part belongs to.
    void SetFacing(bool isMirrored, bool redraw);

    PointF GetLocalPosition() const { return m_localPosition; }
    // Around the model's origin.
    PointF GetPosition() const { return m_position; }
    int GetAngle() const { return m_angle; }
    int GetDerivedAngle() const { return (m_facing ? -m_angle : m_angle) + m_inheritedAngle; }
    Point GetZoom() const { return m_zoom; }
    int GetAlpha() const { return m_alpha; }
    int GetPriority() const { return m_priority; }
    int GetBasePriority() const;
    bool IsVisible() const { return m_isVisible; }
    bool IsFlippedX() const { return m_flipX; }
    bool IsFlippedY() const { return m_flipY; }
    bool GetFacing() const { return m_facing; }
    std::uint32_t GetFlipFlags() const;

    void UpdatePosition();
    void UpdateFrameOwner();
    void UpdateChildEffects();

    // (x, y) is added to the part's position; zoom, angle and alpha go on top of its own.
    void Draw(CSurface& target, float x, float y, int zoomX, int zoomY, int angle, std::uint32_t flags, int alpha);
    // Of what is not transparent; all (0, 0) without a pattern.
    virtual PartCorners GetCorners();
    // Shapes of the current pattern around its own origin. False without any.
    bool GetCollisionShapes(collision::CShapeList& shapes, int channel, std::uint32_t flags, Point zoom,
                            int angle) const;
    // Adds them to `shapes` where they are in the model.
    bool CollectShapes(collision::CShapeList& shapes, int channel) const;

private:
    struct Attachment
    {
        CDressUpParts* host;
        int pattern; // the first one that named this part
    };

    void TakeSprite();
    bool HasPatternFrame() const;
    void TakePivots();
    void TellParentOfPattern();
    void PassAngleDown();
    void SpreadFacing(bool isMirrored);
    void LeaveSlotsOf(CDressUpParts& host);
    void FollowParent();
    int GetHostPriorityBase() const;
    PointF GetPivotShift(int zoomX, int zoomY) const;
    bool IsDrawn() const;
    Rect GetOpaqueBounds();

    CSurfaceManager* m_lpSurfaceManager;
    std::shared_ptr<CAnime> m_sprite; // never null
    std::string m_fileName;
    std::uint16_t m_row = kNoColumn;
    std::uint16_t m_column = kNoColumn;
    bool m_isHost = false;
    std::vector<std::optional<Rect>>* m_opaqueBounds = nullptr; // by pattern; shared by all parts of the file

    CDressUpParts* m_frameOwner = nullptr; // the nearest locator above
    CDressUpParts* m_parent = nullptr;
    std::vector<CDressUpParts*> m_children;
    std::vector<std::array<CDressUpParts*, 2>> m_attachSlots; // by pattern
    std::vector<Attachment> m_attachedAt;

    int m_pattern = -1;     // number of the animation
    int m_patternFrame = 0; // the sprite's pattern that shows now
    double m_animationTime = 0;
    PointF m_pivot;         // stays in place when the part is zoomed
    PointF m_rotationPivot; // stays in place when it turns
    PointF m_position;
    PointF m_localPosition;
    int m_angle = 0;
    int m_inheritedAngle = 0;
    Point m_zoom{256, 256};
    int m_priority = -1; // smaller is drawn first
    int m_alpha = 256;
    bool m_isVisible = true;
    bool m_flipX = false;
    bool m_flipY = false;
    bool m_facing = false;
    bool m_isHiddenByChild = false;
    Rect m_cropMargins; // what the overlays cut off
};

// A locator: a part without sprite, whose zoom, mirroring and visibility hold for all that hangs under it.
class CDressUpNullObjectParts final : public CDressUpParts
{
public:
    using CDressUpParts::CDressUpParts;

    bool Load(const CPack*, const std::string&) override { return false; }
    bool IsNull() const override { return true; }
    bool HasAnimations() const override { return true; }
    void Advance(double) override {}
    // Far out on its axes: left, right, up, down.
    PartCorners GetCorners() override;
};

// The default part lives from the start of the battle data to their release.
bool LoadDefaultParts(CSurfaceManager& surfaces, const CPack* pack);
void ReleaseDefaultParts();
