#pragma once

#include "foundation/app_config.h"

#include <QFrame>
#include <QSettings>

class QHBoxLayout;
class QLabel;
class QVBoxLayout;

/// Base class of the titled panels on the Settings page. Each block stores its own changes, so there is no Save button
/// for a whole tab.
class SettingsBlock : public QFrame {
    Q_OBJECT

public:
    struct Heading {
        QString icon;
        QString title;
        QString icon_color = AppConfig::PRIMARY_COLOR;
        int icon_size = 16;
    };

    /// `size` holds the fixed width and the minimum height. With a width of 0, the block is as wide as its tab.
    SettingsBlock(QSettings& settings, const Heading& heading, QSize size = {0, 0}, int spacing = 10);

    /// Updates the controls to show the current values.
    virtual void load() = 0;

    /// Adapts the block's height to `height`, the visible height of its tab without margins. By default, does nothing.
    virtual void fit(int /*height*/) {}

protected:
    QVBoxLayout* rows() const { return rows_; }
    QHBoxLayout* header() const { return header_; }  ///< row with the title, to which controls can be added
    QLabel* add_description(const QString& text);

    QSettings& settings_;

private:
    QVBoxLayout* rows_;
    QHBoxLayout* header_;
};

/// Creates a label for the control next to it.
QLabel* make_caption(const QString& text);
