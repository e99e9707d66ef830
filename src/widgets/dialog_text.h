#pragma once

#include "foundation/help_step.h"

#include <QList>
#include <QString>
#include <QStringList>

class QLabel;

/// A text in a dialog that knows whether it is plain or markup. A QString becomes plain text, so whatever comes from
/// outside is shown as it is, tags included.
class DialogText {
public:
    DialogText() = default;
    DialogText(const QString& plain);  ///< of thousands of lines, the first ones and how many more there are

    /// Markup in which %1, %2 ... stand for values from outside: they are escaped here.
    static DialogText markup(const QString& pattern, const QStringList& values = {});

    /// A numbered list whose links open, and can be copied.
    static DialogText steps(const QList<HelpStep>& steps);

    bool is_empty() const { return text_.isEmpty(); }
    bool is_long() const;  ///< more than a dialog can show at once
    void show_in(QLabel& label) const;

private:
    QString text_;
    bool is_markup_ = false;
    bool has_steps_ = false;
};
