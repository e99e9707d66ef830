#include "uploader/card_list.h"
#include "cards/card_body.h"
#include "cards/card_host.h"
#include "store/store_settings.h"
#include "support/disk.h"
#include "support/shown.h"
#include "support/wait.h"
#include "uploader/card_loader.h"

#include <QDir>
#include <QLineEdit>
#include <QPushButton>
#include <QScrollBar>
#include <QSignalSpy>

#include <gtest/gtest.h>

#include <algorithm>

using namespace Qt::StringLiterals;

namespace {

class NoQueue : public CardHost {
public:
    bool is_queued_or_running(const CardWidget&) const override { return false; }
    void toggle_pause_from_card(CardWidget&) override {}
};

/// A list on a real store.
class CardListTest : public testing::Test {
protected:
    CardListTest() {
        AUTO_SAVE_ON_EXIT.write(settings, true);
        list.resize(1200, 800);
        show_active(list);
    }

    static CardRecord titled(const QString& title) {
        CardRecord record;
        record.texts.set_text(0, Field::Title, title);
        return record;
    }
    static QString title_of(const CardRecord& record) { return record.texts.text(0, Field::Title); }

    template <typename Widget>
    static Widget& part(const CardWidget& card, const QString& accessible_name) {
        for (Widget* const widget : card.findChildren<Widget*>())
            if (widget->accessibleName() == accessible_name) return *widget;
        throw std::runtime_error("There is no " + accessible_name.toStdString());
    }
    static void click(const CardWidget& card, const QString& button) {
        QTest::mouseClick(&part<QPushButton>(card, button), Qt::LeftButton);
    }
    static void type_title(const CardWidget& card, const QString& text) {
        QLineEdit& field = part<QLineEdit>(card, u"Title"_s);
        field.selectAll();
        QTest::keyClicks(&field, text);
    }

    /// "1 Tee, 2 Mug": the cards as the list shows them, and as another program would read them from the file.
    QString shown() const {
        QStringList cards;
        for (const CardWidget* const card : list.get_all_cards())
            cards.append(u"%1 %2"_s.arg(card->card_number()).arg(title_of(card->get_data())));
        return cards.join(u", "_s);
    }
    QString stored() const {
        QStringList cards;
        for (const StoredCard& card : DatabaseManager(file).load_cards())
            cards.append(u"%1 %2"_s.arg(card.number).arg(title_of(*card.data)));
        return cards.join(u", "_s);
    }
    CardWidget& card(int number) const { return *list.get_all_cards()[number - 1]; }

    const QString file = QDir::homePath() + u"/data.db"_s;
    NoQueue host;
    QSettings settings{QDir::homePath() + u"/settings.conf"_s, QSettings::IniFormat};
    CardSaver saver{std::make_unique<DatabaseManager>(file)};
    CardList list{host, settings, saver};
};

}  // namespace

TEST_F(CardListTest, NumbersDuplicatesAndRemovesCardsHereAndInTheStore) {
    for (const QString& title : {u"Mug"_s, u"Tee"_s, u"Cap"_s}) list.add_new_card(0, titled(title));
    EXPECT_EQ(shown(), u"1 Cap, 2 Tee, 3 Mug");
    EXPECT_EQ(stored(), shown());

    card(2).set_edit_url(u"ABC"_s);
    card(2).update_automation_progress(50, u"Uploading"_s);
    click(card(2), u"Duplicate this listing"_s);
    EXPECT_EQ(shown(), u"1 Cap, 2 Tee, 3 Tee, 4 Mug");
    EXPECT_EQ(stored(), shown());
    EXPECT_EQ(card(3).get_data(), titled(u"Tee"_s));  // a new listing, which no run has touched
    EXPECT_TRUE(card(3).is_expanded());

    const QPointer<CardWidget> leaving = &card(2);
    type_title(*leaving, u"late"_s);
    click(*leaving, u"Delete this listing"_s);
    EXPECT_EQ(shown(), u"1 Cap, 2 Tee, 3 Mug");
    type_title(card(3), u"Cup"_s);  // saved later than the card that is gone would have been
    EXPECT_TRUE(wait_for([&] { return !leaving && stored() == u"1 Cap, 2 Tee, 3 Cup"; }));
}

TEST_F(CardListTest, KeepsEverythingWhenTheProgramEnds) {
    list.add_new_card(-1, titled(u"Tee"_s));
    list.add_new_card(-1, titled(u"Mug"_s));
    type_title(card(1), u"Shirt"_s);
    QTest::keyClicks(&part<QLineEdit>(card(2), u"Design ID"_s), u"ABC"_s);  // and neither Enter nor Tab
    EXPECT_EQ(list.save_all_cards(), 0);
    QList<CardRecord> records;
    for (const StoredCard& row : DatabaseManager(file).load_cards()) records.append(*row.data);
    ASSERT_EQ(records.size(), 2);
    EXPECT_EQ(title_of(records[0]), u"Shirt");
    EXPECT_EQ(records[1].design_id, u"ABC");
    EXPECT_TRUE(records[1].is_edit_mode());

    type_title(card(1), u"Top"_s);
    list.write_pending_saves();
    saver.close();
    EXPECT_EQ(stored(), u"1 Top, 2 Mug");
}

TEST_F(CardListTest, LosesNothingWhileTheStoreCannotWrite) {
    if (!FullDisk::works()) GTEST_SKIP();
    list.add_new_card(-1, titled(u"Tee"_s));
    const QSignalSpy failures(&saver, &CardSaver::failed);
    {
        const FullDisk full;
        type_title(card(1), u"Shirt"_s);
        ASSERT_TRUE(wait_for([&] { return !failures.isEmpty(); }));
        click(card(1), u"Delete this listing"_s);
        EXPECT_EQ(shown(), u"1 Shirt");  // it would be back at the next start
        EXPECT_EQ(list.save_all_cards(), 1);
    }
    EXPECT_EQ(stored(), u"1 Tee");
    EXPECT_TRUE(saver.flush());
    EXPECT_EQ(stored(), u"1 Shirt");
}

TEST_F(CardListTest, TabGoesDownTheCardsAsTheyStand) {
    for (const QString& title : {u"Mug"_s, u"Tee"_s}) list.add_new_card(0, titled(title));
    ASSERT_TRUE(wait_for([this] { return card(1).findChild<CardBody*>() && card(2).isVisible(); }));
    const QList<QWidget*> way{
        &part<QWidget>(card(1), u"Brand"_s),
        &part<QWidget>(card(1), u"Title"_s),
        &part<QWidget>(card(1), u"Bullet 1 (EN)"_s),
        &part<QWidget>(card(1), u"Bullet 2 (EN)"_s),
        &part<QWidget>(card(1), u"Description (EN)"_s),
        &part<QWidget>(card(2), u"Select this listing"_s),
        &part<QWidget>(card(2), u"Brand"_s),
    };
    for (const Qt::Key key : {Qt::Key_Tab, Qt::Key_Backtab}) {
        QList<QWidget*> passed;
        (key == Qt::Key_Tab ? way.first() : way.last())->setFocus();
        for (int i = 0; i < 80 && passed.size() < way.size(); ++i) {
            QWidget* const focused = list.focusWidget();
            if (way.contains(focused)) passed.append(focused);
            QTest::keyClick(focused, key);
        }
        if (key == Qt::Key_Backtab) std::ranges::reverse(passed);
        EXPECT_EQ(passed, way);
    }
}

TEST_F(CardListTest, SelectsOnlyWhatIsShown) {
    for (int i = 0; i < 3; ++i) list.add_new_card();
    QSignalSpy changes(&list, &CardList::changed);
    list.hide();
    list.select_all_cards(true);
    EXPECT_TRUE(list.get_selected_cards().isEmpty());
    list.show();
    list.select_all_cards(true);
    EXPECT_EQ(list.get_selected_cards(), list.get_all_cards());
    ASSERT_TRUE(wait_for([&] { return !changes.isEmpty(); }));
    EXPECT_EQ(changes.count(), 1);
    list.remove_cards({&card(2)});
    EXPECT_EQ(list.get_selected_cards(), list.get_all_cards());
}

TEST_F(CardListTest, BuildsOnlyWhatComesIntoView) {
    QList<StoredCard> cards;
    for (int i = 1; i <= 300; ++i) cards.append({u"card_%1"_s.arg(i), i, titled(u"Tee"_s)});
    cards[10].data.reset();
    CardLoader loader(list);
    const QSignalSpy finished(&loader, &CardLoader::finished);
    loader.start(cards);
    ASSERT_TRUE(wait_for([&] { return !finished.isEmpty(); }));
    ASSERT_EQ(finished[0][0].toStringList().size(), 1);
    EXPECT_TRUE(finished[0][0].toStringList()[0].contains(u"card_11"));
    ASSERT_EQ(list.get_all_cards().size(), 299);

    const auto is_open = [](const CardWidget& of) {
        const auto* const body = of.findChild<CardBody*>();
        return body && !body->visibleRegion().isEmpty();
    };
    ASSERT_TRUE(wait_for([&] { return card(1).isVisible(); }));
    list.expand_all_cards(true);
    EXPECT_TRUE(card(299).is_expanded());
    EXPECT_TRUE(wait_for([&] { return is_open(card(1)); }));
    EXPECT_LT(list.findChildren<CardBody*>().size(), 30);
    EXPECT_TRUE(wait_for([&] {
        list.verticalScrollBar()->setValue(list.verticalScrollBar()->maximum());
        return is_open(card(299));
    }));
    EXPECT_LT(list.findChildren<CardBody*>().size(), 60);
}

TEST_F(CardListTest, KeepsTheReadersPlaceWhenTheCardsAboveClose) {
    for (int i = 1; i <= 20; ++i) list.append_stored_card(u"card_%1"_s.arg(i), titled(u"Tee"_s));
    list.expand_all_cards(true);
    QScrollBar& bar = *list.verticalScrollBar();
    ASSERT_TRUE(wait_for([&] {
        bar.setValue(card(15).isVisible() ? card(15).y() : bar.value() + 100);
        return card(15).isVisible() && bar.value() == card(15).y() && card(15).height() > 500;
    }));
    list.expand_all_cards(false);
    ASSERT_TRUE(wait_for([&] { return card(15).height() < 400; }));
    EXPECT_EQ(card(15).mapTo(&list, QPoint()).y(), 0);
    EXPECT_FALSE(card(1).isVisible());  // showing the page again would take longer with each card that was ever seen

    const CardWidget& next = card(16);
    click(card(15), u"Delete this listing"_s);
    ASSERT_TRUE(wait_for([&] { return next.mapTo(&list, QPoint()).y() <= 0; }));
    EXPECT_EQ(next.mapTo(&list, QPoint()).y(), 0);  // under the pointer, if the user goes on deleting
}
