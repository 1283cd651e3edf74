#pragma once

#include "battle/object/BattleObject.h"
#include "waza/map/MapFile.h"

class CMapLayer;

// What stands on a battle map beside the fighters. All of it fades together while a screen effect runs
// (CMap::FadeObjects), and takes the colours of the map.

// A decoration: a sprite animation that scrolls with its layer. One that drifts is repeated at the layer's size, so
// that it never runs out. Its position is in map pixels, y downwards.
class CMapObject : public CBattleObject
{
public:
    CMapObject(int priority, const MapLayerMotion& motion, Point layerSize, std::shared_ptr<CAnime> sprite,
               const MapPlacement& placement);

    void Update() override;
    void Draw(CSurface& target, int x, int y) override;

    // In hundredths of a pixel.
    Point GetDrift() const { return m_drift; }

private:
    void DrawAgainstZoom(CSurface& target, Point origin, Point place, std::uint32_t mode, int param) const;

    const MapLayerMotion m_motion;
    const Point m_wrapSize;
    Point m_drift;
};

// An obstacle or a target: it plays a move, can be hit, pushed, broken and locked on to, and may attack itself. Its
// move gives it its hit points, and says what happens when they are gone.
class CMapObject2 : public CBattleObject
{
public:
    // `entry` of the map's list of objects; -1 for one of a script.
    CMapObject2(const CBattleObjectParam& param, int entry, int id, bool isMesh);
    // To be loaded.
    explicit CMapObject2(const CBattleObjectParam& param);

    void Draw(CSurface& target, int x, int y) override;
    void Save(CFile& file) const override;
    // Its move starts again at the turn that was running.
    void Load(CFile& file) override;

    bool CheckHits() override;
    HitResult ReceiveAttack(CBattleObject& attacker, CAttack& attack, const Vector3& position, int& damage) override;
    void Nokezori(CBattleObject&, CAttack& attack, int) override { React(attack); }
    bool OnDestroyed(CBattleObject& attacker) override;
    void OnFrameTick() override;

    int GetEntry() const { return m_nEntry; }

private:
    void React(CAttack& attack);

    int m_nEntry = -1;
    Rect m_rect; // only saved
};

// Null when the map has no sprite for it.
CBattleObject* CreateDecoration(const CMapLayer& layer, const MapPlacement& placement);
// `entry` of the map's list, or -1; y is a height, as for every battle object. Null when its move does not start.
CBattleObject* CreateMapObject(int id, int entry, int moveGroup, int move, int x, int y, int z, bool isMesh);
// A map object from its saved record; the file has failed when that is damaged.
void LoadMapObject(CFile& file);
