#pragma once

#include "foundation/app_config.h"

#include <QFrame>
#include <QSettings>

class QHBoxLayout;
class QLabel;
class QVBoxLayout;

/// One titled panel of the Settings page. It stores what the user changes at once; there is no button to save a tab.
class SettingsBlock : public QFrame {
    Q_OBJECT

public:
    struct Heading {
        QString icon;
        QString title;
        QString icon_color = AppConfig::PRIMARY_COLOR;
        int icon_size = 16;
    };

    /// As wide as the size says and at least as high: a text that needs more room gets it.
    SettingsBlock(QSettings& settings, const Heading& heading, QSize size, int spacing = 10);

    /// Shows what is stored. The page calls it whenever the user comes to it.
    virtual void load() = 0;

protected:
    QVBoxLayout* rows() const { return rows_; }
    QHBoxLayout* header() const { return header_; }
    QLabel* add_description(const QString& text);

    QSettings& settings_;

private:
    QVBoxLayout* rows_;
    QHBoxLayout* header_;
};

/// A label that says what the control beside it is for.
QLabel* make_caption(const QString& text);
