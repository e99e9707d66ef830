#pragma once

#include "foundation/app_config.h"

#include <QFrame>

class QHBoxLayout;
class QLabel;
class QVBoxLayout;

/// A titled panel with rows below each other. It takes its look from the page's style sheet.
class SectionFrame : public QFrame {
    Q_OBJECT

public:
    struct Heading {
        QString icon;
        QString title;
        QString icon_color = AppConfig::PRIMARY_COLOR;
        int icon_size = 16;
    };

    explicit SectionFrame(const Heading& heading, int spacing = 10);

    QVBoxLayout* rows() const { return rows_; }
    QHBoxLayout* header() const { return header_; }  ///< with the title, and room beside it
    QLabel* add_description(const QString& text);

private:
    QVBoxLayout* rows_;
    QHBoxLayout* header_;
};

/// A label that says what the control beside it is for.
QLabel* make_caption(const QString& text);
