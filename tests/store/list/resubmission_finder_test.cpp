/*
 * Takes one listing through different histories against a store file and checks which of three
 * titles then mark an imported card as a resubmission. Each case starts without a store, submits
 * "Dog", applies its own steps and is checked twice, the second time after a restart, when the
 * finder knows only what the file holds. The fixture owns both the saver and the deck that works
 * on it, so the two are created and replaced in a fixed order.
 */
#include "store/database/card_store_fixture.h"
#include "store/list/card_deck.h"
#include "store/list/card_saver.h"
#include "support/sent.h"

namespace {

/// Fixture with a list whose cards are imported and submitted again.
class ResubmissionFinderTest : public CardSaverTest {
protected:
    ResubmissionFinderTest() { start(); }

    void start() {
        // The deck was built on the old saver, so it is destroyed before that saver is replaced.
        deck_.reset();
        saver_ = std::make_unique<CardSaver>(file_, settings_);
        deck_ = std::make_unique<CardDeck>(settings_, *saver_);
        deck_->append_stored_cards(DatabaseManager(file_).load_cards());
        bool is_read = false;
        // The read reports its end through a callback. Waiting for it keeps a case from asking the
        // finder before the stored submissions are known.
        deck_->resubmission_finder().read([&is_read] { is_read = true; });
        wait_for([&is_read] { return is_read; });
    }
    void restart() {
        saver_->close();
        start();
    }
    Card& import(const QString& title) {
        CardRecord record = CardSaverTest::record(title);
        // All imports share one picture, so the title decides whether they match.
        record.image_path = u"/art/dog.png"_s;
        return *deck_->add_new_cards(-1, {record}).first();
    }
    Card& dog() const { return *deck_->cards()[0]; }
    void submit(const QString& title) {
        retitle(dog(), title);
        // An edit keeps the design ID of the card, while a first submission gets "A1".
        mark_sent(dog(), u"Publish"_s, dog().is_edit_mode() ? dog().design().design_id : u"A1"_s);
        deck_->record_run_outcome(dog(), dog().record(), true);
    }
    bool is_resubmission(Card& card) const {
        return !deck_->resubmission_finder()
                    .find_resubmissions({&card}, ResubmissionFinder::TemplateMatch::Same)
                    .cards.isEmpty();
    }

    std::unique_ptr<CardSaver> saver_;
    std::unique_ptr<CardDeck> deck_;
};

}  // namespace

/// A listing that is imported again may have any of its earlier titles. Its design must not be published twice.
TEST_F(ResubmissionFinderTest, FindsListingByAllSubmittedTitles) {
    const auto edit = [this] { submit(u"Dogs"_s); };
    const struct {
        const char* name;
        std::function<void()> act;
        QStringList found_titles;  ///< which of the titles "Dog", "Dogs" and "Puppy" find the listing
    } cases[] = {
        {"submitted", [] {}, {u"Dog"_s}},
        {"retitled", [this] { retitle(dog(), u"Puppy"_s); }, {u"Dog"_s, u"Puppy"_s}},
        {"retitled and back",
         [this] {
             // "Puppy" reaches the store but is never submitted, and it is not the current title
             // at the end, so it must not find the listing.
             retitle(dog(), u"Puppy"_s);
             EXPECT_EQ(saver_->write_all(), QString());
             retitle(dog(), u"Dog"_s);
         },
         {u"Dog"_s}},
        {"edited", edit, {u"Dog"_s, u"Dogs"_s}},
        {"edited twice",
         [&] {
             edit();
             // After the restart, "Dogs" is known only from the file and must not get lost when
             // "Puppy" is added.
             restart();
             submit(u"Puppy"_s);
         },
         {u"Dog"_s, u"Dogs"_s, u"Puppy"_s}},
        {"edited, then the store was replaced by an older one",
         [&] {
             EXPECT_EQ(saver_->write_all(), QString());
             const QByteArray older = contents(file_);
             edit();
             EXPECT_EQ(saver_->write_all(), QString());
             // The older file knows nothing of the edit. The two title changes below leave the
             // card as it was but give the saver something to write.
             put(file_, older);
             retitle(dog(), u"Dogs"_s + u' ');
             retitle(dog(), u"Dogs"_s);
         },
         {u"Dog"_s, u"Dogs"_s}},
        {"edited and deleted",
         [&] {
             edit();
             deck_->remove({&dog()});
         },
         {u"Dog"_s, u"Dogs"_s}},
        {"reset, for a new design with another title",
         [this] {
             dog().cancel_edit_mode();
             retitle(dog(), u"Puppy"_s);
             EXPECT_FALSE(is_resubmission(dog())) << "the user has asked for a new design";
         },
         {u"Dog"_s}},
        {"deleted, undone and reset",
         [this] {
             Card& card = dog();
             deck_->remove({&card});
             // The reference is used after the removal, which relies on the deck keeping a removed
             // card alive for undo.
             deck_->restore({card.id});
             card.cancel_edit_mode();
             EXPECT_FALSE(is_resubmission(card));
         },
         {u"Dog"_s}},
        {"submitted by an older version without past submissions",
         [&] {
             // The card must be in the file before the table is dropped, because the restart can
             // learn about "Dog" only from the card itself.
             EXPECT_EQ(saver_->write_all(), QString());
             SQLite::Database(file_.toStdString(), SQLite::OPEN_READWRITE).exec("DROP TABLE traces");
             restart();
             edit();
         },
         {u"Dog"_s, u"Dogs"_s}},
    };
    for (const auto& [name, act, found_titles] : cases) {
        saver_->close();
        ASSERT_TRUE(QFile::remove(file_));
        start();
        import(u"Dog"_s);
        submit(u"Dog"_s);
        act();
        for (const bool is_next_start : {false, true}) {
            SCOPED_TRACE(std::string(name) + (is_next_start ? ", and restarted" : ""));
            if (is_next_start) restart();
            // Filled in loop order and compared as a list, so found_titles must name "Dog", "Dogs"
            // and "Puppy" in this order.
            QStringList found;
            for (const QString& title : {u"Dog"_s, u"Dogs"_s, u"Puppy"_s}) {
                Card& again = import(title);
                if (is_resubmission(again)) found.append(title);
                deck_->remove({&again});
            }
            EXPECT_EQ(found, found_titles) << found.join(u", "_s).toStdString();
        }
    }
}
