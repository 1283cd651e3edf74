/*
 * Loads a table's sound file for its users and hands out the wave as a shared pointer, which
 * outlives a later Release. GetWave loads on demand when nothing is stored yet.
 */
#include "waza/asset/TableSound.h"

#include "engine/platform/sound/WaveManager.h"
#include "waza/file/ToolFields.h"

TableSound& TableSound::operator=(const TableSound& other)
{
    const std::scoped_lock lock(g_masterDataLock);
    name = other.name;
    headerName = other.headerName;
    fileName = other.fileName;
    m_users = other.m_users;
    return *this;
}

void TableSound::Load()
{
    // An entry without a file name yields null and never reaches the loader.
    m_users.Acquire([this] { return fileName.empty() ? nullptr : LoadSoundOggOrWav(fileName); },
                    [this](std::shared_ptr<CWave> wave) { m_wave = std::move(wave); });
}

void TableSound::Release()
{
    m_users.Release([this] { m_wave.reset(); });
}

std::shared_ptr<CWave> TableSound::GetWave()
{
    const auto find = [this] {
        const std::scoped_lock lock(g_masterDataLock);
        return m_wave;
    };
    if (std::shared_ptr<CWave> wave = find())
        return wave;
    // find has given up its lock by now, so this function does not hold it during the load.
    Load();
    return find();
}

void TableSound::Fields(ToolFields& f, const char* nameLabel)
{
    if (!f.RecordHeader(saveIndex))
        return;
    f(nameLabel, name);
    f("ヘッダ名", headerName);
    f("ファイル名", fileName);
}
