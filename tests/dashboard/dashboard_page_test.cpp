#include "dashboard/dashboard_page.h"
#include "dashboard/analytics_page.h"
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
#include <QSettings>
#include <QTableWidget>
#include <QTemporaryDir>

using namespace Qt::StringLiterals;

namespace {

class DashboardTest : public testing::Test {
protected:
    DashboardTest() {
        maker.site.Get("/api/promo.php", [this](const httplib::Request&, httplib::Response& answer) {
            ++fetches;
            answer.status = status;
            answer.set_content(promos, "application/json");
        });
        maker.site.Get("/image.png", [](const httplib::Request&, httplib::Response& answer) {
            QBuffer png;
            QImage image(1000, 200, QImage::Format_RGB32);
            image.fill(Qt::red);
            image.save(&png, "PNG");
            answer.set_content(png.data().toStdString(), "image/png");
        });
        maker.start();
        qputenv("VANTRELLE_MAKER_URL", maker.url({}).toUtf8());
    }

    void visit() {
        const int before = fetches;
        page.hide();
        page.resize(1000, 800);
        show_active(page);
        ASSERT_TRUE(wait_for([&] { return fetches > before; }));
    }
    /// What the four tiles say; a picture tells its size.
    QStringList tiles() const {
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
    LocalServer maker;
    FakeUser user;
    int uploads = 0;
    DashboardPage page{{.to_uploader = [this] { ++uploads; }, .to_templates = [] {}}};
};

}  // namespace

TEST_F(DashboardTest, ShowsThePromotionsOfTheDay) {
    const std::string image = maker.url(u"/image.png"_s).toStdString();
    promos = R"([{"text": "New & better", "image_url": ")" + image + R"(", "button": {"url": "https://a.b/c"}}, null,
                 {"image_url": ")" +
             maker.url(u"/gone.png"_s).toStdString() +
             R"("}, {"button": {"label": "Run", "url": "file:///bin/sh"}}, 5])";
    visit();
    const QStringList expected{u"New & better|250x50|Click Here"_s, QString(), u"Image error"_s, u"Run"_s};
    EXPECT_TRUE(wait_for([&] { return tiles() == expected; })) << tiles().join(u" / "_s).toStdString();
    QTest::mouseClick(page.findChildren<PromoTile*>()[0], Qt::LeftButton, {}, {5, 5});
    QTest::mouseClick(page.findChildren<PromoTile*>()[3], Qt::LeftButton, {}, {5, 5});
    EXPECT_EQ(user.links, QList{QUrl(u"https://a.b/c"_s)}) << "a click anywhere; and nothing but web addresses";

    page.resize(540, 560);
    EXPECT_TRUE(wait_for([&] { return tiles()[0].contains(u"|1"_s); })) << "the picture shrinks with the tile";
    for (const QPushButton* const button : page.findChildren<QPushButton*>())
        EXPECT_GE(button->height(), button->sizeHint().height()) << button->text().toStdString();

    status = 500;
    visit();
    EXPECT_EQ(tiles(), expected) << "a failure leaves them";
    status = 200;
    promos = "[]";
    visit();
    EXPECT_TRUE(wait_for([&] { return tiles().join(QString()).isEmpty(); }));
}

TEST_F(DashboardTest, LeadsToTheWork) {
    promos = "{}";
    visit();
    for (QPushButton* const button : page.findChildren<QPushButton*>())
        if (button->text().trimmed() == u"Start New Upload") QTest::mouseClick(button, Qt::LeftButton);
    EXPECT_EQ(uploads, 1);
}

TEST(AnalyticsPageTest, ShowsTheLatestSubmissionsOnTop) {
    QTemporaryDir folder;
    QSettings settings(folder.filePath(u"settings.conf"_s), QSettings::IniFormat);
    AnalyticsPage page(settings);
    const auto& table = *page.findChild<QTableWidget*>();
    show_active(page);
    EXPECT_EQ(table.rowCount(), 0);
    page.hide();
    QStringList log;
    for (int i = 0; i < 60; ++i) log.append(u"2024-03-07T09:05:%1,Publish,1,EDIT"_s.arg(i, 2, 10, QLatin1Char('0')));
    settings.setValue(u"ANALYTICS_SUBMISSION_LOG"_s, log);
    show_active(page);
    ASSERT_EQ(table.rowCount(), 50);
    QStringList first;
    for (int column = 0; column < 4; ++column) first.append(table.item(0, column)->text());
    EXPECT_EQ(first, (QStringList{u"2024-03-07"_s, u"09:05:59"_s, u"Publish"_s, u"Edit"_s}));
}
