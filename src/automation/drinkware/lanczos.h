#pragma once

#include "automation/drinkware/artwork_pixels.h"

#include <QImage>

/// Resamples a part of an artwork to exactly `size` with a Lanczos filter of three lobes, and converts it to sRGB if
/// its file has a color profile that Qt can read. Colors are weighted by their alpha, so that invisible pixels don't
/// darken the edges. Format_RGBA8888; invisible pixels are all zero. Throws std::bad_alloc.
QImage resample_lanczos(const ArtworkPixels& artwork, const QRect& part, QSize size);
