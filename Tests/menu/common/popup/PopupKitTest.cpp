#include "menu/common/popup/PopupKit.h"

#include "GameFixture.h"
#include "TempFolder.h"
#include "engine/platform/sound/SoundDevice.h"
#include "sampledata/formats/SoundFile.h"

namespace
{

// Before the fixture's caches, so that it outlasts their sounds.
struct Listener
{
    Listener() { device.InitializeOnDemand(); }

    CSoundDevice device;
};

class PopupKitTest : protected Listener, public GameFixture
{
protected:
    TempFolder m_content;
};

} // namespace

TEST_F(PopupKitTest, ASoundMayHaveTheOtherEnding)
{
    m_content.Write("Paper01.wav", sampledata::ToWave({std::vector<float>(1000, 0.5f), {}}));
    g_contentPack->OpenFolder(m_content / "");
    const popup::Sound sound("Paper01.ogg");
    sound.Play();
    EXPECT_TRUE(sound.IsPlaying());
}
