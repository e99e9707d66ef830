/*
 * Checks the undo history of the card list, from bulk edits, imports and deletions to texts that
 * arrive late from a request. Each test changes cards through the history or directly through the
 * deck, calls undo() and compares texts, records and the messages that the history emits. An undo
 * reverts only what its step has changed: newer edits, newer uploads and running listings stay as
 * they are. The fixture connects a real saver and store, because restored listings must also end
 * up in the file correctly.
 */
#include "store/list/card_history.h"

#include "foundation/user_folders.h"
#include "store/list/card_saver.h"
#include "store/list/unsent_changes.h"
#include "store/records/store_settings.h"
#include "support/sent.h"

#include <QFile>

#include <SQLiteCpp/SQLiteCpp.h>
#include <gtest/gtest.h>

using namespace Qt::StringLiterals;

namespace {

// The tests use this language to see bulk changes, since copying the English texts overwrites it.
constexpr int GERMAN = 1;

CardRecord listing(const QString& title) {
    CardRecord record;
    record.texts.set_text(ENGLISH, Field::Title, title);
    // The suffix distinguishes the original German title from a copied English one: "Cat (DE)"
    // becomes "Cat" when the texts are copied.
    record.texts.set_text(GERMAN, Field::Title, title + u" (DE)"_s);
    return record;
}

class History : public testing::Test {
protected:
    History() {
        QFile::remove(file_);
        // Both signals go into one list in the order of their arrival. A message that names the
        // next step gets it appended after "Next:", so a test can compare both parts at once.
        QObject::connect(&history_, &CardHistory::undo_available,
                         [this](const QString& what) { messages_.append(what); });
        QObject::connect(&history_, &CardHistory::message_ready, [this](const QString& outcome, const QString& next) {
            messages_.append(next.isEmpty() ? outcome : outcome + u" Next: "_s + next);
        });
    }

    void add(const QStringList& titles) {
        QList<CardRecord> records;
        for (const QString& title : titles) records.append(listing(title));
        deck_.add_new_cards(-1, records);
    }
    Card& card(int position) { return *deck_.cards()[position]; }
    QStringList titles(int language = ENGLISH) const {
        QStringList titles;
        for (const Card* const card : deck_.cards()) titles.append(card->text(language, Field::Title));
        return titles;
    }
    QStringList ids() const {
        QStringList ids;
        for (const Card* const card : deck_.cards()) ids.append(card->id);
        return ids;
    }
    // The placeholder is filled with the listings that have changed, such as "3 listings" or
    // "listing #1".
    void copy_english() {
        history_.apply(deck_.cards(), u"Texts in 5 languages replaced in %1."_s,
                       [](Card& card) { card.copy_texts(ENGLISH, Card::ALL_OTHER_LANGUAGES); });
    }
    /// Makes the deletion of a running card cancel its run, as the queue does.
    void cancel_deleted_running_cards() {
        QObject::connect(&deck_, &CardDeck::running_card_deletion_requested, &deck_,
                         [](Card* card) { card->set_status(CardStatus::Cancelling); });
    }
    // Removes the message it returns, so a second call shows whether another one has arrived.
    // Without any message, it returns an empty string.
    QString last_message() { return messages_.isEmpty() ? QString() : messages_.takeLast(); }

    // The members depend on each other in this order: the saver needs the path and the settings,
    // the deck needs the saver, and the history needs the deck.
    const QString file_ = user_folders::home() + u"/cards.db"_s;
    QSettings settings_{user_folders::home() + u"/settings.conf"_s, QSettings::IniFormat};
    CardSaver saver_{file_, settings_};
    CardDeck deck_{settings_, saver_};
    CardHistory history_{deck_};
    QStringList messages_;
};

}  // namespace

TEST_F(History, KeepsNewerChangesAtUndo) {
    add({u"Cat"_s, u"Dog"_s, u"Fox"_s});
    copy_english();
    EXPECT_EQ(last_message(), u"Texts in 5 languages replaced in 3 listings."_s);
    EXPECT_EQ(titles(GERMAN), QStringList({u"Cat"_s, u"Dog"_s, u"Fox"_s}));
    // All texts are equal already, so this must not add a step either. Otherwise, the undo below
    // would revert nothing and can_undo() would still be true at the end.
    copy_english();
    EXPECT_EQ(last_message(), QString()) << "the edit has changed nothing";

    // Three kinds of later changes follow: a text that the step had replaced, a text that it
    // hadn't touched, and an upload.
    card(1).set_text(GERMAN, Field::Title, u"Hund"_s);
    card(2).set_text(ENGLISH, Field::Title, u"Red Fox"_s);
    mark_sent(card(0), u"Publish"_s, u"DESIGN1"_s);
    deck_.record_run_outcome(card(0), card(0).record(), true);
    history_.undo();
    // Only "Hund" counts as a newer change, because the step had written that text. "Red Fox" is
    // English, which the step never changed, so the third listing is undone without a remark.
    EXPECT_EQ(titles(GERMAN), QStringList({u"Cat (DE)"_s, u"Hund"_s, u"Fox (DE)"_s}));
    EXPECT_EQ(titles(), QStringList({u"Cat"_s, u"Dog"_s, u"Red Fox"_s}));
    EXPECT_TRUE(UnsentChanges(card(0)).is_listing_changed()) << "the marketplace has the copied texts";
    EXPECT_EQ(last_message(),
              u"Undone in 3 listings. One has newer changes, which were kept. "
              "One had already been uploaded, so the marketplace still has these changes."_s);
    EXPECT_FALSE(history_.can_undo());
}

TEST_F(History, RestoresUploadedListingCompletely) {
    add({u"Cat"_s});
    mark_sent(card(0), u"Publish"_s, u"DESIGN1"_s);
    card(0).set_status(CardStatus::Success, u"The price differs."_s);
    // The record includes the status and its message, so the comparisons below also require that
    // undo brings these back.
    const CardRecord before = card(0).record();
    copy_english();
    EXPECT_TRUE(UnsentChanges(card(0)).is_listing_changed());
    history_.undo();
    EXPECT_EQ(card(0).record(), before);

    history_.apply({&card(0)}, u"Edit mode of %1 reset."_s, &Card::cancel_edit_mode);
    EXPECT_FALSE(card(0).is_edit_mode());
    EXPECT_EQ(last_message(), u"Edit mode of listing #1 reset."_s);
    history_.undo();
    EXPECT_EQ(card(0).record(), before);
}

TEST_F(History, UndoesEveryBulkAction) {
    Templates templates;
    for (const QString& id : {u"shirts"_s, u"mugs"_s})
        templates.set(id, TemplateRecord(json::parse(R"({"name": ")" + id.toUtf8() + R"("})")));
    deck_.set_templates(std::make_shared<const TemplateList>(templates));
    add({u"Cat"_s, u"Dog"_s});
    // The source differs from the first card in template, color and all English texts. Each tool
    // thus has something to change, which the check for inequality below requires.
    Card& source = card(1);
    source.choose_template(u"mugs"_s);
    source.set_thumbnail_color(u"Black"_s);
    for (const Field field : FIELDS) source.set_text(ENGLISH, field, u"Words of the dog"_s);
    card(0).choose_template(u"shirts"_s);
    // Resetting the edit mode needs a design and a status that it can remove.
    card(0).apply_design_id(u"DESIGN1"_s);
    card(0).set_status(CardStatus::Success);

    QList<std::function<void(Card&)>> tools{
        [&](Card& card) { card.copy_value({CardValueKind::Template}, source); },
        [&](Card& card) { card.copy_value({CardValueKind::BackgroundColor}, source); },
        [](Card& card) { card.copy_texts(ENGLISH, Card::ALL_OTHER_LANGUAGES); },
        [](Card& card) { card.clear_texts(GERMAN); },
        &Card::clear_all_texts,
        &Card::cancel_edit_mode,
    };
    for (const Field field : FIELDS)
        tools.append([&source, field](Card& card) { card.copy_value({CardValueKind::Text, field}, source); });
    // Each undo must lead back to this record, so all tools start from the same state and one
    // comparison serves them all.
    const CardRecord before = card(0).record();
    for (qsizetype tool = 0; tool < tools.size(); ++tool) {
        SCOPED_TRACE(tool);
        history_.apply({&card(0)}, u"Changed in %1."_s, tools[tool]);
        EXPECT_NE(card(0).record(), before);
        history_.undo();
        EXPECT_EQ(card(0).record(), before);
    }
}

TEST_F(History, ForgetsSubmittedContentWithItsDesign) {
    add({u"Cat"_s});
    SentListing sent;
    sent.add_offer(u"HOODIE"_s, {u"US"_s});
    // The submitted content describes this design only. It must not stay with a duplicate, which
    // is a new design, nor with a listing whose design was reset or replaced.
    card(0).set_design(KnownDesign::entered_by_user(u"DESIGN1"_s).saved(sent, u"Publish"_s, {}));
    EXPECT_TRUE(deck_.duplicate(card(0))->design().sent.is_empty());

    history_.apply({&card(0)}, u"Edit mode reset in %1."_s, &Card::cancel_edit_mode);
    EXPECT_TRUE(card(0).design().sent.is_empty());
    history_.undo();
    // The content returns together with the design, because later changes are measured against it.
    EXPECT_EQ(card(0).design().sent, sent);
    card(0).apply_design_id(u"DESIGN2"_s);
    EXPECT_TRUE(card(0).design().sent.is_empty());
}

TEST_F(History, UndoneBackgroundColorLeavesNothingToSend) {
    add({u"Cat"_s});
    history_.apply({&card(0)}, u"Background Color applied to %1."_s,
                   [](Card& card) { card.set_thumbnail_color(u"Black"_s); });
    card(0).set_text(ENGLISH, Field::Title, u"Tom"_s);
    // The upload happens while the color is set, so the undone color differs from the one at the
    // time of the upload. That alone must not mark the listing as changed.
    mark_sent(card(0), u"Publish"_s, u"DESIGN1"_s);
    history_.undo();
    EXPECT_EQ(card(0).record().thumbnail_bg_color, QString());
    EXPECT_FALSE(UnsentChanges(card(0)).is_listing_changed());
}

TEST_F(History, RestoresDesignUnlessNewOneWasUploaded) {
    add({u"queued"_s, u"uploaded again"_s});
    for (Card* const card : deck_.cards()) {
        mark_sent(*card, u"Publish"_s, u"DESIGN1"_s);
    }
    history_.apply(deck_.cards(), u"Edit mode of %1 reset."_s, &Card::cancel_edit_mode);
    // The first listing is only waiting for its upload, so its old design can still be restored.
    // The second one is uploaded as a new design, which undo must not replace with DESIGN1.
    card(0).set_status(CardStatus::Queued);
    // Taken before the new design is set, as the state with which the run has started.
    const CardRecord sent = card(1).record();
    mark_sent(card(1), u"Publish"_s, u"DESIGN2"_s);
    deck_.record_run_outcome(card(1), sent, true);
    history_.undo();
    EXPECT_EQ(card(0).design().design_id, u"DESIGN1"_s);
    EXPECT_EQ(card(0).status(), CardStatus::Success) << "the restored design was uploaded already";
    EXPECT_EQ(card(1).design().design_id, u"DESIGN2"_s);
    EXPECT_EQ(last_message(),
              u"Undone in listing #1. One was uploaded as a new design. Its earlier design is still online."_s);
}

TEST_F(History, UndoneChangeThatWasNotUploadedLeavesNothingToSend) {
    add({u"Cat"_s});
    const CardRecord sent = card(0).record();
    card(0).set_in_run(true);
    // The content has to be taken before the texts are copied. It stands for what the run really
    // sends, while the list already shows newer texts.
    const SentListing as_it_was = content_to_send(card(0));
    copy_english();
    card(0).set_design(KnownDesign().saved(as_it_was, u"Publish"_s, u"https://divav.amazon.com/designs/A1/edit"_s));
    card(0).set_status(CardStatus::Success);
    // The outcome is recorded with the record from before the copy, so the history can tell that
    // the copied texts were not part of the upload.
    deck_.record_run_outcome(card(0), sent, true);
    // The run has to end first, because undo skips listings that are in a run.
    card(0).set_in_run(false);
    history_.undo();
    EXPECT_FALSE(UnsentChanges(card(0)).is_listing_changed());
    // The message has no remark about the marketplace, since it never received the copied texts.
    EXPECT_EQ(last_message(), u"Undone in listing #1."_s);
}

TEST_F(History, UndoesRunningListingAfterItsRun) {
    add({u"Cat"_s, u"Dog"_s});
    card(0).set_text(ENGLISH, Field::Title, u"Tom"_s);
    copy_english();
    // Undo must leave this listing alone while it is being uploaded, but still revert the other
    // one.
    card(1).set_in_run(true);
    history_.undo();
    EXPECT_EQ(titles(GERMAN), QStringList({u"Cat (DE)"_s, u"Dog"_s}));
    // The step isn't used up. It shrinks to the listing that was skipped, as the text after
    // "Next:" shows.
    EXPECT_EQ(last_message(),
              u"Undone in listing #1. One is being uploaded. Undo again when it has finished. "
              "Next: Texts in 5 languages replaced in listing #2."_s);
    // Only the running listing is left in the step, so a second undo changes nothing and keeps the
    // step for later.
    history_.undo();
    EXPECT_EQ(titles(GERMAN), QStringList({u"Cat (DE)"_s, u"Dog"_s}));
    EXPECT_TRUE(last_message().startsWith(u"Nothing was undone. One is being uploaded"_s));
    card(1).set_in_run(false);
    history_.undo();
    EXPECT_EQ(titles(GERMAN), QStringList({u"Cat (DE)"_s, u"Dog (DE)"_s}));
    EXPECT_FALSE(history_.can_undo());
}

TEST_F(History, RestoresDeletedListingsAtTheirPositions) {
    add({u"a"_s, u"b"_s, u"c"_s, u"d"_s, u"e"_s});
    const QStringList before = ids();
    copy_english();
    // Removes a, c and d, which leaves b and e. The next deletion takes e, now at position 1, so
    // the two steps refer to lists of different lengths.
    history_.remove({&card(0), &card(2), &card(3)});
    EXPECT_EQ(last_message(), u"3 listings deleted."_s);
    history_.remove({&card(1)});
    EXPECT_EQ(titles(), QStringList{u"b"_s});
    // A new listing in front shifts the remaining ones, so the old positions alone no longer fit.
    deck_.add_new_cards(0, {listing(u"new"_s)});
    // The deletions are written first, so undo has to restore listings that are already deleted in
    // the file.
    ASSERT_EQ(saver_.write_all(), QString());

    history_.undo();
    // The list is now new, b, e, so e returns as listing #3 although it was the fifth at first.
    EXPECT_EQ(last_message(), u"Listing #3 restored. Next: 3 listings deleted."_s);
    history_.undo();
    EXPECT_EQ(titles(), QStringList({u"a"_s, u"new"_s, u"b"_s, u"c"_s, u"d"_s, u"e"_s}));
    // Deleting through the deck adds no step to the history, so the next undo reaches the copied
    // texts.
    deck_.remove({&card(1)});
    EXPECT_EQ(ids(), before);
    history_.undo();
    EXPECT_EQ(titles(GERMAN).first(), u"a (DE)"_s) << "steps before the deletion can be undone, too";

    ASSERT_EQ(saver_.write_all(), QString());
    DatabaseManager store(file_);
    // The order in the file has to match as well, not just the order in memory.
    EXPECT_EQ(store.card_ids(), before);
    EXPECT_EQ(store.load_cards().first().data->texts.text(GERMAN, Field::Title), u"a (DE)"_s);
}

// The parameter tells whether another program locks the store while listings are deleted and
// restored.
class LockedHistory : public History, public testing::WithParamInterface<bool> {};

TEST_P(LockedHistory, RestoredListingCountsAsSavedOnlyIfItWas) {
    // With this setting on, the two listings count as saved. It is turned off before "new" is
    // added, so that listing belongs only to the session.
    AUTO_SAVE_ON_EXIT.write(settings_, true);
    saver_.apply_settings();
    add({u"kept"_s, u"kept, deleted while all was"_s});
    ASSERT_EQ(saver_.write_all(), QString());
    history_.remove({&card(1)});
    ASSERT_EQ(saver_.write_all(), QString());
    AUTO_SAVE_ON_EXIT.write(settings_, false);
    saver_.apply_settings();
    add({u"new"_s});
    ASSERT_EQ(saver_.write_all(), QString());

    std::optional<SQLite::Database> other;
    if (GetParam()) {
        other.emplace(file_.toStdString(), SQLite::OPEN_READWRITE, 5000);
        // An exclusive transaction keeps the saver from reading and writing, so it has to keep its
        // changes pending. It must still report no error.
        other->exec("BEGIN EXCLUSIVE");
    }
    // Deletes a saved and an unsaved listing in one step. The first undo restores these two, the
    // second one the listing that was deleted earlier.
    history_.remove(deck_.cards());
    EXPECT_EQ(saver_.write_all(), QString());
    history_.undo();
    EXPECT_EQ(saver_.write_all(), QString());
    history_.undo();
    EXPECT_EQ(titles(), QStringList({u"kept"_s, u"kept, deleted while all was"_s, u"new"_s}));
    EXPECT_EQ(saver_.write_all(), QString());
    // Closing the connection rolls back its transaction and thus releases the lock. The pending
    // changes can be written from here on.
    other.reset();

    deck_.unload();
    // Without the cards, the steps have nothing left to act on.
    EXPECT_FALSE(history_.can_undo());
    // Discarding the session must drop "new" but keep both saved listings. If a restored listing
    // counted as new, it would be lost here. If each restored one counted as saved, "new" would
    // stay.
    saver_.discard_session_changes();
    saver_.close();
    QStringList saved_titles;
    for (const StoredCard& row : DatabaseManager(file_).load_cards())
        saved_titles.append(row.data->texts.text(ENGLISH, Field::Title));
    EXPECT_EQ(saved_titles, QStringList({u"kept"_s, u"kept, deleted while all was"_s}));
}

TEST_F(History, RestoredListingUnknownToStoreCountsAsSaved) {
    add({u"kept"_s});
    ASSERT_EQ(saver_.write_all(), QString());
    history_.remove({&card(0)});
    ASSERT_EQ(saver_.write_all(), QString());
    // Removes what the store remembers about deleted listings, so undo can't learn from it whether
    // this one was saved.
    SQLite::Database(file_.toStdString(), SQLite::OPEN_READWRITE).exec("DELETE FROM deleted");
    history_.undo();
    ASSERT_EQ(saver_.write_all(), QString());
    saver_.discard_session_changes();
    saver_.close();
    // In doubt, the listing has to count as saved, because discarding the session would otherwise
    // delete it.
    EXPECT_EQ(DatabaseManager(file_).load_cards().size(), 1);
}

/// If a running listing is submitted before its deletion can cancel the run, the listing stays in the list. Undoing the
/// deletion must then do nothing, instead of undoing the import before it.
TEST_F(History, UndoesAnnouncedStepOrNothing) {
    // Without this connection, nothing would react to the request to delete a running card.
    cancel_deleted_running_cards();
    add({u"a"_s, u"b"_s, u"c"_s});
    history_.record_import(deck_.cards());
    for (const bool is_undone_first : {true, false}) {
        SCOPED_TRACE(is_undone_first);
        card(1).set_in_run(true);
        // The deletion is announced at once although the card stays in the list until its run has
        // ended. The upload then succeeds, so the card is never removed.
        history_.remove({&card(1)});
        EXPECT_EQ(last_message(), u"Listing #2 deleted."_s);
        card(1).set_status(CardStatus::Success);
        card(1).set_in_run(false);
        // Undo can come before or after the report that the card was not removed. In the first
        // case, the undo has already dealt with the step, so the report must stay silent.
        if (is_undone_first) {
            history_.undo();
            EXPECT_EQ(last_message(), u"Nothing was undone. Next: 3 listings imported."_s);
        }
        const qsizetype before = messages_.size();
        deck_.report_not_removed({card(1).id});
        if (is_undone_first)
            EXPECT_EQ(messages_.size(), before);
        else
            EXPECT_EQ(last_message(), u"Listing #2 not deleted."_s);
    }
    // The second round ended without an undo. This one still belongs to the deletion and must not
    // remove the three imported listings.
    history_.undo();
    EXPECT_EQ(last_message(), u"Nothing was undone. Next: 3 listings imported."_s)
        << "the first undo was meant for the deletion";
    EXPECT_EQ(deck_.cards().size(), 3);

    card(1).set_in_run(true);
    // Listings 1 and 3 disappear at once, so the running one becomes card(0) and is reported as
    // listing #1. The step keeps the two that were really deleted.
    history_.remove(deck_.cards());
    card(0).set_status(CardStatus::Success);
    deck_.report_not_removed({card(0).id});
    EXPECT_EQ(last_message(), u"Listing #1 not deleted. 2 listings deleted."_s);
}

INSTANTIATE_TEST_SUITE_P(ByAnotherProgramOrNot, LockedHistory, testing::Bool());

TEST_F(History, AsksOnceBeforeUndoingPastManualEdits) {
    Templates templates;
    templates.set(u"mugs"_s, TemplateRecord(Json{{"name", "Mugs"}}));
    const auto list = std::make_shared<const TemplateList>(templates);
    struct Case {
        const char* name;
        std::function<void(Card&)> change;
        // Only manual edits lead to a question before undo. Runs, templates that arrive from
        // elsewhere, the selection and typing the same text again must not.
        bool is_manual_edit;
    };
    const std::vector<Case> cases{
        {"text", [](Card& card) { card.type_text(ENGLISH, Field::Title, u"Tom"_s); }, true},
        {"same text", [](Card& card) { card.type_text(ENGLISH, Field::Title, u"Cat"_s); }, false},
        {"artwork", [](Card& card) { card.set_artwork(ArtworkSide::Back, u"/cat.png"_s); }, true},
        {"template", [](Card& card) { card.choose_template(CUSTOM_SETTINGS_ID); }, true},
        {"color", [](Card& card) { card.set_thumbnail_color(u"Black"_s); }, true},
        {"design", [](Card& card) { card.apply_design_id(u"DESIGN1"_s); }, true},
        {"design that is being typed", [](Card& card) { card.set_typed_design_id(u"DESIGN1"_s); }, true},
        {"run", [](Card& card) { mark_sent(card, u"Publish"_s, u"DESIGN1"_s); }, false},
        {"other templates", [&list](Card& card) { card.set_templates(list); }, false},
        {"selection, expansion and language",
         [](Card& card) {
             card.set_selected(true);
             card.set_open(true);
             card.set_language(GERMAN);
         },
         false},
    };
    for (const auto& [name, change, is_manual_edit] : cases) {
        SCOPED_TRACE(name);
        CardRecord record = listing(u"Cat"_s);
        record.template_name = u"Mugs"_s;
        // Each case imports its own listing at position 0, so card(0) is the card it changes and
        // the import is the latest step.
        history_.record_import(deck_.add_new_cards(0, {record}));
        change(card(0));
        EXPECT_EQ(history_.take_undo_confirmation(), is_manual_edit ? u"Listing #1 imported."_s : QString());
        // The question is asked once. If the user undoes again without another edit, there is
        // nothing more to confirm.
        EXPECT_EQ(history_.take_undo_confirmation(), QString());
    }
}

TEST_F(History, AsksAboutEachStepFollowedByManualEdit) {
    add({u"Cat"_s});
    const auto type = [this](const QString& title) { card(0).type_text(ENGLISH, Field::Title, title); };
    const auto clear = [this] {
        history_.apply(deck_.cards(), u"German texts cleared in %1."_s, [](Card& card) { card.clear_texts(GERMAN); });
    };
    history_.record_import(deck_.cards());
    copy_english();
    // Tom is typed between copying and clearing, Tim after clearing. Each edit belongs to the step
    // right before it.
    type(u"Tom"_s);
    clear();
    type(u"Tim"_s);
    EXPECT_EQ(history_.take_undo_confirmation(), u"German texts cleared in listing #1."_s);
    type(u"Tam"_s);
    EXPECT_FALSE(history_.take_undo_confirmation().isNull()) << "edited since the last question";
    history_.undo();
    // Tom lies after this step, and the user has not been asked about it yet.
    EXPECT_EQ(history_.take_undo_confirmation(), u"Texts in 5 languages replaced in listing #1."_s);
    history_.undo();
    EXPECT_TRUE(history_.take_undo_confirmation().isNull()) << "there was no manual edit between these two";
}

TEST_F(History, AsksBeforeUndoingPastTextRequest) {
    add({u"Cat"_s});
    copy_english();
    card(0).set_text_request(Card::TextRequest::Generation);
    // The step gets its place in the history now, although its texts will arrive later. It lies
    // between copying and clearing, which decides when the question is due.
    history_.reserve_text_step();
    history_.apply(deck_.cards(), u"German texts cleared in %1."_s, [](Card& card) { card.clear_texts(GERMAN); });
    EXPECT_EQ(history_.take_undo_confirmation(), QString()) << "the request is older";
    history_.undo();
    // With the clearing undone, the next undo would go back past the waiting request, so the user
    // has to be asked.
    EXPECT_EQ(history_.take_undo_confirmation(), u"Texts in 5 languages replaced in listing #1."_s);
    EXPECT_EQ(history_.take_undo_confirmation(), QString()) << "the user has been asked";
}

TEST_F(History, UndoesNewerStepAfterLateTexts) {
    // Another of the languages that copying overwrites, used here for the manual edit.
    constexpr int FRENCH = 2;
    add({u"Cat"_s});
    // The reserved step is older than the copied texts, although its own texts arrive after them.
    // The first undo must therefore revert the copy.
    const int step = history_.reserve_text_step();
    copy_english();
    card(0).type_text(FRENCH, Field::Title, u"Chat"_s);
    history_.apply_texts(step, card(0), u"Texts translated in %1."_s, [](Card& card) {
        card.set_text(GERMAN, Field::Title, u"Katze"_s);
        card.set_text(GERMAN, Field::Brand, u"Tiere"_s);
    });
    history_.undo();
    // Both steps have written the German title, so it returns to its value from before the copy
    // and not to "Katze". The brand was empty in both languages, so the copy didn't change it and
    // the translated one stays.
    EXPECT_EQ(titles(GERMAN), QStringList{u"Cat (DE)"_s});
    EXPECT_EQ(titles(FRENCH), QStringList{u"Chat"_s}) << "a manual edit";
    EXPECT_EQ(card(0).text(GERMAN, Field::Brand), u"Tiere"_s);
    history_.undo();
    EXPECT_EQ(titles(GERMAN), QStringList{u"Cat (DE)"_s});
    // The second undo belongs to the reserved step and removes the brand that it had added.
    EXPECT_EQ(card(0).text(GERMAN, Field::Brand), QString());
}

TEST_F(History, AppliesLateTextsToDeletedListing) {
    add({u"Cat"_s, u"Dog"_s});
    const auto write = [](Card& card) { card.set_text(GERMAN, Field::Title, u"Katze"_s); };
    const int step = history_.reserve_text_step();
    // The reference is taken before the deletion, since card(0) is the other listing afterwards.
    Card& cat = card(0);
    history_.remove({&cat});
    history_.apply_texts(step, cat, u"Texts translated in %1."_s, write);
    // The texts are written to the deleted card without a message, because the user can't see it
    // in the list.
    EXPECT_EQ(messages_, QStringList{u"Listing #1 deleted."_s});
    history_.undo();
    // The restored listing already has the late texts. Their step is older than the deletion, so
    // it is the next one to undo.
    EXPECT_EQ(titles(GERMAN), QStringList({u"Katze"_s, u"Dog (DE)"_s}));
    EXPECT_EQ(last_message(), u"Listing #1 restored. Next: Texts translated in listing #1."_s);
    history_.undo();
    EXPECT_EQ(titles(GERMAN), QStringList({u"Cat (DE)"_s, u"Dog (DE)"_s}));

    history_.record_import({&cat});
    const int late_step = history_.reserve_text_step();
    // Undoing the import removes the listing without a way to restore it. Texts for the step
    // reserved after that import must then have no effect on the history.
    history_.undo();
    messages_.clear();
    history_.apply_texts(late_step, cat, u"Texts translated in %1."_s, write);
    EXPECT_EQ(messages_, QStringList()) << "the card was deleted for good";
}

TEST_F(History, UndoesImportExceptForChangedListings) {
    add({u"before"_s});
    const QList<Card*> imported =
        deck_.add_new_cards(-1, {listing(u"Cat"_s), listing(u"Dog"_s), listing(u"Fox"_s), listing(u"Owl"_s)});
    history_.record_import(imported);
    imported[1]->set_text(ENGLISH, Field::Title, u"Big Dog"_s);
    // A changed status alone doesn't keep a listing. Fox is removed like the unchanged Cat, while
    // the edited Dog and Owl stay.
    imported[2]->set_status(CardStatus::Cancelled);
    imported[3]->set_typed_design_id(u"DESIGN1"_s);  // typed, but not applied yet
    history_.undo();
    EXPECT_EQ(titles(), QStringList({u"before"_s, u"Big Dog"_s, u"Owl"_s}));
    EXPECT_EQ(last_message(), u"2 imported listings removed. 2 have changed since and were kept."_s);
}
