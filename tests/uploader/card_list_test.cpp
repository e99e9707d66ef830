/*
 * Drives the card list through simulated typing, clicks, Tab presses and scrolling, then compares
 * the deck in memory with the rows in a SQLite file. Edits go from a widget to its card and reach
 * the file through the saver some time later, so the tests poll with wait_for for whatever happens
 * after the call. Deck and file are both reduced to strings such as "1 Tee, 2 Mug", so one
 * comparison covers order, numbers and titles. The list creates widgets only for cards near the
 * view, so a test has to ask for a card's widget again after scrolling, filtering or deleting.
 */
#include "uploader/card_list.h"
#include "cards/card_body.h"
#include "cards/card_widget.h"
#include "services/deepl_usage.h"
#include "services/text_services.h"
#include "store/list/card_loader.h"
#include "store/list/card_saver.h"
#include "store/records/store_settings.h"
#include "support/control.h"
#include "support/disk.h"
#include "support/find.h"
#include "support/shown.h"
#include "support/wait.h"

#include <QDir>
#include <QLabel>
#include <QLineEdit>
#include <QPushButton>
#include <QScrollBar>
#include <QSignalSpy>
#include <QTextEdit>

#include <SQLiteCpp/SQLiteCpp.h>
#include <gtest/gtest.h>

#include <algorithm>

using namespace Qt::StringLiterals;

namespace {

/// Fixture with a card list whose cards are saved to a real database.
class CardListTest : public testing::Test {
protected:
    // The fixed size makes the scroll positions and the number of cards in view predictable. The
    // list has to be active, because the tests depend on keyboard focus.
    CardListTest() {
        AUTO_SAVE_ON_EXIT.write(settings, true);
        list.resize(1200, 800);
        show_active(list);
    }

    // Sets nothing but the title at language index 0. All other fields keep their defaults, so a
    // whole record can be compared with a fresh one.
    static CardRecord titled(const QString& title) {
        CardRecord record;
        record.texts.set_text(0, Field::Title, title);
        return record;
    }
    static QString title_of(const CardRecord& record) { return record.texts.text(0, Field::Title); }

    // Selects the old title first, so that the typed text replaces it instead of being added to
    // it. The key presses go through the field's own edit handling, which Card::set_text would
    // bypass.
    static void type_title(const CardWidget& card, const QString& text) {
        QLineEdit& field = control<QLineEdit>(card, u"Title"_s);
        field.selectAll();
        QTest::keyClicks(&field, text);
    }

    /// Returns the number and title of each card in the list, such as "1 Tee, 2 Mug".
    QString shown() const {
        QStringList cards;
        for (const Card* const card : deck.cards())
            cards.append(u"%1 %2"_s.arg(card->number()).arg(title_of(card->record())));
        return cards.join(u", "_s);
    }
    /// Returns the number and title of each card in the database, such as "1 Tee, 2 Mug".
    QString stored() const {
        // Opens the database anew on each call, so the result shows what is in the file and not
        // what the saver still holds back.
        QStringList cards;
        for (const StoredCard& card : DatabaseManager(file).load_cards())
            cards.append(u"%1 %2"_s.arg(card.number).arg(title_of(*card.data)));
        return cards.join(u", "_s);
    }
    // Polls, because a save follows an edit with a delay. Both strings are built again on each
    // attempt.
    bool is_stored() const {
        return wait_for([this] { return stored() == shown(); });
    }

    // Numbers start at 1, as on the cards, and mean the current position: after card 2 is deleted,
    // card(2) is the card that used to be third.
    Card& card(int number) const { return *deck.cards().at(number - 1); }
    // Waits, because the list creates widgets later than cards. It throws on a timeout, since
    // ASSERT macros can't be used in a function that returns a value.
    CardWidget& widget(int number) const {
        if (!wait_for([&] { return list.widget_of(card(number)); }))
            throw std::runtime_error("The card has no widget.");
        return *list.widget_of(card(number));
    }

    // The order of these members matters. Each takes references to earlier ones, and destruction
    // runs in reverse, so the list is gone before the deck, and the deck before the saver.
    const QString file = QDir::homePath() + u"/data.db"_s;
    QSettings settings{QDir::homePath() + u"/settings.conf"_s, QSettings::IniFormat};
    CardSaver saver{file, settings};
    CardDeck deck{settings, saver};
    ArtworkCache artworks;
    ServiceKeys keys{settings};
    DeepLUsage usage{keys};
    CardHistory history{deck};
    TextServices texts{settings, keys, usage, history};
    CardList list{deck, history, artworks, settings, texts};
};

}  // namespace

TEST_F(CardListTest, StoresCardsAfterDuplicatingAndDeleting) {
    // Each card is inserted at position 0, in front of the earlier ones, so the last title added
    // becomes card 1.
    for (const QString& title : {u"Mug"_s, u"Tee"_s, u"Cap"_s}) deck.add_new_cards(0, {titled(title)});
    EXPECT_EQ(shown(), u"1 Cap, 2 Tee, 3 Mug");
    EXPECT_TRUE(is_stored());

    // Gives the original a design and a progress, so that the comparison below can show that
    // neither is copied.
    card(2).apply_design_id(u"ABC"_s);
    card(2).show_progress(50, u"Uploading"_s);
    click(widget(2), u"Duplicate this listing"_s);
    EXPECT_EQ(shown(), u"1 Cap, 2 Tee, 3 Tee, 4 Mug");
    EXPECT_TRUE(is_stored());
    EXPECT_EQ(card(3).record(), titled(u"Tee"_s));  // the copy has no design and no progress
    EXPECT_TRUE(card(3).is_open());

    // Leaves a save pending for a card that is deleted right afterwards. If that save still ran,
    // it would put the deleted row back into the database.
    type_title(widget(2), u"late"_s);
    click(widget(2), u"Delete this listing"_s);
    EXPECT_EQ(shown(), u"1 Cap, 2 Tee, 3 Mug");
    type_title(widget(3), u"Cup"_s);  // once this is saved, the deleted card's pending save would have run, too
    EXPECT_TRUE(wait_for([&] { return stored() == u"1 Cap, 2 Tee, 3 Cup"; }));
    // The restored card returns to position 2 with the title typed just before its deletion. The
    // later edit of another card, "Cup", must survive the undo.
    history.undo();
    EXPECT_EQ(shown(), u"1 Cap, 2 late, 3 Tee, 4 Cup");
    EXPECT_TRUE(is_stored());
}

TEST_F(CardListTest, SavesAllEditsWhenProgramCloses) {
    // Position -1 appends, so Tee is card 1 and Mug is card 2.
    deck.add_new_cards(-1, {titled(u"Tee"_s)});
    deck.add_new_cards(-1, {titled(u"Mug"_s)});
    type_title(widget(1), u"Shirt"_s);
    QTest::keyClicks(&control<QLineEdit>(widget(2), u"Design ID"_s), u"ABC"_s);  // not confirmed with Enter or Tab
    // Has to come before write_all, because an ID that is typed but not confirmed isn't part of
    // the record yet.
    deck.apply_typed_design_ids();
    // Writes without the usual delay and returns an error message, which is empty on success.
    EXPECT_EQ(saver.write_all(), QString());
    QList<CardRecord> records;
    for (const StoredCard& row : DatabaseManager(file).load_cards()) records.append(*row.data);
    ASSERT_EQ(records.size(), 2);
    EXPECT_EQ(title_of(records[0]), u"Shirt");
    EXPECT_EQ(records[1].design.design_id, u"ABC");
    EXPECT_TRUE(records[1].is_edit_mode());

    // This edit comes after write_all, so it is still pending when the saver closes. The file is
    // read without waiting, so close must have written the edit by the time it returns.
    type_title(widget(1), u"Top"_s);
    saver.close();
    EXPECT_EQ(stored(), u"1 Top, 2 Mug");
}

TEST_F(CardListTest, KeepsEditsWhileDatabaseCannotBeWritten) {
    if (!FullDisk::is_supported()) GTEST_SKIP();
    deck.add_new_cards(-1, {titled(u"Tee"_s)});
    // Puts "Tee" into the file while writing still works. The check after the block relies on this
    // old value.
    ASSERT_EQ(saver.write_all(), QString());
    const QSignalSpy failures(&saver, &CardSaver::failed);
    {
        // The disk counts as full for as long as this object lives. The end of the block makes the
        // database writable again.
        const FullDisk full;
        type_title(widget(1), u"Shirt"_s);
        ASSERT_TRUE(wait_for([&] { return !failures.isEmpty(); }));
        // The card leaves the list at once, before the database has confirmed the deletion. When
        // that fails, the card has to come back with its unsaved title.
        click(widget(1), u"Delete this listing"_s);
        EXPECT_EQ(shown(), u"");
        EXPECT_TRUE(wait_for([this] { return shown() == u"1 Shirt"; }))
            << "a card that can't be deleted from the database returns to the list";
        EXPECT_FALSE(saver.write_all().isEmpty());
    }
    // The file still has the old title, while the saver has kept the new one. The next write_all
    // can therefore store it without another edit.
    EXPECT_EQ(stored(), u"1 Tee");
    EXPECT_EQ(saver.write_all(), QString());
    EXPECT_EQ(stored(), u"1 Shirt");
}

TEST_F(CardListTest, TabFollowsTheVisibleOrderOfCards) {
    for (const QString& title : {u"Mug"_s, u"Tee"_s}) deck.add_new_cards(0, {titled(title)});
    list.expand_all_cards(true);
    // Expanding a card doesn't create its body immediately, and Tab can reach only controls that
    // exist.
    ASSERT_TRUE(wait_for([this] { return widget(1).findChild<CardBody*>() && widget(2).isVisible(); }));
    // These are selected stops and not every control. The last two belong to the second card, so
    // the order across the border between cards is covered, too.
    const QList<QWidget*> expected_stops{
        &control<QLineEdit>(widget(1), u"Brand"_s),
        &control<QLineEdit>(widget(1), u"Title"_s),
        &control<QLineEdit>(widget(1), u"Bullet 1 (EN)"_s),
        &control<QLineEdit>(widget(1), u"Bullet 2 (EN)"_s),
        &control<QTextEdit>(widget(1), u"Description (EN)"_s),
        &control(widget(2), u"Select this listing"_s),
        &control<QLineEdit>(widget(2), u"Brand"_s),
    };
    // Walks forward from the first stop, then backward from the last. Controls that aren't
    // expected are passed over, and the limit of 80 key presses ends the loop if a stop is never
    // reached.
    for (const Qt::Key key : {Qt::Key_Tab, Qt::Key_Backtab}) {
        QList<QWidget*> reached_stops;
        (key == Qt::Key_Tab ? expected_stops.first() : expected_stops.last())->setFocus();
        for (int i = 0; i < 80 && reached_stops.size() < expected_stops.size(); ++i) {
            QWidget* const focused = list.focusWidget();
            if (expected_stops.contains(focused)) reached_stops.append(focused);
            QTest::keyClick(focused, key);
        }
        // Walking backward collects the stops from last to first, so they are turned around to
        // match the same expected list.
        if (key == Qt::Key_Backtab) std::ranges::reverse(reached_stops);
        EXPECT_EQ(reached_stops, expected_stops);
    }

    // Tab reaches each control once, from left to right and from top to bottom, then leaves the card.
    QStringList stops;
    QWidget& first = control(widget(1), u"Select this listing"_s);
    first.setFocus();
    // Ends when the focus leaves the card. The limit of 60 stops keeps a focus that is trapped
    // inside the card from looping forever.
    while (widget(1).isAncestorOf(list.focusWidget()) && stops.size() < 60) {
        QWidget* const stop = list.focusWidget();
        QString name = stop->accessibleName();
        // Falls back from the accessible name to the text and then to the class name, which is why
        // the tab bar appears as "QTabBar" below.
        if (name.isEmpty()) name = stop->property("text").toString().trimmed();
        if (name.isEmpty()) name = QString::fromLatin1(stop->metaObject()->className());
        stops.append(name);
        QTest::keyClick(stop, Qt::Key_Tab);
    }
    EXPECT_EQ(stops.mid(0, 21).join(u'|').toStdString(),
              "Select this listing|Artwork|Front|Expand or collapse this listing|Duplicate this listing|"
              "Delete this listing|Background Color|Apply this Background Color to all other selected listings|Design "
              "ID|Apply Design ID|Run This Listing|Brand|Title|Copy From|To|"
              "Copy Listing|Apply Template|Apply this Template to all other selected listings|QTabBar|Bullet 1 "
              "(EN)|Bullet 2 (EN)");
    EXPECT_EQ(stops.last().toStdString(), "Clear All Languages");
    EXPECT_TRUE(widget(2).isAncestorOf(list.focusWidget()));
}

TEST_F(CardListTest, DeletingByKeyboardContinuesAtNextCard) {
    for (const QString& title : {u"Cap"_s, u"Mug"_s, u"Tee"_s}) deck.add_new_cards(0, {titled(title)});
    // The cards are Tee, Mug and Cap, so this button belongs to Mug. Deleting Mug also destroys
    // the button that has the focus.
    auto& button = control(widget(2), u"Delete this listing"_s);
    button.setFocus();
    QTest::keyClick(&button, Qt::Key_Space);
    ASSERT_EQ(shown(), u"1 Tee, 2 Cap");
    // The list must have passed the focus on to a place from which one Tab leads into Cap, which
    // is now card 2.
    QTest::keyClick(list.focusWidget(), Qt::Key_Tab);
    EXPECT_TRUE(widget(2).has_focus());
}

TEST_F(CardListTest, SelectsOnlyVisibleCards) {
    deck.add_new_cards(-1, {{}, {}, {}});
    const QSignalSpy changes(&deck, &CardDeck::changed);
    // No card is visible in a hidden list, so selecting all cards must select none.
    list.hide();
    list.select_all_cards(true);
    EXPECT_TRUE(deck.selected_cards().isEmpty());
    list.show();
    list.select_all_cards(true);
    EXPECT_EQ(deck.selected_cards(), deck.cards());
    ASSERT_TRUE(wait_for([&] { return !changes.isEmpty(); }));
    // Selecting three cards must be reported once and not once for each card.
    EXPECT_EQ(changes.count(), 1);
    // The removed card was selected, so it has to leave the selection as well for the two lists to
    // stay equal.
    deck.remove({&card(2)});
    EXPECT_EQ(deck.selected_cards(), deck.cards());
}

TEST_F(CardListTest, FilterHidesFocusedCard) {
    deck.add_new_cards(-1, {titled(u"Mug"_s), titled(u"Tee"_s)});
    ASSERT_TRUE(wait_for([&] { return list.widget_of(card(2)) && list.widget_of(card(2))->isVisible(); }));
    const CardWidget& typed_in = *list.widget_of(card(1));
    control<QLineEdit>(typed_in, u"Title"_s).setFocus();
    // "Tee" matches only card 2, so card 1 has to disappear although its title field has the
    // keyboard focus.
    list.search(u"Tee"_s);
    EXPECT_TRUE(wait_for([&] { return !typed_in.isVisible(); }));

    list.open_card(&card(1));  // the page does this if a run can't start because the card lacks data
    EXPECT_TRUE(wait_for([&] { return list.widget_of(card(1)) && list.widget_of(card(1))->isVisible(); }));
}

TEST_F(CardListTest, ScrollsToFirstMatchAndRestoresPositionAfterSearch) {
    QList<CardRecord> records;
    // Odd numbers are Mug and even numbers are Tee. Four of the failed cards below are odd and
    // four are even, so either search combined with the Failed filter leaves four cards.
    for (int i = 1; i <= 60; ++i) records.append(titled(i % 2 == 0 ? u"Tee"_s : u"Mug"_s));
    deck.add_new_cards(-1, records);
    for (const int failed : {11, 12, 31, 32, 41, 42, 51, 52}) card(failed).set_status(CardStatus::Failed);
    constexpr int OUT_OF_VIEW = -9999;
    // Returns the distance from the top of the list to the top of the card. It is negative if the
    // card's top is scrolled out of view, as with -40 below.
    const auto position_of = [this](int number) {
        const CardWidget* const seen = list.widget_of(card(number));
        return seen && !seen->visibleRegion().isEmpty() ? seen->mapTo(&list, QPoint()).y() : OUT_OF_VIEW;
    };
    // Each attempt measures first and then scrolls by the difference: a card at 50 that should be
    // at -40 moves the bar by 90, and the next attempt confirms it. A card that is out of view is
    // searched for in steps of 200 pixels, downward only.
    const auto scroll_card_to = [&](int number, int position) {
        QScrollBar& bar = *list.verticalScrollBar();
        return wait_for([&] {
            const int now = position_of(number);
            bar.setValue(now == OUT_OF_VIEW ? bar.value() + 200 : bar.value() + now - position);
            return now == position;
        });
    };
    ASSERT_TRUE(scroll_card_to(30, -40));
    list.search(u"mug"_s);
    EXPECT_EQ(position_of(1), 0);
    list.filter_by_status(CardFilter::Status::Failed);
    EXPECT_EQ(position_of(11), 0);
    EXPECT_EQ(list.count_shown(), 4);
    list.search(u""_s);
    EXPECT_EQ(position_of(11), 0);
    ASSERT_TRUE(scroll_card_to(32, 20));
    // The search ignores case and surrounding spaces. The query of a single space below therefore
    // counts as no search and restores the position from before this one.
    list.search(u" TEE"_s);
    EXPECT_EQ(position_of(12), 0);
    list.search(u" "_s);
    EXPECT_EQ(position_of(32), 20);
    // The position from before the first search is still remembered, although another one was
    // stored and restored under the status filter in between.
    list.filter_by_status(CardFilter::Status::All);
    EXPECT_EQ(position_of(30), -40);

    list.search(u"tee"_s);
    ASSERT_TRUE(scroll_card_to(6, 30));
    control<QLineEdit>(widget(6), u"Title"_s).setFocus();
    type_title(widget(6), u"Cup"_s);
    EXPECT_EQ(position_of(6), 30) << "an edited card stays in place even if it no longer matches";
    // Card 2 changes later than card 6, but not by typing. The list must still return to card 6.
    card(2).set_text(ENGLISH, Field::Title, u"Cup"_s);
    list.search(u""_s);
    EXPECT_EQ(position_of(6), 30) << "the list returns to the card last edited";

    ASSERT_TRUE(scroll_card_to(6, 0));
    list.search(u"socks"_s);
    EXPECT_TRUE(wait_for([this] { return !find<QLabel>(list, "PlaceholderText").visibleRegion().isEmpty(); }));
    // The position to return to belongs to card 6, which is removed while the search hides it. The
    // former card 7 becomes card 6 and has to appear in its place.
    deck.remove({&card(6)});
    list.search(u""_s);
    EXPECT_EQ(position_of(6), 0) << "the next card takes the place of the deleted one";
}

TEST_F(CardListTest, CreatesWidgetsOnlyForCardsNearTheView) {
    QList<StoredCard> cards;
    for (int i = 1; i <= 300; ++i) cards.append({u"card_%1"_s.arg(i), i, titled(u"Tee"_s)});
    DatabaseManager(file).save_many_cards(cards);
    // A lone brace isn't valid JSON, so this row can't be read. The loader has to report it and
    // still load the other 299 cards.
    SQLite::Database(file.toStdString(), SQLite::OPEN_READWRITE)
        .exec("UPDATE listings SET data_json = '{' WHERE id = 'card_11'");
    CardLoader loader(saver, deck);
    const QSignalSpy finished(&loader, &CardLoader::finished);
    loader.start(DatabaseManager::CardSet::All);
    ASSERT_TRUE(wait_for([&] { return !finished.isEmpty(); }));
    ASSERT_EQ(finished[0][0].toStringList().size(), 1);
    EXPECT_TRUE(finished[0][0].toStringList()[0].contains(u"card_11"));
    ASSERT_EQ(deck.cards().size(), 299);

    const auto is_open = [this](int number) {
        const CardWidget* const widget = list.widget_of(card(number));
        const auto* const body = widget ? widget->findChild<CardBody*>() : nullptr;
        return body && !body->visibleRegion().isEmpty();
    };
    list.expand_all_cards(true);
    EXPECT_TRUE(card(299).is_open());
    EXPECT_TRUE(wait_for([&] { return is_open(1); }));
    EXPECT_LT(list.findChildren<CardWidget*>().size(), 30);
    // Scrolls to the end again on each attempt, because the maximum can change while cards are
    // being built.
    EXPECT_TRUE(wait_for([&] {
        list.verticalScrollBar()->setValue(list.verticalScrollBar()->maximum());
        return is_open(299);
    }));
    EXPECT_LT(list.findChildren<CardWidget*>().size(), 30);
}

TEST_F(CardListTest, CreatesNoWidgetsWhileScrolling) {
    deck.add_new_cards(-1, QList<CardRecord>(60, titled(u"Tee"_s)));
    const auto widgets = [this] { return list.findChildren<CardWidget*>().size(); };
    qsizetype widget_count = 0;
    // Waits until two attempts in a row count the same number of widgets. With counts of 0, 5, 9
    // and 9, the fourth attempt succeeds; the minimum of 4 keeps an empty list from passing as
    // settled.
    ASSERT_TRUE(wait_for([&] { return std::exchange(widget_count, widgets()) == widgets() && widget_count > 3; }));
    QScrollBar& bar = *list.verticalScrollBar();
    while (bar.value() < bar.maximum()) bar.setValue(bar.value() + 60);
    EXPECT_EQ(widgets(), widget_count);
}

TEST_F(CardListTest, KeepsScrollPositionWhenCardsAboveCollapse) {
    deck.add_new_cards(-1, QList<CardRecord>(20, titled(u"Tee"_s)));
    list.expand_all_cards(true);
    QScrollBar& bar = *list.verticalScrollBar();
    // Brings card 15 to the top and waits until it has its full height. The widget is looked up
    // again after scrolling, because the list may have replaced it.
    ASSERT_TRUE(wait_for([&] {
        const CardWidget* const seen = list.widget_of(card(15));
        bar.setValue(seen ? seen->y() : bar.value() + 100);
        return seen && list.widget_of(card(15)) == seen && bar.value() == seen->y() && seen->height() > 500;
    }));
    // The cards above shrink as well, so the scroll bar's value has to change for card 15 to stay
    // at the top.
    list.expand_all_cards(false);
    ASSERT_TRUE(wait_for([&] { return widget(15).height() < 400; }));
    EXPECT_EQ(widget(15).mapTo(&list, QPoint()).y(), 0);

    // Keeps the card itself, because its number changes from 16 to 15 with the deletion.
    const Card& next = card(16);
    click(widget(15), u"Delete this listing"_s);
    // Waits for zero or less and then expects exactly zero, so that moving too far fails the test.
    ASSERT_TRUE(wait_for([&] { return list.widget_of(next)->mapTo(&list, QPoint()).y() <= 0; }));
    EXPECT_EQ(list.widget_of(next)->mapTo(&list, QPoint()).y(), 0) << "the next card moves under the mouse pointer";
}
