/*
 * Checks what the program does when the file of its open store is replaced or overwritten by
 * another version. The fixture keeps a list of two listings in memory, writes it through a saver
 * and simulates the other computer by editing a copy of the file and putting it back. The next
 * check or write has to notice the exchange, take over the submissions in the new file, write the
 * list's own texts to it and emit store_replaced. Further tests exchange the file in the middle of
 * a write, damage it, make it unavailable or leave changes pending while it is locked.
 */
#include "store/database/card_store_fixture.h"
#include "store/database/store_recovery.h"
#include "store/list/card_deck.h"
#include "store/list/card_saver.h"
#include "store/list/unsent_changes.h"

#include <QFile>
#include <QSignalSpy>

#include <thread>

namespace {

/// Two computers that synchronize the store's file. The program runs on this one; the other one is simulated.
class SharedStore : public CardSaverTest {
protected:
    // The list is written at once, so each test starts with a file that contains both listings and
    // that can be copied.
    SharedStore() {
        deck_.add_new_cards(-1, {listing(u"Dog"_s), listing(u"Cat"_s)});
        EXPECT_EQ(saver_.write_all(), QString());
    }

    static CardRecord listing(const QString& title) {
        CardRecord record = CardSaverTest::record(title);
        record.image_path = u"/art/"_s + title;
        return record;
    }
    static CardRecord uploaded(CardRecord record, const QString& design_id) {
        record.design = record.design.saved({}, u"Publish"_s, KnownDesign::entered_by_user(design_id).edit_url);
        record.automation_status = CardStatus::Success;
        return record;
    }

    /// Changes a copy of the store on the other computer, then replaces this computer's file with the copy. If
    /// `in_place` is true, overwrites the file's contents instead.
    void sync(const std::function<void(DatabaseManager& there)>& change, bool in_place = false) const {
        const QString other = user_folders::home() + u"/other.db"_s;
        put(other, contents(file_));
        {
            // The block ends the connection before the copy is read or moved, so that the file is
            // complete by then.
            DatabaseManager there(other);
            change(there);
        }
#ifdef Q_OS_WIN  // Windows can't replace an open file
        in_place = true;
#endif
        // Renaming puts another file at the path, while a connection that is already open still
        // refers to the old one. Overwriting keeps the same file and changes its contents under
        // the open connection. The program has to notice both.
        if (in_place)
            put(file_, contents(other));
        else
            std::rename(QFile::encodeName(other).constData(), QFile::encodeName(file_).constData());
    }
    void upload_there(const QString& title, bool in_place = false) const {
        // The record starts from the list's current state, so apart from the design and status,
        // the title is the only thing that can differ from this computer's listing.
        CardRecord there = dog().record();
        there.texts.set_text(ENGLISH, Field::Title, title);
        sync([&](DatabaseManager& store) { store.save_card(dog().id, 1, uploaded(there, u"A1"_s)); }, in_place);
    }
    // This is whichever card is first now. After the first card has been removed, it returns the
    // next one, so tests that delete it keep a reference or copy its ID beforehand.
    Card& dog() const { return *deck_.cards()[0]; }
    static QStringList copies() { return QDir(AppPaths::UPLOADER_DIR()).entryList({u"data.db.replaced-*"_s}); }
    // Returns false if the callback doesn't arrive while waiting. The check runs asynchronously,
    // so tests must not look at its results before this returns.
    bool check_store() {
        bool is_checked = false;
        deck_.resubmission_finder().update_known_submissions(std::chrono::seconds(5),
                                                             [&is_checked] { is_checked = true; });
        return wait_for([&is_checked] { return is_checked; });
    }
    CardRecord stored_dog() {
        // Pending changes have to reach the file first, because the next line reads it through a
        // separate connection.
        EXPECT_EQ(saver_.write_all(), QString());
        return *DatabaseManager(file_).load_cards({dog().id})[0].data;
    }

    // The order of these members matters: the deck uses the saver, and the signal spy has to watch
    // the saver before the constructor's body writes for the first time.
    CardSaver saver_{file_, settings_};
    CardDeck deck_{settings_, saver_};
    const QSignalSpy replaced_{&saver_, &CardSaver::store_replaced};
};

}  // namespace

TEST_F(SharedStore, MergesSubmissionsFromOtherComputerBeforeWriting) {
    // Each action leads the program to the store in a different way, and each must merge the other
    // computer's upload before its own data overwrites it.
    const struct {
        const char* name;
        std::function<void()> act;
        QString title;
    } cases[] = {
        {"checked before a run", [this] { check_store(); }, u"Dog"_s},
        {"edited a title", [this] { retitle(dog(), u"Dogs"_s); }, u"Dogs"_s},
        {"started to upload another listing",
         [this] {
             saver_.save_submission({deck_.cards()[1]->id, SubmissionEvent::Started, deck_.cards()[1]->record()});
             saver_.save_now({&dog()});
         },
         u"Dog"_s},
        {"deleted and restored",
         [this] {
             // The reference is needed because dog() would return the other listing after the
             // removal.
             Card& card = dog();
             deck_.remove({&card});
             EXPECT_EQ(saver_.write_all(), QString());
             deck_.restore({card.id});
         },
         u"Dog"_s},
    };
    for (const bool in_place : {false, true})
        for (const auto& [name, act, title] : cases) {
            SCOPED_TRACE(name);
            // Removes the design that the previous case has merged. Otherwise, A1 would be there
            // before the file is replaced and the checks below would prove nothing.
            dog().cancel_edit_mode();
            retitle(dog(), u"Dog"_s);
            EXPECT_EQ(saver_.write_all(), QString());
            // The spy collects signals over all cases, so only an increase shows that this
            // replacement was noticed.
            const qsizetype before = replaced_.size();
            upload_there(dog().text(ENGLISH, Field::Title), in_place);
            act();
            EXPECT_TRUE(wait_for([&] { return replaced_.size() > before; }));
            EXPECT_EQ(dog().design().design_id, u"A1");
            EXPECT_EQ(dog().status(), CardStatus::Success);
            const CardRecord stored = stored_dog();
            EXPECT_EQ(stored.design.design_id, u"A1");
            EXPECT_EQ(stored.texts.text(ENGLISH, Field::Title), title);
        }
    EXPECT_EQ(copies(), QStringList()) << "the list contained all texts of the replaced files";
}

TEST_F(SharedStore, PreservesOverwrittenTextsOnce) {
    // The second round brings the same foreign title again. The copy from the first round already
    // preserves it, so the number of copies must stay at 1.
    for (const int sync : {1, 2}) {
        upload_there(u"Puppy"_s);
        ASSERT_TRUE(check_store());
        EXPECT_EQ(stored_dog().texts.text(ENGLISH, Field::Title), u"Dog"_s);
        ASSERT_EQ(copies().size(), 1) << sync;
    }
    EXPECT_EQ(replaced_[0][0].value<StoreReplacement>().copy, AppPaths::UPLOADER_DIR() + u'/' + copies()[0]);
    EXPECT_EQ(titles(DatabaseManager(AppPaths::UPLOADER_DIR() + u'/' + copies()[0]).load_cards()),
              QStringList({u"Puppy"_s, u"Cat"_s}));
    EXPECT_TRUE(UnsentChanges(dog()).is_listing_changed()) << "the marketplace has the other title";
}

/// If an uploaded listing is deleted and imported again, the program must recognize that it was uploaded before, even
/// if it was deleted on another computer.
TEST_F(SharedStore, KeepsPastSubmissionsOfBothStores) {
    // Leaves the store with a submission whose listing is gone. The title also serves as card ID
    // and Design ID.
    const auto upload_and_delete = [](DatabaseManager& store, const QString& title) {
        store.save_card(title, 5, uploaded(listing(title), title));
        StoreChanges deletion;
        deletion.deleted = {title};
        store.write(deletion);
    };
    dog().adopt_submission(uploaded(dog().record(), u"A1"_s));
    deck_.remove({&dog()});
    EXPECT_EQ(saver_.write_all(), QString());
    ASSERT_TRUE(check_store());
    const QString other = user_folders::home() + u"/never had them.db"_s;
    // The temporary store lives until the end of this statement, so the file is closed before the
    // next line reads it.
    upload_and_delete(*std::make_unique<DatabaseManager>(other), u"Fox"_s);
    put(file_, contents(other));
    ASSERT_TRUE(check_store());
    // Each call adds three new listings without a design. Dog was uploaded and deleted here, Fox
    // on the other computer, and Owl never, so 2 are recognized.
    const auto repeated = [this] {
        const QList<Card*> again = deck_.add_new_cards(-1, {listing(u"Dog"_s), listing(u"Fox"_s), listing(u"Owl"_s)});
        return deck_.resubmission_finder()
            .find_resubmissions(again, ResubmissionFinder::TemplateMatch::Same)
            .cards.size();
    };
    EXPECT_EQ(repeated(), 2);
    EXPECT_EQ(saver_.write_all(), QString());
    bool is_read = false;
    // Reading the store again shows that both submissions were written to it and weren't just
    // remembered by the running program.
    deck_.resubmission_finder().read([&is_read] { is_read = true; });
    ASSERT_TRUE(wait_for([&is_read] { return is_read; }));
    EXPECT_EQ(repeated(), 2) << "the store contains them, too";

    const qsizetype known = deck_.resubmission_finder().submissions_outside_list().size();
    // The file that only knows Fox returns three times. Each merge meets submissions that are
    // known already and must not add them again.
    for (int sync = 0; sync < 3; ++sync) {
        put(file_, contents(other));
        ASSERT_TRUE(check_store());
    }
    EXPECT_EQ(deck_.resubmission_finder().submissions_outside_list().size(), known) << "no duplicates";
}

TEST_F(SharedStore, ReportsDamagedReplacementOnce) {
    constexpr qsizetype PAGE = 4096;
    upload_there(u"Dog"_s);
    QByteArray damaged = contents(file_);
    // Integer division rounds the position down to the start of its page: 9000 / 4096 * 4096 is
    // 8192. Replacing exactly one page keeps the file size, so only the page with this listing
    // becomes unreadable.
    damaged.replace(damaged.indexOf("Cat") / PAGE * PAGE, PAGE, QByteArray(PAGE, 'x'));
    put(file_, damaged);
    ASSERT_TRUE(check_store());
    EXPECT_EQ(saver_.write_all(), QString());
    // The list in memory still has both listings, so the damaged page must not cost any of them.
    EXPECT_EQ(stored().size(), 2);
    ASSERT_EQ(replaced_.size(), 1);
    EXPECT_FALSE(replaced_[0][0].value<StoreReplacement>().damaged_file.isEmpty());
}

#ifndef Q_OS_WIN  // Windows can't replace an open file
TEST_F(SharedStore, ReportsEachCopyWhenTwoFilesArriveDuringWrite) {
    const QString next = user_folders::home() + u"/next.db"_s;
    put(next, contents(file_));
    DatabaseManager(next).save_card(dog().id, 1, listing(u"Whelp"_s));
    upload_there(u"Puppy"_s);
    // Waits until the program has preserved a copy of the first file, which shows that it is
    // handling that replacement, and then moves in the second file. The deadline keeps a failing
    // test from hanging.
    std::thread sync([&next, this] {
        const QDeadlineTimer end(5000);
        while (copies().isEmpty() && !end.hasExpired()) std::this_thread::yield();
        std::rename(QFile::encodeName(next).constData(), QFile::encodeName(file_).constData());
    });
    retitle(dog(), u"Dogs"_s);
    EXPECT_TRUE(wait_for([this] { return replaced_.size() == 2; }, 10));
    // The thread uses `next` by reference, so it has to end before this function does.
    sync.join();
    QStringList reported;
    for (const auto& signal : replaced_)
        reported.append(QFileInfo(signal[0].value<StoreReplacement>().copy).fileName());
    // The folder listing is sorted by name, so this also requires that the names of the copies
    // sort in the order of the reports.
    EXPECT_EQ(reported, copies());
}

/// A sync may replace the store's file with an older version while the program is writing the list to it.
TEST_F(SharedStore, LosesNothingWhenFileArrivesDuringWrite) {
    const QByteArray older = contents(file_);
    deck_.add_new_cards(-1, QList<CardRecord>(300, listing(u"Fox"_s)));
    ASSERT_EQ(saver_.write_all(), QString());
    const QString next = user_folders::home() + u"/next.db"_s;
    // SQLite keeps this file next to the database while a transaction with a rollback journal is
    // being written. Its existence shows that a write is in progress.
    const QString journal = file_ + u"-journal"_s;
    // Alternates between a write during normal operation and one while the saver closes, because a
    // closing saver can't repair the file later.
    for (const bool closes : {false, true, false, true, false, true}) {
        bool is_in_time = false;
        // The exchange can't be timed exactly, so it is repeated until it has hit a running write,
        // up to 50 times.
        for (int attempt = 0; attempt < 50 && !is_in_time; ++attempt) {
            put(next, older);
            // With the older file in place, 300 of the 302 listings are missing, so the program
            // has a long write ahead of it.
            put(file_, older);
            std::thread sync([&] {
                const QDeadlineTimer end(5000);
                while (!QFile::exists(journal) && !end.hasExpired()) std::this_thread::yield();
                std::rename(QFile::encodeName(next).constData(), QFile::encodeName(file_).constData());
                // If the journal still exists after the rename, the file was exchanged before the
                // transaction had ended. The variable is read only after the thread has been
                // joined.
                is_in_time = QFile::exists(journal);
            });
            if (closes)
                saver_.close();
            else
                check_store();
            sync.join();
            // While the program runs, it can still notice a late exchange and write again, so all
            // 302 listings are expected in any case. After closing, they are expected only if the
            // exchange hit the write, since nobody is left to notice a later one.
            if (!closes) {
                EXPECT_TRUE(wait_for([this] { return saver_.write_all().isEmpty() && stored().size() == 302; }, 10));
            } else if (is_in_time) {
                EXPECT_EQ(stored().size(), 302) << "when the program ends";
            }
            if (closes) saver_.reopen();
            // Writes the complete list again, so the next attempt doesn't depend on how this one
            // ended.
            saver_.save_now(deck_.cards());
            EXPECT_EQ(saver_.write_all(), QString());
        }
        EXPECT_TRUE(is_in_time);
    }
}
#endif

/// If an older file has replaced the store, only the running program knows the latest submissions. Restoring a backup
/// at this moment must keep them.
TEST_F(SharedStore, TransfersSubmissionsThatFileLacks) {
    const QString backup = user_folders::home() + u"/backup.db"_s;
    put(backup, contents(file_));
    const QByteArray never_sent = contents(file_);
    dog().adopt_submission(uploaded(dog().record(), u"A1"_s));
    deck_.cards()[1]->adopt_submission(uploaded(deck_.cards()[1]->record(), u"B1"_s));
    // The ID has to be copied before the card leaves the list. Afterwards, position 0 belongs to
    // the other listing.
    const QString deleted = dog().id;
    deck_.remove({&dog()});
    EXPECT_EQ(saver_.write_all(), QString());
    put(file_, never_sent);
    bool is_released = false;
    // The transfer reads the file and writes the backup outside the saver, so it waits until the
    // saver has let go of the store.
    saver_.release_file([&is_released](const StoreReport&) { is_released = true; });
    ASSERT_TRUE(wait_for([&is_released] { return is_released; }));
    transfer_submissions(file_, saver_.unsaved_submissions(), backup);
    QStringList known;
    for (const PastSubmission& each : DatabaseManager(backup).past_submissions())
        known.append(each.is_archived ? u"archived "_s + each.id : each.id);
    // The deleted listing is no longer in the list, so its submission arrives as an archived one.
    // The other submission belongs to a listing that still exists.
    EXPECT_EQ(known, QStringList({u"archived "_s + deleted, deck_.cards()[0]->id}));
}

TEST_F(SharedStore, DoesNotReportCopiedOrUnavailableStoreAsReplaced) {
    const QString folder = QFileInfo(file_).path();
    const struct {
        const char* name;
        std::function<void()> take_away;
        std::function<void()> bring_back;
    } cases[] = {
        {"copied", [this] { sync([](DatabaseManager&) {}); }, [] {}},
#ifndef Q_OS_WIN  // Windows can't move an open file
        {"its drive was disconnected",
         [&] {
             // A plain file takes the folder's place, so the store can neither be opened nor
             // created anew at its path while the folder is away.
             QDir().rename(folder, folder + u".off"_s);
             put(folder, "no folder");
         },
         [&] {
             QFile::remove(folder);
             QDir().rename(folder + u".off"_s, folder);
         }},
#endif
    };
    for (const auto& [name, take_away, bring_back] : cases) {
        SCOPED_TRACE(name);
        take_away();
        retitle(dog(), QString::fromLatin1(name));
        // The result is ignored because writing may fail while the folder is missing. The change
        // has to arrive once the folder is back.
        saver_.write_all();
        bring_back();
        EXPECT_TRUE(wait_for([&] { return stored().value(0) == QString::fromLatin1(name); }));
        {
            // A check that can't read the locked store must not take it for a replaced one.
            const Lock lock(file_);
            check_store();
        }
        EXPECT_TRUE(check_store());
        EXPECT_EQ(replaced_.size(), 0);
    }
}

/// If the program ends while the store is locked, its changes stay pending until the next start. By then, the store may
/// have been replaced by a file from another computer, in which the same listing has a newer design.
TEST_F(SharedStore, KeepsNewerDesignWhenPendingChangesAreApplied) {
    for (const bool is_replaced : {false, true}) {
        SCOPED_TRACE(is_replaced);
        const QString title = is_replaced ? u"typed later"_s : u"typed"_s;
        {
            CardSaver saver(file_, settings_);
            const auto typed = std::make_unique<Card>(dog().id, dog().record(), settings_, deck_.templates());
            saver.save_now({typed.get()});
            ASSERT_EQ(saver.write_all(), QString());
            // From here on, the saver can't write to the store. It reports no error but keeps the
            // new title as a pending change.
            const Lock lock(file_);
            retitle(*typed, title);
            saver.save_now({typed.get()});
            ASSERT_EQ(saver.write_all(), QString());
            ASSERT_TRUE(saver.is_locked());
        }
        // The replacement arrives after the saver has ended, so no running program could merge it.
        // This is left to the worker that starts next.
        if (is_replaced) upload_there(u"Dog"_s);
        StoreWorker next_start(file_);
        const CardRecord found = *next_start.load_cards({dog().id}).cards[0].data;
        // The title comes from the pending change and the design from the file. Applying the whole
        // pending record would lose A1.
        EXPECT_EQ(found.texts.text(ENGLISH, Field::Title), title);
        EXPECT_EQ(found.design.design_id, is_replaced ? u"A1"_s : QString());
    }
}
