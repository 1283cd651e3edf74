#pragma once

#include <memory>
#include <string>
#include <vector>

class CAnime;
class CSurface;
class CWave;

// Pictures and sounds that are wanted in a moment: the loaders read them in the background, and whoever asks for them
// then finds them there. They stay as long as this lives. Main thread only.
class CLoadAhead
{
public:
    CLoadAhead() = default;
    ~CLoadAhead();
    CLoadAhead(const CLoadAhead&) = delete;
    CLoadAhead& operator=(const CLoadAhead&) = delete;

    // The pictures of a pattern, or of all with a negative one. A missing file does no harm, here and below.
    void AddPictures(const std::shared_ptr<CAnime>& sprite, int pattern = -1);
    void AddPictures(const std::string& spriteFile);
    void AddPicture(const std::string& name);
    // Without extension.
    void AddSound(const std::string& name);

    // Some pictures are still being read, and the game goes on without them (IsStillLoading).
    bool IsLoading() const;

private:
    std::vector<std::shared_ptr<CAnime>> m_sprites;
    std::vector<std::shared_ptr<CSurface>> m_pictures;
    std::vector<std::shared_ptr<CWave>> m_sounds;
};
