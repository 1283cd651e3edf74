#pragma once

#include "adv/command/CommandFixture.h"
#include "adv/scene/SceneSteps.h"
#include "adv/scene/sound/Voice.h"
#include "adv/scene/stand/Stand.h"
#include "adv/scene/stand/StandRecord.h"
#include "sampledata/formats/SpriteFile.h"

// A stage with a white background and dolls of 40 x 100 pixels: a body of one colour, and on it a patch at the top
// left whose colour tells the pattern.
class StandFixture : public CommandFixture
{
protected:
    enum Row
    {
        Normal,
        Smile,  // of the same character
        Other,  // another character, whose eyes stay in frame 2 and whose lips never move
        Broken, // without a sprite
    };

    enum Position
    {
        Left,  // (80, 180)
        Right, // (240, 180)
        Exit,  // (-100, 180)
    };

    static constexpr int kMouths = 4;
    static constexpr std::uint32_t kBodies[] = {0xC80000, 0x0000C8}; // of the two animations

    StandFixture()
    {
        LoadRows(g_gameTables.characters, "3\tnormal\tNormal.png\tDoll.spm\t0\t0\t0\n"
                                          "3\tsmile\tSmile.png\tDoll.spm\t1\t0\t1\n"
                                          "5\tstern\tNormal.png\tDoll.spm\t0\t2\t-1\n"
                                          "6\tnormal\tMissing.png\tMissing.spm\t0\t0\t0\n");
        LoadRows(g_gameTables.standPositions, "80\t180\t0\n240\t180\t0\n-100\t180\t1\n");
        LoadRows(g_gameTables.visuals, "255\t255\t255\t0\t0\t100\t100\t100\tWhite.png\t\t0\t0\t0\t0\n"
                                       "128\t255\t255\t0\t0\t100\t100\t100\tWhite.png\t\t0\t0\t0\t0\n");
        g_systemData.blinkIntervalMin = g_systemData.blinkIntervalMax = 10000;
        g_systemData.blinkTimeA = 5;
        g_systemData.blinkTimeB = 10;
        g_systemData.lipsyncLevel = 300;
        g_systemData.lipsyncInterval = 5;
        g_systemData.lipsyncEndMargin = 200;
        g_systemData.standZoomCenter = g_systemData.standRotateCenter = 130;
        AddDoll();
        AddPicture("White.png", 320, 180, [](int, int) { return 0xFFFFFFFF; });
        Call("ShowVisual", {0});
        Run(2);
    }

    void AddDoll()
    {
        sampledata::SpriteFile doll;
        doll.images = {"Doll.png"};
        doll.layerCount = kMouths;
        for (int anime = 0; anime < 2; ++anime)
        {
            ANIMESEQUENCE& sequence = doll.sequences.emplace_back();
            sequence.m_frames.resize(4);
            for (int look = 0; look < 4 * kMouths; ++look)
            {
                sequence.m_frames[look / kMouths].m_layers.push_back(std::ssize(doll.patterns));
                ANIMEPATTERN& pattern = doll.patterns.emplace_back();
                sampledata::AddChip(pattern,
                                    {.m_rcDest = {-20, -100, 20, 0}, .m_rcSrc = {anime * 40, 0, anime * 40 + 40, 100}});
                sampledata::AddChip(pattern,
                                    {.m_rcDest = {-16, -96, -12, -92}, .m_rcSrc = {look * 4, 100, look * 4 + 4, 104}});
            }
        }
        const std::vector<std::uint8_t> bytes = doll.Write();
        m_folder.Write("Doll.spm", {bytes.begin(), bytes.end()});
        AddPicture("Doll.png", 80, 104,
                   [](int x, int y) { return 0xFF000000 | (y < 100 ? kBodies[x / 40] : 0xFF00 | x / 4); });
    }

    static void Put(int position, int row, int filter = 0, int value1 = 0, int value2 = 0)
    {
        Call("CreateStandEx", {position, row, 0, 0, 1, filter, value1, value2});
    }

    // As the picture of the stand on the left shows them.
    static int GetEyes() { return (FindStand(Left)->m_surface->GetPixel(5, 5) & 0xFF) / kMouths; }
    static int GetMouth() { return (FindStand(Left)->m_surface->GetPixel(5, 5) & 0xFF) % kMouths; }

    // A voice of the first character: a second of sound, half a second of silence, and a second of sound.
    void Speak()
    {
        const auto wave = [](int i) { return i / (kSecond / 2) == 2 ? 0 : 0x4040 / 32768.0; };
        m_folder.Write("Line.wav", sampledata::ToWave(MakeSound(kSecond * 5 / 2, wave)));
        OpenContent();
        g_stateMap.m_mapBinary[key::VoiceCharacters] = {3};
        SpeakLine("Line", 3, 100, 0, 100, false);
    }

    // Frames until the wait that the last command began is over.
    static int CountWait()
    {
        EXPECT_EQ(TakeWait(), WaitWord::Stand);
        int frames = 0;
        for (Flush(); !HasStandWaitEnded() && frames < 1000; ++frames)
            Run(1);
        return frames;
    }

    std::vector<std::uint32_t> SeeAll()
    {
        Flush();
        g_objectManager->DrawScreen(m_screen);
        std::vector<std::uint32_t> pixels;
        m_screen.CopyFromPixels(pixels);
        return pixels;
    }
};
