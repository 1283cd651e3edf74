#pragma once

#include <string>

// Names of places on the disk, in the game's form: CP932 with `\`. Letters that CP932 does not know, in the
// player's name for instance, survive the way there and back.
namespace host
{

std::string GetProgramPath();
std::string GetDocumentsFolder();
std::string GetTempFolder(); // shared with every other user

// The working folder is where names without a folder are looked up.
bool SetWorkingFolder(const std::string& folder);

// From the root of the disk on, in the letters that the disk holds.
std::string GetFullPath(const std::string& path);

// The machine's own form of a name: UTF-8 with `/`, in the letters that the disk holds. Parts that do
// not exist stay as they are. For those who hand a name to a library.
std::string ToDiskPath(const std::string& path);
std::string FromDiskPath(const std::string& path);

} // namespace host
