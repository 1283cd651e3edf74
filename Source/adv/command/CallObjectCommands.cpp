#include "adv/command/SceneCommands.h"

#include "adv/scene/CallObject.h"
#include "engine/script/CommandTable.h"
#include "state/ControllerState.h"
#include "state/StateMap.h"
#include "ui/ObjectManager.h"

namespace
{

// Also while the state is being replayed: what it does at its beginning and its end belongs to the story.
void Create(int number, std::string file, int runMarker, int startMarker, int releaseMarker, CallParameters parameters)
{
    CreateCallObject(number, file, runMarker, startMarker, releaseMarker, parameters);
}

void Delete(int number)
{
    DeleteCallObject(number);
    if (g_bStateReplay)
        g_objectManager->FlushDeadObjects(); // no frame does it
}

} // namespace

void AddCallObjectCommands()
{
    AddCommands({
        {384, Create},
        {385, Delete},
        {386, HasCallObject},
    });
}
