#pragma once

#include "foundation/help_step.h"

#include <QList>
#include <QString>
#include <QStringList>

class QLabel;

/// Plain text or markup for a dialog. A QString is always plain text, so that texts from outside the program are shown
/// literally, including tags.
class DialogText {
public:
    DialogText() = default;
    DialogText(const QString& plain);  ///< truncates the text after 200 lines and adds the number of omitted lines

    /// Creates markup from a pattern in which %1, %2 ... stand for values. The values are escaped.
    static DialogText markup(const QString& pattern, const QStringList& values = {});

    /// Creates a numbered list with links that can be opened and copied.
    static DialogText steps(const QList<HelpStep>& steps);

    bool is_empty() const { return text_.isEmpty(); }
    bool is_long() const;  ///< whether the dialog must show the text in a scroll area
    void show_in(QLabel& label) const;

private:
    QString text_;
    bool is_markup_ = false;
    bool has_steps_ = false;
};
