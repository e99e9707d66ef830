#pragma once

#include "store/records/print_options.h"

#include <QLatin1StringView>
#include <QSize>
#include <QString>

#include <functional>

/// Artwork for mugs and tumblers, which is one wide picture that wraps around the product. The marketplace can't print
/// a second side or a pattern on them, so the program creates such pictures itself.
namespace drinkware {

struct Product {
    QLatin1StringView label;  ///< prefix for the names of the created files
    QSize canvas;

    QString name() const { return QString(label).replace(u'_', u' '); }
};

inline constexpr Product TUMBLER{QLatin1StringView("tumbler"), {3000, 1400}};
inline constexpr Product CERAMIC_MUG{QLatin1StringView("ceramic_mug"), {2700, 1050}};

/// Callback that shows a warning to the user.
using Warn = std::function<void(const QString& text)>;

// These functions write a new PNG to the system's temporary folder and return its path. The caller deletes the file
// after use. If no picture can be created, they usually warn and return an empty path. They block until then.

/// Creates a picture with the front artwork in the left half and the back artwork in the right half, and returns its
/// path. Without a usable back artwork, both halves show the front artwork.
QString generate_double_artwork(const Product& product, const PrintOptions& options, const QString& front,
                                const QString& back, const Warn& warn);

/// Creates a picture that is tiled with the artwork's visible part, and returns its path.
QString generate_pattern_artwork(const Product& product, const PrintOptions& options, const QString& front,
                                 const Warn& warn);

}  // namespace drinkware
