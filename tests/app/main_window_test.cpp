/*
 * Drives a real main window with simulated mouse and keyboard input and checks its geometry,
 * focus, layout and page selection. The fixture gives each test a new window at a known position
 * with the uploader page open, so expected rectangles can be written as plain numbers. Drags use
 * global coordinates, which stay valid while the window moves under the pointer. Where an effect
 * arrives later, such as a sidebar width or a list layout, the tests wait for it before they
 * measure.
 */
#include "app/main_window.h"
#include "app/pages.h"
#include "app/smart_sidebar.h"
#include "cards/card_widget.h"
#include "foundation/app_paths.h"
#include "foundation/icon_font.h"
#include "settings/settings_page.h"
#include "support/control.h"
#include "support/wait.h"
#include "uploader/card_list.h"
#include "uploader/uploader_page.h"
#include "uploader/uploader_toolbar.h"

#include <gtest/gtest.h>

#include <QApplication>
#include <QDialog>
#include <QLabel>
#include <QPushButton>
#include <QScrollBar>
#include <QStackedWidget>
#include <QTest>
#include <QToolTip>
#include <QWindow>

using namespace Qt::StringLiterals;

namespace {

/// Simulated mouse. Sends events to the native window, so that Qt finds the widget under the pointer as in real use.
class Mouse {
public:
    explicit Mouse(QWidget& window) : window_(window) {}

    void press(QPoint at) {
        at_ = at;
        QTest::mousePress(window_.windowHandle(), Qt::LeftButton, {}, local());
    }
    void move_by(QPoint distance) {
        // Changes the global position first, so the event carries the new place. A distance of
        // zero still sends a move event.
        at_ += distance;
        QTest::mouseMove(window_.windowHandle(), local());
    }
    void release() { QTest::mouseRelease(window_.windowHandle(), Qt::LeftButton, {}, local()); }
    // Sends two moves, so the window also has to handle an intermediate position. QPoint rounds
    // when divided, and the second move takes the remainder: {37, 21} becomes {19, 11} and {18,
    // 10}.
    void drag(QPoint from, QPoint distance) {
        press(from);
        move_by(distance / 2);
        move_by(distance - distance / 2);
        release();
    }

private:
    // Must be computed anew for each event. Once a drag has moved the window's top left corner,
    // the same global point has other local coordinates.
    QPoint local() const { return window_.mapFromGlobal(at_); }

    QWidget& window_;
    // Global pointer position. It survives between calls, so a test can press, move several times
    // and release later.
    QPoint at_;
};

class MainWindowTest : public testing::Test {
protected:
    static void SetUpTestSuite() { AppPaths::init_dirs(); }
    MainWindowTest() {
        // Comes before setGeometry, which never makes a widget smaller than its minimum size. It
        // also leaves room to shrink the window from 700 x 500.
        window.setMinimumSize(400, 300);
        window.setGeometry(START);
        window.show();
        EXPECT_TRUE(QTest::qWaitForWindowExposed(&window));
        window.show_page(UPLOADER_PAGE);
    }

    // Position and size in global coordinates. The right side lies at x = 800 and the bottom at y
    // = 580, which the expected results of the drags build on.
    static constexpr QRect START{100, 80, 700, 500};
    MainWindow window;
    Mouse mouse{window};
};

}  // namespace

TEST(WindowSizeTest, FitsScreen) {
    struct Case {
        QSize available, minimum, initial;
    };
    // On the large screen, 1320 x 1000 fits. At 1280 x 680 the screen limits the initial size in
    // both directions. At 800 x 600 the minimum also drops, to 750 x 550. The last screen is
    // exactly 1320 wide, so nothing is cut.
    for (const Case& screen :
         {Case{{1920, 1040}, {800, 600}, {1320, 1000}}, Case{{1280, 680}, {800, 600}, {1280, 680}},
          Case{{800, 600}, {750, 550}, {800, 600}}, Case{{1320, 1040}, {800, 600}, {1320, 1000}}}) {
        const WindowSize size = window_size_for(screen.available);
        EXPECT_EQ(size.minimum, screen.minimum);
        EXPECT_EQ(size.initial, screen.initial);
    }
}

TEST_F(MainWindowTest, ResizesAtEveryEdgeAndCorner) {
    struct Case {
        QPoint grip;  // start of the drag, relative to the window's top left corner
        // A dragged left or top edge changes position and size together. For the grip {5, 250}, x
        // grows from 100 to 160 and the width shrinks from 700 to 640, while the 40 pixels down
        // have no effect.
        QRect result;
        Qt::CursorShape cursor;
    };
    // Each drag moves the pointer 60 pixels to the right and 40 pixels down.
    for (const Case& edge : {Case{{5, 250}, {160, 80, 640, 500}, Qt::SizeHorCursor},
                             Case{{695, 250}, {100, 80, 760, 500}, Qt::SizeHorCursor},
                             Case{{350, 5}, {100, 120, 700, 460}, Qt::SizeVerCursor},
                             Case{{350, 495}, {100, 80, 700, 540}, Qt::SizeVerCursor},
                             Case{{5, 5}, {160, 120, 640, 460}, Qt::SizeFDiagCursor},
                             Case{{695, 495}, {100, 80, 760, 540}, Qt::SizeFDiagCursor},
                             Case{{695, 5}, {100, 120, 760, 460}, Qt::SizeBDiagCursor},
                             Case{{5, 495}, {160, 80, 640, 540}, Qt::SizeBDiagCursor}}) {
        window.setGeometry(START);
        // Moves without a button first, because the cursor has to announce the resize direction
        // before the user presses.
        QTest::mouseMove(window.windowHandle(), edge.grip);
        EXPECT_EQ(window.cursor().shape(), edge.cursor);
        mouse.drag(START.topLeft() + edge.grip, {60, 40});
        EXPECT_EQ(window.geometry(), edge.result);
    }
}

TEST_F(MainWindowTest, ResizesEvenIfPageHasControlsAtEdges) {
    QPushButton button(window.findChild<UploaderPage*>());
    // Larger than the window, so the button reaches the edges of the page wherever the page lies.
    button.resize(2000, 2000);
    button.show();
    mouse.drag(START.topLeft() + QPoint(697, 250), {60, 40});
    // The first drag changed only the width, so the bottom edge is still 500 pixels below the top
    // and this grip still hits it.
    mouse.drag(START.topLeft() + QPoint(350, 495), {60, 40});
    EXPECT_EQ(window.geometry(), START.adjusted(0, 0, 60, 40));
}

TEST_F(MainWindowTest, KeepsOppositeEdgeWhenDraggedBelowMinimumSize) {
    mouse.drag(START.topLeft() + QPoint(5, 5), {600, 600});
    // The right and bottom sides stay at 800 and 580. With the minimum size of 400 x 300, the top
    // left corner stops at 800 - 400 = 400 and 580 - 300 = 280.
    EXPECT_EQ(window.geometry(), QRect(400, 280, 400, 300));
    // Grips the bottom right corner, 5 pixels inside. The window already has its minimum size, so
    // neither its size nor its position may change.
    mouse.drag({795, 575}, {-300, -300});
    EXPECT_EQ(window.geometry(), QRect(400, 280, 400, 300));
}

TEST_F(MainWindowTest, StopsResizingWhenDialogReceivesRelease) {
    mouse.press(START.topLeft() + QPoint(350, 5));
    mouse.move_by({0, 20});
    QDialog dialog(&window);
    dialog.setModal(true);
    dialog.show();
    // Qt passes no mouse input to a window that a modal dialog blocks, so the main window doesn't
    // get this release and has to end the resize in another way.
    mouse.release();
    dialog.close();
    mouse.move_by({0, 10});
    // Only the 20 pixels before the dialog count. The 10 pixels after it would show up here if the
    // resize were still active.
    EXPECT_EQ(window.geometry(), START.adjusted(0, 20, 0, 0));
}

/// Dragging a resize margin must not scroll the list, or open, run or delete a listing.
TEST_F(MainWindowTest, KeepsListAwayFromResizeMargins) {
    window.resize(800, 600);
    const auto& list = *window.findChild<CardList*>();
    for (int cards = 0; cards < 4; ++cards)
        QTest::mouseClick(window.findChild<UploaderToolbar*>()->add_btn, Qt::LeftButton);
    // The list needs enough content to scroll, otherwise there is no scroll bar to test. The
    // layout may take a moment.
    ASSERT_TRUE(wait_for([&] { return list.verticalScrollBar()->maximum() > 0; }));
    const QScrollBar& bar = *list.verticalScrollBar();
    QTest::mouseMove(window.windowHandle(), bar.mapTo(&window, bar.rect().center()));
    EXPECT_EQ(bar.cursor().shape(), Qt::ArrowCursor);
    // Samples a row 10 pixels above the bottom, then a column 5 pixels from the right side. No
    // widget of the list may be found there.
    for (int x = 0; x < window.width(); x += 5)
        EXPECT_FALSE(list.isAncestorOf(window.childAt(x, window.height() - 10)));
    for (int y = 0; y < window.height(); y += 5) EXPECT_FALSE(list.isAncestorOf(window.childAt(window.width() - 5, y)));
}

TEST_F(MainWindowTest, ShowsWholeListingInSmallWindow) {
    const auto& list = *window.findChild<CardList*>();
    const QWidget& delete_selected = *window.findChild<ListControls*>()->delete_selected_btn;
    // Packs the y position and the height into one QPoint, so that one comparison covers both.
    const auto list_position_and_height = [&] { return QPoint(list.mapTo(&window, QPoint()).y(), list.height()); };
    CardRecord record;
    record.image_path = "/art.png";
    const QList<Card*> cards = window.context().deck.add_new_cards(-1, QList<CardRecord>(30, record));
    for (const QSize size : {QSize(800, 600), QSize(960, 540)}) {
        window.resize(size);
        // Each round ends by toggling the sidebar. Two rounds therefore test both sidebar states
        // and leave the original one for the next window size.
        for (int toggle_count = 0; toggle_count < 2; ++toggle_count) {
            EXPECT_TRUE(wait_for([&] {
                // The list may not have created the widget yet, so null means keep waiting. The
                // height has to settle above 200 pixels and still fit into the viewport.
                const CardWidget* const first = list.widget_of(*cards[0]);
                return first && first->height() > 200 && first->height() <= list.viewport()->height();
            })) << size.width();
            const QPoint expected = list_position_and_height();
            for (Card* const card : cards) card->set_selected(true);
            ASSERT_TRUE(wait_for([&] { return delete_selected.isVisible(); }));
            // Lets pending layout changes take effect. Without this, a list that is about to move
            // could still be measured at its old place.
            QCoreApplication::processEvents();
            EXPECT_EQ(list_position_and_height(), expected) << "selecting a listing must not move the list";
            for (Card* const card : cards) card->set_selected(false);
            // The next round takes its reference position without a selection, so the button must
            // be gone first.
            ASSERT_TRUE(wait_for([&] { return !delete_selected.isVisible(); }));
            click(window, "Collapse or expand the sidebar");
        }
    }
}

/// A screen with 1280 x 800 pixels and a scale of 200% has room for 640 x 400.
TEST_F(MainWindowTest, ControlsAreCompleteOnSmallScreenWithLargeScale) {
    window.resize(640, 400);
    window.show_page(DASHBOARD_PAGE);
    // Starts as a null rectangle, which intersects nothing, so the first button passes. Each later
    // button is compared with the one before it.
    QRect previous;
    for (const auto* const nav : window.findChildren<QPushButton*>("NavButton")) {
        const QRect area(nav->mapTo(&window, QPoint()), nav->size());
        EXPECT_FALSE(area.intersects(previous)) << nav->accessibleName().toStdString();
        EXPECT_GE(area.height(), nav->findChild<QLabel*>("NavButtonText")->sizeHint().height());
        EXPECT_LE(area.bottom(), window.height());
        previous = area;
    }
    for (const char* const name : {"Start New Upload", "Manage Templates"}) {
        const QWidget& button = control(window, name);
        EXPECT_GE(button.width(), button.sizeHint().width()) << name;
    }
}

TEST_F(MainWindowTest, KeepsScrollBarsReachable) {
    window.resize(800, 600);
    const auto& sidebar = *window.findChild<SmartSidebar*>();
    const auto& pages = *window.findChild<QStackedWidget*>();
    int visible_bars = 0;
    for (int index = DASHBOARD_PAGE; index <= SETTINGS_PAGE; ++index) {
        window.show_page(index);
        // The page decides whether the sidebar is expanded, and its width may follow later.
        // Corners measured before it settles would be wrong.
        ASSERT_TRUE(wait_for([&] { return sidebar.width() == (sidebar.is_expanded() ? 250 : 80); }));
        for (const QScrollBar* const bar : pages.currentWidget()->findChildren<QScrollBar*>()) {
            if (bar->visibleRegion().isEmpty()) continue;
            // The bottom right corner is the visible point of the bar that is closest to the
            // window's resize margins.
            const QPoint corner = bar->mapTo(&window, bar->visibleRegion().boundingRect().bottomRight());
            // childAt returns the topmost child, so this fails if another widget covers the
            // corner.
            EXPECT_EQ(window.childAt(corner), bar) << "page " << index;
            EXPECT_LE(corner.y(), window.height() - 10) << "page " << index;
            ++visible_bars;
        }
    }
    // Bars that aren't visible are skipped above, so without this count the test could pass
    // without checking a single bar.
    EXPECT_GE(visible_bars, 2) << "Analytics and Settings";
}

TEST_F(MainWindowTest, MovesWhenTitleBarOrEmptyPageAreaIsDragged) {
    for (const QPoint grip : {QPoint(300, 20), QPoint(500, 300)}) {
        window.setGeometry(START);
        mouse.drag(START.topLeft() + grip, {37, 21});
        // The window has moved, so the grip is taken from its current position. Together the drags
        // give 37 - 10 = 27 and 21 + 4 = 25.
        mouse.drag(window.pos() + grip, {-10, 4});
        EXPECT_EQ(window.geometry(), START.translated(27, 25));
    }
}

TEST_F(MainWindowTest, MaximizesAndRestoresByButtonAndDoubleClick) {
    auto& maximize_button = control(window, "Maximize");
    QTest::mouseClick(&maximize_button, Qt::LeftButton);
    EXPECT_TRUE(window.isMaximized());
    EXPECT_EQ(maximize_button.text(), IconFont::text(u"fa5s.window-restore"_s));
    QTest::mouseDClick(window.windowHandle(), Qt::LeftButton, {}, {300, 20});
    EXPECT_FALSE(window.isMaximized());
    EXPECT_EQ(maximize_button.text(), IconFont::text(u"fa5s.window-maximize"_s));
    window.setWindowState(Qt::WindowMaximized);  // simulates the window manager maximizing the window
    // No button was clicked this time, so the icon has to follow the window state and not the
    // click.
    EXPECT_EQ(maximize_button.text(), IconFont::text(u"fa5s.window-restore"_s));
    click(window, "Minimize");
    EXPECT_TRUE(window.isMinimized());
}

TEST_F(MainWindowTest, RestoresWhenTitleBarIsDragged) {
    window.showMaximized();
    // Maximizing can take effect later. The grip below is computed from the position, so the
    // position must have changed first.
    ASSERT_TRUE(wait_for([this] { return window.pos() != START.topLeft(); }));
    const QPoint grip = window.pos() + QPoint(300, 5);
    mouse.press(grip);
    mouse.move_by({2, 2});
    EXPECT_TRUE(window.isMaximized()) << "a tiny movement is not a drag";
    mouse.move_by({40, 60});
    EXPECT_FALSE(window.isMaximized());
    // The restored window is smaller and must appear under the pointer, which is now 2 + 40 and 2
    // + 60 pixels from the grip. Otherwise the user would lose hold of it.
    EXPECT_TRUE(window.geometry().contains(grip + QPoint(42, 62)));
    mouse.release();
}

TEST_F(MainWindowTest, SpaceDoesNotPressTitleBarButton) {
    ASSERT_TRUE(QTest::qWaitForWindowActive(&window, 60000));
    // Space presses the button that has the focus. The key goes to the window, so this also covers
    // the focus a newly shown window starts with.
    QTest::keyClick(window.windowHandle(), Qt::Key_Space);
    EXPECT_FALSE(window.isMinimized());
}

TEST_F(MainWindowTest, StaysOpenWhenDoubleClickEndsOnCloseButton) {
    auto& close = control(window, "Close");
    const QPointF center = close.rect().center();
    // Sends only the second press of a double click, as if the first had landed elsewhere. By
    // default Qt widgets treat it like a normal press, so the release would click the button.
    QMouseEvent second_press(QEvent::MouseButtonDblClick, center, close.mapToGlobal(center), Qt::LeftButton,
                             Qt::LeftButton, {});
    QCoreApplication::sendEvent(&close, &second_press);
    QTest::mouseRelease(&close, Qt::LeftButton);
    EXPECT_TRUE(window.isVisible());
}

/// Only listings near the visible area have controls, so the list must create and show the control that gets the focus.
TEST_F(MainWindowTest, ShiftTabReachesLastControlAndTabFirst) {
    auto& list = *window.findChild<CardList*>();
    window.context().deck.add_new_cards(-1, QList<CardRecord>(30));
    ASSERT_TRUE(wait_for([&] { return list.isVisible(); }));
    QTest::keyClick(&window, Qt::Key_Tab);  // the program shows focus frames only after keyboard input
    const auto enter_with_shift_tab = [&](const QString& page) {
        click(window, page);
        // Shift+Tab from this button must go backwards to the last control of the page, which can
        // lie far outside the visible area. A visible region that isn't empty proves that the
        // control was scrolled into view.
        control(window, "Collapse or expand the sidebar").setFocus();
        QTest::keyClick(window.focusWidget(), Qt::Key_Backtab);
        return wait_for([&] { return !window.focusWidget()->visibleRegion().isEmpty(); }, 10);
    };
    EXPECT_TRUE(enter_with_shift_tab("Templates"));
    EXPECT_TRUE(enter_with_shift_tab("Uploader"));
    const auto focused_card_number = [&] {
        for (Card* const card : window.context().deck.cards())
            if (const auto* const widget = list.widget_of(*card); widget && widget->has_focus()) return card->number();
        // Zero stands for no focused card. The expected numbers are 1 and 30.
        return 0;
    };
    EXPECT_EQ(focused_card_number(), 30);
    EXPECT_EQ(window.focusWidget()->accessibleName(), "Title");
    // The reason tells the list that the focus arrives by Tab, so it must hand it on to the first
    // control of the first card.
    list.setFocus(Qt::TabFocusReason);
    EXPECT_EQ(focused_card_number(), 1);
    EXPECT_EQ(window.focusWidget()->accessibleName(), "Select this listing");
    EXPECT_FALSE(window.focusWidget()->visibleRegion().isEmpty());
    QTest::keyClick(window.focusWidget(), Qt::Key_Backtab);
    // The list itself must not keep the focus either, or Shift+Tab would be trapped in it.
    EXPECT_FALSE(list.isAncestorOf(window.focusWidget()) || list.hasFocus());
}

TEST_F(MainWindowTest, ShowsNoFocusFrameAfterClick) {
    ASSERT_TRUE(QTest::qWaitForWindowActive(&window, 60000));
    auto& button = control(window, "Uploader");
    const auto image_after_click = [&] {
        // A drag without distance is a click through the native window, with two moves that lead
        // nowhere.
        mouse.drag(button.mapToGlobal(button.rect().center()), {});
        EXPECT_TRUE(button.hasFocus());
        return button.grab().toImage();
    };
    const QImage before_tab = image_after_click();
    QTest::keyClick(&button, Qt::Key_Tab);
    EXPECT_FALSE(button.hasFocus());
    // Tab has turned on keyboard focus frames in between. The click must turn them off again, so
    // both images have to be identical.
    EXPECT_EQ(image_after_click(), before_tab);
}

TEST_F(MainWindowTest, TooltipsFitTheirText) {
    const QString text = "Switch to German";
    QToolTip::showText(window.pos(), text, &control(window, "Uploader"));
    const QWidget* tip = nullptr;
    // Qt offers no public access to the tooltip widget, so it is found by its class name among the
    // top-level widgets.
    for (const QWidget* const widget : QApplication::topLevelWidgets())
        if (widget->inherits("QTipLabel")) tip = widget;
    ASSERT_TRUE(tip);
    // The tooltip may be 18 to 26 pixels wider than the text, and 10 to 18 pixels higher than one
    // line.
    EXPECT_NEAR(tip->width(), tip->fontMetrics().horizontalAdvance(text) + 22, 4);
    EXPECT_NEAR(tip->height(), tip->fontMetrics().height() + 14, 4);
}

TEST_F(MainWindowTest, ShowsClickedPage) {
    const auto& sidebar = *window.findChild<SmartSidebar*>();
    const auto& uploader = *window.findChild<UploaderPage*>();
    const auto& settings = *window.findChild<SettingsPage*>();
    EXPECT_TRUE(uploader.isVisible());
    // Settings comes first because the uploader page is already open, so each click really changes
    // the page.
    for (const QString& page : {u"Settings"_s, u"Uploader"_s}) {
        click(window, page);
        const bool is_uploader = page == "Uploader";
        EXPECT_EQ(uploader.isVisible(), is_uploader);
        EXPECT_EQ(settings.isVisible(), !is_uploader);
        for (const auto* const nav : sidebar.findChildren<QPushButton*>("NavButton"))
            EXPECT_EQ(nav->property("active").toBool(), nav->accessibleName() == page);
        EXPECT_EQ(sidebar.is_expanded(), !is_uploader);
        EXPECT_TRUE(wait_for([&] { return sidebar.width() == (is_uploader ? 80 : 250); }));
    }
}

TEST_F(MainWindowTest, OffersAllPages) {
    QStringList offered;
    for (const auto* const nav : window.findChildren<QPushButton*>("NavButton"))
        if (nav->isVisible()) offered.append(nav->accessibleName());
    // Compares the order too, not just the names.
    EXPECT_EQ(offered, QStringList({"Dashboard", "Uploader", "Templates", "Analytics", "Automation Log", "Settings"}));
}

TEST_F(MainWindowTest, CollapsesSidebarAgainForUploader) {
    const auto& sidebar = *window.findChild<SmartSidebar*>();
    const auto* const caption = control(window, "Uploader").findChild<QLabel*>("NavButtonText");
    click(window, "Uploader");
    EXPECT_FALSE(caption->isVisible());
    click(window, "Collapse or expand the sidebar");
    EXPECT_TRUE(sidebar.is_expanded());
    EXPECT_TRUE(caption->isVisible());
    // The uploader page is already open. The click must still collapse the sidebar that the user
    // expanded by hand.
    click(window, "Uploader");
    EXPECT_FALSE(sidebar.is_expanded());
}
