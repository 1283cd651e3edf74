#pragma once

#include "sampledata/Content.h"
#include "sampledata/Sources.h"

#include <filesystem>
#include <string>

namespace sampledata
{

// What a step made the last few times, so that an edited script does not paint every picture again.
class StepCache
{
public:
    // `code` changes with the code that the step runs.
    StepCache(std::filesystem::path folder, std::string code);

    // False when the step must run: no cache, other code, other sources.
    bool Load(const Sources& sources, Content& content) const;
    void Save(const Sources& sources, const Content& content) const;

private:
    bool LoadResult(const std::filesystem::path& path, const Sources& sources, Content& content) const;
    void DropOldResults() const;

    std::filesystem::path m_folder;
    std::string m_code;
};

} // namespace sampledata
