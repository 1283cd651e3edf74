#pragma once

#include "sampledata/Content.h"
#include "sampledata/Sources.h"

#include <filesystem>
#include <string>

namespace sampledata
{

// What a step made the last time, so that an edited script does not paint every picture again.
class StepCache
{
public:
    // `program` changes with every build of the writers.
    StepCache(std::filesystem::path file, std::string program);

    // False when the step must run: no cache, another program, other sources.
    bool Load(const Sources& sources, Content& content) const;
    void Save(const Sources& sources, const Content& content) const;

private:
    std::filesystem::path m_file;
    std::string m_program;
};

} // namespace sampledata
