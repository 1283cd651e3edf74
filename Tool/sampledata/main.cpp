// Writes the sample game's content: sampledata SAMPLE_DIR GAME_DIR
//
// Includes and steps are plain lists: add a line to each.
#include "sampledata/Aliases.h"
#include "sampledata/Definition.h"
#include "sampledata/Steps.h"
#include "sampledata/arena/Arenas.h"
#include "sampledata/art/Characters.h"
#include "sampledata/art/Faces.h"
#include "sampledata/art/Font.h"
#include "sampledata/art/Friends.h"
#include "sampledata/art/Movies.h"
#include "sampledata/art/OwnPictures.h"
#include "sampledata/art/Pictures.h"
#include "sampledata/art/Rules.h"
#include "sampledata/art/Stands.h"
#include "sampledata/field/Fields.h"
#include "sampledata/field/Looks.h"
#include "sampledata/master/MasterData.h"
#include "sampledata/model/Models.h"
#include "sampledata/model/Motions.h"
#include "sampledata/script/ScriptStep.h"
#include "sampledata/sound/OwnSounds.h"
#include "sampledata/sound/Sounds.h"
#include "sampledata/sprite/Sprite.h"

// Hands a list of named steps to Run, together with the command line, and returns its answer as
// the exit code. The arguments are not looked at here, and the list is the only thing that main
// makes itself.
int main(int argc, char** argv)
{
    // A step is a title and a function. Nothing is called while the list is built. A new function
    // must take what the others take: WriteModels, for one, is given the sources and the Content
    // that it fills.
    const std::vector<sampledata::Step> steps = {
        {"definition and tables", sampledata::WriteDefinition},
        {"aliases", sampledata::WriteAliases},
        {"fonts", sampledata::WriteFonts},
        {"the game's own characters", sampledata::WriteCharacters},
        {"sounds", sampledata::WriteSounds},
        {"own sounds", sampledata::WriteOwnSounds},
        {"pictures", sampledata::WritePictures},
        {"own pictures", sampledata::WriteOwnPictures},
        {"the seven friends", sampledata::WriteFriends},
        {"faces", sampledata::WriteFaces},
        {"stands", sampledata::WriteStands},
        {"rules of transitions", sampledata::WriteRules},
        {"movies", sampledata::WriteMovies},
        {"sprites", sampledata::WriteSprites},
        {"master data", sampledata::WriteMasterData},
        {"models", sampledata::WriteModels},
        {"motions", sampledata::WriteMotions},
        {"arenas", sampledata::WriteArenas},
        {"fields", sampledata::WriteFields},
        {"looks of fields", sampledata::WriteLooks},
        {"scripts", sampledata::WriteScripts},
    };
    // The list is a local one, but it lives until Run has returned, so Run may refer to its steps
    // while it works.
    return sampledata::Run(steps, argc, argv);
}
