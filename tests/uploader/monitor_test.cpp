/*
 * Runs a queue with scripted workers and checks the monitor window that displays it: the rows and
 * counts, the remove buttons, and when and where the window appears. The dialog is looked up among
 * the children of the main window and doesn't exist until Run All or show_queue_monitor opens it.
 * Cell texts and labels are read back as plain strings, so the tests compare what a user sees. The
 * table follows the queue with a delay, so most checks of its rows wait first.
 */
#include "queue/queue_harness.h"
#include "support/control.h"
#include "support/find.h"
#include "uploader/queue_monitor.h"

#include <QLabel>
#include <QPushButton>
#include <QScreen>
#include <QScrollBar>
#include <QTableView>
#include <QTest>

using testing::ElementsAre;

class QueueMonitorTest : public QueueTest {
protected:
    // Null until the monitor has been opened for the first time. The helpers below dereference it,
    // so they can be used only after that.
    QueueMonitorDialog* dialog() const { return window.findChild<QueueMonitorDialog*>(); }
    QTableView& table() const { return find<QTableView>(*dialog(), "QueueMonitorTable"); }
    QString text(int row, int column) const { return table().model()->index(row, column).data().toString(); }
    QStringList column(int number) const {
        QStringList texts;
        for (int row = 0; row < table().model()->rowCount(); ++row) texts.append(text(row, number));
        return texts;
    }
    QStringList row(int number) const {
        QStringList texts;
        for (int column = 0; column < table().model()->columnCount(); ++column) texts.append(text(number, column));
        return texts;
    }
    // Null if the row has no button, either because its card is running or because the row hasn't
    // come into view yet.
    QPushButton* remove_button(int row) const {
        return qobject_cast<QPushButton*>(table().indexWidget(table().model()->index(row, QueueModel::Action)));
    }
    // Labels without text are left out, so a count such as "Cancelled" is part of the summary only
    // when the dialog shows it.
    QString summary() const {
        QStringList texts;
        for (const QLabel* label : dialog()->findChildren<QLabel*>())
            if (label->objectName().endsWith(u"Count") && !label->text().isEmpty()) texts.append(label->text());
        return texts.join(u", "_s);
    }
    void run_all() {
        harness.run_all();
        harness.worker(1);
    }
    /// Drags the monitor window by its title, 20 pixels to the right and 10 down.
    void drag(Qt::MouseButton button = Qt::LeftButton) const {
        QWidget& title = find<QWidget>(*dialog(), "QueueDialogTitle");
        QTest::mousePress(&title, button, {}, {5, 5});
        // Built by hand so that the event says which button is held down during the move. From (5,
        // 5) to (25, 15) is 20 pixels to the right and 10 down.
        QMouseEvent move(QEvent::MouseMove, QPointF(25, 15), title.mapToGlobal(QPointF(25, 15)), Qt::NoButton, button,
                         {});
        QCoreApplication::sendEvent(&title, &move);
        // The window has followed the pointer by now, so the pointer is over the same spot of the
        // title as at the start.
        QTest::mouseRelease(&title, button, {}, {5, 5});
    }

    // Declared before its child, the toolbar. Members are destroyed in reverse order, so the
    // toolbar detaches itself first and the window doesn't try to delete it.
    QWidget window;
    QWidget toolbar{&window};
    QueueMonitor monitor{harness.queue, &window, toolbar};
};

TEST_F(QueueMonitorTest, OpensWithRunAllAndShowsTheQueue) {
    // The spaces around the title must not appear in the table.
    harness.add_card(u"us_de"_s).set_text(0, Field::Title, u"  Summer Tee "_s);
    // Texts in a second language add "DE" to the marketplaces of this card. The next card has a
    // design ID, so it is listed as "Edit" and without marketplaces.
    harness.card(1).set_text(language_index(u"de"), Field::Brand, u"Marke"_s);
    harness.card(1).set_text(language_index(u"de"), Field::Title, u"Sommer"_s);
    harness.add_card().apply_design_id(u"DESIGN1"_s);
    harness.add_card();
    EXPECT_EQ(dialog(), nullptr);
    run_all();
    ASSERT_TRUE(dialog()->isVisible());
    ASSERT_TRUE(wait_for([this] { return text(0, 0) == u"Now"; }));
    EXPECT_EQ(row(0), (QStringList{u"Now"_s, u"#1 • Summer Tee"_s, u"New"_s, u"US, DE"_s, u"In progress"_s, u"—"_s}));
    EXPECT_EQ(row(1), (QStringList{u"1"_s, u"#2 • Title 2"_s, u"Edit"_s, u"—"_s, u"Queued"_s, u""_s}));
    EXPECT_EQ(summary(), u"Total: 3, Success: 0, Failed: 0, Listings Left: 3");

    harness.worker(1).succeed();
    harness.worker(2).fail(u"Something broke."_s);
    harness.worker(3);
    // The succeeded and the failed card both leave the table, so only the running one remains.
    // They still count in the total.
    ASSERT_TRUE(wait_for([this] { return column(0) == QStringList{u"Now"_s}; }));
    EXPECT_EQ(summary(), u"Total: 3, Success: 1, Failed: 1, Listings Left: 1");
    harness.worker(3).succeed();
    ASSERT_TRUE(wait_for([this] { return !table().isVisible(); }));
    EXPECT_TRUE(find<QLabel>(*dialog(), "QueueDialogEmptyState").isVisible());
}

/// The toolbar has the buttons that pause and cancel the queue.
TEST_F(QueueMonitorTest, LeavesToolbarFreeInSmallWindow) {
    toolbar.setGeometry(0, 40, 800, 65);
    window.setGeometry(0, 0, 800, 500);
    window.show();
    monitor.show_queue_monitor();
    // The toolbar ends at 40 + 65 = 105. A dialog 420 high that starts there ends at 525, below
    // the window's height of 500, and must not be shrunk or moved up over the toolbar.
    EXPECT_EQ(dialog()->size(), QSize(700, 420)) << "it may extend below the main window";
    EXPECT_EQ(dialog()->y(), toolbar.mapToGlobal(QPoint(0, toolbar.height())).y());
}

TEST_F(QueueMonitorTest, OpensWithinScreen) {
    const QRect screen = window.screen()->availableGeometry();
    // At these places, a dialog positioned by the main window alone could lie partly off the
    // screen. At x = -500, for example, the window covers only -500 to 300.
    for (const QPoint corner : {QPoint(-500, 0), QPoint(500, 0), QPoint(0, 600), QPoint(0, 780), QPoint(-300, -300)}) {
        SCOPED_TRACE(testing::Message() << corner.x() << ", " << corner.y());
        // Each round has its own window and monitor, so no position is carried over from the round
        // before.
        QWidget main_window;
        QWidget buttons(&main_window);
        buttons.setGeometry(0, 40, 800, 65);
        main_window.setGeometry({corner, QSize(800, 600)});
        main_window.show();
        QueueMonitor opened(harness.queue, &main_window, buttons);
        opened.show_queue_monitor();
        auto& shown = *main_window.findChild<QueueMonitorDialog*>();
        EXPECT_EQ(shown.size(), QSize(700, 420));
        EXPECT_TRUE(screen.contains(shown.geometry()));
        shown.close();
        // Moves the closed dialog to the corner, so that opening it again has to correct the
        // position once more.
        shown.move(corner);
        opened.show_queue_monitor();
        EXPECT_TRUE(screen.contains(shown.geometry())) << "the user had moved it";
    }
}

TEST_F(QueueMonitorTest, StaysWhereUserHasPutIt) {
    harness.add_card();
    window.setGeometry(0, 0, 800, 700);
    window.show();
    run_all();
    // Calculated before the drag, with the same 20 and 10 pixels by which drag moves the window.
    const QRect place = dialog()->geometry().translated(20, 10);
    drag();
    window.setGeometry(-300, 0, 800, 600);
    // Lets the dialog react to the main window's move, if it does at all, before its position is
    // checked.
    QCoreApplication::processEvents();
    EXPECT_EQ(dialog()->geometry(), place) << "the main window was moved partly outside the screen";
    click(*dialog(), u"Close"_s);
    monitor.show_queue_monitor();
    EXPECT_EQ(dialog()->geometry(), place);
    // Cancelling everything closes the dialog in another way than its button does, and this must
    // not reset its position either.
    harness.queue.on_cancel_all_clicked();
    monitor.show_queue_monitor();
    EXPECT_EQ(dialog()->geometry(), place);
}

TEST_F(QueueMonitorTest, IsHiddenWhileAnotherPageIsOpen) {
    harness.add_card();
    window.show();
    run_all();
    // Hiding the main window stands for switching to another page. The dialog has to disappear
    // with it and return with it.
    window.hide();
    EXPECT_FALSE(dialog()->isVisible());
    window.show();
    EXPECT_TRUE(dialog()->isVisible());
    dialog()->close();
    window.hide();
    window.show();
    EXPECT_FALSE(dialog()->isVisible());  // stays closed, because the user had closed it
}

TEST_F(QueueMonitorTest, RemovesWaitingCardsButNotTheRunningOne) {
    for (int i = 0; i < 4; ++i) harness.add_card();
    run_all();
    ASSERT_TRUE(wait_for([this] { return text(0, 0) == u"Now"; }));
    EXPECT_EQ(remove_button(0), nullptr);
    // Row 2 is the third card, because the running card occupies row 0.
    QTest::mouseClick(remove_button(2), Qt::LeftButton);
    EXPECT_EQ(column(QueueModel::Listing), (QStringList{u"#1 • Title 1"_s, u"#2 • Title 2"_s, u"#4 • Title 4"_s}));
    EXPECT_EQ(harness.statuses()[2], u"Cancelled");
    // The removed card stays in the total and moves from the listings left to the cancelled ones:
    // 3 + 1 = 4.
    EXPECT_EQ(summary(), u"Total: 4, Success: 0, Failed: 0, Cancelled: 1, Listings Left: 3");

    // Simulates a late click on the first card's Remove button. The card's run has started in the meantime, and the
    // click must not cancel it.
    emit dialog()->remove_requested(&harness.card(1));
    EXPECT_EQ(harness.workers[0]->cancels, 0);
}

TEST_F(QueueMonitorTest, CreatesRemoveButtonsWhenRowsComeIntoView) {
    for (int i = 0; i < 40; ++i) harness.add_card();
    run_all();
    ASSERT_TRUE(wait_for([this] { return text(0, 0) == u"Now" && remove_button(1); }));
    EXPECT_EQ(remove_button(39), nullptr);
    // Scrolling must create the buttons immediately, as the next check doesn't wait.
    table().verticalScrollBar()->setValue(table().verticalScrollBar()->maximum());
    ASSERT_NE(remove_button(39), nullptr);
    table().verticalScrollBar()->setValue(0);
    // A taller window brings rows into view without any scrolling, so resizing has to create
    // buttons, too.
    dialog()->resize(700, 2000);
    EXPECT_TRUE(wait_for([this] { return remove_button(30) != nullptr; }));
}

TEST_F(QueueMonitorTest, ClosesWhenEverythingIsCancelled) {
    harness.add_card();
    window.show();
    run_all();
    harness.queue.on_cancel_all_clicked();
    EXPECT_FALSE(dialog()->isVisible());
    // The user can still open the monitor when nothing is queued.
    monitor.show_queue_monitor();
    EXPECT_TRUE(dialog()->isVisible());
    // Now everything is cancelled while the page is hidden. The monitor would normally return with
    // the page, so cancelling has to call that off.
    window.hide();
    harness.queue.on_cancel_all_clicked();
    window.show();
    EXPECT_FALSE(dialog()->isVisible()) << "it must not reappear with the page";
}

TEST_F(QueueMonitorTest, CanBeDraggedAndRestoredFromMaximized) {
    monitor.show_queue_monitor();
    QueueMonitorDialog& shown = *dialog();
    shown.setGeometry(50, 60, 700, 420);
    // Only the left button drags the window, so this must leave it at (50, 60). The left button
    // then moves it to (50 + 20, 60 + 10).
    drag(Qt::RightButton);
    EXPECT_EQ(shown.pos(), QPoint(50, 60));
    drag(Qt::LeftButton);
    EXPECT_EQ(shown.pos(), QPoint(70, 70));

    QPushButton& size_button = find<QPushButton>(shown, "QueueDialogMaximizeButton");
    size_button.click();
    EXPECT_TRUE(shown.isMaximized());
    const QPoint corner = shown.pos();
    // A maximized window must not follow the pointer.
    drag(Qt::LeftButton);
    EXPECT_EQ(shown.pos(), corner);
    // Restoring leads back to the place after the drag, (70, 70), and not to the one set at the
    // start.
    size_button.click();
    EXPECT_EQ(shown.geometry(), QRect(70, 70, 700, 420));
}
