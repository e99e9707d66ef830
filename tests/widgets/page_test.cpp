/*
 * Checks when a page counts as visited and what happens if its constructor throws. The first test
 * shows and switches a real page in a stacked widget, with a counter in the visit hook. The second
 * passes build functions to the placeholder helper, one that throws and one that succeeds.
 */
#include "widgets/page.h"
#include "widgets/placeholder_page.h"

#include <gtest/gtest.h>

#include <QLabel>
#include <QStackedWidget>
#include <QTest>

#include <memory>
#include <stdexcept>

using namespace Qt::StringLiterals;

namespace {

class CountingPage : public Page {
public:
    int visits = 0;

protected:
    void on_visited() override { ++visits; }
};

}  // namespace

TEST(PageTest, RestoringMinimizedWindowIsNoVisit) {
    QStackedWidget pages;
    auto* const page = new CountingPage;
    pages.addWidget(page);
    pages.addWidget(new QWidget);
    pages.show();
    EXPECT_EQ(page->visits, 1);

    // A spontaneous show event comes from the window system, as on restoring a window, unlike one
    // caused by show() or setCurrentIndex().
    QShowEvent restored;
    QSpontaneKeyEvent::setSpontaneous(&restored);
    qApp->notify(page, &restored);  // sendEvent() would reset the spontaneous flag
    EXPECT_EQ(page->visits, 1);

    pages.setCurrentIndex(1);
    pages.setCurrentIndex(0);
    EXPECT_EQ(page->visits, 2);
}

TEST(PageTest, IsReplacedByPlaceholderIfCreationFails) {
    QWidget window;
    struct DamagedPage : Page {
        explicit DamagedPage(QWidget* parent) : Page(parent) { throw std::runtime_error("out of order"); }
    };
    // The throw comes after the Page base is complete, so C++ destroys that base, which takes it
    // out of the window's children.
    const std::unique_ptr<Page> page(
        build_page_or_placeholder(u"Settings"_s, [&] { return new DamagedPage(&window); }));
    ASSERT_NE(page, nullptr);
    EXPECT_EQ(page->findChild<QLabel*>()->text(), u"Settings Unavailable"_s);
    EXPECT_TRUE(window.children().isEmpty()) << "the incomplete page must be deleted";

    auto* const working_page = new Page(&window);
    EXPECT_EQ(build_page_or_placeholder(u"Templates"_s, [&] { return working_page; }), working_page);
}
