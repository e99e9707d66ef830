#include "cards/field_editor.h"

#include "store/records/text_rules.h"
#include "widgets/style_property.h"
#include "widgets/text_fields.h"

#include <QSignalBlocker>

using namespace Qt::StringLiterals;

namespace {

QWidget* make_input(Field field) {
    if (field != Field::Description) return new CleanLineEdit;
    auto* const area = new PlainTextEdit;
    area->setTabChangesFocus(true);  // a listing must not contain tab characters
    return area;
}

}  // namespace

FieldEditor::FieldEditor(Field edited_field, QObject* parent)
    : QObject(parent), field(edited_field), input(make_input(edited_field)), counter(new QLabel) {
    counter->setObjectName(u"CharCounterLabel"_s);
    if (auto* const single = line())
        connect(single, &QLineEdit::textChanged, this, &FieldEditor::edited);
    else
        connect(area(), &QTextEdit::textChanged, this, [this] { emit edited(area()->toPlainText()); });
}

QLineEdit* FieldEditor::line() const { return qobject_cast<QLineEdit*>(input); }
QTextEdit* FieldEditor::area() const { return qobject_cast<QTextEdit*>(input); }

void FieldEditor::clear_undo_history() {
    const QSignalBlocker blocker(input);
    if (auto* const multi = area()) {
        multi->document()->clearUndoRedoStacks();
        return;
    }
    QLineEdit* const single = line();
    if (!single->isUndoAvailable() && !single->isRedoAvailable()) return;
    const int cursor = single->cursorPosition();
    single->setText(single->text());
    single->setCursorPosition(cursor);
}

void FieldEditor::show_text(const QString& text) {
    const QSignalBlocker blocker(input);
    if (auto* const single = line(); single && single->text() != text) {
        const int cursor = single->cursorPosition();
        single->setText(text);
        single->setCursorPosition(single->hasFocus() ? cursor : 0);
    } else if (auto* const multi = area(); multi && multi->toPlainText() != text) {
        const int position = multi->textCursor().position();
        multi->setPlainText(text);
        QTextCursor cursor = multi->textCursor();
        cursor.setPosition(std::min(position, static_cast<int>(multi->toPlainText().size())));
        multi->setTextCursor(cursor);
    }
    const bool is_error = text_rules::is_error(field, text);
    counter->setText(text_rules::counter_text(field, text));
    const QString valid_state = text.isEmpty() ? u"empty"_s : u"ok"_s;
    set_style_property(counter, "state", is_error ? u"error"_s : valid_state);
    set_style_property(input, "error", is_error);
    for (QWidget* const widget : {input, static_cast<QWidget*>(counter)})
        widget->setToolTip(text_rules::error_text(field, text));
}
