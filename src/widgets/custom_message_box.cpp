#include "widgets/custom_message_box.h"

#include "foundation/app_config.h"
#include "widgets/dialog_text.h"

#include <QAbstractButton>
#include <QGridLayout>
#include <QLabel>
#include <QPainter>
#include <QStyleOption>

using namespace Qt::StringLiterals;

namespace {

constexpr char16_t STYLE[] =
    uR"(
    QMessageBox { background-color: @DARK_TWO; border: 1px solid @DARK_THREE; border-radius: 12px; }
    #qt_msgbox_label { color: @TEXT_COLOR; font-family: "@PRIMARY_FONT"; font-size: 14pt; font-weight: 600; }
    #qt_msgbox_informativelabel { color: @SUBTLE_TEXT_COLOR; font-family: "@PRIMARY_FONT"; font-size: 10pt; }
    QAbstractButton { min-width: 90px; min-height: 35px; font-family: "@PRIMARY_FONT"; font-size: 10pt;
                      font-weight: bold; border-radius: 8px; padding: 5px 15px; }
    QPushButton { background-color: @DARK_THREE; color: @TEXT_COLOR; }
    QPushButton:hover { background-color: #555555; }
    QPushButton:default { background-color: @PRIMARY_COLOR; color: @LIGHT_TWO; }
    QPushButton[text="&Yes"] { background-color: @DANGER_COLOR; color: @LIGHT_TWO; }
    QPushButton[text="&Yes"]:hover { background-color: @DANGER_LIGHT; }
)";

/// Removes the space that Qt leaves to the left of the texts. In a box without an icon, it would only indent them.
void remove_indent(QLayout* layout) {
    auto* const grid = qobject_cast<QGridLayout*>(layout);
    if (!grid) return;
    grid->setHorizontalSpacing(0);
    grid->setColumnStretch(grid->columnCount() - 1, 1);  // lets the text use the full width of the button row
    for (int i = 0; i < grid->count(); ++i)
        if (QSpacerItem* const indent = grid->itemAt(i)->spacerItem()) indent->changeSize(0, 0, QSizePolicy::Fixed);
}

}  // namespace

CustomMessageBox::CustomMessageBox(QWidget* parent) : QMessageBox(parent) {
    setWindowTitle(u"Confirm Action"_s);
    setWindowFlags(Qt::FramelessWindowHint | Qt::Dialog);
    setAttribute(Qt::WA_TranslucentBackground);
    setContentsMargins(10, 10, 10, 10);  // style sheets don't support padding for dialogs
    setStyleSheet(AppConfig::style(STYLE));
}

/// Draws the background and border, because Qt ignores those in the style sheet if the window is translucent.
void CustomMessageBox::paintEvent(QPaintEvent*) {
    QStyleOption panel;
    panel.initFrom(this);
    QPainter painter(this);
    style()->drawPrimitive(QStyle::PE_Widget, &panel, &painter, this);
}

void CustomMessageBox::showEvent(QShowEvent* event) {
    for (const QString& name : {u"qt_msgbox_label"_s, u"qt_msgbox_informativelabel"_s})
        if (auto* const label = findChild<QLabel*>(name)) DialogText(label->text()).show_in(*label);
    // Makes each button at least as wide as its text. Otherwise, the layout might shrink it to the minimum width in the
    // style sheet.
    for (QAbstractButton* const button : buttons()) {
        button->ensurePolished();
        button->setMinimumWidth(button->sizeHint().width());
    }
    if (iconPixmap().isNull()) remove_indent(layout());
    QMessageBox::showEvent(event);
}
