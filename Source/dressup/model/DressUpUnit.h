#pragma once

#include "base/Geometry.h"
#include "dressup/model/CostumeModel.h"
#include "dressup/model/ModelTypeManager.h"
#include "dressup/model/ShapeChannel.h"
#include "engine/collision/ShapeList.h"

#include <array>
#include <cstdint>
#include <map>
#include <memory>
#include <string>
#include <vector>

class CDressUpItem;
class CDressUpMotion;
class CDressUpParts;
class CFile;
class CSurface;
class CSurfaceManager;

// What a unit adds to the keys of one column, so that motions made for another build fit it.
struct PartCorrection
{
    int dx = 0;
    int dy = 0;
    int scaleX = 256;
    int scaleY = 256;

    bool operator==(const PartCorrection&) const = default;
};

// By the variant that the parent shows and its mirroring (bit 0 across, bit 1 upside down).
using ColumnCorrections = std::map<std::pair<std::uint16_t, std::uint8_t>, PartCorrection>;

// The layered model of one character or enemy: a part for each column of its body plan, the items that it
// wears, and the motion that poses them.
//
// It is no object on screen. Its owner updates it once a frame and draws it where it wants:
//
//     auto model = std::make_shared<CDressUpUnit>();
//     model->Load(g_contentPack.get(), "001_SORIHA.unt");
//     model->Update(1);                // each frame
//     model->Draw(screen, x, y);       // the origin lies between the feet
//
// Positions are pixels with y pointing down, zooms and alphas count 256 to 1, angles 65536 to a turn, times
// are frames. Columns, slots and channels outside their ranges do nothing. Main thread only.
class CDressUpUnit final : public CostumeModel
{
public:
    // With the game's pictures, or with those of another cache. Without any, parts stay empty.
    CDressUpUnit();
    explicit CDressUpUnit(CSurfaceManager* surfaces);
    ~CDressUpUnit() override;
    CDressUpUnit(const CDressUpUnit&) = delete;
    CDressUpUnit& operator=(const CDressUpUnit&) = delete;

    void Reset();

    // A unit file. The running motion goes on. False when the file is missing (the unit stays as it was), of
    // an unknown version, or when one of its items or parts is missing (the rest is there).
    bool Load(const CPack* pack, const std::string& name);
    bool Reload() override;
    // Becomes another unit of the same file without reading it. The other one is as it was loaded.
    void CopyFrom(const CDressUpUnit& other);
    // The unit as part of a saved game. Reading always goes to the end of the record.
    bool LoadFromFile(const CPack* pack, CFile& file);
    bool SaveToFile(CFile& file) const;

    const std::string& GetFileName() const override { return m_fileName; }
    std::uint16_t GetModelType() const { return m_nModelType; } // kNoColumn until it has a part

    // An item takes off every item that it shares a slot with. Columns that an item had replaced stay empty
    // when it is taken off.
    bool AddItem(int id) override;
    bool RemoveItem(int id);
    bool RemoveSlotItem(int slot);
    int GetSlotItem(int slot) const; // its id, -1 for an empty slot
    bool AddPartByName(const std::string& name);
    bool RemovePartsByColumn(int column);
    // Null outside the body plan. The caller may change the part.
    CDressUpParts* GetPart(int column);
    const CDressUpParts* GetPart(int column) const;

    // The unit's own list of motions; empty outside it.
    const std::string& GetMotionFileName(unsigned number) const;
    void ChangeMotion(unsigned number, bool loop);
    // The unit writes into the motion: give each one a copy of its own.
    void SetMotion(std::shared_ptr<CDressUpMotion> motion, bool loop);
    const std::shared_ptr<CDressUpMotion>& GetMotion() const { return m_spMotion; }
    // Poses the unit, and holds the time: Update leaves it alone until the next motion.
    bool SetMotionTime(double time);
    double GetMotionTime() const { return m_motionTime; }
    // The pose of the moment becomes key 0 of the current motion.
    void ApplyCurrentMotion();
    // Which variant of the motions shows; battles take 1 in the air. From the next pose on.
    void SetLayer(int layer) { m_nLayer = layer; }
    int GetLayer() const { return m_nLayer; }
    // `scale` is for the whole unit, `bodyScale` for all but the head on top of it. Holds the time.
    void SetMotionRange(double bodyScale, double scale);
    double GetBodyScale() const { return m_bodyScale; }
    double GetScale() const { return m_scale; }
    const std::map<std::uint16_t, ColumnCorrections>& GetOffsetTable() const { return m_offsetTable; }

    // Motion, the animations of the parts, blinking. Without a motion it starts motion 0.
    void Update(double frames);

    // Forces a pattern group on a column, whatever the motion says; below 0 it gives the column back.
    void SetPartPattern(int column, int group);
    // The same for the first column of a PartKind.
    void SetPatternOfKind(int kind, int group);
    // Models are drawn facing left; true turns them to the right.
    void SetFacing(bool isMirrored);
    bool GetFacing() const { return m_facing; }
    // Shows or hides the weapon: the items in slots 9 and 10.
    void SetVisible(bool showsSlotItems);

    // The corners of the head: top left, top right, bottom right, bottom left as it is drawn unmirrored.
    // All (0, 0) without one. Any of them may be null.
    void GetMarkerPoints(Point* topLeft, Point* topRight, Point* bottomRight, Point* bottomLeft);
    void SetCollisionShapes(int channel, const collision::CShapeList& shapes);
    // Replaces `shapes` by those of a channel, from the ShapeSource bits in `sources`.
    collision::CShapeList& GetCollisionShapes(collision::CShapeList& shapes, int channel, int sources) const;

    // Around the origin. Left lies right of right when the unit has no parts.
    Rect GetBounds();
    // `flags` and `alpha` are a draw mode and its parameter; so are the last two for the outline.
    void Draw(CSurface& target, float x, float y, int zoomX = 256, int zoomY = 256, int angle = 0,
              std::uint32_t flags = 0, int alpha = 256, int outlineWidth = 0, std::uint32_t outlineMode = 0,
              int outlineParam = 0);
    // As one picture, without outline.
    void DrawParts(CSurface& target, float x, float y, int zoomX, int zoomY, int angle, std::uint32_t flags, int alpha);
    // A new surface with the pose of the moment, and where the origin lies in it. Null without parts.
    void RenderToSurface(std::shared_ptr<CSurface>& surface, Point* origin = nullptr);

private:
    using PartPointer = std::shared_ptr<CDressUpParts>;
    struct Placing;

    static constexpr int kSlotCount = 28;

    void Wear(std::shared_ptr<CDressUpItem> item);
    void AddNamedPart(PartPointer part);
    void ChooseModelType(std::uint16_t row);
    std::uint16_t GetParentColumn(const CDressUpParts& part) const;
    void LinkPart(CDressUpParts& part);
    void RelinkColumn(std::uint16_t column);
    void AttachPart(const PartPointer& part);
    void ReplaceColumn(const PartPointer& part);
    void DetachPart(const PartPointer& part);
    void RemoveItemEntry(const CDressUpItem& item);
    void ApplyPatternOverrides();
    void Blink(double frames);
    void StoreChannel10Shapes(const collision::CShapeList& shapes);

    bool ReadBody(CFile& file, std::uint16_t version);
    void ReadOffsetTable(CFile& file, std::uint16_t version);
    void ReadState(CFile& file, std::uint16_t version);
    void ReadPatternOverrides(CFile& file);
    void WriteBody(CFile& file) const;
    void WritePatternOverrides(CFile& file) const;

    bool IsVisibleIn(const CSurface& target, const Placing& placing);
    bool UpdateWorkSurface();
    bool UpdateOutlineSurface(int width, std::uint32_t mode, int param, bool copiesBody);
    void DrawPicture(CSurface& picture, Point size, CSurface& target, const Placing& placing) const;
    void DrawAllParts(CSurface& target, const Placing& placing);
    bool IsHiddenSlotPart(const CDressUpParts& part) const;

    CSurfaceManager* m_lpSurfaceManager;
    const CPack* m_lpPack = nullptr;
    std::string m_fileName;

    std::uint16_t m_nModelType = kNoColumn;
    std::vector<std::shared_ptr<CDressUpItem>> m_items; // in the order they were put on
    std::array<const CDressUpItem*, kSlotCount> m_slots{};
    std::vector<PartPointer> m_namedParts;
    std::vector<PartPointer> m_activeParts; // those that are updated and drawn
    std::vector<PartPointer> m_columns;
    std::vector<std::uint16_t> m_hiddenColumns; // once for each item that hides it
    bool m_altParts = false;

    std::vector<std::string> m_motionNames;
    std::map<std::uint16_t, ColumnCorrections> m_offsetTable;
    double m_bodyScale = 1;
    double m_scale = 1;
    std::shared_ptr<CDressUpMotion> m_spMotion;
    double m_motionTime = 1;
    int m_nLayer = 0;
    bool m_loop = true;
    bool m_timeHeld = false;

    std::vector<collision::CShapeList> m_channelShapes;
    collision::CShapeList m_shapes13;
    collision::CShapeList m_shapes10;
    std::map<std::uint16_t, int> m_patternOverrides;
    double m_blinkTimer = 0; // frames until the next blink has ended; below 0 it never blinks
    bool m_facing = false;
    bool m_hideSlotItems = false;

    // All parts as one picture, for draws in which they must not show through each other.
    std::shared_ptr<CSurface> m_spWorkSurface;
    std::shared_ptr<CSurface> m_spOutlineSurface;
    Point m_workOffset; // of the origin
    Point m_workSize;   // of what the pose uses
    bool m_dirty = false;
};

// The pauses between blinks come from one source for all units, which starts from the clock.
void SeedBlinking(std::uint32_t seed);
