/*
 * Declares three groups of input fields for one color. The HSV and CMYK tabs exchange their
 * numbers as the structs that ColorState uses, whereas the RGB tab leaves reading and writing to
 * its owner. The fields are public so that the owner can connect to their signals.
 */
#pragma once

#include "widgets/color/color_state.h"

#include <QWidget>

class QLineEdit;
class QSpinBox;

// Tabs of the color dialog with fields for typing a color. CustomColorDialog reads the fields and updates them.

class RGBTab : public QWidget {
    Q_OBJECT

public:
    explicit RGBTab(QWidget* parent = nullptr);

    // The fields are children of the tab, so these pointers are valid only as long as the tab
    // exists.
    QSpinBox* const r_input;
    QSpinBox* const g_input;
    QSpinBox* const b_input;
    QSpinBox* const a_input;
    QSpinBox* const a_percent_input;
    QLineEdit* const hex_input;
};

class HSVTab : public QWidget {
    Q_OBJECT

public:
    explicit HSVTab(QWidget* parent = nullptr);

    HsvNumbers numbers() const;
    void show_numbers(const HsvNumbers& numbers);

    QSpinBox* const h_input;
    QSpinBox* const s_input;
    QSpinBox* const v_input;
};

class CMYKTab : public QWidget {
    Q_OBJECT

public:
    explicit CMYKTab(QWidget* parent = nullptr);

    CmykNumbers numbers() const;
    void show_numbers(const CmykNumbers& numbers);

    QSpinBox* const c_input;
    QSpinBox* const m_input;
    QSpinBox* const y_input;
    QSpinBox* const k_input;
};
