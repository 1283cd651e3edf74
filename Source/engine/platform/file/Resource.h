#pragma once

#include <cstdint>
#include <span>

// Data linked into the program, by type and number: pictures and the like that must be there before any
// archive is. Each is signed up by the file that holds it, with a static RegisterResource.
struct RegisterResource
{
    // The bytes stay where they are.
    RegisterResource(int type, int name, std::span<const std::uint8_t> bytes);
};

// Empty without one.
std::span<const std::uint8_t> FindResource(int type, int name);
