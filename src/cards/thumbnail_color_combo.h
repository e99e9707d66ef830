#pragma once

#include "widgets/styled_combo_box.h"

#include <QSettings>

/// The colour to paint for a card's choice, which is a name or null for the default.
QString thumbnail_css(const QString& name, const QSettings& settings);

/// Offers "Default" and the named thumbnail colours. All cards share one list of them.
class ThumbnailColorCombo : public StyledComboBox {
    Q_OBJECT

public:
    explicit ThumbnailColorCombo(QWidget* parent = nullptr);

    QString color_name() const;        ///< null for "Default"
    void select(const QString& name);  ///< without a signal; an unknown name selects "Default"

    /// Draws the swatch of "Default" in every card's list.
    static void refresh_default(const QSettings& settings);

signals:
    void color_chosen(const QString& name);
};
