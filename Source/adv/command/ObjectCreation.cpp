/*
 * Turns commands 290 to 302 into script objects on the current plane, or removes them again. A
 * creating command packs its arguments into a CMapData record and hands it to Create, which stores
 * the record under the object's number and then has the live object made. While g_bStateReplay is
 * set, Create stops at the record. Commands that copy a picture therefore put the pixels
 * themselves into the record. Deletion also starts with the record and deals with the live object
 * afterwards.
 */
#include "adv/command/SceneCommands.h"

#include "adv/command/CommandShape.h"
#include "adv/command/PreloadCommands.h"
#include "adv/scene/PlaneObjects.h"
#include "adv/scene/ScreenCopy.h"
#include "adv/scene/ScriptObject.h"
#include "adv/scene/ScriptObjectRecord.h"
#include "adv/scene/stand/Stand.h"
#include "adv/scene/stand/StandRecord.h"
#include "base/FloatRect.h"
#include "engine/graphics/SurfaceManager.h"
#include "engine/platform/file/MapData.h"
#include "engine/script/CommandTable.h"
#include "state/ControllerState.h"
#include "state/DataTables.h"
#include "state/StateKeys.h"
#include "state/StateMap.h"
#include "ui/Units.h"

#include <cstring>

// Commands that make script objects, and let them go.

namespace
{

// A number that is taken keeps its object.
void Create(int number, CMapData record)
{
    if (HasObject(GetCurrentPlane(), number))
        return;
    // The record has to be in place before MakeScriptObject runs, since that call is given nothing
    // but the number.
    GetObjectMap(GetCurrentPlane(), number) = std::move(record);
    if (!g_bStateReplay)
        MakeScriptObject(number);
}

// Keys and values pair up by position, so the order of the template arguments in the command table
// is the order of the script's numbers. With <X, Y, Attribute>, as in command 301, the script
// passes number, file, x, y and attribute, and the array takes three values.
template <const char* const&... Keys>
void CreateFromFile(int number, std::string file, std::array<int, sizeof...(Keys)> values)
{
    CMapData record = NameValues<Keys...>(values);
    record.m_mapString[key::FileName] = std::move(file);
    Create(number, std::move(record));
}

// What most commands end with: attributes and filter.
using Look = std::array<int, 5>;

// The five numbers of a Look are, in order, the attribute, the filter and the filter's three
// parameters. The position is added by hand because the commands pass it ahead of them.
CMapData RecordLook(int x, int y, const Look& look)
{
    CMapData record = NameValues<key::Attribute, key::Filter, key::Parameter1, key::Parameter2, key::Parameter3>(look);
    record.m_mapInt[key::X] = x;
    record.m_mapInt[key::Y] = y;
    return record;
}

void CreateText(int number, std::string font, std::string text, int x, int y, int red, int green, int blue, Look look)
{
    CMapData record = RecordLook(x, y, look);
    record.m_mapInt[key::Color] = PackColor(red, green, blue);
    record.m_mapString[key::FileName] = std::move(font);
    record.m_mapString[key::Text] = std::move(text);
    Create(number, std::move(record));
}

// One character, by the bytes of its code.
void CreateChar(int number, std::string font, int first, int second, int x, int y, int red, int green, int blue,
                Look look)
{
    // The closing zero lets the array pass as a C string. When second is 0 the text already ends
    // after the first byte: 65 and 0 give "A".
    const char text[] = {static_cast<char>(first), static_cast<char>(second), '\0'};
    CreateText(number, std::move(font), text, x, y, red, green, blue, look);
}

void CreateRect(int number, int left, int top, int right, int bottom, int red, int green, int blue, Look look)
{
    CMapData record = RecordLook(left, top, look);
    record.m_mapInt[key::Color] = PackColor(red, green, blue);
    // The record holds a position and a size, not two corners: left 100 and right 300 become X 100
    // and Width 200.
    record.m_mapInt[key::Width] = right - left;
    record.m_mapInt[key::Height] = bottom - top;
    Create(number, std::move(record));
}

void CreateVisual(int number, int visual, int x, int y, Look look)
{
    CMapData record = RecordLook(x, y, look);
    record.m_mapInt[key::AnimeNumber] = visual;
    Create(number, std::move(record));
}

// The face beside the messages that belongs to a character's row.
void CreateFace(int number, int row, std::string prefix, int x, int y, Look look)
{
    const CharacterRow* const character = g_gameTables.characters.Find(row);
    CMapData record = RecordLook(x, y, look);
    // A row that is not in the table leaves the prefix alone as the file name, and the object is
    // created all the same.
    record.m_mapString[key::FileName] = prefix + (character ? character->face : "");
    Create(number, std::move(record));
}

// Copies of pictures, kept in the record: what they show may change or go.

std::shared_ptr<CSurface> GetPicture(const CObjectPointer& object)
{
    return object ? object->m_surface : nullptr;
}

std::shared_ptr<CSurface> GetObjectPicture(int number)
{
    // If RestoreObject reports that it made the object for this call, the object is released again
    // below, so that reading a picture does not leave it behind.
    const bool isMade = RestoreObject(number);
    const TObjectPointer<CScriptObject>& object = GetCurrentPlaneObjects().objects[number];
    // The surface is taken before the release. The shared pointer keeps it alive when its object
    // is gone.
    const std::shared_ptr<CSurface> picture = GetPicture(object);
    if (isMade && object)
        object->Release();
    return picture;
}

std::shared_ptr<CSurface> GetStandPicture(int position)
{
    std::shared_ptr<CSurface> picture;
    // If ReadStand does not call back, picture stays null and CreateCopy goes on without pixels.
    ReadStand(position, [&](const CStand& stand) { picture = stand.m_surface; });
    return picture;
}

using PictureOf = std::shared_ptr<CSurface> (*)(int source);

void CreateCopy(int number, PictureOf getPicture, int source, const Rect& area, int x, int y, const Look& look)
{
    // Create makes the same test, but by then a picture would have been fetched and copied only to
    // be dropped.
    if (HasObject(GetCurrentPlane(), number))
        return;
    CMapData record = RecordLook(x, y, look);
    record.m_mapInt[key::KeepsSurface] = 1;
    record.m_mapInt[key::Width] = area.Width();
    record.m_mapInt[key::Height] = area.Height();
    // An area that IsPictureSize turns down never asks for the source picture.
    const bool isEmpty = !CActionObject::IsPictureSize(area.Width(), area.Height());
    const std::shared_ptr<CSurface> picture = isEmpty ? nullptr : getPicture(source);
    const RectF copied = ToFloat(area);
    std::vector<std::uint32_t> pixels;
    // Without a picture, or when the copy fails, the record gets no ImageData. The object is still
    // created and keeps the size that was asked for.
    if (picture && picture->CopyFromPixels(pixels, copied))
    {
        std::vector<std::uint8_t>& bytes = record.m_mapBinary[key::ImageData];
        // The record stores bytes and a pixel takes four of them, so 100 pixels need 400 bytes.
        bytes.resize(pixels.size() * sizeof(std::uint32_t));
        std::memcpy(bytes.data(), pixels.data(), bytes.size());
    }
    Create(number, std::move(record));
}

// The source function is a template argument, which gives commands 296 and 297 a plain function
// each, with the same argument list.
template <auto GetPicture>
void CreateCopyOf(int number, int source, int left, int top, int right, int bottom, int x, int y, Look look)
{
    CreateCopy(number, GetPicture, source, {left, top, right, bottom}, x, y, look);
}

void CreateScreenCopy(int number, int left, int top, int right, int bottom, int x, int y, Look look)
{
    // The first number of a Look is the attribute. Opaque is added to whatever bits the script
    // passed, and since look is a copy it can be changed here.
    look[0] |= ActionAttribute::Opaque;
    CreateCopy(
        number, [](int) { return GetScreenCopy(); }, 0, {left, top, right, bottom}, x, y, look);
}

// It still does what is queued; its number is free at once.
void LetGo(TObjectPointer<CScriptObject>& object)
{
    // Delete has to come first, because the object can no longer be reached through this pointer
    // once it is cleared.
    if (object)
        object->Delete();
    object.Set(nullptr);
}

void DeleteAll(bool isQueued)
{
    // The -1 stands for all object records of the plane.
    RemovePlaneRecords(key::Objects, GetCurrentPlane(), -1);
    // LetGo empties the entries in place instead of erasing them, so the loop can run over the
    // same map. A replay takes the other branch even when isQueued is set.
    if (isQueued && !g_bStateReplay)
        for (auto& [number, object] : GetCurrentPlaneObjects().objects)
            LetGo(object);
    else
        DeleteScriptObjects(false);
}

// A negative number means every object of the current plane. Otherwise the record goes at once in
// both modes, and isQueued only decides whether the live object may finish its queue or is
// released now.
void DelObject(int number, bool isQueued)
{
    const int plane = GetCurrentPlane();
    if (number < 0)
    {
        DeleteAll(isQueued);
        return;
    }
    if (!HasObject(plane, number))
        return;
    RemovePlaneRecords(key::Objects, plane, number);
    TObjectPointer<CScriptObject>& object = GetCurrentPlaneObjects().objects[number];
    if (isQueued && !g_bStateReplay)
        LetGo(object);
    else if (object)
        object->Release();
}

} // namespace

void AddObjectCreation()
{
    using namespace key;
    // The third entry of a row is what the look-ahead runs in place of the command, so it must
    // accept the same arguments. Command 290 has seven numbers behind the file name, hence
    // Picture<7>; command 299 has x, y and the five of a Look behind the row, hence VisualOf<7>.
    AddCommands({
        {290, CreateFromFile<X, Y, Attribute, Filter, Parameter1, Parameter2, Parameter3>, preload::Picture<7>},
        {291, CreateFromFile<AnimeNumber, X, Y, Attribute>, preload::SpriteAnime},
        {292, CreateFromFile<AnimeNumber, PatternNumber, X, Y, Attribute>, preload::SpriteFrame},
        {293, CreateText},
        {294, CreateChar},
        {295, CreateRect},
        {296, CreateCopyOf<GetObjectPicture>},
        {297, CreateCopyOf<GetStandPicture>},
        {298, CreateScreenCopy},
        {299, CreateVisual, preload::VisualOf<7>},
        {300, CreateFace, preload::FaceObject},
        {301, CreateFromFile<X, Y, Attribute>, preload::MovieObject},
        {302, DelObject},
    });
}
