/*
 * Writes the sample game's models and motions into a temporary folder, opens the resulting pack
 * and fills the global type table, item list and default parts from it.
 */
#pragma once

#include "TempFolder.h"
#include "dressup/model/DressUpItem.h"
#include "dressup/model/DressUpParts.h"
#include "engine/graphics/SurfaceManager.h"
#include "engine/platform/file/Pack.h"
#include "sampledata/model/Models.h"
#include "sampledata/model/Motions.h"

// The sample game's models and motions, written from their sources and loaded as the game does.
struct SampleModels
{
    SampleModels()
    {
        sampledata::Content content;
        sampledata::WriteModels(sources, content);
        sampledata::WriteMotions(sources, content);
        content.Write(folder / "game");
        pack.Open(folder / "game/Sprite.pac");
        GetModelTypeManager().Load(&pack, CModelTypeManager::kFileName);
        LoadItemList(&pack);
        LoadDefaultParts(surfaces, &pack);
    }
    // The default parts are global, so they are let go here, while the surfaces they were loaded
    // with still exist.
    ~SampleModels() { ReleaseDefaultParts(); }

    const sampledata::Sources sources{"Sample"};
    TempFolder folder;
    CPack pack;
    CMemorySurfaceManager surfaces{64 << 20};
};
