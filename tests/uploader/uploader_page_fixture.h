/*
 * Gives tests a whole uploader page to work on, with its own context, database and settings. A
 * test can store cards first, open the page and wait for their titles, then act through widgets
 * and compare titles in the list or in the database. Opening again replaces the page and its
 * context, which stands for a restart of the program.
 */
#pragma once

#include "cards/card_widget.h"
#include "foundation/app_paths.h"
#include "foundation/settings_format.h"
#include "queue/queue_harness.h"
#include "store/records/store_settings.h"
#include "support/control.h"
#include "support/fake_user.h"
#include "support/shown.h"
#include "uploader/app_context.h"
#include "uploader/card_list.h"
#include "uploader/uploader_page.h"

#include <QLineEdit>
#include <QPushButton>

/// Fixture for an Uploader page, which open_page() shows in a window. The page's data is in the test's own home folder.
class UploaderPageTest : public testing::Test {
protected:
    UploaderPageTest() {
        AppPaths::init_dirs();
        AUTO_SAVE_ON_EXIT.write(settings, true);
    }
    ~UploaderPageTest() override {
        close_page();
        wait_for(pools::all_idle);
    }

    // Writes unsaved cards first, then destroys the page before the context it was built on. Does
    // nothing if no page has been opened.
    void close_page() {
        if (context) context->saver.write_all();
        page.reset();
        context.reset();
    }
    void open_page() {
        close_page();
        context = std::make_unique<AppContext>(std::make_unique<FakeBrowser>());
        page = std::make_unique<UploaderPage>(*context);
        page->resize(1200, 800);
        show_active(*page);
    }
    bool open_page_with(const QString& expected_titles) {
        open_page();
        return wait_for([&] { return shown_titles() == expected_titles; });
    }
    void visit_again() const {
        page->hide();
        page->show();
    }
    // Ends in a fixed order: save, prepare the page for shutdown, wait for the background tasks,
    // and close the saver last. before_exit runs while tasks may still be running.
    void end_program(const std::function<void()>& before_exit = [] {}) const {
        EXPECT_EQ(page->save(Page::CloseReason::ByUser), QStringList());
        page->prepare_for_shutdown();
        before_exit();
        EXPECT_TRUE(wait_for(pools::all_idle));
        context->saver.close();
    }

    static CardRecord titled(const QString& title) {
        CardRecord record;
        record.texts.set_text(0, Field::Title, title);
        return record;
    }
    static void store(const QStringList& titles) {
        DatabaseManager file(AppPaths::DB_FILE());
        int number = 0;
        // The id comes from the title, so titles in one call need to differ; numbers start at 1.
        for (const QString& title : titles) file.save_card(u"card_"_s + title, ++number, titled(title));
    }
    // A card that can't be read counts as one titled "damaged", so it keeps its place in a
    // comparison.
    static QList<CardRecord> stored() {
        QList<CardRecord> records;
        for (const StoredCard& card : DatabaseManager(AppPaths::DB_FILE()).load_cards())
            records.append(card.data.value_or(titled(u"damaged"_s)));
        return records;
    }
    static QString titles_of(const QList<CardRecord>& records) {
        QStringList titles;
        for (const CardRecord& record : records) titles.append(record.texts.text(0, Field::Title));
        return titles.join(u", "_s);
    }

    const QList<Card*>& cards() const { return context->deck.cards(); }
    // Waits because a card may get its widget later than its place in the list; the index must be
    // valid.
    CardWidget& widget(int index) const {
        if (!wait_for([&] { return find_list().widget_of(*cards().at(index)); }))
            throw std::runtime_error("The card has no widget.");
        return *find_list().widget_of(*cards().at(index));
    }
    bool is_in_view(int index) const {
        const CardWidget* const widget = find_list().widget_of(*cards().at(index));
        // The visible region is empty when the card has been scrolled out of view, even if its
        // widget exists.
        return widget && !widget->visibleRegion().isEmpty();
    }
    CardList& find_list() const { return *page->findChild<CardList*>(); }
    QString shown_titles() const {
        QList<CardRecord> records;
        for (const Card* const card : cards()) records.append(card->record());
        return titles_of(records);
    }

    void type_title(int card, const QString& text) const {
        auto& field = control<QLineEdit>(widget(card), u"Title"_s);
        field.selectAll();
        QTest::keyClicks(&field, text);
    }
    int dialog_count(const QString& title) const {
        return static_cast<int>(std::ranges::count(user.dialogs, title, &FakeUser::Shown::title));
    }

    FakeUser user;
    QSettings settings{AppPaths::APP_SETTINGS(), settings_format()};
    std::unique_ptr<AppContext> context;
    std::unique_ptr<UploaderPage> page;
};
