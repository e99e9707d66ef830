#pragma once

#include "foundation/app_config.h"

#include <QFrame>
#include <QSettings>

class QHBoxLayout;
class QLabel;
class QVBoxLayout;

/// One titled panel of the Settings page, with rows below each other. It stores what the user changes at once; there is
/// no button to save a tab.
class SettingsBlock : public QFrame {
    Q_OBJECT

public:
    struct Heading {
        QString icon;
        QString title;
        QString icon_color = AppConfig::PRIMARY_COLOR;
        int icon_size = 16;
    };

    /// As wide as the size says, or as its tab when it says nothing. At least as high: a text that needs more room
    /// gets it.
    SettingsBlock(QSettings& settings, const Heading& heading, QSize size = {0, 0}, int spacing = 10);

    /// Shows what is stored. The page calls it whenever the user comes to it.
    virtual void load() = 0;

    /// So much of the tab's column is in view at once.
    virtual void fit(int /*height*/) {}

protected:
    QVBoxLayout* rows() const { return rows_; }
    QHBoxLayout* header() const { return header_; }  ///< with the title, and room beside it
    QLabel* add_description(const QString& text);

    QSettings& settings_;

private:
    QVBoxLayout* rows_;
    QHBoxLayout* header_;
};

/// A label that says what the control beside it is for.
QLabel* make_caption(const QString& text);
