#pragma once

#include "base/Geometry.h"
#include "engine/collision/ShapeList.h"
#include "engine/graphics/ProjectQuad.h"

#include <cstdint>
#include <memory>
#include <mutex>
#include <string>
#include <vector>

class CFile;
class CPack;
class CSurface;
class CSurfaceManager;
struct RasterWave;

// One rectangle of one image, drawn at one place.
struct ANIMECHIP
{
    int m_nSurface = 0; // entry of the image table
    Rect m_rcDest;      // around the pattern's origin
    Rect m_rcSrc;       // pixels of the image
    int m_nDestWidth = 0;
    int m_nDestHeight = 0;
    std::uint32_t m_nMode = 0; // draw mode with the chip's own mirror bits
    int m_nParam = 0;          // opacity, 256 = as the image is
    int m_nReserved = 0;
};

// Chips that are drawn together, with the shapes that it touches others with.
struct ANIMEPATTERN
{
    std::vector<ANIMECHIP> m_chips;
    int m_nWidth = 0;
    int m_nHeight = 0;
    Rect m_rcBound;
    std::uint32_t m_nFlags = 0; // mirror bits
    int m_nReserved1 = 0;
    int m_nReserved2 = 0;
    std::vector<collision::CShapeList> m_shapes; // empty, or one list for each of 32 channels

    // Parts of dressed figures only.
    int m_nDepth = 0;
    std::uint16_t m_nPart[2] = {}; // entries of the body-part table, 0xFFFF = none
    std::uint8_t m_bPartFlag = 0;
    Rect m_rcPart;
};

struct ANIMEFRAME
{
    std::vector<int> m_layers; // one pattern for each layer, -1 = nothing
    int m_nDuration = 0;       // the frame lasts one tick more
};

struct ANIMESEQUENCE
{
    std::string m_strName;
    int m_nDirMode = 0;    // 0 to 6: 1, 2, 4, 8, 16, 24 or 40 directions; 7: none
    int m_nMirrorMode = 0; // directions that are mirrored ones: 0 none, 1 left-right, 2 quadrants
    std::vector<ANIMEFRAME> m_frames;
};

// A sprite file: images, patterns cut from them, and animations that show one pattern after another.
//
// Nearly everything on screen is a pattern of a sprite. Objects hold a sprite together with others
// (LoadAnimeShared) and keep a time and a pattern number of their own:
//
//     m_nPattern = m_anime->GetPattern(m_nTime, WALK, 1, 0, true);  // each tick
//     m_anime->Draw(target, m_nPattern, x, y);                      // each frame
//
// Images load with their first draw, or before it with LoadPatternSurfaces. Numbers from outside may be
// anything: a pattern or animation that does not exist reads as an empty one and draws nothing.
//
// Positions are pixels, scales count 256 to 1, angles 65536 to a turn, a tick is one step of the time
// that the caller keeps. Main thread; only LoadSurface with `queued` may be called from any.
class CAnime
{
public:
    // An empty sprite, to be loaded or to be built with the Add operations.
    CAnime() = default;
    // Loads at once; a file that cannot be read leaves it empty.
    CAnime(CSurfaceManager& surfaces, const CPack* pack, const std::string& name, std::uint32_t surfaceType)
    {
        Load(surfaces, pack, name, surfaceType);
    }
    CAnime(const CAnime&) = delete;
    CAnime& operator=(const CAnime&) = delete;

    // Reads a sprite (*.spm) or parts file (*.prt); a null `pack` means the disk. False, and an empty
    // sprite, when the file is missing or damaged. Loads no images yet; the surface type is for those.
    bool Load(CSurfaceManager& surfaces, const CPack* pack, const std::string& name, std::uint32_t surfaceType);
    // Gives the images back and empties the tables.
    void Clear();

    // The tables. A number outside gives an empty entry.
    const ANIMEPATTERN& Pattern(int pattern) const;
    const ANIMESEQUENCE& Sequence(int anime) const;
    bool HasPattern(int pattern) const { return pattern >= 0 && pattern < GetPatternCount(); }
    int GetPatternCount() const { return static_cast<int>(m_patterns.size()); }
    int GetAnimeCount() const { return static_cast<int>(m_sequences.size()); }
    int GetSurfaceCount() const { return static_cast<int>(m_surfaces.size()); }
    const std::string& GetSurfaceName(int entry) const;
    int GetLayerCount() const { return m_nLayerCount; }
    const std::string& GetFileName() const { return m_strFileName; }

    // Parts files only: model type (-1 in others), default entry of the body-part table (0xFFFF).
    int GetModelType() const { return m_nModelType; }
    std::uint16_t GetPartEntry() const { return m_nPartEntry; }
    bool FollowsParent() const { return m_bFollowParent; }
    bool IsRaised() const { return m_bRaised; }

    // Images are counted: each load wants its release. `fresh` reads an image of its own, `queued` lets
    // the background loader do it. A negative pattern means all; each chip counts once.
    bool LoadSurface(int entry, bool fresh = false, bool queued = false);
    void ReleaseSurface(int entry);
    bool LoadPatternSurfaces(int pattern, bool fresh = false, bool queued = false);
    void ReleasePatternSurfaces(int pattern);
    void ReleaseAllSurfaces();
    // The image of an entry, loaded and ready to draw until it is released; null when it cannot be loaded.
    CSurface* EnsureSurface(int entry);
    // What EnsureSurface has given before, without a lock; null otherwise. Main thread only.
    CSurface* GetReadySurface(int entry) const
    {
        return entry >= 0 && entry < GetSurfaceCount() ? m_surfaces[entry].m_lpReady : nullptr;
    }
    // As it is, perhaps still loading; null when it is not loaded.
    std::shared_ptr<CSurface> FindSurface(int entry) const;
    // It is missing or damaged, as far as is known.
    bool HasSurfaceFailed(int entry) const;

    // Chips without a draw mode get the one for battles: alpha at full strength.
    void SetDefaultChipBlend(int pattern);
    // Spreads every image over two surfaces like the fields of a chessboard.
    void SplitCheckerboard();

    // Ticks that an animation lasts; 0 without frames.
    int GetAnimeLength(int anime) const;
    int GetFrameIndex(int anime, int time) const;
    // Moves the caller's time on and answers the pattern that shows then; -1 without frames. Without
    // `loop` the time stops at the last tick.
    int GetPattern(int& time, int anime, int step, int layer, bool loop) const;
    bool IsLastTick(int time, int anime) const;
    // Pattern of a frame; -1 when there is no such animation, frame or layer.
    int GetPatternIndex(int anime, int frame, int layer = 0) const;
    // Pattern of a frame for a direction in degrees. Directions that are stored as the mirror picture of
    // another set the mirror bits in `flags`, which go to the draw.
    int GetPatternByAngle(std::uint32_t& flags, int degrees, int anime, int frame, int layer = 0) const;

    // What the pattern covers when it is drawn at (x, y); its own mirror bits are left out.
    Rect GetDestRect(int pattern, int x, int y, int scaleX = 256, int scaleY = 256) const;
    bool IsInside(int pattern, int px, int py, int x, int y, int scaleX = 256, int scaleY = 256) const;
    bool GetChipRect(Rect& rect, int pattern, int chip, std::uint32_t flags = 0, int scaleX = 256,
                     int scaleY = 256) const;
    // True when the point hits a pixel that is not transparent. The first form passes over images that
    // are not loaded.
    bool HitTestPixel(int pattern, int px, int py, int x, int y) const;
    bool IsInsideDrawSprite(int pattern, int px, int py, int x, int y);

    // Shapes of one of the 32 channels, scaled, mirrored and turned around the pattern's origin.
    bool GetCollision(int pattern, int channel) const;
    bool GetCollisionShape(collision::CShapeList& shapes, int pattern, int channel, std::uint32_t flags, int scaleX,
                           int scaleY, int scaleZ, int angle) const;
    bool HitTestShape(int pattern, int channel, int px, int py, int x, int y, std::uint32_t flags, int scaleX,
                      int scaleY, int angle) const;

    // Building a sprite while the game runs. The Add operations answer the new number.
    int AddPattern();
    void AddChip(int pattern, std::shared_ptr<CSurface> surface, const Rect& dest, const Rect& src, std::uint32_t mode,
                 int param);
    // Copies the chips of another sprite's pattern, moved by (dx, dy); with mode 0 they keep theirs.
    void AddChipSurface(int pattern, CAnime& source, int sourcePattern, int dx, int dy, std::uint32_t mode = 0,
                        int param = 256);
    int AddAnime(const std::string& name);
    int AddFrame(int anime, int pattern, int duration);
    // 16 x 8 equal cells of a picture as patterns and animations 0 to 127, each centred on its origin.
    void CreateFromGrid(std::shared_ptr<CSurface> surface);

    // Drawing. `flags` is a draw mode of CSurface with mirror bits; without a mode each chip uses its
    // own, and `alpha` weakens it. The Opaque forms replace the target's pixels, the others blend.
    // Clip rectangles are given around the pattern's origin, not in pixels of the target.
    void Draw(CSurface& target, int pattern, float x, float y, std::uint32_t flags = 0, int alpha = 256);
    void DrawOpaque(CSurface& target, int pattern, float x, float y, std::uint32_t flags = 0, int alpha = 256);
    void DrawScaled(CSurface& target, int pattern, float x, float y, int scaleX, int scaleY, std::uint32_t flags = 0,
                    int alpha = 256);
    void DrawOpaqueScaled(CSurface& target, int pattern, float x, float y, int scaleX, int scaleY,
                          std::uint32_t flags = 0, int alpha = 256);
    void DrawClipped(CSurface& target, int pattern, float x, float y, const Rect& clip, std::uint32_t flags = 0,
                     int alpha = 256);
    void DrawOpaqueClipped(CSurface& target, int pattern, float x, float y, const Rect& clip, std::uint32_t flags = 0,
                           int alpha = 256);
    void DrawScaledClipped(CSurface& target, int pattern, float x, float y, int scaleX, int scaleY, const Rect& clip,
                           std::uint32_t flags = 0, int alpha = 256);
    // Turned around (x, y). For a turn in the plane of the screen give {angle}.
    void DrawRotated(CSurface& target, int pattern, float x, float y, int scaleX, int scaleY, const Rotation& rotation,
                     std::uint32_t flags = 0, int alpha = 256);
    void DrawOpaqueRotated(CSurface& target, int pattern, float x, float y, int scaleX, int scaleY,
                           const Rotation& rotation, std::uint32_t flags = 0, int alpha = 256);
    void DrawRotatedClipped(CSurface& target, int pattern, float x, float y, const Rect& clip, int scaleX, int scaleY,
                            int angle, std::uint32_t flags = 0, int alpha = 256);
    // Scaled, turned, and scaled again along the screen's axes: shadows of turning figures.
    void DrawRotatedScaledClipped(CSurface& target, int pattern, float x, float y, int scaleX, int scaleY,
                                  int screenScaleX, int screenScaleY, int angle, std::uint32_t flags = 0,
                                  int alpha = 256);
    // The pattern's bound stretched onto `dest`.
    void DrawToRect(CSurface& target, int pattern, const Rect& dest, std::uint32_t flags = 0, int alpha = 256);
    // Rippling and leaning sprites: A and B replace row by row and column by column, C and D blend so.
    void DrawParamA(CSurface& target, int pattern, float x, float y, int scaleX, int scaleY, const RasterWave& wave,
                    std::uint32_t flags = 0, int alpha = 256);
    void DrawParamB(CSurface& target, int pattern, float x, float y, int scaleX, int scaleY, const RasterWave& wave,
                    std::uint32_t flags = 0, int alpha = 256);
    void DrawParamC(CSurface& target, int pattern, float x, float y, int scaleX, int scaleY, const RasterWave& wave,
                    std::uint32_t flags = 0, int alpha = 256);
    void DrawParamD(CSurface& target, int pattern, float x, float y, int scaleX, int scaleY, const RasterWave& wave,
                    std::uint32_t flags = 0, int alpha = 256);

private:
    // An image that chips are cut from.
    struct ANIMESURFACE
    {
        std::string m_strName; // empty for images that were added while the game runs
        std::shared_ptr<CSurface> m_lpSurface;
        std::shared_ptr<CSurface> m_lpSurface2; // the other half of a chessboard
        int m_nUseCount = 0;
        bool m_bFailed = false;        // to load, the last time
        CSurface* m_lpReady = nullptr; // what draws take without the lock; main thread only

        void Unload();
    };

    bool Read(CFile& file, const std::string& folder);
    void ReadPartsTrailer(CFile& file, int version);

    ANIMESURFACE* FindImage(int entry);
    bool LoadImage(ANIMESURFACE& image, bool fresh, bool queued);
    bool FinishImage(ANIMESURFACE& image);
    void SplitImage(ANIMESURFACE& image);
    template <class Function>
    void ForEachPattern(int pattern, Function function);

    CSurfaceManager* m_lpSurfaceManager = nullptr;
    const CPack* m_lpPack = nullptr;
    std::vector<ANIMEPATTERN> m_patterns;
    std::vector<ANIMESEQUENCE> m_sequences;
    std::vector<ANIMESURFACE> m_surfaces;
    mutable std::mutex m_surfaceLock; // for the surfaces and use counts of the images
    int m_nModelType = -1;
    std::uint16_t m_nPartEntry = 0xFFFF;
    bool m_bFollowParent = false;
    bool m_bRaised = false;
    bool m_bSplit = false;
    std::uint32_t m_nSurfaceType = 0;
    int m_nLayerCount = 1;
    std::string m_strFileName;
};
