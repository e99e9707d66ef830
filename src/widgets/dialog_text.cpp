#include "widgets/dialog_text.h"

#include "foundation/text.h"

#include <QLabel>

using namespace Qt::StringLiterals;

namespace {

/// One pass over the pattern: a value that itself holds "%1" stays as it is.
QString filled(const QString& pattern, const QStringList& values) {
    QString result;
    for (qsizetype at = 0; at < pattern.size(); ++at) {
        const int digit = at + 1 < pattern.size() ? pattern[at + 1].digitValue() : -1;
        if (pattern[at] != u'%' || digit < 1 || digit > values.size()) {
            result += pattern[at];
            continue;
        }
        result += text::escape_markup(values[digit - 1]).replace(u'\n', QLatin1StringView("<br>"));
        ++at;
    }
    return result;
}

}  // namespace

DialogText DialogText::markup(const QString& pattern, const QStringList& values) {
    DialogText result(filled(pattern, values));
    result.is_markup_ = true;
    return result;
}

bool DialogText::is_long() const {
    const qsizetype lines = text_.count(is_markup_ ? u"<br>"_s : u"\n"_s);
    return lines > 10 || text_.size() > 600;
}

void DialogText::show_in(QLabel& label) const {
    label.setTextFormat(is_markup_ ? Qt::RichText : Qt::PlainText);
    label.setText(text_);
}
