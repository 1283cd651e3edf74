#pragma once

#include "sampledata/Content.h"
#include "sampledata/master/MasterSources.h"

#include <filesystem>

namespace sampledata
{

// The tables of sprites, motions, faces, sounds and voices, from Groups/ and Motions/, as the game's own globals.
// Sprites are loaded, and the unit files can be opened, so that asset sets can be computed. All ends with the object.
class GroupTables
{
public:
    // Gives their names: SPRITES.ANIMATION, MOTION, Face.NAME, SOUND, Voice.CATEGORY, SPEAKER.VOICE.
    GroupTables(const Sources& sources, MasterNames& names);

    // Through SaveToolFile(), in both forms, with the program's own asset set. Needs the moves.
    void Save(const Sources& sources, const MasterNames& names, Content& content) const;

private:
    // A folder that stands in for the content archives, and the caches over it.
    class Workshop
    {
    public:
        Workshop();
        ~Workshop();
        void Put(const std::string& name, std::string_view bytes) const;
        void Open() const;

    private:
        std::filesystem::path m_folder;
    };

    void ReadSprites(const Sources& sources, MasterNames& names) const;

    Workshop m_workshop;
};

} // namespace sampledata
