/*
 * Sets up a model of eight columns, small enough to work out its pixels by hand, together with
 * helpers to change it. The constructor writes the files into a temporary folder, fills the global
 * type table, item list and default parts, and loads m_unit from them. A test then edits m_file
 * and calls Load, or edits m_stand through Key and calls Play; editing alone changes nothing in
 * the unit.
 */
#pragma once

#include "TempFolder.h"
#include "dressup/model/DressUpItem.h"
#include "dressup/model/DressUpMotion.h"
#include "dressup/model/DressUpParts.h"
#include "dressup/model/DressUpUnit.h"
#include "engine/collision/Shapes.h"
#include "engine/graphics/SurfaceManager.h"
#include "engine/platform/file/File.h"
#include "engine/platform/file/Pack.h"
#include "sampledata/formats/ModelFiles.h"
#include "sampledata/formats/PictureFile.h"
#include "sampledata/formats/SpriteFile.h"

#include <algorithm>
#include <gtest/gtest.h>

// A model of a few coloured squares, in files of its own. Each test adds what it needs.
class SmallModel : public testing::Test
{
protected:
    using Bytes = std::vector<std::uint8_t>;

    enum Column : std::uint16_t
    {
        Root,
        Body,
        Arm,
        Head,
        Eyes,
        Frame, // a locator under the arm
        Tool,  // under that
        Charm, // keeps its zoom
    };

    // Each is a square of 10 pixels in the one picture, with a transparent rim of one.
    static constexpr std::uint32_t kRed = 0xFFFF0000;
    static constexpr std::uint32_t kGreen = 0xFF00FF00;
    static constexpr std::uint32_t kBlue = 0xFF0000FF;
    static constexpr std::uint32_t kColors[] = {kRed, kGreen, kBlue};
    static constexpr int kBodyItem = 1;

    // Numbers and texts as a file holds them.
    template <class... Values>
    static Bytes Join(const Values&... values)
    {
        // Copies each value as it lies in memory, so the type sets the width: Byte gives one byte,
        // Word two, a bare int four, and a text literal brings its closing zero. A std::string
        // would be copied as an object, not as text.
        Bytes bytes;
        const auto add = [&]<class T>(const T& value) {
            if constexpr (std::is_same_v<T, Bytes>)
                bytes.insert(bytes.end(), value.begin(), value.end());
            else
                bytes.insert(bytes.end(), reinterpret_cast<const char*>(&value),
                             reinterpret_cast<const char*>(&value + 1));
        };
        (add(values), ...);
        return bytes;
    }

    static std::uint8_t Byte(int value) { return static_cast<std::uint8_t>(value); }
    static std::uint16_t Word(int value) { return static_cast<std::uint16_t>(value); }

    static collision::CShapeList Box(int left, int top, int right, int bottom)
    {
        // A shape list takes centre and size, so the corners are turned into these. The halving is
        // in whole numbers: an odd sum would move the box by half a pixel.
        return {{(left + right) / 2, (top + bottom) / 2}, {right - left, bottom - top}, 0};
    }

    SmallModel()
    {
        // Three squares of 12 by 12 side by side. i % 12 is 0 or 11 in the first and last column
        // of a square, and i / 36 in the first and last row, so % 11 leaves the rim clear.
        std::vector<std::uint32_t> pixels(36 * 12);
        for (int i = 0; i < std::ssize(pixels); ++i)
            pixels[i] = i % 12 % 11 != 0 && i / 36 % 11 != 0 ? kColors[i % 36 / 12] : 0;
        m_folder.Write("squares.png", sampledata::ToPng({pixels.data(), 36, 12, 36}, sampledata::PngKind::ColorAlpha));

        // Each entry is parent, kind and draw orders, and its place in the list is its column.
        SetTypes({{kNoColumn, 0, {0}},
                  {Root, 0, {10000, 10000}},
                  {Body, 0, {20000}},
                  {Body, PartKind::Marker, {30000}},
                  {Head, PartKind::Eyes, std::vector<int>(5, 40000)},
                  {Arm, PartKind::Locator, {0}},
                  {Frame, 0, {50000}},
                  {Body, PartKind::Unzoomed, {}}});
        Put("body.prt", Part(Body, kRed, 2).Write());
        Put("arm.prt", Part(Arm, kGreen).Write());
        Put("head.prt", Part(Head, kBlue).Write());
        Put("eyes.prt", Part(Eyes, kGreen, 40).Write());
        Put("tool.prt", Part(Tool, kBlue).Write());
        Put("002_DEFAULT_me.prt", Part(Eyes, kRed, 10).Write());
        LoadDefaultParts(m_surfaces, &m_pack);
        PutItem(kBodyItem, {"", {{"body.prt"}, {"arm.prt"}, {"head.prt"}, {"eyes.prt"}}, 1, 0});

        // The body stands 20 above the origin, the arm reaches 8 to the left of it, the head sits on top.
        m_stand.tracks.resize(8);
        m_stand.timeline.length = 10;
        for (const auto& [column, x, y] : {std::tuple{Root, 0, 0},
                                           {Body, 0, -20},
                                           {Arm, -8, 0},
                                           {Head, 0, -20},
                                           {Eyes, 2, 0},
                                           {Frame, -10, 0},
                                           {Tool, -4, 0},
                                           {Charm, 10, 0}})
        {
            m_stand.tracks[column].At(1).layers = {
                {.mask = KeyField::All, .x = float(x), .y = float(y), .priority = column * 10000}};
        }
        Put("stand.mot", sampledata::WriteMotionFile(m_stand));
        m_file.items = {kBodyItem};
        m_file.motions = {"stand.mot", "missing.mot"};
        Load();
    }

    // The default parts are global and were loaded with m_surfaces, so they have to go before that
    // member does.
    ~SmallModel() override { ReleaseDefaultParts(); }

    void Put(const std::string& name, const Bytes& bytes)
    {
        m_folder.Write(name, std::string(bytes.begin(), bytes.end()));
        // The pack is opened again after each write, so that the next load finds the new file.
        m_pack.Reset();
        m_pack.OpenFolder(m_folder / "");
    }

    void SetTypes(const std::vector<sampledata::ModelColumn>& row)
    {
        Put("types.mtp", sampledata::WriteModelTypes({row}));
        GetModelTypeManager().Load(&m_pack, "types.mtp");
    }

    // A square around the origin. Animation n shows pattern n.
    static sampledata::SpriteFile Part(Column column, std::uint32_t color, int count = 1, int depth = 3000)
    {
        sampledata::SpriteFile file;
        file.isParts = true;
        file.version = 206;
        file.partEntry = column;
        file.images = {"squares.png"};
        for (int i = 0; i < count; ++i)
        {
            ANIMECHIP chip;
            // A source of 12 pixels on -6 to 6 leaves -5 to 5 opaque inside the rim. The colour's
            // place in kColors moves the source: kBlue is the third, so it starts at 24.
            chip.m_rcDest = {-6, -6, 6, 6};
            chip.m_rcSrc = Rect{0, 0, 12, 12}.Shifted(12 * int(std::ranges::find(kColors, color) - kColors), 0);
            chip.m_nParam = 256;
            ANIMEPATTERN& pattern = file.patterns.emplace_back();
            sampledata::AddChip(pattern, chip);
            pattern.m_nDepth = depth;
            pattern.m_nPart[0] = pattern.m_nPart[1] = kNoColumn;
            // Room for the shapes that tests put in by index, such as the pivots at 26 and 27.
            pattern.m_shapes.resize(32);
            file.sequences.emplace_back().m_frames = {{{i}, 0}};
        }
        return file;
    }

    void PutItem(int id, const sampledata::ItemFile& item) { PutItem(id, item.Write()); }
    void PutItem(int id, const Bytes& bytes)
    {
        // The name goes into m_items and into the folder at once, and then the list is written
        // from all items so far.
        Put(m_items[id] = "item" + std::to_string(id) + ".itm", bytes);
        Put("ItemList.dat", sampledata::WriteItemList(m_items));
        LoadItemList(&m_pack);
    }

    // The unit as m_file describes it now.
    bool Load()
    {
        Put("unit.unt", m_file.Write());
        m_unit.Reset();
        return m_unit.Load(&m_pack, "unit.unt");
    }

    std::shared_ptr<CDressUpMotion> LoadMotion(const Bytes& bytes)
    {
        Put("test.mot", bytes);
        auto motion = std::make_shared<CDressUpMotion>();
        motion->Load(&m_pack, "test.mot");
        return motion;
    }
    std::shared_ptr<CDressUpMotion> LoadMotion(const MotionFile& file)
    {
        return LoadMotion(sampledata::WriteMotionFile(file));
    }

    // The record of m_stand at a time, which begins as a copy of the first.
    MOTIONKEY& Key(Column column, int time = 1)
    {
        // A copy, because At may add a record and move the one it is read from. At time 1 the
        // layers are not empty, and the record itself is answered.
        const std::vector<MOTIONKEY> first = m_stand.tracks[column].At(1).layers;
        std::vector<MOTIONKEY>& layers = m_stand.tracks[column].At(time).layers;
        if (layers.empty())
            layers = first;
        return layers[0];
    }

    void Play(double time = 1)
    {
        // Reads m_stand into a new motion, since the unit plays what was loaded and not m_stand
        // itself.
        m_unit.SetMotion(LoadMotion(m_stand), true);
        m_unit.SetMotionTime(time);
    }

    CDressUpParts& At(Column column) { return *m_unit.GetPart(column); }

    TempFolder m_folder;
    CPack m_pack;
    CMemorySurfaceManager m_surfaces{1 << 20};
    std::map<int, std::string> m_items;
    MotionFile m_stand;
    sampledata::UnitFile m_file;
    // Declared after m_surfaces, so it is destroyed first, while the surfaces still exist.
    CDressUpUnit m_unit{&m_surfaces};
};
