/*
 * Builds the three tabs of number fields and arranges each in a grid of label and input pairs. The
 * spin boxes enforce the ranges of their numbers, while the hex field only limits its length. The
 * tabs don't react to input themselves: their owner connects to the public fields, reads them and
 * writes new numbers back.
 */
#include "widgets/color/color_tabs.h"

#include "widgets/wheel.h"

#include <QGridLayout>
#include <QLabel>
#include <QLineEdit>
#include <QSpinBox>
#include <QValidator>

using namespace Qt::StringLiterals;

namespace {

// The box has no parent yet. Adding it to the grid of a tab makes it a child of that tab, which
// then deletes it.
QSpinBox* create_spinbox(int min_val, int max_val) {
    auto* const box = new QSpinBox;
    box->setRange(min_val, max_val);
    box->setButtonSymbols(QAbstractSpinBox::NoButtons);
    ignore_wheel_without_focus(box);
    return box;
}

/// Validator that limits the text to eight characters after an optional "#", which colors copied from web pages have.
class HexLength : public QValidator {
public:
    using QValidator::QValidator;

    // Checks only the length. Incomplete text and other characters are accepted here, and
    // ColorState::set_hex() ignores them. Pasting "#FF8000AA99" into an empty field leaves
    // "#FF8000AA".
    State validate(QString& text, int& position) const override {
        const qsizetype limit = text.startsWith(u'#') ? 9 : 8;
        if (text.size() <= limit) return Acceptable;
        // Rejects text inserted in the middle if it doesn't fit. Extra characters at the end are cut off instead.
        if (position < text.size()) return Invalid;
        text.truncate(limit);
        // The cursor was at the end of the longer text and has to move back with it.
        position = static_cast<int>(limit);
        return Acceptable;
    }
};

struct Field {
    QString name;
    QWidget* input;
};

/// Adds fields one below the other, with their labels in the given column.
void add_fields(QGridLayout& grid, int column, std::initializer_list<Field> fields) {
    int row = 0;
    for (const auto& [name, input] : fields) {
        grid.addWidget(new QLabel(name + u':'), row, column);
        grid.addWidget(input, row, column + 1);
        // The label isn't linked to the field as its buddy, so the field needs its own name for
        // screen readers.
        input->setAccessibleName(name);
        ++row;
    }
}

/// Creates a grid that keeps its fields together at the top left.
QGridLayout* create_grid(QWidget* tab, int rows, int columns) {
    auto* const grid = new QGridLayout(tab);
    grid->setSpacing(10);
    grid->setContentsMargins(10, 10, 10, 10);
    // Rows and columns count from 0, so these indexes denote the first empty row and column after
    // the fields. They take up all spare space.
    grid->setRowStretch(rows, 1);
    grid->setColumnStretch(columns, 1);
    return grid;
}

}  // namespace

RGBTab::RGBTab(QWidget* parent)
    : QWidget(parent),
      r_input(create_spinbox(0, 255)),
      g_input(create_spinbox(0, 255)),
      b_input(create_spinbox(0, 255)),
      a_input(create_spinbox(0, 255)),
      a_percent_input(create_spinbox(0, 100)),
      hex_input(new QLineEdit) {
    hex_input->setObjectName(u"HexInput"_s);
    // The field is the validator's parent and deletes it.
    hex_input->setValidator(new HexLength(hex_input));
    QGridLayout* const grid = create_grid(this, 3, 4);
    add_fields(*grid, 0, {{u"Red"_s, r_input}, {u"Green"_s, g_input}, {u"Blue"_s, b_input}});
    // Starts in column 2, because the labels and fields of the first group occupy columns 0 and 1.
    // Hence the four columns passed to create_grid().
    add_fields(*grid, 2, {{u"Alpha"_s, a_input}, {u"Alpha %"_s, a_percent_input}, {u"Hex"_s, hex_input}});
}

HSVTab::HSVTab(QWidget* parent)
    : QWidget(parent),
      h_input(create_spinbox(0, 359)),
      s_input(create_spinbox(0, 100)),
      v_input(create_spinbox(0, 100)) {
    add_fields(*create_grid(this, 3, 2), 0, {{u"Hue"_s, h_input}, {u"Saturation"_s, s_input}, {u"Value"_s, v_input}});
}

HsvNumbers HSVTab::numbers() const { return {h_input->value(), s_input->value(), v_input->value()}; }

// Each setValue() that changes a number emits valueChanged() while the later fields still hold old
// numbers. The caller must ignore these signals until the function returns.
void HSVTab::show_numbers(const HsvNumbers& numbers) {
    h_input->setValue(numbers.hue);
    s_input->setValue(numbers.saturation);
    v_input->setValue(numbers.value);
}

CMYKTab::CMYKTab(QWidget* parent)
    : QWidget(parent),
      c_input(create_spinbox(0, 100)),
      m_input(create_spinbox(0, 100)),
      y_input(create_spinbox(0, 100)),
      k_input(create_spinbox(0, 100)) {
    add_fields(*create_grid(this, 4, 2), 0,
               {{u"Cyan"_s, c_input}, {u"Magenta"_s, m_input}, {u"Yellow"_s, y_input}, {u"Black"_s, k_input}});
}

CmykNumbers CMYKTab::numbers() const {
    return {c_input->value(), m_input->value(), y_input->value(), k_input->value()};
}

// Emits intermediate signals in the same way as HSVTab::show_numbers().
void CMYKTab::show_numbers(const CmykNumbers& numbers) {
    c_input->setValue(numbers.cyan);
    m_input->setValue(numbers.magenta);
    y_input->setValue(numbers.yellow);
    k_input->setValue(numbers.black);
}
