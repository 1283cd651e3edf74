/*
 * Builds script objects from their records in the state map. The keys that a record has choose the
 * constructor and the kind of source. MakeScriptObject then registers the object, enters it under
 * its number among the current plane's objects, and has ApplyRecord put the remaining values onto
 * it. RestoreObject takes the same path during a replay, and the wait check reads the table that
 * both fill.
 */
#include "adv/scene/ScriptObjectRecord.h"

#include "adv/scene/PlaneObjects.h"
#include "adv/scene/ScriptObject.h"
#include "adv/scene/action/ActionCommands.h"
#include "adv/scene/action/ActionRecord.h"
#include "engine/platform/file/MapData.h"
#include "state/ControllerState.h"
#include "state/StateKeys.h"
#include "state/StateMap.h"
#include "ui/ObjectManager.h"

#include <algorithm>
#include <cstring>
#include <string_view>

namespace
{

// Whole pixels only: 10 bytes give 2 pixels. Without the binary the result is empty, and the
// object that opens it fills the gap with zeros.
std::vector<std::uint32_t> ReadPixels(const CMapData& record)
{
    const std::vector<std::uint8_t>* const bytes = record.FindBinary(key::ImageData);
    std::vector<std::uint32_t> pixels(bytes ? bytes->size() / sizeof(std::uint32_t) : 0);
    if (!pixels.empty())
        std::memcpy(pixels.data(), bytes->data(), pixels.size() * sizeof(std::uint32_t));
    return pixels;
}

// Which keys a record has tells what the object shows.
ActionSource ReadSource(const CMapData& record)
{
    const auto has = [&](key::Key key) { return record.m_mapInt.contains(std::string_view(key)); };
    const std::string file = record.GetString(key::FileName);
    const int anime = record.GetInt(key::AnimeNumber);
    if (has(key::KeepsSurface))
        return PicturePixels{ReadPixels(record), record.GetInt(key::Width), record.GetInt(key::Height)};
    // A text has a colour as well, so this test must come before the one for Color, or the text
    // would turn into a plain field.
    if (record.m_mapString.contains(std::string_view(key::Text)))
        return FontText(file, record.GetString(key::Text), record.GetInt(key::Color));
    if (has(key::Color))
        return ColorField{record.GetInt(key::Width), record.GetInt(key::Height),
                          static_cast<std::uint32_t>(record.GetInt(key::Color))};
    if (has(key::AnimeNumber))
        return SpriteAnime(file, anime, record.GetInt(key::PatternNumber, -1));
    return PictureFile{file};
}

std::unique_ptr<CScriptObject> Make(int number, const CMapData& record)
{
    const int x = record.GetInt(key::X);
    const int y = record.GetInt(key::Y);
    const int attributes = record.GetInt(key::Attribute);
    const PictureFilter filter{record.GetInt(key::Filter), record.GetInt(key::Parameter1),
                               record.GetInt(key::Parameter2), record.GetInt(key::Parameter3)};
    // An anime number without a file name goes to the constructor that takes a bare number, and
    // ReadSource is not asked.
    const bool isVisual = record.m_mapInt.contains(std::string_view(key::AnimeNumber)) &&
                          !record.m_mapString.contains(std::string_view(key::FileName));
    if (isVisual)
        return std::make_unique<CScriptObject>(number, record.GetInt(key::AnimeNumber), x, y, attributes, filter);
    return std::make_unique<CScriptObject>(number, ReadSource(record), x, y, attributes, filter);
}

} // namespace

void MakeScriptObject(int number)
{
    const CMapData& record = GetObjectMap(GetCurrentPlane(), number);
    CScriptObject* const object = RegisterObject(Make(number, record));
    // Set even when registering gave null, so that an earlier object is not left under this
    // number.
    GetCurrentPlaneObjects().objects[number].Set(object);
    if (object)
        ApplyRecord(*object, record);
}

// False also when the object is already there, so it does not mean that the object is missing.
bool RestoreObject(int number)
{
    if (!g_bStateReplay || GetCurrentPlaneObjects().objects[number] || !HasObject(GetCurrentPlane(), number))
        return false;
    MakeScriptObject(number);
    return true;
}

// An object that is gone holds nothing, so a wait for a number without an object is over at once.
bool HasObjectWaitEnded()
{
    const auto& objects = GetCurrentPlaneObjects().objects;
    return std::ranges::none_of(objects, [](const auto& entry) {
        const auto& [number, object] = entry;
        return object && (g_wait.id < 0 || g_wait.id == number) && HoldsWait(*object, kObjectWaits, g_wait.kind);
    });
}
