/*
 * Loads pictures, sprites and sounds ahead of their use and holds them in numbered buffers.
 * MakeBuffer() releases what stands under its number and registers a new CBufferObject, whose
 * constructor loads according to the kind. ReleaseBuffer() releases one or all of them, and the
 * destructor gives back the pattern pictures that LoadPatterns() took. When a scene returns,
 * RebuildBuffers() makes the buffers anew from the records in g_stateMap, which are read but not
 * written here.
 */
#include "adv/scene/BufferObject.h"

#include "engine/graphics/SurfaceManager.h"
#include "engine/graphics/sprite/Anime.h"
#include "engine/graphics/sprite/AnimeManager.h"
#include "engine/platform/Trace.h"
#include "engine/platform/file/MapData.h"
#include "engine/platform/sound/WaveManager.h"
#include "state/DataTables.h"
#include "state/GlobalState.h"
#include "state/StateKeys.h"
#include "state/StateMap.h"
#include "ui/ObjectManager.h"

#include <algorithm>
#include <cstdlib>

std::map<int, TObjectPointer<CBufferObject>> g_bufferObjects;

namespace
{

const GlobalState kState([] { g_bufferObjects.clear(); });

std::shared_ptr<CSurface> LoadPicture(const std::string& file)
{
    auto picture = LoadSurfaceByName(file, SurfaceType::Texture);
    if (!picture)
        Trace("サーフェース[%s]の初期化に失敗しました", file.c_str());
    return picture;
}

std::shared_ptr<CAnime> LoadSprite(const std::string& file)
{
    auto sprite = LoadAnimeShared(file);
    if (!sprite)
        Trace("アニメ[%s]の初期化に失敗しました", file.c_str());
    return sprite;
}

// Not LoadSoundOggOrWav: the extension is added, and a dot in the name belongs to the name.
std::shared_ptr<CWave> LoadSound(const std::string& name)
{
    // The name "door" is tried as door.ogg, then as door.wav; the trace comes only when neither
    // loads.
    auto wave = LoadWaveShared(name + ".ogg");
    if (!wave)
        wave = LoadWaveShared(name + ".wav");
    if (!wave)
        Trace("WAVE[%s]の初期化に失敗しました", name.c_str());
    return wave;
}

} // namespace

CBufferObject::CBufferObject(BufferKind kind, const std::string& file, int number, int lastPattern)
{
    // The id is the first pattern or the table row, not the key in g_bufferObjects, so
    // ReleaseBuffer() has to compare the key.
    m_nId = number;
    switch (kind)
    {
    case BufferKind::Picture:
        m_surface = LoadPicture(file);
        break;
    case BufferKind::Anime:
        m_anime = LoadSprite(file);
        LoadPatterns(number, lastPattern);
        break;
    case BufferKind::Visual:
        // A row missing from the table leaves the buffer empty without a trace. `file` is not used
        // for this kind, nor for Stand.
        if (const VisualRow* const row = g_gameTables.visuals.Find(number))
        {
            m_surface = LoadPicture(row->picture);
            m_overlay = row->overlay.empty() ? nullptr : LoadPicture(row->overlay);
        }
        break;
    case BufferKind::Stand:
        if (const CharacterRow* const row = g_gameTables.characters.Find(number))
            m_anime = LoadSprite(row->stand);
        break;
    case BufferKind::Sound:
        m_wave = LoadSound(file);
        break;
    }
}

CBufferObject::~CBufferObject()
{
    // The range begins as 0 to -1, so the loop does not run and a null m_anime is not touched
    // unless LoadPatterns() has set a range.
    for (int pattern = m_nFirstPattern; pattern <= m_nLastPattern; ++pattern)
        m_anime->ReleasePatternSurfaces(pattern);
}

void CBufferObject::LoadPatterns(int first, int last)
{
    if (!m_anime || (first < 0 && first != kAllPatterns))
        return;
    const int end = m_anime->GetPatternCount() - 1;
    if (first == kAllPatterns || last == kAllPatterns)
        last = end;
    else if (last == kOnePattern)
        last = first;
    // With ten patterns `end` is 9. A first of 3 gives 3 to 3 with kOnePattern, and 3 to 9 with
    // kAllPatterns or a last of 20. A first of 12 with kOnePattern gives 12 to 9, which loads
    // nothing. kAllPatterns as the first is -2 and becomes 0 here.
    m_nFirstPattern = std::max(first, 0);
    m_nLastPattern = std::min(last, end);
    for (int pattern = m_nFirstPattern; pattern <= m_nLastPattern; ++pattern)
        m_anime->LoadPatternSurfaces(pattern);
}

void MakeBuffer(int number, BufferKind kind, const std::string& file, int firstOrRow, int lastPattern)
{
    TObjectPointer<CBufferObject>& buffer = g_bufferObjects[number];
    if (buffer)
        buffer->Release();
    buffer = RegisterObject(std::make_unique<CBufferObject>(kind, file, firstOrRow, lastPattern));
}

void ReleaseBuffer(int number)
{
    for (const auto& [own, buffer] : g_bufferObjects)
        if (buffer && (number < 0 || own == number))
            buffer->Release();
}

void ReleaseBuffers(const SceneReset&)
{
    ReleaseBuffer(-1);
}

void RebuildBuffers()
{
    // Without a record of buffers nothing is made. A recorded Number of -2 still brings back every
    // pattern, since LoadPatterns() tests the first before the last.
    if (const CMapData* const records = g_stateMap.FindChild(key::Buffers))
        for (const auto& [number, record] : records->m_mapChild)
            MakeBuffer(std::atoi(number.c_str()), static_cast<BufferKind>(record.GetInt(key::Type)),
                       record.GetString(key::FileName), record.GetInt(key::Number), CBufferObject::kOnePattern);
}
