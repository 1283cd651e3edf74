/*
 * Command methods of CMeka with empty bodies: ChooseCommand answers Nothing, IsLastComboCommand
 * answers false, and the others change nothing.
 */
#include "battle/unit/Meka.h"

void CMeka::SelectWaza(int) {}

int CMeka::ChooseCommand()
{
    return CommandResult::Nothing;
}

void CMeka::BufferCommand() {}

void CMeka::TakeBufferedCommand() {}

void CMeka::ReopenCommands(int) {}

bool CMeka::IsLastComboCommand() const
{
    return false;
}

void CMeka::RequestEvasion(int) {}

void CMeka::PlayCancelEffect() {}

void CMeka::PlayEvasionCancelEffect() {}
