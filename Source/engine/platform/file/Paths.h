#pragma once

#include <string>
#include <string_view>

// Folder of the program, without a separator at its end.
std::string GetProgramFolder();

// The path up to its last separator; the whole path without one.
std::string GetFolderOf(std::string_view path);

// The path with a separator at its end.
std::string WithSeparator(std::string path);

// `name` with another extension, or without one when `extension` is empty. The last '.' counts, wherever
// it stands; a name without one gets one.
std::string ReplaceExtension(const std::string& name, const std::string& extension);
