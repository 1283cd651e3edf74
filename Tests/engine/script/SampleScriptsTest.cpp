#include "engine/script/ScriptFixture.h"

#include "engine/script/CommandList.h"
#include "sampledata/script/ScriptStep.h"

namespace
{

// Takes every command as done, and gives each answer of a choice in turn.
class Reader : public CScript
{
public:
    int m_nMessages = 0;

protected:
    ScriptValue CallBuiltin(int id, const ScriptArgs&) override
    {
        m_nMessages += FindCommandInfo(id)->name == "Message";
        return FindCommandInfo(id)->name == "Select" ? m_nAnswer++ % 3 : 0;
    }

private:
    int m_nAnswer = 0;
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
            RunToEnd(reader);
            EXPECT_TRUE(reader.HasEnded()) << file << ", marker " << marker;
        }
    }
    EXPECT_GT(reader.m_nMessages, 50);
}
