#include "engine/script/ScriptFixture.h"

#include "engine/script/CommandList.h"
#include "sampledata/script/ScriptStep.h"
#include <random>

namespace
{

constexpr int kFreeWalk = 5; // battle mode

// Takes every command as done, and gives each answer of a choice in turn.
class Reader : public CScript
{
public:
    int m_nMessages = 0;
    bool m_isWalking = false; // among people: only the game leads on from there, to another marker

protected:
    ScriptValue CallBuiltin(int id, const ScriptArgs& args) override
    {
        if (FindCommandInfo(id)->name == "Meka_AddAlgo1")
            m_nGoalX = args.At(1).GetInt();
        if (FindCommandInfo(id)->name == "Meka_GetX")
            return m_nGoalX; // a unit is where it was sent
        m_isWalking |= FindCommandInfo(id)->name == "SetBattleMode" && args.At(0).GetInt() == kFreeWalk;
        m_nMessages += FindCommandInfo(id)->name == "Message";
        return FindCommandInfo(id)->name == "Select" ? m_nAnswer++ % 7 : GetAnyAnswer();
    }

private:
    // Sooner or later it is the one that a loop of the script waits for.
    int GetAnyAnswer() { return static_cast<int>(m_random() % 12) - 2; }

    int m_nAnswer = 0;
    int m_nGoalX = 0;
    std::minstd_rand m_random;
};

} // namespace

// Every marker of the sample game leads to an end.
TEST_F(ScriptFixture, ReadsTheSampleGameThrough)
{
    const sampledata::Sources sources("Sample");
    sampledata::Content content;
    sampledata::WriteScripts(sources, content);
    content.Write(m_folder);
    ASSERT_TRUE(m_pack.Open((m_folder / "Script.pac").string()));

    Reader reader;
    for (const std::string& name : sources.List("Scripts", ".txt"))
    {
        const std::string file = std::filesystem::path(name).stem().string() + ".bin";
        if (!m_pack.Exists(file))
            continue; // a common one
        ASSERT_TRUE(reader.Load(file, &m_pack)) << file;
        for (int marker = 0; marker < 200; ++marker)
        {
            if (!reader.JumpToMarker(marker))
                continue;
            reader.m_isWalking = false;
            reader.RefillBudget();
            while (!reader.m_isWalking && reader.Execute())
            {
            }
            EXPECT_TRUE(reader.HasEnded() || reader.m_isWalking) << file << ", marker " << marker;
        }
    }
    EXPECT_GT(reader.m_nMessages, 50);
}
