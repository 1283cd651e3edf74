#pragma once

#include "sampledata/Content.h"
#include "sampledata/Sources.h"
#include "sampledata/formats/MovieFile.h"

namespace sampledata
{

// One movie for each codec of the engine's format and one MPEG file.
void WriteMovies(const Sources& sources, Content& content);

// Fill the whole screen.
Movie PaintLighthouseMovie(); // its light returns
Movie PaintMarketMovie();     // a walk down to the sea

// Lie over a scene, transparent and without an end.
Movie PaintFirefliesMovie();
Movie PaintRipplesMovie();
Movie PaintFlameMovie();
Movie PaintStoneMovie();

} // namespace sampledata
