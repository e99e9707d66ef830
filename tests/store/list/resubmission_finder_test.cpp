#include "store/database/card_store_fixture.h"
#include "store/list/card_deck.h"
#include "store/list/card_saver.h"
#include "support/sent.h"

namespace {

/// The list of a seller who works with workbooks.
class EarlierListingsTest : public Saver {
protected:
    EarlierListingsTest() { start(); }

    void start() {
        deck_.reset();
        saver_ = std::make_unique<CardSaver>(file_, settings_);
        deck_ = std::make_unique<CardDeck>(settings_, *saver_);
        deck_->append_stored_cards(DatabaseManager(file_).load_cards());
        bool is_read = false;
        deck_->earlier_listings().read([&is_read] { is_read = true; });
        wait_for([&is_read] { return is_read; });
    }
    void restart() {
        saver_->close();
        start();
    }
    Card& import(const QString& title) {
        CardRecord record = Saver::record(title);
        record.image_path = u"/art/dog.png"_s;
        return *deck_->add_new_cards(-1, {record}).first();
    }
    Card& dog() const { return *deck_->cards()[0]; }
    void send(const QString& title) {
        retitle(dog(), title);
        mark_sent(dog(), u"Publish"_s, dog().is_edit_mode() ? dog().design().design_id : u"A1"_s);
        deck_->end_run(dog(), dog().record(), true);
    }
    bool is_repeated(Card& card) const {
        return !deck_->earlier_listings().find_repeated({&card}, EarlierListings::Template::Same).cards.isEmpty();
    }

    std::unique_ptr<CardSaver> saver_;
    std::unique_ptr<CardDeck> deck_;
};

}  // namespace

/// Else the workbook that a listing came from brings it back as a new one, and its design is online twice.
TEST_F(EarlierListingsTest, AListingIsKnownByAllTitlesWithWhichItWasSent) {
    const auto correct = [this] { send(u"Dogs"_s); };
    const struct {
        const char* name;
        std::function<void()> happens;
        QStringList known;  ///< of "Dog", "Dogs" and "Puppy"
    } cases[] = {
        {"sent", [] {}, {u"Dog"_s}},
        {"retitled", [this] { retitle(dog(), u"Puppy"_s); }, {u"Dog"_s, u"Puppy"_s}},
        {"retitled and back",
         [this] {
             retitle(dog(), u"Puppy"_s);
             EXPECT_EQ(saver_->write_all(), QString());
             retitle(dog(), u"Dog"_s);
         },
         {u"Dog"_s}},
        {"corrected", correct, {u"Dog"_s, u"Dogs"_s}},
        {"corrected twice",
         [&] {
             correct();
             restart();
             send(u"Puppy"_s);
         },
         {u"Dog"_s, u"Dogs"_s, u"Puppy"_s}},
        {"corrected, and an older file came",
         [&] {
             EXPECT_EQ(saver_->write_all(), QString());
             const QByteArray older = contents(file_);
             correct();
             EXPECT_EQ(saver_->write_all(), QString());
             put(file_, older);
             retitle(dog(), u"Dogs"_s + u' ');
             retitle(dog(), u"Dogs"_s);
         },
         {u"Dog"_s, u"Dogs"_s}},
        {"corrected and deleted",
         [&] {
             correct();
             deck_->remove({&dog()});
         },
         {u"Dog"_s, u"Dogs"_s}},
        {"reset, for a new design with another title",
         [this] {
             dog().cancel_edit_mode();
             retitle(dog(), u"Puppy"_s);
             EXPECT_FALSE(is_repeated(dog())) << "somebody wants it so";
         },
         {u"Dog"_s}},
        {"deleted, undone and reset",
         [this] {
             Card& card = dog();
             deck_->remove({&card});
             deck_->bring_back({card.id});
             card.cancel_edit_mode();
             EXPECT_FALSE(is_repeated(card));
         },
         {u"Dog"_s}},
        {"sent by an older version, which left no trace",
         [&] {
             EXPECT_EQ(saver_->write_all(), QString());
             SQLite::Database(file_.toStdString(), SQLite::OPEN_READWRITE).exec("DROP TABLE traces");
             restart();
             correct();
         },
         {u"Dog"_s, u"Dogs"_s}},
    };
    for (const auto& [name, happens, known] : cases) {
        saver_->close();
        ASSERT_TRUE(QFile::remove(file_));
        start();
        import(u"Dog"_s);
        send(u"Dog"_s);
        happens();
        for (const bool is_next_start : {false, true}) {
            SCOPED_TRACE(std::string(name) + (is_next_start ? ", and restarted" : ""));
            if (is_next_start) restart();
            QStringList found;
            for (const QString& title : {u"Dog"_s, u"Dogs"_s, u"Puppy"_s}) {
                Card& again = import(title);
                if (is_repeated(again)) found.append(title);
                deck_->remove({&again});
            }
            EXPECT_EQ(found, known) << found.join(u", "_s).toStdString();
        }
    }
}
