/*
 * Runs a DashboardPage against a local web server that answers requests for promotions and
 * pictures. A test sets the answer in promos and status, calls visit() to show the page afresh and
 * compares the tiles through tile_texts(). Requests and images take time, so changes in the tiles
 * are awaited with wait_for(). FakeUser records the links that clicks open.
 */
#include "dashboard/dashboard_page.h"
#include "dashboard/promo_tile.h"
#include "support/fake_user.h"
#include "support/local_server.h"
#include "support/shown.h"
#include "support/wait.h"

#include <gtest/gtest.h>

#include <QBuffer>
#include <QImage>
#include <QLabel>
#include <QPushButton>

using namespace Qt::StringLiterals;

namespace {

class DashboardTest : public testing::Test {
protected:
    DashboardTest() {
        // The handler reads status and promos at each request, so a test can change the answer
        // between visits.
        vendor.site.Get("/api/promo.php", [this](const httplib::Request&, httplib::Response& answer) {
            ++fetches;
            answer.status = status;
            answer.set_content(promos, "application/json");
        });
        add_picture("/image.png", {1000, 200});
        add_picture("/huge.png", {4000, 4000});  // compressed to a few kilobytes
        vendor.start();
        qputenv("VANTRELLE_VENDOR_URL", vendor.url({}).toUtf8());
    }

    void add_picture(const std::string& path, QSize size) {
        vendor.site.Get(path, [size](const httplib::Request&, httplib::Response& answer) {
            QBuffer png;
            QImage image(size, QImage::Format_Mono);
            image.fill(1);
            image.save(&png, "PNG");
            answer.set_content(png.data().toStdString(), "image/png");
        });
    }
    // Hides the page first so that showing it triggers a new request. It returns once the server
    // has counted the request, possibly before the answer is on screen, so callers must still wait
    // for changed tiles.
    void visit() {
        const int before = fetches;
        page.hide();
        page.resize(1000, 800);
        show_active(page);
        ASSERT_TRUE(wait_for([&] { return fetches > before; }));
    }
    /// Returns the texts of the four tiles; an image is represented by its size.
    QStringList tile_texts() const {
        // Labels come before buttons in the text of a tile, and a tile with neither gives an empty
        // string.
        QStringList texts;
        for (const PromoTile* const tile : page.findChildren<PromoTile*>()) {
            QStringList parts;
            for (const QLabel* const label : tile->findChildren<QLabel*>())
                parts.append(label->pixmap().isNull()
                                 ? label->text()
                                 : u"%1x%2"_s.arg(label->pixmap().width()).arg(label->pixmap().height()));
            for (const QPushButton* const button : tile->findChildren<QPushButton*>()) parts.append(button->text());
            texts.append(parts.join(u'|'));
        }
        return texts;
    }

    std::atomic<int> status = 200;
    std::atomic<int> fetches = 0;
    std::string promos;
    LocalServer vendor;
    FakeUser user;
    int uploads = 0;
    DashboardPage page{{.to_uploader = [this] { ++uploads; }, .to_templates = [] {}}};
};

}  // namespace

TEST_F(DashboardTest, ShowsPromotions) {
    const std::string image = vendor.url(u"/image.png"_s).toStdString();
    // Covers a full tile, an empty one, an image that the server doesn't have and a link that is
    // no web address. The first button lacks a label and gets "Click Here"; the fifth entry finds
    // no tile.
    promos =
        R"([{"text": "New & <b>better</b>", "image_url": ")" + image + R"(", "button": {"url": "https://a.b/c"}}, null,
                 {"image_url": ")" +
        vendor.url(u"/gone.png"_s).toStdString() + R"("}, {"button": {"label": "Run", "url": "file:///bin/sh"}}, 5])";
    visit();
    const QStringList expected{u"New & <b>better</b>|250x50|Click Here"_s, QString(), u"Image error"_s, u"Run"_s};
    EXPECT_TRUE(wait_for([&] { return tile_texts() == expected; })) << tile_texts().join(u" / "_s).toStdString();
    // A double click follows the single one, yet the pair must open the link just once.
    const auto double_click = [](QWidget* widget) {
        QTest::mouseClick(widget, Qt::LeftButton, {}, {5, 5});
        QTest::mouseDClick(widget, Qt::LeftButton, {}, {5, 5});
    };
    const QList<PromoTile*> all = page.findChildren<PromoTile*>();
    double_click(all[0]);
    double_click(all[3]);
    EXPECT_EQ(user.links, QList{QUrl(u"https://a.b/c"_s)}) << "a click anywhere opens the link, but only web addresses";
    double_click(all[0]->findChild<QPushButton*>());
    EXPECT_EQ(user.links.size(), 2);
    EXPECT_TRUE(all[1]->isHidden()) << "a tile without content is hidden";

    page.resize(540, 560);
    // The width now starts with 1, as in 150, where it was 250 before.
    EXPECT_TRUE(wait_for([&] { return tile_texts()[0].contains(u"|1"_s); })) << "the image shrinks with the tile";
    for (const QPushButton* const button : page.findChildren<QPushButton*>())
        EXPECT_GE(button->height(), button->sizeHint().height()) << button->text().toStdString();

    status = 500;
    visit();
    // visit() has widened the page again, so the image is back at 250x50 and the earlier
    // expectation holds.
    EXPECT_EQ(tile_texts(), expected) << "a failed request keeps the current promotions";
    status = 200;
    promos = "[]";
    visit();
    EXPECT_TRUE(wait_for([&] { return tile_texts().join(QString()).isEmpty(); }));
}

TEST_F(DashboardTest, ActionButtonsStayInPlaceWhenPromotionsLoad) {
    // An object instead of a list yields no promotions, so the first button found is the page's
    // own.
    promos = "{}";
    visit();
    QPushButton* const upload = page.findChildren<QPushButton*>()[0];
    QTest::mouseClick(upload, Qt::LeftButton);
    EXPECT_EQ(uploads, 1);

    const QPoint position = upload->mapTo(&page, QPoint());
    promos = R"([{"text": "New", "button": {"label": "First"}}, null, {"button": {"label": "Second"}}])";
    visit();
    // Two buttons belong to the page itself, and the first and third promotion add one each.
    ASSERT_TRUE(wait_for([&] { return page.findChildren<QPushButton*>().size() == 4; }));
    EXPECT_EQ(upload->mapTo(&page, QPoint()), position);

    upload->setFocus();
    QStringList order;
    // Reads the focused button before pressing Tab, so the first entry is the upload button
    // itself.
    for (int i = 0; i < 4; ++i) {
        order.append(static_cast<QPushButton*>(page.focusWidget())->text().trimmed());
        QTest::keyClick(page.focusWidget(), Qt::Key_Tab);
    }
    EXPECT_EQ(order, (QStringList{u"Start New Upload"_s, u"Manage Templates"_s, u"First"_s, u"Second"_s}));
}

// The file is small, but 4000 x 4000 pixels at four bytes each would take 64 MB once decoded. The
// tile must show a message instead.
TEST_F(DashboardTest, RejectsImageThatWouldFillMemory) {
    promos = R"([{"image_url": ")" + vendor.url(u"/huge.png"_s).toStdString() + R"("}])";
    visit();
    EXPECT_TRUE(wait_for([&] { return tile_texts()[0] == u"Image failed to load"; })) << tile_texts()[0].toStdString();
}
