#include "cards/thumbnail_color_combo.h"

#include "catalog/thumbnail_colors.h"
#include "foundation/app_config.h"
#include "store/records/store_settings.h"
#include "widgets/color_swatch.h"

#include <QSignalBlocker>
#include <QStandardItemModel>

using namespace Qt::StringLiterals;

namespace {

/// Returns the model that all instances share. With separate models, each instance would need memory for an icon of
/// every color.
QStandardItemModel& shared_colors() {
    static auto* const model = [] {
        auto* const colors = new QStandardItemModel;
        colors->appendRow(new QStandardItem(color_swatch(AppConfig::DEFAULT_BG_COLOR), u"Default"_s));
        for (const auto& [name, css] : ThumbnailColorManager::COLORS()) {
            auto* const item = new QStandardItem(color_swatch(css), name);
            item->setData(name, Qt::UserRole);
            colors->appendRow(item);
        }
        return colors;
    }();
    return *model;
}

}  // namespace

QString thumbnail_css(const QString& name, const QSettings& settings) {
    const QString css = ThumbnailColorManager::resolve_css(name.isEmpty() ? default_thumbnail_color(settings) : name);
    return css.isEmpty() ? QString(AppConfig::DEFAULT_BG_COLOR) : css;
}

ThumbnailColorCombo::ThumbnailColorCombo(QWidget* parent) : StyledComboBox(170, parent) {
    setModel(&shared_colors());
    connect(this, &QComboBox::currentIndexChanged, this, [this] { emit color_chosen(color_name()); });
}

QString ThumbnailColorCombo::color_name() const {
    const QString name = currentData().toString();
    return name.isEmpty() ? QString() : name;
}

void ThumbnailColorCombo::select(const QString& name) {
    const QSignalBlocker blocker(this);
    setCurrentIndex(name.isEmpty() ? 0 : std::max(findData(name), 0));
}

void ThumbnailColorCombo::refresh_default(const QSettings& settings) {
    shared_colors().item(0)->setIcon(color_swatch(thumbnail_css({}, settings)));
}
