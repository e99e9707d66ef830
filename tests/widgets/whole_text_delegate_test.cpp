/*
 * Checks that a list shows a tooltip for an entry too long for its row and none for one that fits.
 */
#include "widgets/whole_text_delegate.h"
#include "support/shown.h"

#include <QHelpEvent>
#include <QListWidget>
#include <QToolTip>

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;

TEST(WholeTextDelegateTest, TellsWhatDoesNotFitAndNothingElse) {
    // Contains "&" and tags, so the tooltip must escape the name to show it literally instead of
    // making "hoodies" bold.
    const QString name = u"All shirts & <b>hoodies</b> of the summer"_s;
    QListWidget list;
    list.setItemDelegate(new WholeTextDelegate(&list));
    list.setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    list.addItems({name, u"Mugs"_s});
    list.resize(120, 100);
    show_active(list);
    const auto tip_of = [&](int row) {
        QToolTip::hideText();
        const QPoint place = list.visualItemRect(list.item(row)).center() - QPoint(30, 0);
        // Qt sends such an event when the pointer rests; sending it directly saves the wait.
        QHelpEvent pause(QEvent::ToolTip, place, list.viewport()->mapToGlobal(place));
        QCoreApplication::sendEvent(list.viewport(), &pause);
        return QToolTip::isVisible() ? QToolTip::text() : QString();
    };
    EXPECT_EQ(tip_of(1), QString());
    EXPECT_TRUE(tip_of(0).contains(name.toHtmlEscaped())) << tip_of(0).toStdString();
}
