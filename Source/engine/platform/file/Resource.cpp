#include "engine/platform/file/Resource.h"

#include <map>

namespace
{

// Filled before main() by files in any order, so it is made by whoever comes first.
std::map<std::pair<int, int>, std::span<const std::uint8_t>>& GetResources()
{
    static std::map<std::pair<int, int>, std::span<const std::uint8_t>> resources;
    return resources;
}

} // namespace

RegisterResource::RegisterResource(int type, int name, std::span<const std::uint8_t> bytes)
{
    GetResources()[{type, name}] = bytes;
}

std::span<const std::uint8_t> FindResource(int type, int name)
{
    const auto found = GetResources().find({type, name});
    return found != GetResources().end() ? found->second : std::span<const std::uint8_t>();
}
