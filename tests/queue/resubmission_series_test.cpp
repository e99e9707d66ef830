#include "exchange/restore.h"
#include "foundation/app_paths.h"
#include "queue_page.h"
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

/// A seller with two computers, some products, and a year of mishaps. Whatever happens, Run All has to know what was
/// uploaded before.
class Series {
public:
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
            {"correct", &Series::correct, 4},
            {"delete", &Series::remove, 4},
            {"undo", &Series::undo, 3},
            {"restart", &Series::restart, 1},
            {"backup", &Series::back_up, 2},
            {"restore", &Series::restore_backup, 2},
            {"work on the laptop", &Series::work_on_laptop, 3},
            {"sync", &Series::sync, 3},
            {"sync during a write", &Series::sync_during_write, 3},
        };
        int total = 0;
        for (const auto& each : steps) total += each.weight;
        int choice = below(total);
        const auto* next = steps;
        while (choice >= next->weight) choice -= (next++)->weight;
        (this->*next->happen)();
        return QString::fromLatin1(next->name);
    }

    int uploads() const { return uploads_; }
    int questions() const { return questions_; }
    const QStringList& unasked() const { return unasked_; }
    const QStringList& lost() const { return lost_; }

private:
    int below(int count) { return std::uniform_int_distribution(0, count - 1)(random_); }
    static QString picture(int product) { return QDir::homePath() + u"/%1.png"_s.arg(product); }
    static CardRecord listing(int product) {
        CardRecord record;
        record.image_path = picture(product);
        record.template_id = CUSTOM_SETTINGS_ID;
        record.texts.set_text(ENGLISH, Field::Brand, u"Brand"_s);
        record.texts.set_text(ENGLISH, Field::Title, u"Product %1"_s.arg(product));
        return record;
    }
    /// By which a listing is known.
    static QString look(const QString& image, const ListingTexts& texts) {
        return texts.text(ENGLISH, Field::Title) + u" with "_s + QFileInfo(image).fileName();
    }
    static QString look(const CardRecord& record) { return look(record.image_path, record.texts); }
    QString new_address() { return KnownDesign::named(u"DESIGN%1"_s.arg(++designs_)).edit_url; }

    void start() {
        page_ = std::make_unique<QueuePage>(nullptr, AppPaths::DB_FILE());
        AUTO_SAVE_ON_EXIT.write(page_->settings, true);
        page_->saver.follow_settings();
        StoredLogin(page_->settings).save(u"seller@example.com"_s, u"secret"_s);
        history_ = std::make_unique<CardHistory>(page_->deck);
        load();
    }
    void load() {
        CardLoader loader(page_->saver, page_->deck);
        loader.start(DatabaseManager::Which::All);
        wait_for([&loader] { return !loader.is_loading(); });
        bool is_read = false;
        page_->deck.earlier_listings().read([&is_read] { is_read = true; });
        wait_for([&is_read] { return is_read; });
    }
    void end() {
        page_->saver.close();
        wait_for(pools::all_idle);
        const QStringList stored = DatabaseManager(AppPaths::DB_FILE()).card_ids();
        for (const Card* const card : page_->deck.cards())
            if (!stored.contains(card->id)) lost_.append(look(card->record()));
        history_.reset();
        page_.reset();
    }

    void import() {
        QList<CardRecord> records;
        for (int product = 0; product < 6; ++product)
            if (below(2) == 0) records.append(listing(product));
        history_->note_import(page_->deck.add_new_cards(-1, records));
    }
    void remove() {
        QList<Card*> cards = page_->deck.cards();
        cards.removeIf([this](const Card*) { return below(3) > 0; });
        history_->remove(cards);
    }
    void undo() { history_->undo(); }
    void restart() {
        end();
        start();
    }

    void run_all() {
        const QSet<QString> before = uploaded_;
        QSet<QString> asked;
        page_->user.answer = [&] {
            if (!page_->user.dialogs.last().is_question) return true;
            ++questions_;
            static const QRegularExpression NUMBERS(u"#(\\d+)(?: to #(\\d+))?"_s);
            for (const auto& match : NUMBERS.globalMatch(page_->user.dialogs.last().message)) {
                const int first = match.captured(1).toInt();
                for (int number = first; number <= std::max(first, match.captured(2).toInt()); ++number)
                    asked.insert(look(page_->card(number).record()));
            }
            return below(3) > 0;
        };
        std::size_t done = page_->workers.size();
        page_->queue.on_run_all_clicked();
        wait_for([this] { return !page_->queue.is_about_to_run(); });
        while (page_->queue.state() != AutomationQueue::State::Idle) {
            if (page_->queue.state() == AutomationQueue::State::Paused) page_->queue.on_run_all_clicked();
            wait_for([&] {
                return page_->queue.state() != AutomationQueue::State::Running ||
                       (page_->workers.size() > done && page_->workers[done]->has_run);
            });
            if (page_->workers.size() == done) continue;
            const ScriptedWorker& worker = *page_->workers[done++];
            const QString listing = look(worker.job.image_path, worker.job.listings_data);
            if (!worker.is_edit_mode() && before.contains(listing) && !asked.contains(listing))
                unasked_.append(listing);
            end_run(worker);
        }
        page_->user.answer = {};
    }
    /// Another title goes to the design of one listing, which is still known by the old one.
    void correct() {
        QList<Card*> online = page_->deck.cards();
        online.removeIf([](const Card* card) { return !card->is_edit_mode(); });
        if (online.isEmpty()) return;
        Card& card = *online[below(static_cast<int>(online.size()))];
        card.set_text(ENGLISH, Field::Title, card.text(ENGLISH, Field::Title) + u'!');
        const std::size_t number = page_->workers.size() + 1;
        page_->run(card.number());
        end_run(page_->worker(number));
        wait_for([this] { return page_->queue.state() == AutomationQueue::State::Idle; });
    }
    void end_run(const ScriptedWorker& worker) {
        const int outcome = below(6);
        if (outcome == 0) return worker.fail(u"The title is too long."_s);
        uploads_ += !worker.is_edit_mode();
        uploaded_.insert(look(worker.job.image_path, worker.job.listings_data));
        worker.may_submit();
        if (outcome == 1) return worker.fail(u"No answer."_s, FailureKind::MaybeSubmitted);
        worker.succeed(u"Publish"_s, worker.is_edit_mode() ? worker.job.design.edit_url : new_address());
    }

    void back_up() {
        page_->saver.write_all();
        const QString archive = QDir::homePath() + u"/backup%1.zip"_s.arg(below(2));
        Backup(backup_items().first(1), {}).write(archive, CONTROL);
    }
    void restore_backup() {
        const QString archive = QDir::homePath() + u"/backup%1.zip"_s.arg(below(2));
        if (!QFile::exists(archive)) return;
        restore::unpack(
            archive, backup_items().first(1), [](QSettings&) {}, CONTROL);
        bool is_released = false;
        page_->saver.release_file([&is_released](const StoreReport&) { is_released = true; });
        wait_for([&is_released] { return is_released; });
        restore::keep_online_facts(page_->saver.unsaved_facts());
        restore::exchange();
        restore::remove_leftovers();
        page_->deck.let_go();
        page_->saver.reopen();
        load();
    }

    /// It has the folder as it was at the last sync.
    void work_on_laptop() {
        if (!QFile::exists(laptop_)) return;
        DatabaseManager store(laptop_);
        for (StoredCard& card : store.load_cards()) {
            if (below(2) == 0 || card.data->design.may_be_online()) continue;
            card.data->design = card.data->design.saved({.typed = card.data->marks()}, u"Publish"_s, new_address());
            card.data->automation_status = CardStatus::Success;
            store.save_many_cards({card});
            uploaded_there_.insert(look(*card.data));
            if (below(3) > 0) continue;
            StoreChanges deletion;
            deletion.deleted = {card.id};
            store.write(deletion);
        }
    }
    /// The laptop's folder comes here, or this one goes there.
    void sync() {
        if (below(2) == 0 && QFile::exists(laptop_)) {
            arrive();
        } else {
            page_->saver.write_all();
            put(laptop_, contents(AppPaths::DB_FILE()));
            uploaded_there_.clear();  // nobody can know any more what it has done
        }
    }
    void arrive() {
        const QString arriving = QDir::homePath() + u"/arriving"_s;
        put(arriving, contents(laptop_));
        std::rename(QFile::encodeName(arriving).constData(), QFile::encodeName(AppPaths::DB_FILE()).constData());
        uploaded_ += uploaded_there_;
    }
    /// The list goes into the laptop's file, and just then the next one comes.
    void sync_during_write() {
        if (!QFile::exists(laptop_)) return;
        page_->saver.write_all();
        arrive();
        const std::jthread next([this] {
            const QDeadlineTimer end(1000);
            while (!QFile::exists(AppPaths::DB_FILE() + u"-journal"_s) && !end.hasExpired()) std::this_thread::yield();
            arrive();
        });
        page_->saver.write_all();
    }

    const QString laptop_ = QDir::homePath() + u"/laptop.db"_s;
    std::mt19937 random_;
    std::unique_ptr<QueuePage> page_;
    std::unique_ptr<CardHistory> history_;
    QSet<QString> uploaded_;        ///< by title and picture
    QSet<QString> uploaded_there_;  ///< and not known here yet
    QStringList unasked_;
    QStringList lost_;  ///< out of the store, though they were in the list when the program ended
    int designs_ = 0;
    int uploads_ = 0;
    int questions_ = 0;
};

class OnlineSeries : public testing::TestWithParam<unsigned> {};

}  // namespace

TEST_P(OnlineSeries, UploadsNothingAgainUnaskedAndLosesNothing) {
    Series series(GetParam());
    QStringList steps;
    for (int i = 0; i < 120; ++i) {
        steps.append(series.step());
        ASSERT_EQ(series.unasked().join(u", "_s), QString()) << steps.join(u", "_s).toStdString();
        ASSERT_EQ(series.lost().join(u", "_s), QString()) << steps.join(u", "_s).toStdString();
    }
    EXPECT_GT(series.uploads(), 4) << "else it proves little";
    EXPECT_GT(series.questions(), 2);
}
INSTANTIATE_TEST_SUITE_P(Seeds, OnlineSeries, testing::Values(1, 2, 3));
