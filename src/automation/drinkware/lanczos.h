#pragma once

#include "automation/drinkware/artwork_pixels.h"

#include <QImage>

/// Resamples a part of an artwork to exactly `size` with a Lanczos filter of three lobes, and converts it to sRGB if
/// its file has a color profile that Qt can read. Colors are weighted by their alpha, so that invisible pixels don't
/// darken the edges. The result has the format RGBA8888, with zeros for invisible pixels. Throws std::bad_alloc.
QImage resample_lanczos(const ArtworkPixels& artwork, const QRect& part, QSize size);
