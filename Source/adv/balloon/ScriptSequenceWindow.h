#pragma once

#include "ui/widgets/AnimeWindow.h"

#include <string>

// Announces a new objective in the top right corner. It closes after three seconds, when the scene changes, or when a
// menu opens; only the map of the locations leaves it its corner.
class CScriptSequenceWindow final : public CAnimeWindow
{
public:
    explicit CScriptSequenceWindow(std::string text);

    void Update() override;
    void Refresh() override;

private:
    const std::string m_strText;
    int m_nTimer;
};
