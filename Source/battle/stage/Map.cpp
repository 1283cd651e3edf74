/*
 * Builds a battle map from a map file and answers questions about its cells. Load reads the file
 * and passes it to Build, which makes the layers, picks the valid range, loads the pictures and
 * derives the ground runs; a ready MapFile goes straight to Build. The constructor registers the
 * map in m_opMap and g_battleScene. The valid range, with the overrides laid over it, bounds the
 * line and row tests and is also the scene's view.
 */
#include "battle/stage/Map.h"

#include "engine/graphics/SplitSurfaceManager.h"
#include "engine/graphics/Surface.h"
#include "engine/graphics/sprite/Anime.h"
#include "engine/graphics/sprite/AnimeManager.h"
#include "engine/platform/Trace.h"
#include "engine/platform/file/File.h"
#include "engine/platform/file/Pack.h"
#include "game/GameManager.h"
#include "state/BattleScene.h"
#include "state/GlobalState.h"
#include "ui/ObjectManager.h"
#include "waza/map/MapGroupManager.h"

#include <algorithm>
#include <cstdlib>

namespace
{

Rect g_viewOverrides{-1, -1, -1, -1};
const GlobalState kState(g_viewOverrides);

std::string GetMapFileName(int mapIndex)
{
    const CMapGroup* map = m_lpMapGroupManager ? m_lpMapGroupManager->Get(mapIndex) : nullptr;
    return map ? map->fileName + ".map" : std::string();
}

} // namespace

void SetBattleViewRect(int left, int top, int right, int bottom)
{
    // Kept apart from the map, so that a map built later takes the overrides too, through
    // ChooseRange.
    g_viewOverrides = {left, top, right, bottom};
    if (m_opMap)
        m_opMap->ApplyViewOverrides();
}

CMap::CMap() : CMapLayer(0)
{
    m_opMap = this;
    g_battleScene.hasMap = true;
    g_battleScene.view = {};
}

CMap::CMap(int mapIndex, int rangeIndex, bool showLoading) : CMap()
{
    if (!CMap::Load(mapIndex, rangeIndex, showLoading))
        Trace("マップデータ(%s)をロードできません", GetMapFileName(mapIndex).c_str());
}

CMap::CMap(MapFile file, int rangeIndex) : CMap()
{
    Build(std::move(file), rangeIndex, {});
}

void CMap::Release()
{
    // When another map has already taken over m_opMap, the flag belongs to that one and must stay
    // set.
    if (m_opMap == this)
        g_battleScene.hasMap = false;
    CMapLayer::Release();
}

bool CMap::Load(int mapIndex, int rangeIndex, bool showLoading)
{
    m_nMapIndex = mapIndex;
    if (showLoading)
        GetGameManager().CreateLoadingThread();
    const std::string name = GetMapFileName(mapIndex);
    CFile stream;
    MapFile file;
    return stream.OpenFromPack(g_contentPack.get(), name) && file.Load(stream) &&
           Build(std::move(file), rangeIndex, name);
}

bool CMap::Build(MapFile file, int rangeIndex, const std::string& name)
{
    // The layers come first because FindGroundRuns reads the cells of the map's own layer.
    MakeLayers(std::move(file.layers));
    m_ranges = std::move(file.ranges);
    ChooseRange(rangeIndex, name);

    // The list ends at the first point (0, 0): of (100, 0), (0, 0), (50, 0) just the first is
    // kept.
    m_spawnPoints.assign(file.spawnPoints.begin(), std::ranges::find(file.spawnPoints, Point{}));
    if (m_spawnPoints.empty())
        Trace("%s 敵出現位置が設定されていません", name.c_str());
    m_survivalPoints = std::move(file.survivalPoints);
    if (m_survivalPoints.empty())
        Trace("%s サバイバル位置が設定されていません", name.c_str());

    if (!LoadPictures(file))
        return false;
    FindGroundRuns(file.groundLine);
    m_nGroundHeight = -std::max(file.groundLine, 0);
    // Has to follow LoadPictures, which fills m_images.
    for (const auto& layer : m_layers)
        layer->BindChipPieces(m_images);
    return true;
}

void CMap::MakeLayers(std::vector<MapLayerData> layers)
{
    for (MapLayerData& data : layers)
    {
        // Kind 0 is the map itself, which is a layer too; other kinds become its children.
        CMapLayer* layer = data.kind == 0 ? this : MakeChild<CMapLayer>(*this, data.kind);
        if (!layer)
            continue;
        layer->SetData(std::move(data));
        m_layers.push_back(layer);
    }
}

void CMap::ChooseRange(int rangeIndex, const std::string& name)
{
    m_validRect = {0, 0, m_nWidth, m_nHeight};
    if (rangeIndex >= 0 && std::size_t(rangeIndex) < m_ranges.size())
        m_validRect = m_ranges[rangeIndex];
    else if (m_ranges.empty())
        Trace("%s 有効範囲が設定されていません", name.c_str());
    else
        Trace("%s 有効範囲オーバー(%d)", name.c_str(), rangeIndex);
    ApplyViewOverrides();
}

void CMap::ApplyViewOverrides()
{
    // An edge of -1 is left as it stands: {-1, -1, 800, -1} moves the right edge alone.
    for (const auto edge : {&Rect::left, &Rect::top, &Rect::right, &Rect::bottom})
        if (g_viewOverrides.*edge >= 0)
            m_validRect.*edge = g_viewOverrides.*edge;
    g_battleScene.view = m_validRect;
}

bool CMap::LoadPictures(const MapFile& file)
{
    for (const std::string& name : file.images)
    {
        auto image = LoadSplitSurface(name, SurfaceType::Texture);
        if (!image)
            return false;
        m_images.push_back(std::move(image));
    }
    for (const std::string& name : file.animations)
    {
        // A missing animation keeps its empty place, so that the entry numbers used by
        // GetAnimation still match the file. A missing image, in contrast, ends the build.
        const auto& animation = m_animations.emplace_back(LoadAnimeShared(name));
        if (!animation)
            continue;
        animation->LoadPatternSurfaces(-1);
        animation->SetDefaultChipBlend(-1);
    }
    return true;
}

void CMap::FindGroundRuns(int groundLine)
{
    const int row = groundLine / kMapCellSize;
    // Goes right until there is no cell. Neighbours with the same value are joined and zeros leave
    // a gap: 0, 5, 5, 0, 5 gives one run over cells 1 and 2 and another over cell 4.
    for (int column = 0; const MapCell* cell = GetData().FindCell(column, row); ++column)
    {
        const int value = static_cast<int>(cell->groundValue);
        const int x = column * kMapCellSize;
        if (!m_groundRuns.empty() && m_groundRuns.back().end == x && m_groundRuns.back().value == value)
            m_groundRuns.back().end += kMapCellSize;
        else if (value != 0)
            m_groundRuns.push_back({x, x + kMapCellSize, value});
    }
}

void CMap::Update()
{
    m_objectAlpha.Increment();
}

void CMap::Draw(CSurface& target, int x, int y)
{
    CMapLayer::Draw(target, x, y);
    if (m_fill.mode != 0)
        target.FillAll(m_fill.color, m_fill.mode, m_fill.strength);
}

void CMap::ResetLayerScroll()
{
    for (const auto& layer : m_layers)
        if (layer)
            layer->ResetScroll();
}

void CMap::FadeObjects(int frames, int alpha)
{
    m_objectAlpha.StartTo(CounterMode::Linear, frames, alpha);
}

std::shared_ptr<CAnime> CMap::GetAnimation(int entry) const
{
    return entry >= 0 && std::size_t(entry) < m_animations.size() ? m_animations[entry] : nullptr;
}

// Visits the cells under a line by Bresenham's method. True means that the walk reached the end or
// was stopped by `visit`; false, that it left the valid range sideways or met no cell.
template <class Visit>
bool CMap::WalkLine(Point from, Point to, Visit visit) const
{
    from = {from.x >> 4, from.y >> 4};
    to = {to.x >> 4, to.y >> 4};
    const bool isFlat = std::abs(to.x - from.x) > std::abs(to.y - from.y);
    const auto along = isFlat ? &Point::x : &Point::y;
    const auto across = isFlat ? &Point::y : &Point::x;
    // The walk goes upwards along the longer axis, so a line covers the same cells in both
    // directions, and `visit` may see them starting from `to`.
    if (from.*along > to.*along)
        std::swap(from, to);
    const int length = to.*along - from.*along;
    const int drift = std::abs(to.*across - from.*across);
    const int step = to.*across > from.*across ? 1 : -1;
    const int first = (isFlat ? m_validRect.top : m_validRect.left) / kMapCellSize;
    const int end = (isFlat ? m_validRect.bottom : m_validRect.right) / kMapCellSize;

    // From cell (0, 0) to (4, 2) the length is 4, the drift 2 and the error starts at 2. It falls
    // below zero at x = 1 and x = 3, which gives (0, 0), (1, 1), (2, 1), (3, 2), (4, 2).
    int error = length >> 1;
    for (Point place = from; place.*along <= to.*along; ++(place.*along))
    {
        error -= drift;
        if (error < 0)
        {
            place.*across += step;
            error += length;
            // Just this axis needs the test; the callers have checked both end points.
            if (place.*across < first || place.*across >= end)
                return false;
        }
        const MapCell* cell = GetData().FindCell(place.x, place.y);
        if (!cell)
            return false;
        if (visit(cell->attributes))
            break;
    }
    return true;
}

bool CMap::IsLineBlocked(int x1, int y1, int x2, int y2, std::uint8_t mask) const
{
    if (!m_validRect.Contains(x1, y1) || !m_validRect.Contains(x2, y2))
        return true;
    bool isBlocked = false;
    // The assignment is intended: it keeps the answer for the return below and stops the walk at
    // the first blocking cell.
    const auto test = [&](std::uint8_t attributes) { return isBlocked = (attributes & mask) != 0; };
    return !WalkLine({x1, y1}, {x2, y2}, test) || isBlocked;
}

std::uint8_t CMap::GetLineAttributes(int x1, int y1, int x2, int y2) const
{
    if (!m_validRect.Contains(x1, y1) || !m_validRect.Contains(x2, y2))
        return MapAttribute::Outside;
    std::uint8_t all = 0;
    // Returning false keeps the walk going, so the bits of all visited cells are joined.
    WalkLine({x1, y1}, {x2, y2}, [&](std::uint8_t attributes) {
        all |= attributes;
        return false;
    });
    return all;
}

std::uint8_t CMap::GetRowAttributes(int x1, int x2) const
{
    const auto [left, right] = std::minmax(x1, x2);
    if (left < m_validRect.left || right >= m_validRect.right)
        return MapAttribute::Outside;
    std::uint8_t all = 0;
    // Reads row 0 of the map, with the cells of both ends included.
    for (int column = left / kMapCellSize; column <= right / kMapCellSize; ++column)
    {
        const MapCell* cell = GetData().FindCell(column, 0);
        if (!cell)
            return MapAttribute::Outside;
        all |= cell->attributes;
    }
    return all;
}

std::uint8_t CMap::GetAttributesAt(int x, int y) const
{
    // The valid range is not considered here, and a place without a cell gives 0, not
    // MapAttribute::Outside as in the line and row queries.
    const MapCell* cell = GetData().FindCell(x >> 4, y >> 4);
    return cell ? cell->attributes : 0;
}

int CMap::GetGroundValue(int x) const
{
    // The end counts as inside, so on the border of two touching runs the left one, stored first,
    // wins.
    for (const GroundRun& run : m_groundRuns)
        if (run.start <= x && x <= run.end)
            return run.value;
    return 0;
}
