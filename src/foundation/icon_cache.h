#pragma once

#include <QIcon>
#include <QPixmap>
#include <QSize>
#include <QString>

#include <optional>

/// One icon of the icon font, such as "fa5s.check". Colour texts are compared exactly.
struct IconRequest {
    QString name;
    QString color = {};
    std::optional<double> scale_factor = {};
    std::optional<int> font_size = {};

    bool operator==(const IconRequest&) const = default;
};

/// The icon of a request, built once and shared. GUI thread only, after IconCache::initialize().
/// An unknown name throws: it is an error of the program.
QIcon get_cached_icon(const QString& name, const QString& color = {});
QIcon get_cached_icon(const IconRequest& request);
QPixmap get_cached_icon(const IconRequest& request, QSize size);
