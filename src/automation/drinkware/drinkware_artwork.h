#pragma once

#include "store/records/print_options.h"

#include <QLatin1StringView>
#include <QSize>
#include <QString>

#include <functional>

/// Mugs and tumblers carry one wide artwork that wraps around them. The marketplace has no setting for a design on both
/// sides or for a pattern, so the program makes that artwork itself.
namespace drinkware {

struct Product {
    QLatin1StringView label;  ///< begins the names of its files
    QSize canvas;

    QString name() const { return QString(label).replace(u'_', u' '); }
};

inline constexpr Product TUMBLER{QLatin1StringView("tumbler"), {3000, 1400}};
inline constexpr Product CERAMIC_MUG{QLatin1StringView("ceramic_mug"), {2700, 1050}};

/// Takes what the user should know.
using Warn = std::function<void(const QString& text)>;

/// Both functions write a new PNG to the system's folder for temporary files and return its path; the caller deletes it
/// after use. When no picture could be made they warn, leave no file and return an empty path. They take about
/// half a second, and read what they need of a template's print options.

/// The front artwork on the left half and the back artwork on the right one; without a back artwork the front one
/// twice.
QString double_artwork(const Product& product, const PrintOptions& options, const QString& front, const QString& back,
                       const Warn& warn);

/// The visible part of the artwork as tiles all over the canvas. Throws std::exception when memory runs out.
QString pattern_artwork(const Product& product, const PrintOptions& options, const QString& front, const Warn& warn);

}  // namespace drinkware
