/*
 * Plays random actions on a computer and a laptop, whose store is a file copied back and forth,
 * and looks after each step for lost listings and for repeated uploads nobody was asked about.
 * Series keeps its own record of uploads, by title and picture, independent of what the program
 * remembers. run_all() compares each worker's job with that record and with the listings named in
 * questions, while end() compares the deck with the store. The seed fixes the random choices, but
 * not the timing of threads.
 */
#include "exchange/restore.h"
#include "foundation/app_paths.h"
#include "queue_harness.h"
#include "store/list/card_history.h"
#include "store/list/card_loader.h"
#include "store/records/store_settings.h"

#include <QFile>
#include <QRegularExpression>
#include <QSet>

#include <random>
#include <thread>

namespace {

const TaskControl CONTROL({}, {});

/// Random series of actions by a seller with two computers. Run All must never upload a listing again without asking.
class Series {
public:
    // The folders must exist before pictures are put there and the store is opened. The six
    // pictures belong to products 0 to 5, the ones import() chooses from.
    explicit Series(unsigned seed) : random_(seed) {
        AppPaths::init_dirs();
        for (int i = 0; i < 6; ++i) put_picture(picture(i));
        start();
    }
    ~Series() { end(); }

    QString step() {
        const struct {
            const char* name;
            void (Series::*happen)();
            int weight;
        } steps[] = {
            {"import", &Series::import, 4},
            {"run all", &Series::run_all, 6},
            {"edit", &Series::edit, 4},
            {"delete", &Series::remove, 4},
            {"undo", &Series::undo, 3},
            {"restart", &Series::restart, 1},
            {"backup", &Series::back_up, 2},
            {"restore", &Series::restore_backup, 2},
            {"work on the laptop", &Series::use_laptop, 3},
            {"sync", &Series::sync, 3},
            {"sync during a write", &Series::sync_during_write, 3},
        };
        int total = 0;
        for (const auto& each : steps) total += each.weight;
        // Each action takes up as many numbers as its weight, 35 in all. For 11, the loop
        // subtracts 4 for the import and 6 for Run All and stops with 1, which is below the weight
        // of "edit". As the choice is less than the total, the loop can't run past the last
        // action.
        int choice = below(total);
        const auto* next = steps;
        while (choice >= next->weight) choice -= (next++)->weight;
        (this->*next->happen)();
        return QString::fromLatin1(next->name);
    }

    int uploads() const { return uploads_; }
    int questions() const { return questions_; }
    const QStringList& resubmitted_without_asking() const { return resubmitted_without_asking_; }
    const QStringList& lost() const { return lost_; }

private:
    // Both bounds are inclusive: below(3) gives 0, 1 or 2. The count must be at least 1.
    int below(int count) { return std::uniform_int_distribution(0, count - 1)(random_); }
    static QString picture(int product) { return QDir::homePath() + u"/%1.png"_s.arg(product); }
    // A product has the same texts and picture every time, so importing it again yields a listing
    // that equals one uploaded earlier. This is how resubmissions come about.
    static CardRecord listing(int product) {
        CardRecord record;
        record.image_path = picture(product);
        record.template_id = CUSTOM_SETTINGS_ID;
        record.texts.set_text(ENGLISH, Field::Brand, u"Brand"_s);
        record.texts.set_text(ENGLISH, Field::Title, u"Product %1"_s.arg(product));
        return record;
    }
    /// Returns a text that identifies a listing by its title and picture.
    static QString describe(const QString& image, const ListingTexts& texts) {
        // Only the file name of the picture counts, not its folder. The template isn't part of the
        // description either.
        return texts.text(ENGLISH, Field::Title) + u" with "_s + QFileInfo(image).fileName();
    }
    static QString describe(const CardRecord& record) { return describe(record.image_path, record.texts); }
    // Both computers draw from one counter, so no two new designs share an address.
    QString new_address() { return KnownDesign::entered_by_user(u"DESIGN%1"_s.arg(++designs_)).edit_url; }

    // Stands for a start of the program: everything in memory is new, and only the files remain
    // from before.
    void start() {
        harness_ = std::make_unique<QueueHarness>(nullptr, AppPaths::DB_FILE());
        // end() expects all listings in the store after closing, so they have to be saved on exit.
        // The saver exists before the setting is written and has to apply it afterwards.
        AUTO_SAVE_ON_EXIT.write(harness_->settings, true);
        harness_->saver.apply_settings();
        StoredLogin(harness_->settings).save(u"seller@example.com"_s, u"secret"_s);
        history_ = std::make_unique<CardHistory>(harness_->deck);
        load();
    }
    // Waits for the listings and then for the resubmission finder, so that the next action doesn't
    // meet a half-loaded program. The pending work also refers to local variables, which must
    // outlive it.
    void load() {
        CardLoader loader(harness_->saver, harness_->deck);
        loader.start(DatabaseManager::CardSet::All);
        wait_for([&loader] { return !loader.is_loading(); });
        bool is_read = false;
        harness_->deck.resubmission_finder().read([&is_read] { is_read = true; });
        wait_for([&is_read] { return is_read; });
    }
    void end() {
        harness_->saver.close();
        // Writes may still be under way in the pools. Reading the store before they end would
        // report listings as lost that are about to be saved.
        wait_for(pools::all_idle);
        const QStringList stored = DatabaseManager(AppPaths::DB_FILE()).card_ids();
        for (const Card* const card : harness_->deck.cards())
            if (!stored.contains(card->id)) lost_.append(describe(card->record()));
        // The history was built on the harness's deck, so it goes first.
        history_.reset();
        harness_.reset();
    }

    void import() {
        QList<CardRecord> records;
        // Each product is taken with a chance of one half, even if the deck already has it, so
        // duplicates are common. Recording the import lets undo() take it back.
        for (int product = 0; product < 6; ++product)
            if (below(2) == 0) records.append(listing(product));
        history_->record_import(harness_->deck.add_new_cards(-1, records));
    }
    void remove() {
        QList<Card*> cards = harness_->deck.cards();
        // Takes two of three listings off the local list, on average; those left on it are
        // deleted. Going through the history lets undo() bring them back.
        cards.removeIf([this](const Card*) { return below(3) > 0; });
        history_->remove(cards);
    }
    void undo() { history_->undo(); }
    // Apart from the destructor, only this action calls end(), so a lost listing is reported at
    // the next restart and not when it gets lost.
    void restart() {
        end();
        start();
    }

    void run_all() {
        // A copy from before the run: end_run() adds to uploaded_ meanwhile, and two equal
        // listings uploaded in the same run aren't counted as a resubmission.
        const QSet<QString> before = uploaded_;
        QSet<QString> asked;
        harness_->user.answer = [&] {
            if (!harness_->user.dialogs.last().is_question) return true;
            ++questions_;
            static const QRegularExpression NUMBERS(u"#(\\d+)(?: to #(\\d+))?"_s);
            // Collects the listings that a question names. "#3 to #5" stands for 3, 4 and 5. For
            // "#2" alone the second group is empty and becomes 0, so std::max() ends the range at
            // 2.
            for (const auto& match : NUMBERS.globalMatch(harness_->user.dialogs.last().message)) {
                const int first = match.captured(1).toInt();
                for (int number = first; number <= std::max(first, match.captured(2).toInt()); ++number)
                    asked.insert(describe(harness_->card(number).record()));
            }
            // Says yes two times out of three. A listing counts as asked about even if the answer
            // is no.
            return below(3) > 0;
        };
        // Workers of earlier actions stay in the list, so this is the index of the first one that
        // belongs to this run.
        std::size_t done = harness_->workers.size();
        harness_->queue.on_run_all_clicked();
        // The queue isn't running yet during its checks, and the loop below would take that for
        // the end.
        wait_for([this] { return !harness_->queue.is_about_to_run(); });
        while (harness_->queue.state() != AutomationQueue::State::Idle) {
            if (harness_->queue.state() == AutomationQueue::State::Paused) harness_->queue.on_run_all_clicked();
            // Also stops waiting if the queue pauses or becomes idle without another worker. The
            // loop then looks at the state again instead of ending a run that doesn't exist.
            wait_for([&] {
                return harness_->queue.state() != AutomationQueue::State::Running ||
                       (harness_->workers.size() > done && harness_->workers[done]->has_run);
            });
            if (harness_->workers.size() == done) continue;
            const ScriptedWorker& worker = *harness_->workers[done++];
            const QString listing = describe(worker.job.image_path, worker.job.listings_data);
            // An edit changes a design that is already online, so it needs no question.
            if (!worker.is_edit_mode() && before.contains(listing) && !asked.contains(listing))
                resubmitted_without_asking_.append(listing);
            end_run(worker);
        }
        // The function refers to local variables of this method and must not be called after it
        // returns.
        harness_->user.answer = {};
    }
    /// Uploads a new title for one of the listings that are online.
    void edit() {
        QList<Card*> online = harness_->deck.cards();
        online.removeIf([](const Card* card) { return !card->is_edit_mode(); });
        if (online.isEmpty()) return;
        Card& card = *online[below(static_cast<int>(online.size()))];
        // Turns "Product 1" into "Product 1!", which is a different listing in the record of
        // uploads. An unchanged copy of the product still matches the old entry.
        card.set_text(ENGLISH, Field::Title, card.text(ENGLISH, Field::Title) + u'!');
        // Worker numbers start at 1, so the next worker has the current count plus one. It has to
        // be read before the run starts.
        const std::size_t number = harness_->workers.size() + 1;
        harness_->run(card.number());
        end_run(harness_->worker(number));
        wait_for([this] { return harness_->queue.state() == AutomationQueue::State::Idle; });
    }
    // Of six outcomes, 0 fails before anything is submitted and leaves no trace in the record.
    // Outcome 1 submits but gets no confirmation, and 2 to 5 succeed. The listing is recorded in
    // both of these cases, since an unconfirmed design may be online and must not be uploaded
    // again without asking.
    void end_run(const ScriptedWorker& worker) {
        const int outcome = below(6);
        if (outcome == 0) {
            worker.fail(u"The title is too long."_s);
            return;
        }
        // Adds 1 for a new design and 0 for an edit.
        uploads_ += !worker.is_edit_mode();
        uploaded_.insert(describe(worker.job.image_path, worker.job.listings_data));
        worker.announce_submission();
        if (outcome == 1)
            worker.fail(u"No response."_s, FailureKind::Unconfirmed);
        else
            worker.succeed(u"Publish"_s, worker.is_edit_mode() ? worker.job.design.edit_url : new_address());
    }

    void back_up() {
        // The archive is made from files, so changes still in memory have to be written first.
        // There are two archives, and either may be many actions old when it's restored.
        harness_->saver.write_all();
        const QString archive = QDir::homePath() + u"/backup%1.zip"_s.arg(below(2));
        Backup(backup_items().first(1), {}).write(archive, CONTROL);
    }
    void restore_backup() {
        const QString archive = QDir::homePath() + u"/backup%1.zip"_s.arg(below(2));
        if (!QFile::exists(archive)) return;
        restore::unpack(
            archive, backup_items().first(1), [](QSettings&) {}, CONTROL);
        bool is_released = false;
        // The saver has to let go of the store before the file is replaced.
        harness_->saver.release_file([&is_released](const StoreReport&) { is_released = true; });
        wait_for([&is_released] { return is_released; });
        // Has to come before the files are replaced: the archive may be older than the latest
        // uploads, and without them the restored listings would be uploaded again unasked.
        restore::merge_known_submissions(harness_->saver.unsaved_submissions());
        restore::replace_files();
        restore::remove_leftovers();
        // The listings in memory belong to the replaced store and must be gone before the restored
        // one is loaded.
        harness_->deck.unload();
        harness_->saver.reopen();
        load();
    }

    /// Uploads listings on the seller's second computer, a laptop, and deletes some of them. The laptop doesn't know
    /// what has happened on the first computer since the last sync.
    void use_laptop() {
        if (!QFile::exists(laptop_)) return;
        DatabaseManager store(laptop_);
        for (StoredCard& card : store.load_cards()) {
            // Skips about half of the listings and those that the laptop knows may be online. It
            // may still upload one that the first computer has uploaded since the last sync.
            if (below(2) == 0 || card.data->design.may_be_online()) continue;
            card.data->design =
                card.data->design.saved({.card_when_sent = card.data->fingerprints()}, u"Publish"_s, new_address());
            card.data->automation_status = CardStatus::Success;
            store.save_many_cards({card});
            // Kept apart from uploaded_, because the first computer can't know of this upload
            // before the laptop's store arrives.
            uploaded_on_laptop_.insert(describe(*card.data));
            if (below(3) > 0) continue;
            // One in three uploaded listings is deleted after its upload was saved, so the first
            // computer has to learn of the upload without ever getting the listing.
            StoreChanges deletion;
            deletion.deleted = {card.id};
            store.write(deletion);
        }
    }
    /// Copies the store from one of the seller's two computers to the other, in a random direction.
    void sync() {
        // Until the first copy to the laptop there is nothing to fetch, so the first sync goes in
        // that direction.
        if (below(2) == 0 && QFile::exists(laptop_)) {
            copy_from_laptop();
        } else {
            harness_->saver.write_all();
            put(laptop_, contents(AppPaths::DB_FILE()));
            uploaded_on_laptop_.clear();  // the sync has overwritten the only record of these uploads
        }
    }
    void copy_from_laptop() {
        const QString arriving = QDir::homePath() + u"/arriving"_s;
        put(arriving, contents(laptop_));
        // The complete copy is written beside the store and then renamed over it. On POSIX systems
        // this replaces the file in one step, so the program never reads half a store.
        std::rename(QFile::encodeName(arriving).constData(), QFile::encodeName(AppPaths::DB_FILE()).constData());
        // The laptop keeps its store and its uploads, so a later copy may add the same ones again,
        // which changes nothing in a set.
        uploaded_ += uploaded_on_laptop_;
    }
    /// Copies the laptop's store to this computer twice, the second time while the program is writing its listings.
    void sync_during_write() {
        if (!QFile::exists(laptop_)) return;
        harness_->saver.write_all();
        copy_from_laptop();
        // SQLite keeps a journal file beside the database during a write, so its appearance shows
        // that the saver is in the middle of one. After a second the copy is made anyway. The
        // jthread is joined when the method returns, so the next action can't overlap with it or
        // with its change to uploaded_.
        const std::jthread next([this] {
            const QDeadlineTimer end(1000);
            while (!QFile::exists(AppPaths::DB_FILE() + u"-journal"_s) && !end.hasExpired()) std::this_thread::yield();
            copy_from_laptop();
        });
        harness_->saver.write_all();
    }

    const QString laptop_ = QDir::homePath() + u"/laptop.db"_s;
    std::mt19937 random_;
    std::unique_ptr<QueueHarness> harness_;
    std::unique_ptr<CardHistory> history_;
    QSet<QString> uploaded_;  ///< uploaded listings, each in the form "Product 1 with 1.png"
    /// Listings uploaded on the laptop since the last sync, each in the form "Product 1 with 1.png".
    QSet<QString> uploaded_on_laptop_;
    QStringList resubmitted_without_asking_;
    QStringList lost_;  ///< listings missing from the store after the program has ended
    int designs_ = 0;
    int uploads_ = 0;
    int questions_ = 0;
};

class ResubmissionSeries : public testing::TestWithParam<unsigned> {};

}  // namespace

TEST_P(ResubmissionSeries, LosesNothingAndAsksBeforeEveryResubmission) {
    Series series(GetParam());
    QStringList steps;
    for (int i = 0; i < 120; ++i) {
        // Checking after every action makes the printed list end with the one that caused the
        // failure.
        steps.append(series.step());
        ASSERT_EQ(series.resubmitted_without_asking().join(u", "_s), QString()) << steps.join(u", "_s).toStdString();
        ASSERT_EQ(series.lost().join(u", "_s), QString()) << steps.join(u", "_s).toStdString();
    }
    EXPECT_GT(series.uploads(), 4) << "with fewer uploads, the test proves little";
    EXPECT_GT(series.questions(), 2);
}
INSTANTIATE_TEST_SUITE_P(Seeds, ResubmissionSeries, testing::Values(1, 2, 3));
