#pragma once

#include "waza/file/LoadCount.h"

#include <memory>
#include <string>

class CWave;
class ToolFields;

// One sound file of the sound-effect table or the voice table, in memory while it has users. Any thread.
class TableSound
{
public:
    TableSound() = default;
    // Copies take the names and the load count, not the sound.
    TableSound(const TableSound& other) { *this = other; }
    TableSound& operator=(const TableSound& other);
    TableSound(TableSound&&) noexcept = default;
    TableSound& operator=(TableSound&&) noexcept = default;
    virtual ~TableSound() = default;

    void Load();
    void Release();
    int GetLoadCount() const { return m_users.Get(); }

    // Null when the file is missing. A sound that is not there is loaded, and nobody gives that load back.
    std::shared_ptr<CWave> GetWave();

    std::string name = "未定";
    std::string headerName = "0001";
    std::string fileName; // without extension
    int saveIndex = -1;

protected:
    void Fields(ToolFields& f, const char* nameLabel);

private:
    LoadCount m_users;
    std::shared_ptr<CWave> m_wave;
};
