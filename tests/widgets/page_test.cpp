#include "widgets/page.h"

#include <gtest/gtest.h>

#include <QStackedWidget>
#include <QTest>

namespace {

class CountingPage : public Page {
public:
    int visits = 0;

protected:
    void visited() override { ++visits; }
};

}  // namespace

TEST(PageTest, ComingBackFromMinimisedIsNoVisit) {
    QStackedWidget pages;
    auto* const page = new CountingPage;
    pages.addWidget(page);
    pages.addWidget(new QWidget);
    pages.show();
    EXPECT_EQ(page->visits, 1);

    QShowEvent back_on_screen;
    QSpontaneKeyEvent::setSpontaneous(&back_on_screen);
    qApp->notify(page, &back_on_screen);  // sendEvent() would take the mark away
    EXPECT_EQ(page->visits, 1);

    pages.setCurrentIndex(1);
    pages.setCurrentIndex(0);
    EXPECT_EQ(page->visits, 2);
}
