#pragma once

#include "waza/file/GroupTable.h"

// A facial expression: the patterns of a model's eyes, mouth and eyelashes; -1 for the model's own.
struct CMotionFaceGroup
{
    static constexpr const char* kTag = "Source\\CMotionFaceGroup";

    void Fields(ToolFields& f);

    std::string name = "未定";
    std::string headerName = "0001";
    int eye = -1;
    int mouth = -1;
    int eyelash = -1;
};

class CMotionFaceGroupManager : public GroupTable<CMotionFaceGroup>
{
public:
    CMotionFaceGroupManager() : GroupTable(kMotionFaceGroupPaths, "Source\\CMotionFaceGroupManager") {}
};

// Lives from the start of the program to its end.
inline std::unique_ptr<CMotionFaceGroupManager> g_motionFaceGroupManager;
