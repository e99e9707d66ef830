/*
 * Operates a card with key presses, clicks and pastes and compares the fields, labels and signals
 * with the card's data. One widget shows many cards and languages in turn, so several tests swap
 * or delete the card in the middle of an action and check that undo steps, dialog answers and a
 * half-typed design ID don't reach the next card. A design ID can be pending in the field before
 * it is applied, and a run may store another one meanwhile; the tests fix which of them wins.
 * Others cover text limits, requests to save, templates, run phases and the layout of the status.
 */
#include "cards/card_widget.h"
#include "cards/card_fixture.h"
#include "cards/card_style.h"
#include "cards/template_combo.h"
#include "foundation/endpoints.h"
#include "foundation/text.h"
#include "store/records/run_notices.h"
#include "store/records/store_settings.h"
#include "support/sent.h"

#include <QComboBox>
#include <QLineEdit>
#include <QTabBar>
#include <QTextEdit>
#include <QToolButton>

namespace {

/// Returns the cursor position in a single-line or multi-line field.
int cursor_of(const QWidget* input) {
    // The input must be one of these two types, because the second cast isn't checked.
    if (const auto* const line = qobject_cast<const QLineEdit*>(input)) return line->cursorPosition();
    return qobject_cast<const QTextEdit*>(input)->textCursor().position();
}

// Makes templates without products. The ID "tees" gets the name "Name of tees", which
// full_record() also uses, so that its stored name matches.
SharedTemplateList templates(const QStringList& ids) {
    Templates made;
    for (const QString& id : ids)
        made.set(id, TemplateRecord(Json{{"name", u"Name of "_s.append(id).toStdString()}, {"products", {}}}));
    return std::make_shared<const TemplateList>(std::move(made));
}

// Uses values that careless handling would alter: image paths that lead nowhere, markup, a
// Japanese letter and outer spaces in the texts, and a pasted design ID that doesn't match the
// edit URL.
CardRecord full_record() {
    CardRecord record;
    record.image_path = u"/gone/front.png"_s;
    record.second_image_path = u"/gone/back.png"_s;
    record.template_id = u"tees"_s;
    record.template_name = u"Name of tees"_s;
    record.design.edit_url = endpoints::marketplace() + u"/designs/ABC/edit"_s;
    record.design.design_id = u"https://example.com/as/pasted"_s;
    record.thumbnail_bg_color = u"Black"_s;
    for (int language = 0; language < LANGUAGE_COUNT; ++language)
        for (const Field field : FIELDS)
            record.texts.set_text(language, field, u" <b>%1</b>\u3042 %2 "_s.arg(language).arg(field_name(field)));
    return record;
}

}  // namespace

// --- Texts -----------------------------------------------------------------------------------------------------------

TEST_F(CardTest, MarksLongTextsAndTruncatesThemOnlyIfEnabled) {
    open();
    const QString letter = u"x"_s;
    // This character takes two UTF-16 units in a QString. Limits count characters: 61 of them are
    // 122 units, and truncation must keep 60 whole characters, not 60 units.
    const QString face = u"\U0001F600"_s;
    // The counter is the limit minus the stored length. Without truncation, 60 letters in Brand
    // give 50 - 60 = -10, and 300 in a bullet give 256 - 300 = -44. A text can also be too short:
    // 74 letters leave 1926 in the description but miss its minimum of 75, and 2 characters miss
    // the title's minimum of 3.
    const struct {
        QString field;
        bool is_truncated;
        QString pasted;
        int kept;
        QString counter;
        bool is_error;
    } cases[] = {
        {u"Brand"_s, false, letter.repeated(60), 60, u"-10 characters remaining (minimum 3)"_s, true},
        {u"Brand"_s, true, letter.repeated(60), 50, u"0 characters remaining (minimum 3)"_s, false},
        {u"Title"_s, true, face.repeated(61), 60, u"0 characters remaining (minimum 3)"_s, false},
        {u"Title"_s, false, face.repeated(2), 2, u"58 characters remaining (minimum 3)"_s, true},
        {u"Bullet 1 (EN)"_s, false, letter.repeated(300), 300, u"-44 characters remaining"_s, true},
        {u"Description (EN)"_s, true, face.repeated(2001), 2000, u"0 characters remaining"_s, false},
        {u"Description (EN)"_s, true, letter.repeated(74), 74, u"1926 characters remaining"_s, true},
    };
    for (const auto& [field, is_truncated, pasted, kept, counter, is_error] : cases) {
        SCOPED_TRACE(field.toStdString() + " " + counter.toStdString());
        TRUNCATE_FIELD_LIMITS.write(settings, is_truncated);
        paste(field, pasted);
        const FieldEditor& edited = editor(field);
        EXPECT_EQ(text::length(card->text(0, edited.field)), kept);
        // Together with the length, this proves that the text was cut at its end and otherwise
        // left alone.
        EXPECT_TRUE(pasted.startsWith(card->text(0, edited.field)));
        EXPECT_EQ(edited.counter->text(), counter);
        EXPECT_EQ(edited.input->property("error").toBool(), is_error);
        EXPECT_EQ(has_error_frame(), is_error);
        // Puts a valid text back, so that the next case starts without an error. The phrase has 12
        // characters; the description needs at least 75 and gets 8 * 12 = 96.
        paste(field, u"good enough "_s.repeated(field.startsWith(u"Desc") ? 8 : 1));
        EXPECT_FALSE(has_error_frame());
    }
}

TEST_F(CardTest, TooltipOfCollapsedCardExplainsErrorFrame) {
    // Sets the text on the card itself while the card is collapsed, so no visible field can
    // explain the frame. The tooltip has to name both the field and the language.
    card->set_text(language_index(u"de"), Field::Description, u"Zu kurz"_s);
    EXPECT_TRUE(has_error_frame());
    EXPECT_TRUE(tooltip(u"CardTitle"_s).contains(u"Description (DE) is too short: at least 75 characters"_s));
}

TEST_F(CardTest, TypingInFullFieldTruncatesEndAndKeepsCursor) {
    open();
    TRUNCATE_FIELD_LIMITS.write(settings, true);
    for (const auto& [field, limit] : {std::pair{u"Brand"_s, 50}, {u"Description (EN)"_s, 2000}}) {
        SCOPED_TRACE(field.toStdString());
        QWidget* const input = editor(field).input;
        paste(field, QString(limit, u'a'));
        // In a wrapped description, Home would reach only the start of the visible line, so this
        // comes first. In the single-line field, Home does the work.
        QTest::keySequence(input, QKeySequence::MoveToStartOfDocument);
        QTest::keyClick(input, Qt::Key_Home);
        QTest::keyClicks(input, u"XYZ"_s);
        // Each typed letter pushes out the last one. In Brand, "XYZ" and 47 of the 50 letters
        // remain.
        EXPECT_EQ(card->text(0, editor(field).field), u"XYZ"_s + QString(limit - 3, u'a'));
        // Replacing the whole text to shorten it would move the cursor, and the next letter would
        // then land in the wrong place.
        EXPECT_EQ(cursor_of(input), 3);
    }
}

TEST_F(CardTest, OnlyDescriptionKeepsLineBreaks) {
    open();
    paste(u"Description (EN)"_s, u"soft\nshirt"_s);
    EXPECT_EQ(stored(u"en"_s, Field::Description), u"soft\nshirt");
    // A line break becomes one space, even if it consists of two characters as in "\r\n".
    paste(u"Bullet 1 (EN)"_s, u"soft\nwarm\r\nshirt"_s);
    EXPECT_EQ(stored(u"en"_s, Field::Bullet1), u"soft warm shirt");
    // The 60 letters fill the title completely. The line break at the end must be dropped, neither
    // turned into a space nor counted as excess.
    paste(u"Title"_s, QString(60, u'x') + u"\r\n"_s);  // as copied from a spreadsheet cell
    EXPECT_EQ(stored(u"en"_s, Field::Title), QString(60, u'x'));
    EXPECT_EQ(shown(u"Title"_s), QString(60, u'x'));
}

TEST_F(CardTest, TextsNeverContainTabs) {
    open();
    QWidget* const description = editor(u"Description (EN)"_s).input;
    type(u"Description (EN)"_s, u"shirt"_s);
    // A QTextEdit inserts a tab by default. Here the key has to move the focus, so that the
    // keyboard can leave the field.
    QTest::keyClick(description, Qt::Key_Tab);
    EXPECT_FALSE(description->hasFocus());
    EXPECT_EQ(stored(u"en"_s, Field::Description), u"shirt");
    paste(u"Description (EN)"_s, u"soft\tshirt"_s);
    EXPECT_EQ(stored(u"en"_s, Field::Description), u"soft shirt");
    paste(u"Title"_s, u"soft\tshirt"_s);
    EXPECT_EQ(stored(u"en"_s, Field::Title), u"soft shirt");
}

TEST_F(CardTest, ShowsTextsOfSelectedLanguage) {
    type(u"Brand"_s, u"English brand"_s);
    click_language(u"de"_s);
    // Each language has its own brand, so the German one starts out empty.
    EXPECT_EQ(shown(u"Brand"_s), u"");
    type(u"Brand"_s, u"Deutsche Marke"_s);
    open();  // expanding the card selects the tab of its current language
    QTabBar& tabs = *widget.findChild<QTabBar*>();
    EXPECT_EQ(tabs.currentIndex(), language_index(u"de"));
    type(u"Bullet 1 (DE)"_s, u"weich"_s);
    // Selecting a tab also switches the fields outside the tabs, such as the brand.
    QTest::mouseClick(&tabs, Qt::LeftButton, {}, tabs.tabRect(0).center());
    EXPECT_EQ(shown(u"Brand"_s), u"English brand");
    // The label has to name the language whose brand is shown.
    EXPECT_NO_THROW(control<QLabel>(widget, u"Brand (EN)"_s));

    // German isn't shown now, so the new text must reach the card without appearing in the field.
    // The English change below must appear at once.
    card->set_text(language_index(u"de"), Field::Brand, u"Neue Marke"_s);
    EXPECT_EQ(shown(u"Brand"_s), u"English brand");
    card->set_text(0, Field::Brand, u"New brand"_s);
    EXPECT_EQ(shown(u"Brand"_s), u"New brand");
    click_language(u"de"_s);
    EXPECT_EQ(shown(u"Brand"_s), u"Neue Marke");
    EXPECT_EQ(stored(u"en"_s, Field::Brand), u"New brand");
    EXPECT_EQ(stored(u"de"_s, Field::Bullet1), u"weich");
}

TEST_F(CardTest, UndoRestoresNoTextOfOtherCardOrLanguage) {
    open();
    for (const QString& field : {u"Brand"_s, u"Description (EN)"_s}) {
        SCOPED_TRACE(field.toStdString());
        CardRecord same;
        // The next card has the same text that the field already shows. If the field skipped an
        // update that changes nothing, it would keep its undo steps, and undo would bring "Dogs"
        // from the old card into the new one.
        same.texts.set_text(0, editor(field).field, u"Cats"_s);
        same.texts.set_text(language_index(u"de"), editor(field).field, u"Cats"_s);
        show({});
        type(field, u"Dogs"_s);
        type(field, u"Cats"_s);
        show(same);
        QTest::keySequence(editor(field).input, QKeySequence::Undo);
        EXPECT_EQ(card->record(), same);
    }
    // The same trap within one card: both languages have the same brand, so switching between them
    // doesn't change the visible text.
    card->set_text(language_index(u"de"), Field::Brand, u"Birds"_s);
    type(u"Brand"_s, u"Birds"_s);
    click_language(u"de"_s);
    QTest::keySequence(editor(u"Brand"_s).input, QKeySequence::Undo);
    EXPECT_EQ(stored(u"de"_s, Field::Brand), u"Birds");
}

TEST_F(CardTest, CopiesAndClearsLanguages) {
    open();
    // Joins the titles in the order of the languages. "Tee||Tee|||" means that languages 0 and 2
    // have a title and the other four have none.
    const auto titles = [this] {
        QStringList texts;
        for (int language = 0; language < LANGUAGE_COUNT; ++language) texts.append(card->text(language, Field::Title));
        return texts.join(u'|');
    };
    type(u"Title"_s, u"Tee"_s);
    // Typing in a combo box selects the entry that begins with the typed letters.
    QTest::keyClicks(&control<QComboBox>(widget, u"To"_s), u"French"_s);
    click_language(u"en"_s);  // already selected, so the copy still goes to French
    click(widget, u"Copy Listing"_s);
    EXPECT_EQ(titles(), u"Tee||Tee|||");

    QTest::keyClicks(&control<QComboBox>(widget, u"Copy From"_s), u"Japanese"_s);
    QTest::keyClicks(&control<QComboBox>(widget, u"To"_s), u"German"_s);
    click_language(u"ja"_s);  // selecting a language resets "To" to all other languages
    type(u"Title"_s, u"JA!"_s);
    click(widget, u"Copy Listing"_s);
    EXPECT_EQ(titles(), u"JA!|JA!|JA!|JA!|JA!|JA!");
    EXPECT_EQ(shown(u"Title"_s), u"JA!");
    click(widget, u"Clear Current Language"_s);
    EXPECT_EQ(titles(), u"JA!|JA!|JA!|JA!|JA!|");
    EXPECT_EQ(shown(u"Title"_s), u"");
    click(widget, u"Copy Listing"_s);
    EXPECT_EQ(titles(), u"JA!|JA!|JA!|JA!|JA!|") << "there is nothing to copy";

    // Clearing all languages asks first, and a rejected dialog must leave the texts alone. With
    // the answer reset below, the simulated user accepts again.
    user.answer = [](QDialog&) { return QDialog::Rejected; };
    click(widget, u"Clear All Languages"_s);
    EXPECT_EQ(titles(), u"JA!|JA!|JA!|JA!|JA!|");
    user.answer = {};
    click(widget, u"Clear All Languages"_s);
    EXPECT_EQ(titles(), u"|||||");
}

/// A card that was deleted during its run disappears when the run ends. If one of the card's dialogs is still open at
/// that point, the user's answer must not affect the card that the widget shows next.
TEST_F(CardTest, AnswerForRemovedCardDoesNotAffectNextCard) {
    open();
    CardRecord next;
    next.texts.set_text(0, Field::Title, u"Tee"_s);
    // Swaps the card while the confirmation is open and then accepts it. The new card must keep
    // its title.
    user.answer = [&](QDialog&) {
        show(next);
        return QDialog::Accepted;
    };
    click(widget, u"Clear All Languages"_s);
    EXPECT_EQ(card->record(), next);
    user.answer = [&](QDialog&) {
        // This time no card follows. The widget has to let go of the card before it is deleted,
        // and the accepted answer then has nothing to clear.
        widget.clear_card();
        card.reset();
        return QDialog::Accepted;
    };
    click(widget, u"Clear All Languages"_s);
    EXPECT_EQ(widget.card(), nullptr);
    show({});
}

// --- Record ----------------------------------------------------------------------------------------------------------

TEST_F(CardTest, ShowingRecordDoesNotChangeIt) {
    card->set_templates(templates({u"tees"_s}));
    // Covers the other branch: a card without a design, so not in edit mode, that uses custom
    // settings instead of a stored template.
    CardRecord unlinked = full_record();
    unlinked.design.edit_url = {};
    unlinked.design.design_id = {};
    unlinked.template_id = CUSTOM_SETTINGS_ID;
    unlinked.template_name = CUSTOM_SETTINGS_NAME;
    // Runs first collapsed and then expanded, because expanding adds fields that could write a
    // changed value back to the card.
    for (const bool is_opened : {false, true}) {
        if (is_opened) open();
        for (const CardRecord& record : {full_record(), unlinked, CardRecord()}) {
            show(record);
            // Dumped JSON makes a failure readable, since it prints both records in full.
            EXPECT_EQ(card->record().to_json().dump(), record.to_json().dump());
            EXPECT_EQ(card->is_edit_mode(), record.is_edit_mode());
        }
    }
    // Showing a card isn't an edit. If it counted as one, scrolling through a list would request
    // saving for each card that comes into view.
    EXPECT_EQ(take_save_count(), 0);
}

TEST_F(CardTest, RequestsSavingForEachChange) {
    open();
    card->set_templates(templates({u"tees"_s}));
    // The cases run in this order on one card and build on each other: "edit mode" resets the
    // design ID that the case before it entered. The last two change only what is displayed or
    // offered, so they must not request saving.
    const struct {
        const char* name;
        std::function<void()> change;
        bool is_saved;
    } cases[] = {
        {"typed", [this] { type(u"Brand"_s, u"Shirts"_s); }, true},
        {"set by the program", [this] { card->set_text(3, Field::Title, u"Maglietta"_s); }, true},
        {"copied", [this] { click(widget, u"Copy Listing"_s); }, true},
        {"cleared", [this] { click(widget, u"Clear Current Language"_s); }, true},
        {"template", [this] { QTest::keyClick(&control<QComboBox>(widget, u"Apply Template"_s), Qt::Key_Down); }, true},
        {"color", [this] { QTest::keyClick(&control<QComboBox>(widget, u"Background Color"_s), Qt::Key_Down); }, true},
        {"design id", [this] { QTest::keyClicks(&control<QLineEdit>(widget, u"Design ID"_s), u"ABC\r"_s); }, true},
        {"edit mode", [this] { click(widget, u"Reset edit mode (treat as new listing)"_s); }, true},
        {"language", [this] { click_language(u"fr"_s); }, false},
        {"templates refilled",
         [this] {
             card->set_templates(templates({u"tees"_s, u"mugs"_s}));
         },
         false},
    };
    for (const auto& [name, change, is_saved] : cases) {
        SCOPED_TRACE(name);
        change();
        // Reading the count also resets it for the next case. One action may request saving more
        // than once, so only zero or more than zero matters.
        EXPECT_EQ(take_save_count() > 0, is_saved);
    }
}

// --- Design ID -------------------------------------------------------------------------------------------------------

TEST_F(CardTest, AcceptsDesignIdsAndUrlsWhenFieldIsLeft) {
    QLineEdit& field = control<QLineEdit>(widget, u"Design ID"_s);
    const QString address = endpoints::marketplace() + u"/designs/%1/edit"_s;
    // A pasted URL stays in design_id as typed, including "?tab=2", while edit_url is reduced to
    // the plain address. A blank entry clears both. Each case starts with the result of the one
    // before it.
    const struct {
        QString typed;
        QString design_id;
        QString edit_url;
    } cases[] = {
        {u" ABC-1 "_s, u"ABC-1"_s, address.arg(u"ABC-1"_s)},
        {address.arg(u"XYZ"_s) + u"?tab=2"_s, address.arg(u"XYZ"_s) + u"?tab=2"_s, address.arg(u"XYZ"_s)},
        {u"nan"_s, address.arg(u"XYZ"_s) + u"?tab=2"_s, address.arg(u"XYZ"_s)},  // invalid, so the previous ID stays
        {u"  "_s, {}, {}},
    };
    // Enter and loss of focus must both apply the text. The second round also starts without an
    // ID, because the last case cleared it.
    for (const bool with_enter : {true, false}) {
        for (const auto& [typed, design_id, edit_url] : cases) {
            SCOPED_TRACE(typed.toStdString());
            field.setFocus();
            QTest::keySequence(&field, QKeySequence::SelectAll);
            QTest::keyClicks(&field, typed);
            if (with_enter)
                QTest::keyClick(&field, Qt::Key_Return);
            else
                editor(u"Brand"_s).input->setFocus();
            EXPECT_EQ(card->design().design_id, design_id);
            EXPECT_EQ(card->design().edit_url, edit_url);
            EXPECT_EQ(field.text(), design_id);
            EXPECT_EQ(card->is_edit_mode(), !edit_url.isEmpty());
            // An accepted entry requests saving exactly once, and the rejected "nan" doesn't
            // request it.
            EXPECT_EQ(take_save_count(), typed == u"nan" ? 0 : 1);
        }
    }
    QTest::keyClicks(&field, u"ABC\r"_s);
    EXPECT_TRUE(card->is_edit_mode());
    QTest::keySequence(&field, QKeySequence::SelectAll);
    QTest::keyClicks(&field, u"nan"_s);
    card->apply_typed_design_id();  // as Run All does
    EXPECT_EQ(field.text(), u"ABC");
    // The field shows the applied ID again, so Escape now removes the ID from the card.
    QTest::keyClick(&field, Qt::Key_Escape);
    EXPECT_FALSE(card->is_edit_mode());

    QTest::keyClicks(&field, address.arg(u"XYZ"_s) + u'\r');
    // The pasted URL gives way to the short ID once the design has been sent.
    mark_sent(*card, u"Publish"_s, u"XYZ"_s);
    EXPECT_EQ(field.text(), u"XYZ") << "after the design was edited";
}

TEST_F(CardTest, ClearButtonRemovesStoredDesignId) {
    CardRecord record;
    record.design.design_id = u"ABC"_s;
    show(record);
    auto* const clear = control<QLineEdit>(widget, u"Design ID"_s).findChild<QToolButton*>();
    // Qt fades the clear button in after the field gets its text, so the click waits until the
    // button is fully visible.
    ASSERT_TRUE(wait_for([clear] { return clear->property("opacity").toDouble() == 1; }));
    QTest::mouseClick(clear, Qt::LeftButton);
    EXPECT_FALSE(card->is_edit_mode());
}

/// Run All applies the text in the Design ID field even if the user hasn't pressed Enter. It must not apply text that
/// the user has since erased.
TEST_F(CardTest, ErasedDesignIdIsNotApplied) {
    QLineEdit& field = control<QLineEdit>(widget, u"Design ID"_s);
    // A paste is a single undo step, so one undo removes the whole text. Its five letters are also
    // what the five backspaces below erase.
    QGuiApplication::clipboard()->setText(u"OTHER"_s);
    const struct {
        const char* name;
        std::function<void()> erase;
    } cases[] = {
        {"Escape", [&] { QTest::keyClick(&field, Qt::Key_Escape); }},
        {"undo", [&] { QTest::keySequence(&field, QKeySequence::Undo); }},
        {"Backspace", [&] { QTest::keyClicks(&field, QString(5, u'\b')); }},
        {"clear button",
         [&] {
             auto* const clear = field.findChild<QToolButton*>();
             ASSERT_TRUE(wait_for([clear] { return clear->property("opacity").toDouble() == 1; }));
             QTest::mouseClick(clear, Qt::LeftButton);
         }},
    };
    for (const auto& [name, erase] : cases) {
        SCOPED_TRACE(name);
        field.setFocus();
        QTest::keySequence(&field, QKeySequence::Paste);
        // The text is pending at this point: the card knows what was typed but hasn't made it its
        // design ID.
        EXPECT_EQ(card->typed_design_id(), u"OTHER"_s);
        erase();
        EXPECT_EQ(field.text(), u"");
        card->apply_typed_design_id();
        EXPECT_FALSE(card->is_edit_mode());
    }
    QTest::keySequence(&field, QKeySequence::Paste);
    QTest::keyClick(&field, Qt::Key_Escape);
    QTest::keySequence(&field, QKeySequence::Undo);
    EXPECT_EQ(field.text(), u"OTHER") << "undo restores the erased text";
    card->apply_typed_design_id();
    EXPECT_EQ(card->design().design_id, u"OTHER");
    // The count covers the whole test. One request means that erasing, and applying after it,
    // saved nothing in the cases above.
    EXPECT_EQ(take_save_count(), 1);
}

TEST_F(CardTest, DesignIdFromRunSurvivesErasingTypedText) {
    QLineEdit& field = control<QLineEdit>(widget, u"Design ID"_s);
    // Each pair moves the cursor to where the key can erase the typed text: Backspace needs the
    // end, Delete the start.
    for (const auto& [place, erase] :
         {std::pair{Qt::Key_End, Qt::Key_Backspace}, {Qt::Key_Home, Qt::Key_Delete}, {Qt::Key_Home, Qt::Key_Escape}}) {
        SCOPED_TRACE(erase);
        show({});
        field.setFocus();
        QTest::keyClicks(&field, u"AB"_s);
        QTest::keyClick(&field, place);
        const int cursor = field.cursorPosition();
        QWidget browser;
        // A field that loses the focus normally applies its text. Here the window as a whole loses
        // it, and "AB" has to stay pending, or it would compete with the ID from the run.
        show_active(browser);  // simulates the browser's window taking the focus for a moment
        mark_sent(*card, u"Publish"_s, u"DESIGN1"_s);
        show_active(widget);
        EXPECT_EQ(field.text(), u"AB") << "the user is still typing";
        // The run must not move the cursor either, or Delete and Backspace would no longer hit the
        // typed letters.
        EXPECT_EQ(field.cursorPosition(), cursor);
        // Press the key more times than there are typed characters. Once these are erased, the field shows the Design
        // ID that the run has stored. The remaining key presses must not erase it.
        for (int i = 0; i < 4; ++i) QTest::keyClick(QApplication::focusWidget(), erase);
        EXPECT_EQ(field.text(), u"DESIGN1");
        card->apply_typed_design_id();
        EXPECT_EQ(card->design().design_id, u"DESIGN1");
    }
}

TEST_F(CardTest, TypedDesignIdStaysWithItsCard) {
    // Two widgets and two cards show where pending text lives: it follows its card into another
    // widget and doesn't stay in the field where it was typed.
    CardWidget other_widget(settings, services, artwork_cache);
    QLineEdit& field = control<QLineEdit>(widget, u"Design ID"_s);
    field.setFocus();
    QTest::keyClicks(&field, u"OTHER"_s);
    Card next(u"card_2"_s, {}, settings, card->templates());
    widget.show_card(next);  // while the user scrolls, the list reuses the widget for another card
    EXPECT_EQ(field.text(), u"");
    // The undo steps belong to the text of the first card, so they must not put "OTHER" into the
    // second.
    QTest::keySequence(&field, QKeySequence::Undo);
    EXPECT_EQ(next.typed_design_id(), std::nullopt);
    other_widget.show_card(*card);
    other_widget.show();
    auto& other_field = control<QLineEdit>(other_widget, u"Design ID"_s);
    EXPECT_EQ(other_field.text(), u"OTHER");
    QTest::keyClick(&other_field, Qt::Key_Escape);
    card->apply_typed_design_id();
    EXPECT_FALSE(card->is_edit_mode());
    // Returns to the fixture's card before the local one is destroyed, since the widget outlives
    // it. The field is empty because the text was erased in the other widget.
    widget.show_card(*card);
    EXPECT_EQ(field.text(), u"");
}

TEST_F(CardTest, CardMayBeRemovedWhileDesignIdIsTyped) {
    auto& field = control<QLineEdit>(widget, u"Design ID"_s);
    field.setFocus();
    QTest::keyClicks(&field, u"ABC"_s);
    // The text hasn't been applied when its card goes away. It must vanish with the card and not
    // turn up as the design ID of the next one.
    widget.clear_card();
    card.reset();
    widget.show();
    show({});
    EXPECT_EQ(field.text(), u"");
    EXPECT_FALSE(card->is_edit_mode());
}

TEST_F(CardTest, BuildsEditUrlFromDesignIdIfStoredUrlIsInvalid) {
    CardRecord record;
    record.design.design_id = u"ABC"_s;
    // A missing address and one that isn't a URL are treated alike: the card builds the address
    // from its ID as soon as it is shown.
    for (const QString& address : {QString(), u"nan"_s}) {
        record.design.edit_url = address;
        show(record);
        EXPECT_EQ(card->design().edit_url, endpoints::marketplace() + u"/designs/ABC/edit"_s);
    }
}

TEST_F(CardTest, CollapsedCardHidesFieldsFromKeyboard) {
    open();
    const QComboBox& choice = control<QComboBox>(widget, u"Apply Template"_s);
    EXPECT_TRUE(choice.isVisible());
    editor(u"Bullet 1 (EN)"_s).input->setFocus();
    card->set_open(false);
    // The focused field is about to disappear. Moving the focus to the button, which stays
    // visible, keeps later keys out of the hidden field.
    EXPECT_TRUE(control(widget, u"Expand or collapse this listing"_s).hasFocus());
    // The fields may still be visible when set_open() returns, so this waits for them to go.
    EXPECT_TRUE(wait_for([&choice] { return !choice.isVisible(); }));
    open();
    EXPECT_TRUE(choice.isVisible());
}

// --- Template --------------------------------------------------------------------------------------------------------

TEST_F(CardTest, KeepsMissingTemplateUntilUserChoosesAnother) {
    QComboBox* combo = nullptr;
    CardRecord record;
    record.template_id = u"tees"_s;
    record.template_name = u"Name of tees"_s;
    card->set_templates(templates({u"mugs"_s}));
    show(record);
    open();
    combo = &control<QComboBox>(widget, u"Apply Template"_s);
    // The combo box shows no choice because the template isn't in the list, yet the record keeps
    // its ID and name. template_choice() is therefore null while template_id is set.
    EXPECT_EQ(combo->currentIndex(), 0);
    EXPECT_EQ(card->record(), record);
    EXPECT_TRUE(card->template_choice().isNull());

    card->set_templates(templates({u"mugs"_s, u"tees"_s}));
    EXPECT_EQ(card->template_choice(), u"tees");
    EXPECT_EQ(combo->currentText(), u"Name of tees (0)");
    // Takes the template away again. The record must stay as it is without a dialog, since the
    // user hasn't decided anything.
    card->set_templates(templates({u"mugs"_s}));
    EXPECT_EQ(card->record(), record);
    EXPECT_TRUE(user.dialogs.isEmpty());

    // The combo box is back at its first entry, so Down reaches the custom settings. This is the
    // first choice made by the user, and it replaces the missing template.
    QTest::keyClick(combo, Qt::Key_Down);
    EXPECT_EQ(card->template_choice(), CUSTOM_SETTINGS_ID);
    const auto& explanation = control<QLabel>(widget, CUSTOM_SETTINGS_HINT);
    EXPECT_TRUE(explanation.isVisible());
    QTest::keyClick(combo, Qt::Key_Up);
    EXPECT_FALSE(explanation.isVisible());
    ASSERT_EQ(user.dialogs.size(), 1);
    EXPECT_EQ(user.dialogs[0].title, u"Template Required");
    // The user has gone back to no template, so the return of "tees" must not select it, unlike
    // before.
    card->set_templates(templates({u"mugs"_s, u"tees"_s}));
    EXPECT_TRUE(card->template_choice().isNull());
    EXPECT_TRUE(card->record().template_name.isNull());
}

// --- Run controls and layout -----------------------------------------------------------------------------------------

TEST_F(CardTest, StartsRunOnlyOnce) {
    int runs = 0;
    int cancels = 0;
    int pauses = 0;
    QObject::connect(&widget, &CardWidget::run_single_requested, &widget, [&runs] { ++runs; });
    QObject::connect(&widget, &CardWidget::cancel_single_requested, &widget, [&cancels] { ++cancels; });
    QObject::connect(&widget, &CardWidget::pause_toggled, &widget, [&pauses] { ++pauses; });
    click(widget, u"Run This Listing"_s);
    EXPECT_EQ(runs, 1);

    // In this phase neither button may do anything: a second run must not start, and there is
    // nothing to cancel.
    card->set_run_phase(Card::RunPhase::AwaitingQueueEnd);
    click(widget, u"Run This Listing"_s);
    click(widget, u"Cancel This Listing"_s);
    EXPECT_EQ(cancels, 0);
    // A waiting listing can be canceled but not started a second time.
    card->set_run_phase(Card::RunPhase::Waiting);
    click(widget, u"Run This Listing"_s);
    EXPECT_EQ(runs, 1);
    click(widget, u"Cancel This Listing"_s);
    EXPECT_EQ(cancels, 1);

    // The button has a different name in each phase, but both clicks send the same signal, hence
    // two.
    card->set_run_phase(Card::RunPhase::Running);
    click(widget, u"Pause Listing"_s);
    card->set_run_phase(Card::RunPhase::Paused);
    click(widget, u"Resume Listing"_s);
    EXPECT_EQ(pauses, 2);
    EXPECT_EQ(runs, 1);
}

TEST_F(CardTest, KeyAfterRunButtonIsDisabledChangesNoText) {
    type(u"Brand"_s, u"Cats"_s);
    control(widget, u"Run This Listing"_s).setFocus();
    card->set_run_phase(Card::RunPhase::Waiting);
    // Qt moves the focus on when the focused button is disabled. Space must not end up in a text
    // field, where it could replace selected text.
    QTest::keyClick(QApplication::focusWidget(), Qt::Key_Space);
    EXPECT_EQ(shown(u"Brand"_s), u"Cats");
}

TEST_F(CardTest, StatusReportsChangesAfterUpload) {
    mark_sent(*card, u"Publish"_s, u"ABC"_s);
    // The label is found by its current text. The reference stays valid when the text changes
    // below.
    const auto& status = control<QLabel>(widget, u"Success"_s);
    type(u"Title"_s, u"Better title"_s);
    EXPECT_EQ(status.text(), u"Success (changed since)");
}

TEST_F(CardTest, ShowsFullStatusInSmallWindow) {
    // Fonts and padding from the style sheet affect the widths, so the test needs the style of the
    // real cards.
    widget.setStyleSheet(card_style());
    widget.resize(674, 300);  // width of a card in a window of 800 pixels
    mark_sent(*card, u"Publish"_s, u"ABC"_s);
    card->set_text(ENGLISH, Field::Title, u"Better title"_s);
    const auto& status = control<QLabel>(widget, u"Success (changed since)"_s);
    // A label at least as wide as its text doesn't cut it off. The layout may need a moment to get
    // there.
    EXPECT_TRUE(wait_for([&] { return status.width() >= status.fontMetrics().horizontalAdvance(status.text()); }, 5));
}

TEST_F(CardTest, ShowsBeginningOfFailureReason) {
    widget.setStyleSheet(card_style());
    widget.resize(674, 300);
    card->apply_design_id(u"ABC"_s);
    // The repeated part alone has 20 * 12 = 240 characters, so the reason can't fit into a card
    // this narrow.
    const QString reason = u"The marketplace rejected these texts: %1"_s.arg(u"Title (EN), "_s.repeated(20));
    card->set_status(CardStatus::Failed, reason + u"\nChange them, then run the listing again."_s);
    // The label shows the reason on one line, with a space in place of the line break. The
    // tooltip's text keeps the break, which is why it is replaced before the comparison below.
    const auto& shown_reason = control<QLabel>(widget, reason + u" Change them, then run the listing again."_s);
    const auto& status = control<QLabel>(widget, u"Failed"_s);
    // The status comes first: "Failed" must be readable in full, and the reason gets the rest but
    // still more than 100 pixels.
    EXPECT_TRUE(wait_for([&] { return status.width() >= status.fontMetrics().horizontalAdvance(u"Failed"_s); }, 5));
    EXPECT_GT(shown_reason.width(), 100);
    EXPECT_EQ(shown_reason.accessibleDescription().replace(u'\n', u' '), shown_reason.text())
        << "the tooltip has the whole reason";
    // A note on a successful run isn't a reason for failure, so the label disappears.
    card->set_status(CardStatus::Success, u"The price was rounded."_s);
    EXPECT_FALSE(shown_reason.isVisible());
}

TEST_F(CardTest, ShowsWhatToDoAboutListingThatMayBeSubmitted) {
    widget.setStyleSheet(card_style());
    widget.resize(674, 300);
    card->set_design(KnownDesign().unconfirmed_save(content_to_send(*card), true, {}));
    card->set_status(CardStatus::Unconfirmed, MAYBE_SUBMITTED);
    // The card has little room, so it shows the instruction instead of the explanation. The
    // tooltip has the explanation followed by what to enter.
    const auto& reason = control<QLabel>(widget, CHECK_MARKETPLACE);
    EXPECT_TRUE(wait_for([&] { return reason.width() >= reason.fontMetrics().horizontalAdvance(reason.text()); }, 5));
    const QString advice = tooltip(u"StatusReasonLabel"_s);
    EXPECT_TRUE(advice.contains(MAYBE_SUBMITTED + u'\n' + ENTER_DESIGN_ID)) << advice.toStdString();
    // The status and its reason give the same tooltip, so it doesn't matter which one the mouse
    // rests on.
    EXPECT_EQ(tooltip(u"CardStatusLabel"_s), advice);
}

TEST_F(CardTest, HeightDoesNotDependOnStatus) {
    widget.setStyleSheet(card_style());
    const auto height = [this] {
        // Pending layout requests have to be handled first, or the size hint could still be that
        // of the previous status.
        QCoreApplication::processEvents();
        return widget.sizeHint().height();
    };
    // The bare card sets the measure. If a status made the card taller, the cards below it in a
    // list would move during a run.
    const int height_of_new_card = height();
    card->apply_design_id(u"ABC"_s);
    EXPECT_EQ(height(), height_of_new_card);
    card->show_progress(40, u"Uploading"_s);
    EXPECT_EQ(height(), height_of_new_card);
    card->set_status(CardStatus::Success);
    EXPECT_EQ(height(), height_of_new_card);
    // A reason with two lines is the likeliest to add height, so it has to fit into the same
    // space.
    card->set_status(CardStatus::Failed, u"The marketplace rejected the title.\nChange it."_s);
    EXPECT_EQ(height(), height_of_new_card);
}

TEST_F(CardTest, ScreenshotModeBlursPartsCreatedLater) {
    const auto is_blurred = [this](const QString& field) { return editor(field).input->graphicsEffect() != nullptr; };
    widget.set_screenshot_mode(true);
    // The mode is switched on while the card is collapsed. Fields that appear on expanding must be
    // blurred as well, including the Japanese one, whose tab isn't selected.
    open();
    for (const QString& field : {u"Brand"_s, u"Title"_s, u"Bullet 1 (EN)"_s, u"Description (JA)"_s})
        EXPECT_TRUE(is_blurred(field)) << field.toStdString();
    widget.set_screenshot_mode(false);
    for (const QString& field : {u"Brand"_s, u"Title"_s, u"Bullet 1 (EN)"_s, u"Description (JA)"_s})
        EXPECT_FALSE(is_blurred(field)) << field.toStdString();
}
