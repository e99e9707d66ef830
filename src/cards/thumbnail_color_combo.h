#pragma once

#include "widgets/styled_combo_box.h"

#include <QSettings>

/// Returns the CSS color for a color name; a null name stands for the default color.
QString thumbnail_css(const QString& name, const QSettings& settings);

/// Drop-down list with "Default" and the named thumbnail colors. All instances share one model.
class ThumbnailColorCombo : public StyledComboBox {
    Q_OBJECT

public:
    explicit ThumbnailColorCombo(QWidget* parent = nullptr);

    QString color_name() const;        ///< null for "Default"
    void select(const QString& name);  ///< doesn't emit color_chosen(); an unknown name selects "Default"

    /// Updates the icon of "Default" in all instances to the default color from the settings.
    static void refresh_default(const QSettings& settings);

signals:
    void color_chosen(const QString& name);
};
