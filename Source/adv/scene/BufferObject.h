#pragma once

#include "ui/Object.h"

#include <map>
#include <string>

class CWave;
struct SceneReset;

// What a buffer holds. The numbers stand in saves.
enum class BufferKind
{
    Picture = 0,
    Anime = 1,
    Visual = 2,
    Stand = 3,
    Sound = 4,
};

// Keeps a picture, a sprite or a sound in its cache for as long as it lives, so that a script can load it ahead of its
// use. It is never drawn. What cannot be loaded is left out.
class CBufferObject final : public CObject
{
public:
    static constexpr int kAllPatterns = -2; // as the first pattern; as the last one: up to the end
    static constexpr int kOnePattern = -1;  // as the last pattern

    // `number`: the first pattern of a sprite whose pictures are loaded, or the row of the visual or character table.
    CBufferObject(BufferKind kind, const std::string& file, int number, int lastPattern);
    CBufferObject(const CBufferObject&) = delete;
    ~CBufferObject() override;

private:
    void LoadPatterns(int first, int last);

    int m_nFirstPattern = 0; // those that it holds
    int m_nLastPattern = -1;
    std::shared_ptr<CSurface> m_overlay;
    std::shared_ptr<CWave> m_wave;
};

// By number. Main thread only.
extern std::map<int, TObjectPointer<CBufferObject>> g_bufferObjects;

// In place of the one of that number.
void MakeBuffer(int number, BufferKind kind, const std::string& file, int firstOrRow, int lastPattern);
// Below 0: all.
void ReleaseBuffer(int number);

// Steps of a scene's end and return. Of a sprite's pictures only the first pattern's come back.
void ReleaseBuffers(const SceneReset& reset);
void RebuildBuffers();
