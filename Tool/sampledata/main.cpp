// Writes the sample game's content: sampledata SAMPLE_DIR GAME_DIR
//
// Includes and steps are plain lists: add a line to each.
#include "sampledata/Characters.h"
#include "sampledata/Definition.h"
#include "sampledata/Font.h"
#include "sampledata/Movies.h"
#include "sampledata/Sounds.h"
#include "sampledata/Pictures.h"
#include "sampledata/Rules.h"
#include "sampledata/ScriptStep.h"
#include "sampledata/Sprite.h"
#include "sampledata/Steps.h"

int main(int argc, char** argv)
{
    const std::vector<sampledata::Step> steps = {
        {"definition and tables", sampledata::WriteDefinition},
        {"fonts", sampledata::WriteFonts},
        {"the game's own characters", sampledata::WriteCharacters},
        {"sounds", sampledata::WriteSounds},
        {"pictures", sampledata::WritePictures},
        {"rules of transitions", sampledata::WriteRules},
        {"movies", sampledata::WriteMovies},
        {"sprites", sampledata::WriteSprites},
        {"scripts", sampledata::WriteScripts},
    };
    return sampledata::Run(steps, argc, argv);
}
