/*
 * Drives an AnalyticsPage from the outside: a test stores log lines in a settings file, shows the
 * page and reads the figures or the table back. The page picks up the log when it is shown or
 * restored, so the lines are stored before that. Layout and keyboard scrolling are checked at
 * several widths, because the table stands beside the other content on a wide page and below it on
 * a narrow one.
 */
#include "dashboard/analytics_page.h"
#include "support/control.h"
#include "support/shown.h"

#include <gtest/gtest.h>

#include <QAccessible>
#include <QLabel>
#include <QScrollArea>
#include <QScrollBar>
#include <QSettings>
#include <QTableWidget>
#include <QTemporaryDir>

using namespace Qt::StringLiterals;

namespace {

class AnalyticsPageTest : public testing::Test {
protected:
    void store(const QStringList& log) { settings.setValue(u"ANALYTICS_SUBMISSION_LOG"_s, log); }

    /// Returns the titles and values of all figures as a screen reader reads them.
    QStringList accessible_figures() const {
        QStringList names;
        for (const QFrame* const card : page.findChildren<QFrame*>(u"KpiCard"_s))
            for (QLabel* const label : card->findChildren<QLabel*>())
                names.append(QAccessible::queryAccessibleInterface(label)->text(QAccessible::Name));
        names.removeAll(QString());  // icons have no accessible name
        return names;
    }

    // The order of these members matters: the settings file lies in the folder, the page uses the
    // settings, and the table is found inside the page.
    QTemporaryDir folder;
    QSettings settings{folder.filePath(u"settings.conf"_s), QSettings::IniFormat};
    AnalyticsPage page{settings};
    QTableWidget& table = *page.findChild<QTableWidget*>();
};

}  // namespace

TEST_F(AnalyticsPageTest, ShowsLatestSubmissionsFirst) {
    show_active(page);
    EXPECT_EQ(table.rowCount(), 0);
    page.hide();
    QStringList log;
    // Pads the seconds to two digits, so the log runs from 09:05:00 to 09:05:59 and its last line
    // must come first in the table.
    for (int i = 0; i < 60; ++i) log.append(u"2024-03-07T09:05:%1,Publish,1,EDIT"_s.arg(i, 2, 10, QLatin1Char('0')));
    store(log);
    show_active(page);
    ASSERT_EQ(table.rowCount(), 50);
    QStringList first;
    for (int column = 0; column < 4; ++column) first.append(table.item(0, column)->text());
    EXPECT_EQ(first, (QStringList{u"2024-03-07"_s, u"09:05:59"_s, u"Publish"_s, u"Edit"_s}));
}

TEST_F(AnalyticsPageTest, UpdatesFiguresWheneverShown) {
    show_active(page);
    auto& month = control(page, u"Month"_s);
    QTest::mouseClick(&month, Qt::LeftButton);

    // Restoring the minimized page must update the figures, but it starts no new visit: the chosen
    // month stays checked.
    page.showMinimized();
    store({u"2024-03-07T09:05:00,Publish,3,EDIT"_s, u"2024-03-07T09:06:00,Save Draft,1,CREATE"_s});
    page.showNormal();
    const QStringList expected{
        u"Total Submissions"_s, u"4"_s, u"Published"_s, u"3"_s, u"Drafts"_s, u"1"_s, u"Today"_s, u"0"_s,
        u"Edit Mode Runs"_s,    u"3"_s};
    EXPECT_TRUE(wait_for([&] { return accessible_figures() == expected; }))
        << accessible_figures().join(u'|').toStdString();
    EXPECT_TRUE(month.isChecked());
    page.hide();
    page.show();
    EXPECT_FALSE(month.isChecked()) << "each visit starts with the day";
}

TEST_F(AnalyticsPageTest, FitsWidthAndScrollsAsWhole) {
    store({u"2024-03-07T09:05:00,Publish,50,EDIT"_s});
    for (const int width : {1350, 1000, 540}) {
        page.resize(width, 560);
        show_active(page);
        const auto& area = *page.findChild<QScrollArea*>();
        EXPECT_LE(area.widget()->width(), area.viewport()->width()) << width;
        // A left edge in the left half of the page means that the table has moved below the other
        // content.
        const bool is_below = table.mapTo(&page, QPoint()).x() < width / 2;
        EXPECT_EQ(is_below, width < 1050);
        // Beside the other content the table scrolls by itself; below it, the table shows its rows
        // in full and the page scrolls.
        EXPECT_EQ(table.verticalScrollBar()->maximum() > 0, !is_below) << width;
        page.hide();
    }
}

TEST_F(AnalyticsPageTest, ArrowKeysScrollToCurrentRow) {
    store({u"2024-03-07T09:05:00,Publish,50,EDIT"_s});
    for (const int width : {1350, 540}) {
        page.resize(width, 560);
        show_active(page);
        table.setFocus();
        table.setCurrentCell(0, 0);
        for (int row = 1; row < 40; ++row) QTest::keyClick(&table, Qt::Key_Down);
        const auto is_in_view = [this] {
            const QRect row = table.visualItemRect(table.currentItem());
            // The visible region is also clipped by the scroll area around the table, so this
            // notices a row that the page itself has scrolled out of view.
            return table.viewport()->visibleRegion().contains(row.center());
        };
        EXPECT_EQ(table.currentRow(), 39);
        EXPECT_TRUE(wait_for(is_in_view)) << width;
        page.hide();
    }
}
