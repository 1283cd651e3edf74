/*
 * Builds a small, complete set of game data for tests that load and release assets. The
 * constructor writes pictures and sounds into a temporary folder, opens it as the pack, fills the
 * global tables in memory, saves them, puts the saved bytes into the same folder and loads fresh
 * tables from there. Tests then work on those global tables and use the counting helpers to see
 * which assets are in memory. Since all of it is global, the destructor has to take it down again
 * for the next test.
 */
#pragma once

#include "TempFolder.h"
#include "base/Sjis.h"
#include "engine/graphics/SurfaceManager.h"
#include "engine/graphics/sprite/AnimeManager.h"
#include "engine/platform/file/Pack.h"
#include "engine/platform/sound/WaveManager.h"
#include "sampledata/formats/PictureFile.h"
#include "sampledata/formats/SoundFile.h"
#include "sampledata/formats/SpriteFile.h"
#include "state/GlobalState.h"
#include "waza/asset/MotionGroupManager.h"
#include "waza/asset/SeGroupManager.h"
#include "waza/asset/SpriteGroupManager.h"
#include "waza/cpu/CpuEventTask.h"
#include "waza/event/body/EventSprite.h"
#include "waza/event/show/EventSound.h"
#include "waza/move/Waza.h"
#include "waza/move/WazaGroup.h"
#include "waza/unit/CpuEventGroup.h"
#include "waza/unit/MekaGroupManager.h"
#include "waza/unit/MekaGroupVoiceManager.h"
#include "waza/unit/MekaLoader.h"

#include <gmock/gmock.h>

// Small tables, saved by their own code and read back as the game reads them.
//
// Move n of move group 0 needs picture n of sprite group 0, sound n, motion n and voice n, for n from 0 to 5. The two
// unit groups, 0 and "HAR" as 1, stand with move 5 and have the records 0 (move 0), 1 (move 3, category 1) and 2
// (move 4, category 1); their algorithm n attacks with record n, in a child task. Emotion n says voice 6 + n.
class TableFixture : public testing::Test
{
protected:
    static constexpr int kMoves = 6;
    // Two more than the moves, because voices 6 and 7 are kept for the emotions. Pictures, sounds
    // and motions are made in this number too, so 6 and 7 exist there without a move that needs
    // them.
    static constexpr int kVoices = 8;

    // The order matters: the anime manager is built on the surface manager, the tables read from
    // the open pack, and the units need the unit table. SaveAndReload comes last, since it
    // replaces the tables made before it.
    TableFixture()
    {
        ResetGlobalState();
        g_surfaceManager = std::make_unique<CMemorySurfaceManager>(0);
        g_animeManager = std::make_unique<CAnimeManager>(*g_surfaceManager);
        g_waveManager = std::make_unique<CWaveManager>(0);
        WriteAssets();
        OpenPack();
        MakeTables();
        MakeMoves();
        g_mekaGroupManager = std::make_unique<CMekaGroupManager>();
        MakeUnit("Plain");
        MakeUnit("HAR");
        SaveAndReload();
    }

    ~TableFixture() override
    {
        // The loader goes while the tables are still there, and the anime manager before the
        // surface manager it was built on.
        m_lpMekaLoader.reset();
        ResetGlobalState();
        g_wazaGroupManager.reset();
        g_waveManager.reset();
        g_animeManager.reset();
        g_surfaceManager.reset();
        g_contentPack.reset();
    }

    // Writes into the folder only. Follow it with OpenPack, so that the pack takes in the changed
    // files.
    void Put(const std::string& name, const std::vector<std::uint8_t>& bytes)
    {
        m_folder.Write(name, std::string(bytes.begin(), bytes.end()));
    }

    void OpenPack()
    {
        // The pack object is kept and opened anew, so references to it stay good when a test
        // changes files in the middle.
        if (!g_contentPack)
            g_contentPack = std::make_unique<CPack>();
        g_contentPack->Reset();
        g_contentPack->OpenFolder(m_folder / "");
    }

    static CMekaGroup& Unit(int group = 0) { return *FindMekaGroup(group); }
    // These helpers go straight through the looked-up entry, so the number has to exist in the
    // table.
    static int SeUsers(int n) { return m_lpSeGroupManager->GetSe(0, n)->GetLoadCount(); }
    static int VoiceUsers(int n) { return m_lpVoiceGroupManager->GetVoice(0, n)->GetLoadCount(); }
    static int MotionUsers(int n) { return g_motionGroupManager->FindEntry(0, n)->GetLoadCount(); }

    // The numbers that are in memory, as "035".
    static std::string Loaded(int (*users)(int), int count = kMoves)
    {
        std::string numbers;
        // Numbers are joined without a gap, so the text is clear only for counts up to ten.
        for (int n = 0; n < count; ++n)
            numbers += users(n) > 0 ? std::to_string(n) : "";
        return numbers;
    }

    // Checks that no load is left over in any table: assets, the move group, the parts of both
    // units and their counters. A test must also have returned its own loads, such as a
    // LoadSprite, before it calls this.
    static void ExpectAllGivenBack()
    {
        EXPECT_EQ(Loaded(SeUsers) + Loaded(MotionUsers) + Loaded(VoiceUsers, kVoices), "");
        EXPECT_EQ(g_spriteGroupManager->GetSprite(0), nullptr);
        EXPECT_EQ(g_wazaGroupManager->Get(0)->GetLoadCount(), 0);
        for (int group = 0; group < 2; ++group)
        {
            for (int part = 0; part < kMekaParts; ++part)
                EXPECT_EQ(Unit(group).GetUseCount(static_cast<MekaPart>(part)), 0) << "part " << part;
            EXPECT_EQ(Unit(group).m_pStatusData, nullptr);
            EXPECT_EQ(Unit(group).GetWazaCount() + Unit(group).GetCpuEventCount(), 0);
            CMekaGroupAnveltState state = Unit(group).GetAnveltState();
            // Counters that fell back to 0 stay in the list, while a fresh state has none. They
            // are dropped so that the comparison fails only for a use still open.
            std::erase(state.wazaUses, 0);
            EXPECT_EQ(state, CMekaGroupAnveltState());
        }
    }

    TempFolder m_folder;

private:
    void WriteAssets()
    {
        const std::uint32_t pixel = 0xFF102030;
        sampledata::SpriteFile sprite;
        // Image n, pattern n and sequence n belong together: the sequence has one frame with
        // pattern n, whose single chip lies on surface n. So the picture that gets loaded tells
        // which sequence was asked for.
        for (int n = 0; n < kVoices; ++n)
        {
            const std::string name = "asset" + std::to_string(n);
            m_folder.Write(name + ".png", sampledata::ToPng({&pixel, 1, 1, 1}, sampledata::PngKind::ColorAlpha));
            m_folder.Write(name + ".wav", sampledata::ToWave({std::vector<float>(16), {}}));
            sprite.images.push_back(name + ".png");
            ANIMECHIP chip;
            chip.m_nSurface = n;
            sprite.patterns.emplace_back().m_chips = {chip};
            sprite.sequences.push_back({"", 0, 0, {{{n}, 0}}});
        }
        Put("sprite.spm", sprite.Write());
    }

    static void MakeTables()
    {
        g_spriteGroupManager = std::make_unique<CSpriteGroupManager>();
        g_motionGroupManager = std::make_unique<CMotionGroupManager>();
        m_lpSeGroupManager = std::make_unique<CSeGroupManager>();
        m_lpVoiceGroupManager = std::make_unique<CBattleVoiceGroupManager>();
        g_spriteGroupManager->Append().fileName = "sprite.spm";
        // This load ends with the table itself, when SaveAndReload puts a new one in its place.
        g_spriteGroupManager->LoadSprite(0);
        CMotionGroup& motions = g_motionGroupManager->Append();
        CSeGroup& sounds = m_lpSeGroupManager->Append();
        // The category and the group have to exist before InsertVoice can add to group 0.
        m_lpVoiceGroupManager->InsertCategory(-1).name = "shared";
        m_lpVoiceGroupManager->InsertGroup(-1);
        for (int n = 0; n < kVoices; ++n)
        {
            const std::string name = "asset" + std::to_string(n);
            // No file of this name is written, so a motion loads without any tracks.
            motions.Append(name + ".mot");
            // Position -1 appends, which gives asset n the number n.
            sounds.InsertSe(-1).fileName = name;
            m_lpVoiceGroupManager->InsertVoice(0, -1)->fileName = name;
        }
    }

    static void MakeMoves()
    {
        g_wazaGroupManager = std::make_unique<CWazaGroupManager>();
        CWazaGroup& group = g_wazaGroupManager->Append();
        group.fileName = "moves";
        for (int n = 0; n < kMoves; ++n)
        {
            CWaza move;
            CWazaBlock& block = move.blocks.emplace_back();
            // The four events carry the same number n, so loading move n brings in one asset of
            // each kind, and a wrong number in one of the lists stands out.
            auto& sprite = block.AddEvent<CEventSprite>(EventKind::Sprite, 0, 0);
            sprite.anime = n;
            sprite.pattern = 0;
            block.AddEvent<CEventMotion>(EventKind::Motion, 0, 0).motion = n;
            block.AddEvent<CEventSe>(EventKind::Se, 0, 0).choices = {{0, n, 100}};
            block.AddEvent<CEventVoice>(EventKind::Voice, 0, 0).choices = {{0, n, 100}};
            group.SetWaza(n, std::move(move));
        }
    }

    static void MakeUnit(const std::string& name)
    {
        CMekaGroup& group = g_mekaGroupManager->Append();
        group.fileName = group.headerName = name;
        // The folder has no such file, so the units have to get by without it.
        group.unitName = "missing.unt";
        // The parts have to be loaded before the lines below fill them; the status data, for one,
        // is null in a unit that is not loaded.
        for (int part = 0; part < kMekaParts; ++part)
            group.LoadPart(static_cast<MekaPart>(part));
        group.m_pStatusData->wazaGroup = 0;
        group.m_pStatusData->partnerCpu[2] = 1;
        group.m_motionSlots[MotionSlot::Stand] = {-1, 5};
        for (int n = 0; n < 3; ++n)
        {
            CMekaWazaGroup& record = group.InsertWazaRecord(-1, true);
            // Gives the moves 0, 3 and 4. Moves 1 and 2 are left without a record, and 5 is
            // reached only by standing.
            record.wazaNo = n == 0 ? 0 : n + 2;
            record.category = n == 0 ? 0 : 1;
            CCpuEventTask& task =
                group.InsertCpuEventRecord(-1, true).InsertTask(-1, std::make_unique<CCpuEventTask>());
            // The root only moves and the attack sits in its child, so code that looks for attacks
            // has to go down the tree to find one.
            task.event = std::make_unique<CCpuEventMove>();
            auto attack = std::make_unique<CCpuEventAttack>();
            attack->wazaNumber = n;
            task.AddChild().event = std::move(attack);
        }
        CMekaGroupVoiceManager& voices = group.GetVoiceTable();
        voices.characterGroup = 0;
        for (int emotion = 0; emotion < 2; ++emotion)
        {
            voices.InsertEmotion(-1);
            // Voices 6 and 7, which no move uses, so a loaded one can only come from an emotion.
            voices.EditRow(0, emotion)->push_back({kMoves + emotion, -1, 100});
        }
    }

    template <class Table>
    static void Reload(std::unique_ptr<Table>& table)
    {
        // A new table starts empty, so what a test finds in it came from the saved bytes.
        table = std::make_unique<Table>();
        EXPECT_TRUE(table->Load());
    }

    void SaveAndReload()
    {
        // Catches the saved files for as long as it lives, so it has to be made before the first
        // Save.
        CapturedSaves saved;
        EXPECT_TRUE(g_mekaGroupManager->Save() && g_wazaGroupManager->Save() && g_spriteGroupManager->Save() &&
                    g_motionGroupManager->Save() && m_lpSeGroupManager->Save() && m_lpVoiceGroupManager->Save());
        // Only the file name is kept, so the tables lie in the top of the folder whatever path
        // they were saved to.
        for (const auto& [path, bytes] : saved.files)
            Put(std::string(sjis::FileName(path)), bytes);
        OpenPack();
        Reload(g_mekaGroupManager);
        Reload(g_wazaGroupManager);
        Reload(g_spriteGroupManager);
        Reload(g_motionGroupManager);
        Reload(m_lpSeGroupManager);
        Reload(m_lpVoiceGroupManager);
    }
};
