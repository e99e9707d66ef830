/*
 * Checks that the delegate shows a tooltip for a list entry that is cut off, and none for one that
 * fits. The test sends help events to the viewport of a narrow list and reads the global QToolTip
 * afterwards.
 */
#include "widgets/full_text_tooltip_delegate.h"
#include "support/shown.h"

#include <QHelpEvent>
#include <QListWidget>
#include <QToolTip>

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;

TEST(FullTextTooltipDelegateTest, ShowsTooltipOnlyForShortenedTexts) {
    const QString name = u"All shirts & <b>hoodies</b> of the summer"_s;
    QListWidget list;
    list.setItemDelegate(new FullTextTooltipDelegate(&list));
    list.setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    list.addItems({name, u"Mugs"_s});
    list.resize(120, 100);
    show_active(list);
    const auto tooltip_of = [&](int row) {
        QToolTip::hideText();
        const QPoint position = list.visualItemRect(list.item(row)).center() - QPoint(30, 0);
        QHelpEvent tooltip_request(QEvent::ToolTip, position, list.viewport()->mapToGlobal(position));
        QCoreApplication::sendEvent(list.viewport(), &tooltip_request);
        return QToolTip::isVisible() ? QToolTip::text() : QString();
    };
    // The short entry comes first, so no tooltip of the long one can still be visible here.
    EXPECT_EQ(tooltip_of(1), QString());
    // The name contains markup characters, which must be escaped because tooltips can interpret
    // rich text.
    EXPECT_TRUE(tooltip_of(0).contains(name.toHtmlEscaped())) << tooltip_of(0).toStdString();
}
