/*
 * Operates the Templates page as a user would, with clicks, typed text and shortcuts sent through
 * PageUser, and checks what the list, the editor, the undo line and the store then contain. The
 * fixture writes a file with two templates, opens a TemplateStore on it and shows a page for that
 * store. Results are read from widgets, from the store or from the file, which some tests also
 * rewrite to play another program. FakeUser answers dialogs and records them. Effects that need
 * the event loop, such as layout and animations, are awaited with wait_for().
 */
#include "store/list/card_deck.h"
#include "store/list/card_saver.h"
#include "store/templates/editable_template.h"
#include "support/disk.h"
#include "support/fake_user.h"
#include "support/offers.h"
#include "support/shown.h"
#include "support/wait.h"
#include "templates/page_user.h"
#include "widgets/number_box.h"
#include "widgets/undo_line.h"

#include <gtest/gtest.h>

#include <QAbstractSpinBox>
#include <QClipboard>
#include <QDir>
#include <QGuiApplication>
#include <QLabel>
#include <QLineEdit>
#include <QListWidget>
#include <QPushButton>
#include <QScrollArea>
#include <QScrollBar>
#include <QSettings>

using namespace Qt::StringLiterals;

namespace {

const QString ALL_REMOVED = u"All %1 products removed from 7 markets"_s.arg(ProductData::PRODUCTS().size());

/// Templates page with two templates: "Everything" offers all products in all markets, "Nothing" offers none.
class TemplatesPageTest : public testing::Test {
protected:
    // Runs after the members below have been built, so the page already exists. It must be shown
    // because placeholder_text() and the undo tests rely on isVisible(), which is false inside a
    // window that isn't shown.
    TemplatesPageTest() {
        page.resize(1200, 900);
        show_active(page);
    }

    // Static because it runs as the initializer of `path`, before the other members exist. Its own
    // store is gone by the time the fixture opens the file, so the tests start from what was
    // really saved.
    static QString store_templates() {
        const QString file = QDir::homePath() + u"/templates.json"_s;
        TemplateStore store(file);
        const UserPrices prices(QDir::homePath() + u"/prices.json"_s);
        // A new editor object offers every product, so only the name has to be set. The other
        // record has nothing but a name and therefore offers 0 products.
        EditableTemplate editing(prices);
        editing.name = u"Everything"_s;
        store.set(u"all"_s, editing.record());
        store.set(u"none"_s, TemplateRecord(Json{{"name", "Nothing"}}));
        store.save();
        return file;
    }

    QListWidget& list() const { return *page.findChild<QListWidget*>(); }
    // Leaves out the rows that the search hides, so an index in the result can differ from the row
    // number that choose() and QListWidget use.
    QStringList labels() const {
        QStringList labels;
        for (int row = 0; row < list().count(); ++row)
            if (!list().item(row)->isHidden()) labels.append(list().item(row)->text());
        return labels;
    }
    QString placeholder_text() const {
        const auto& label = *list().findChild<QLabel*>();
        return label.isVisible() ? label.text() : QString();
    }
    void choose(int row) const {
        QTest::mouseClick(list().viewport(), Qt::LeftButton, {}, list().visualItemRect(list().item(row)).center());
    }
    // Looks the value up in a copy of the record, since operator[] of a non-const JSON object
    // inserts null for a missing key. A template without this product therefore yields null, and
    // the store stays as it was.
    Json stored(const QString& id, const char* product, const char* key) const {
        Json record = templates.templates()->value(id).json();
        return record["products"][product][key];
    }

    // The order of these members matters: the file must exist before the store is opened on it,
    // and the page is given the store, the catalog and the deck, so it is built after them and
    // destroyed before them.
    const QString path = store_templates();
    FakeUser user;
    TemplateStore templates{path};
    UserCatalog catalog;
    QSettings settings{QDir::homePath() + u"/settings.ini"_s, QSettings::IniFormat};
    CardSaver saver{QDir::homePath() + u"/data.db"_s, settings};
    CardDeck deck{settings, saver};
    TemplatesPage page{templates, catalog, deck};
    const PageUser seller{page};
};

}  // namespace

// The numbers build on each other: two stored templates, a new one and two copies make five, of
// which three contain "Mugs".
TEST_F(TemplatesPageTest, AddsDuplicatesFindsAndDeletesTemplates) {
    seller.click(u"New"_s);
    QTest::keyClicks(page.focusWidget(), u"Mugs"_s);
    QGuiApplication::clipboard()->setText(u" <b>\n"_s);  // as copied from a spreadsheet cell
    qobject_cast<QLineEdit*>(page.focusWidget())->paste();
    EXPECT_EQ(labels(), QStringList({u"Everything (%1)"_s.arg(count_offers()), u"Nothing (0)"_s,
                                     u"Mugs <b> (%1)"_s.arg(count_offers())}));
    // The second click copies the copy, because a new duplicate is opened in the editor. Its name
    // gets a number instead of a second suffix.
    seller.click(u"Duplicate selected template"_s);
    seller.click(u"Duplicate selected template"_s);
    EXPECT_EQ(labels().last(), u"Mugs <b> (Copy 2) (%1)"_s.arg(count_offers()));

    auto& search = *page.findChild<QLineEdit*>(u"SearchInput"_s);
    QTest::keyClicks(&search, u"MUGS"_s);
    EXPECT_EQ(labels().size(), 3);
    EXPECT_EQ(placeholder_text(), QString());
    QTest::keyClicks(&search, u"?"_s);
    EXPECT_EQ(placeholder_text(), u"No matching templates.");
    QTest::keyClick(&search, Qt::Key_Escape);
    EXPECT_EQ(labels().size(), 5);
    EXPECT_EQ(placeholder_text(), QString());

    user.answer = [](QDialog&) { return QDialog::Rejected; };
    seller.click(u"Delete selected template"_s);
    EXPECT_EQ(labels().size(), 5);
    // Back to the default answer, which confirms. The loop below ends only if each click deletes a
    // template and a remaining one gets selected.
    user.answer = {};
    while (!labels().isEmpty()) seller.click(u"Delete selected template"_s);
    EXPECT_EQ(user.dialogs.first().message,
              u"Are you sure you want to delete 'Mugs <b> (Copy 2) (%1)'?"_s.arg(count_offers()));
    EXPECT_TRUE(templates.templates()->empty());
    EXPECT_EQ(placeholder_text(), u"No templates yet.");
    EXPECT_FALSE(seller.control(u"Delete selected template"_s).isEnabled());
    EXPECT_NO_THROW(seller.control<QLabel>(u"No Template Selected"_s));
}

TEST_F(TemplatesPageTest, SearchStillAppliesAfterFileHasChanged) {
    QTest::keyClicks(page.findChild<QLineEdit*>(u"SearchInput"_s), u"mug"_s);
    EXPECT_EQ(labels(), QStringList());
    // Mugs is in the middle, both in the file and in alphabetical order, so simply selecting the
    // first or last row would pick a hidden template.
    put(path, R"({"t": {"name": "Tees"}, "m": {"name": "Mugs"}, "c": {"name": "Caps"}})");
    templates.refresh();
    EXPECT_EQ(labels(), QStringList{u"Mugs (0)"_s});
    EXPECT_EQ(list().currentItem()->text(), u"Mugs (0)") << "the delete button must not delete a hidden template";
    put(path, R"({"t": {"name": "Tees"}})");
    templates.refresh();
    EXPECT_EQ(placeholder_text(), u"No matching templates.");
    EXPECT_FALSE(seller.control(u"Delete selected template"_s).isEnabled());
}

/// The delete button must not delete a template that the user can't see.
TEST_F(TemplatesPageTest, DoesNotSelectTemplatesHiddenBySearch) {
    // Each round deletes the template that matches the search, so the one left is hidden. Undo
    // then brings the deleted one back, and clearing the search restores the starting state for
    // the next round.
    for (const QString& name : {u"Everything"_s, u"Nothing"_s}) {
        SCOPED_TRACE(name.toStdString());
        auto& search = *page.findChild<QLineEdit*>(u"SearchInput"_s);
        QTest::keyClicks(&search, name);
        // choose() counts hidden rows, so "Nothing" is row 1 although it is the only one in view.
        choose(name == u"Nothing"_s ? 1 : 0);
        seller.click(u"Delete selected template"_s);
        EXPECT_NO_THROW(seller.control<QLabel>(u"No Template Selected"_s));
        EXPECT_FALSE(seller.control(u"Delete selected template"_s).isEnabled());
        EXPECT_EQ(templates.templates()->size(), 1);
        QTest::keyClick(page.focusWidget(), Qt::Key_Z, Qt::ControlModifier);
        EXPECT_EQ(page.findChild<QLineEdit*>(u"TemplateNameInput"_s)->text(), name);
        EXPECT_EQ(list().currentItem()->text().section(u' ', 0, 0), name);
        QTest::keyClick(&search, Qt::Key_Escape);
        EXPECT_EQ(labels().size(), 2);
    }
}

TEST_F(TemplatesPageTest, ButtonsDoNotOverlapListInLowWindow) {
    page.resize(720, 460);
    EXPECT_TRUE(wait_for([this] { return page.height() == 460; }));
    EXPECT_FALSE(list().geometry().intersects(seller.control(u"New"_s).geometry()));
}

TEST_F(TemplatesPageTest, ShowsHowManyListingsUseDeletedTemplate) {
    CardRecord record;
    record.template_id = u"all"_s;
    deck.set_templates(templates.list());
    deck.add_new_cards(-1, {record, record, CardRecord()});
    user.answer = [](QDialog&) { return QDialog::Rejected; };
    seller.click(u"Delete selected template"_s);
    EXPECT_TRUE(user.dialogs.last().message.contains(u"2 listings use it"_s));
}

// Each bulk change starts from the result of the one before, and undoing them in reverse must lead
// back to the snapshot. The manual edit made before the snapshot, the removal of .co.jp from the
// shirt, is not undone.
TEST_F(TemplatesPageTest, BulkChangesAreDescribedAndCanBeUndone) {
    const QString shirt = u"Standard T-shirt"_s;
    const auto& line = *page.findChild<UndoLine*>();
    const auto shown_message = [&] { return line.isVisible() ? line.findChild<QLabel*>()->text() : QString(); };
    const auto press_undo = [this] { QTest::keyClick(page.focusWidget(), Qt::Key_Z, Qt::ControlModifier); };
    seller.open(shirt);
    seller.click(u"Set Default"_s, shirt);
    seller.click(u"All"_s, shirt);
    seller.click(u"Select all products"_s);
    seller.click(u".co.jp"_s, shirt);
    EXPECT_EQ(shown_message(), QString()) << "no message after manual edits or without changes";

    const auto at_first = templates.templates()->value(u"all"_s).json();
    // The numbers follow from the order. "None" keeps one color, so 33 of 34 go; "Flip" then adds
    // those 33 and removes the one that was kept. The shirt is added to 7 markets because the
    // first step has taken it out of all of them.
    const std::vector<std::array<QString, 3>> bulk_changes{
        {u"Deselect all products"_s, {}, ALL_REMOVED + u'.'},
        {u"Select/Deselect all markets for Standard T-shirt"_s, shirt, u"Standard T-shirt added to 7 markets."_s},
        {u"None"_s, shirt, u"33 colors removed from Standard T-shirt."_s},
        {u"Flip"_s, shirt, u"33 colors added to Standard T-shirt, 1 removed."_s},
        {u"Raise all prices"_s, shirt, u"Prices of Standard T-shirt raised by 1 in 7 markets."_s},
        {u"Set Default"_s, shirt, u"Prices of Standard T-shirt set to the default in 7 markets."_s}};
    for (const auto& [button, product, description] : bulk_changes) {
        seller.control(button, product).setFocus();
        seller.click(button, product);
        EXPECT_EQ(shown_message(), u"Template 'Everything': "_s + description);
    }
    choose(1);
    press_undo();
    EXPECT_EQ(list().currentRow(), 0) << "the restored template is selected";
    // Undoing the last step, "Set Default", brings back the raised price: 19.99 + 1 = 20.99.
    EXPECT_EQ(seller.control<QDoubleSpinBox>(u"Price in United States"_s, shirt).value(), 20.99);
    for (std::size_t undone = 1; undone < bulk_changes.size(); ++undone) press_undo();
    EXPECT_EQ(templates.templates()->value(u"all"_s).json(), at_first);
    EXPECT_EQ(labels().first(), u"Everything (%1)"_s.arg(count_offers() - 1));
    EXPECT_EQ(shown_message(), u"Undone in template 'Everything': "_s + ALL_REMOVED + u'.');
}

// After each kind of manual edit, the first Ctrl+Z only asks and the second one undoes the older
// bulk change. The result is checked on the tumbler because none of these edits touches it, so its
// markets change only by the bulk change and its undo.
TEST_F(TemplatesPageTest, CtrlZAsksBeforeUndoingChangeOlderThanManualEdits) {
    const QString shirt = u"Standard T-shirt"_s;
    const auto& shown_message = *page.findChild<UndoLine*>()->findChild<QLabel*>();
    // Sent to the list, whatever control the edit has left focused, so that a text field's own
    // undo plays no part.
    const auto press_undo = [this] { QTest::keyClick(&list(), Qt::Key_Z, Qt::ControlModifier); };
    const std::vector<std::function<void()>> changes{
        [&] { seller.click(u".co.jp"_s, shirt); },
        [&] { seller.click(u"Youth"_s, shirt); },
        [&] { seller.click(u"Asphalt"_s, shirt); },
        [&] { seller.type(u"Price in United States"_s, u"30"_s, shirt); },
        [&] { seller.type(u"Scale"_s, u"80"_s, shirt); },
        [&] { QTest::keyClicks(page.findChild<QLineEdit*>(u"TemplateNameInput"_s), u"!"_s); },
        [&] { seller.click(u"Duplicate selected template"_s); },
    };
    seller.open(shirt);
    for (std::size_t change = 0; change < changes.size(); ++change) {
        SCOPED_TRACE(change);
        const Json before = stored("all", "TUMBLER", "markets");
        seller.click(u"Deselect all products"_s);
        seller.click(u"Hide this message"_s);
        changes[change]();
        press_undo();
        EXPECT_EQ(stored("all", "TUMBLER", "markets"), Json::array());
        // The name is compared without its closing quote because one of the edits appends "!" to
        // it, which the round after it still sees.
        EXPECT_TRUE(shown_message.text().startsWith(u"Press Ctrl+Z again to undo \"Template 'Everything"_s));
        EXPECT_TRUE(shown_message.text().endsWith(u"removed from 7 markets.\""_s));
        press_undo();
        EXPECT_EQ(stored("all", "TUMBLER", "markets"), before);

        seller.click(u"Deselect all products"_s);
        changes[change]();
        seller.click(u"Undo"_s);
        EXPECT_EQ(stored("all", "TUMBLER", "markets"), before) << "the button undoes without confirmation";
    }
    seller.click(u"Deselect all products"_s);
    seller.open(u"Tote bag"_s);
    choose(1);
    press_undo();
    EXPECT_NE(stored("all", "TUMBLER", "markets"), Json::array()) << "opening a product or template is not an edit";
}

TEST_F(TemplatesPageTest, UndoLineShowsCurrentTemplateName) {
    const auto& shown_message = *page.findChild<UndoLine*>()->findChild<QLabel*>();
    const auto shown_message_after_renaming = [&](const QString& name) {
        auto& input = *page.findChild<QLineEdit*>(u"TemplateNameInput"_s);
        input.selectAll();
        QTest::keyClicks(&input, name);
        return shown_message.text();
    };
    const auto press_undo = [this] { QTest::keyClick(&list(), Qt::Key_Z, Qt::ControlModifier); };
    const QString description = u": "_s + ALL_REMOVED;
    seller.click(u"Deselect all products"_s);
    EXPECT_EQ(shown_message_after_renaming(u"Spring"_s), u"Template 'Spring'"_s + description + u'.');
    press_undo();
    EXPECT_EQ(shown_message_after_renaming(u"Summer"_s),
              u"Press Ctrl+Z again to undo \"Template 'Summer'"_s + description + u".\""_s);
    // Renaming to "Summer" was another manual edit, so the first of these two presses may only ask
    // again.
    press_undo();
    press_undo();
    EXPECT_EQ(shown_message_after_renaming(u"Autumn"_s), u"Undone in template 'Autumn'"_s + description + u'.');

    // Without this, the file might not contain "Autumn" yet, and the replacement below would
    // change nothing.
    ASSERT_TRUE(templates.save());
    put(path, contents(path).replace("Autumn", "Winter"));
    templates.refresh();
    EXPECT_EQ(shown_message.text(), u"Undone in template 'Winter'"_s + description + u'.')
        << "renamed by another program";
}

TEST_F(TemplatesPageTest, UndoLineCoversNoProduct) {
    const auto& editor = *page.findChild<QScrollArea*>(u"EditorPanel"_s);
    const auto& line = *page.findChild<UndoLine*>();
    const auto rect_of = [this](const QWidget& widget) { return QRect(widget.mapTo(&page, QPoint()), widget.size()); };
    const int height = editor.height();
    seller.click(u"Deselect all products"_s);
    for (const int width : {1200, 680}) {  // the undo line is taller in a narrow window
        page.resize(width, 900);
        // The width is part of the condition, or the layout from before the resize could satisfy
        // it.
        EXPECT_TRUE(wait_for([&] {
            return line.isVisible() && page.width() == width && rect_of(line).top() > rect_of(editor).bottom();
        })) << width;
    }
    // The end of the scroll range is the hard case: when the line goes, the editor gets taller,
    // which lowers the maximum, and a scroll bar at its old maximum would be pushed back.
    editor.verticalScrollBar()->setValue(editor.verticalScrollBar()->maximum());
    const int scroll_position = editor.verticalScrollBar()->value();
    seller.click(u"Hide this message"_s);
    EXPECT_TRUE(wait_for([&] { return editor.height() == height; })) << "the line leaves no gap";
    EXPECT_EQ(editor.verticalScrollBar()->value(), scroll_position) << "the products must not move under the pointer";
}

TEST_F(TemplatesPageTest, UndoingDeletionRestoresTemplateOfListings) {
    CardRecord record;
    record.template_id = u"all"_s;
    deck.set_templates(templates.list());
    deck.add_new_cards(-1, {record});
    const auto count_listings = [this] {
        templates.refresh();
        deck.set_templates(templates.list());
        return deck.count_with_template(u"all"_s);
    };
    seller.click(u"Delete selected template"_s);
    EXPECT_EQ(count_listings(), 0);
    seller.click(u"Delete selected template"_s);
    EXPECT_TRUE(labels().isEmpty());
    seller.click(u"Undo"_s);
    // This search doesn't match "Everything", so undo has to clear it to show the restored
    // template. Both labels are visible afterwards.
    QTest::keyClicks(page.findChild<QLineEdit*>(u"SearchInput"_s), u"nothing"_s);
    QTest::keyClick(&list(), Qt::Key_Z, Qt::ControlModifier);
    EXPECT_EQ(labels(), QStringList({u"Everything (%1)"_s.arg(count_offers()), u"Nothing (0)"_s}));
    EXPECT_EQ(list().currentRow(), 0);
    EXPECT_EQ(page.findChild<QLineEdit*>(u"TemplateNameInput"_s)->text(), u"Everything");
    EXPECT_EQ(count_listings(), 1);
}

// Undoing one of two bulk changes leaves one step in the history. After a reload, that step would
// apply to a template whose contents have been replaced, so it must be gone.
TEST_F(TemplatesPageTest, RestoringBackupClearsUndoHistory) {
    const auto& line = *page.findChild<UndoLine*>();
    const auto press_undo = [this] { QTest::keyClick(&list(), Qt::Key_Z, Qt::ControlModifier); };
    seller.click(u"Deselect all products"_s);
    seller.click(u"Select all products"_s);
    press_undo();
    EXPECT_TRUE(line.isVisible());
    const QByteArray restored = R"({"all": {"name": "Restored"}})";
    put(path, restored);
    templates.reload();
    EXPECT_FALSE(line.isVisible());
    press_undo();
    EXPECT_FALSE(line.isVisible()) << "it must not offer the step that was next";
    EXPECT_TRUE(templates.save());
    EXPECT_EQ(contents(path), restored);
}

TEST_F(TemplatesPageTest, TemplateInEditorStaysSelected) {
    choose(1);
    QTest::mouseClick(list().viewport(), Qt::LeftButton, {}, list().viewport()->rect().bottomLeft() + QPoint(5, -5));
    EXPECT_TRUE(list().item(1)->isSelected());
}

// Starts with the editor scrolled to its end, where the name field may be out of view. Duplicating
// has to scroll to it, focus it and select its text, since typing replaces the old name.
TEST_F(TemplatesPageTest, CopyCanBeNamedImmediately) {
    const auto& editor = *page.findChild<QScrollArea*>(u"EditorPanel"_s);
    editor.verticalScrollBar()->setValue(editor.verticalScrollBar()->maximum());
    seller.click(u"Duplicate selected template"_s);
    QTest::keyClicks(page.focusWidget(), u"Spring"_s);
    EXPECT_EQ(labels().last(), u"Spring (%1)"_s.arg(count_offers()));
    EXPECT_FALSE(page.focusWidget()->visibleRegion().isEmpty()) << "the name must be in view";
}

TEST_F(TemplatesPageTest, StoresWhatIsClicked) {
    const QString shirt = u"Standard T-shirt"_s;
    seller.open(shirt);
    seller.click(u".co.jp"_s, shirt);
    EXPECT_EQ(stored(u"all"_s, "STANDARD_TSHIRT", "markets"), Json({"US", "UK", "DE", "FR", "IT", "ES"}));
    EXPECT_EQ(labels().first(), u"Everything (%1)"_s.arg(count_offers() - 1));
    // With six of seven markets selected, the button adds the missing one instead of removing the
    // rest.
    seller.click(u"Select/Deselect all markets for Standard T-shirt"_s);
    EXPECT_EQ(stored(u"all"_s, "STANDARD_TSHIRT", "markets").size(), 7);

    // The shirt starts with Men and Women. The clicks lead to Women, then Women and Youth, then
    // Youth alone, and the last one is refused.
    seller.click(u"Men"_s, shirt);
    seller.click(u"Youth"_s, shirt);
    seller.click(u"Women"_s, shirt);
    seller.click(u"Youth"_s, shirt);
    EXPECT_TRUE(seller.control(u"Youth"_s, shirt).isChecked()) << "the last fit type can't be deselected";
    EXPECT_EQ(stored(u"all"_s, "STANDARD_TSHIRT", "fit_types"), Json({"Youth"}));
    EXPECT_EQ(labels().first(), u"Everything (%1) [Youth]"_s.arg(count_offers()));

    seller.click(u"None"_s, shirt);
    seller.click(u"Navy"_s, shirt);
    EXPECT_EQ(stored(u"all"_s, "STANDARD_TSHIRT", "colors"), Json({"Asphalt", "Navy"}));
    seller.click(u"Raise all prices"_s, shirt);
    EXPECT_EQ(stored(u"all"_s, "STANDARD_TSHIRT", "prices")["JP"], 2501);
    seller.click(u"Print on Back"_s, shirt);
    seller.click(u"Use back image"_s, shirt);
    seller.click(u"Print on Back"_s, shirt);
    EXPECT_EQ(stored(u"all"_s, "STANDARD_TSHIRT", "print_options")["use_back_image"], false);

    const QString mug = u"Ceramic mug"_s;
    seller.open(mug);
    seller.click(u"Duplicate design on both sides"_s, mug);
    EXPECT_TRUE(seller.control<NumberBox>(u"Custom Scale"_s, mug).isEnabled());
    // Pattern and duplicate design exclude each other: turning on the pattern clears
    // duplicate_design, as checked below, and disables the custom scale.
    seller.click(u"Pattern"_s, mug);
    EXPECT_FALSE(seller.control<NumberBox>(u"Custom Scale"_s, mug).isEnabled());
    seller.type(u"Horizontal gap"_s, u"0.35\t"_s, mug);
    const Json options = stored(u"all"_s, "CERAMIC_MUG", "print_options");
    EXPECT_EQ(options["duplicate_design"], false);
    EXPECT_EQ(options["pattern_enabled"], true);
    EXPECT_EQ(options["pattern_horizontal_gap"], 0.35);
    EXPECT_EQ(stored(u"none"_s, "CERAMIC_MUG", "print_options"), Json()) << "the other template is unchanged";
}

/// While 24.99 is being typed, the field contains 2 for a moment. That price must never be submitted.
TEST_F(TemplatesPageTest, StoresPriceOnceTypedInItsOwnTemplate) {
    const QString shirt = u"Standard T-shirt"_s;
    seller.open(shirt);
    seller.type(u"Price in United States"_s, u"24.99"_s, shirt);
    EXPECT_EQ(stored(u"all"_s, "STANDARD_TSHIRT", "prices")["US"], 19.99);
    // Changes the row in code, so the price field doesn't lose the focus to a click. The pending
    // price must still be submitted, and to the template in which it was typed.
    list().setCurrentRow(1);
    EXPECT_EQ(stored(u"all"_s, "STANDARD_TSHIRT", "prices")["US"], 24.99);
    EXPECT_EQ(seller.control<QDoubleSpinBox>(u"Price in United States"_s, shirt).value(), 19.99);
    seller.type(u"Price in United States"_s, u"21.5"_s, shirt);
    EXPECT_TRUE(page.save(Page::CloseReason::ByUser).isEmpty());
    EXPECT_EQ(json::parse(contents(path))["none"]["products"]["STANDARD_TSHIRT"]["prices"]["US"], 21.5);
}

// A dialog takes the focus from the price field, which would normally end the input. The price
// must stay pending, and typing must go on where it stopped: "2" and "4.99" make 24.99.
TEST_F(TemplatesPageTest, DialogDuringTypingDoesNotStorePartOfPrice) {
    const QString shirt = u"Standard T-shirt"_s;
    seller.open(shirt);
    seller.type(u"Price in United States"_s, u"2"_s, shirt);
    {
        QDialog failure(&page);
        failure.setModal(true);
        show_active(failure);
        EXPECT_EQ(stored(u"all"_s, "STANDARD_TSHIRT", "prices")["US"], 19.99);
    }
    ASSERT_TRUE(QTest::qWaitForWindowActive(&page));
    QTest::keyClicks(page.focusWidget(), u"4.99\t"_s);
    EXPECT_EQ(stored(u"all"_s, "STANDARD_TSHIRT", "prices")["US"], 24.99);
}

TEST_F(TemplatesPageTest, ShowsChangesByAnotherProgram) {
    choose(1);
    // The entry "odd" is a number instead of a template. It is left out of the list but must
    // survive in the file.
    put(path, R"({"new": {"name": "Restored"}, "odd": 5})");
    templates.refresh();
    EXPECT_EQ(labels(), QStringList{u"Restored (0)"_s});
    EXPECT_EQ(page.findChild<QLineEdit*>(u"TemplateNameInput"_s)->text(), u"Restored");
    EXPECT_EQ(contents(path), R"({"new": {"name": "Restored"}, "odd": 5})") << "reading doesn't change the file";

    put(path, "{\"new\": ");
    templates.refresh();
    ASSERT_TRUE(wait_for([this] { return !user.dialogs.isEmpty(); }));
    EXPECT_EQ(user.dialogs.first().title, u"Damaged Templates File");
    EXPECT_EQ(labels(), QStringList{u"Restored (0)"_s});
}

TEST_F(TemplatesPageTest, LateTemplatesDoNotInterruptTyping) {
    const QString late_path = QDir::homePath() + u"/late.json"_s;
    ASSERT_TRUE(QDir().mkdir(late_path));  // a folder at this path simulates an unreadable file
    TemplateStore late(late_path);
    TemplatesPage late_page(late, catalog, deck);
    show_active(late_page);
    const PageUser late_seller(late_page);
    late_seller.click(u"New"_s);
    QTest::keyClicks(late_page.focusWidget(), u"Mugs"_s);
    const QString shirt = u"Standard T-shirt"_s;
    late_seller.open(shirt);
    late_seller.type(u"Price in United States"_s, u"2"_s, shirt);
    ASSERT_TRUE(QDir().rmdir(late_path));
    put(late_path, contents(path));
    // Nothing calls refresh() here: the store has to read the file again by itself. Two templates
    // from the file and the new one make 3.
    ASSERT_TRUE(wait_for([&] { return late.templates()->size() == 3; }));
    QTest::keyClicks(late_page.focusWidget(), u"4.99\t"_s);
    const auto* const names = late_page.findChild<QListWidget*>();
    EXPECT_EQ(names->count(), 3);
    EXPECT_EQ(names->currentItem()->text(), u"Mugs (%1)"_s.arg(count_offers()));
    const Json typed = (late.templates()->end() - 1)->second.json();
    EXPECT_EQ(typed["products"]["STANDARD_TSHIRT"]["prices"]["US"], 24.99);
}

TEST_F(TemplatesPageTest, ReportsFailedSave) {
    if (!FullDisk::is_supported()) GTEST_SKIP();
    const FullDisk full;
    seller.click(u"New"_s);
    ASSERT_TRUE(wait_for([this] { return !user.dialogs.isEmpty(); }));
    EXPECT_EQ(user.dialogs.first().title, u"Templates Not Saved");
    EXPECT_EQ(page.save(Page::CloseReason::ByUser).size(), 1);
}

TEST_F(TemplatesPageTest, ExpandsAndCollapsesAllCards) {
    const auto count_open_cards = [this] {
        int count = 0;
        for (const auto* const frame : page.findChildren<QFrame*>(u"ProductCard"_s)) count += frame->height() > 100;
        return count;
    };
    seller.open(u"Tote bag"_s);
    EXPECT_TRUE(wait_for([&] { return count_open_cards() == 1; }));
    const auto& editor = *page.findChild<QScrollArea*>();
    QScrollBar& bar = *editor.verticalScrollBar();
    // geometry() returns a reference to the widget's own rectangle, so this follows the card as it
    // moves and grows. A copy would keep the old values, and the waits below would never see a
    // change. The same holds for the Raglan card.
    const QRect& bag = seller.place(u"Tote bag"_s).geometry();
    EXPECT_TRUE(wait_for([&] { return bag.bottom() - bar.value() < editor.viewport()->height(); }))
        << "the expanded card is in view";
    const QRect& raglan = seller.place(u"Raglan"_s).geometry();
    // Puts the card 10 pixels below the top edge of the view. Expanding the cards above it moves
    // it down, so the scroll position has to follow to keep that distance.
    bar.setValue(raglan.top() - 10);
    seller.click(u"Expand all product sections"_s);
    EXPECT_TRUE(wait_for([&] { return count_open_cards() == ProductData::PRODUCTS().size(); }));
    EXPECT_TRUE(wait_for([&] { return raglan.top() - bar.value() == 10; })) << "the first visible card stays in place";
    // Height when fully open. As soon as the card is lower than this, it is on its way to closing,
    // and the next click has to reverse that.
    const int height = raglan.height();
    seller.click(u"Collapse all product sections"_s);
    ASSERT_TRUE(wait_for([&] { return raglan.height() < height; }));
    seller.click(u"Expand all product sections"_s);
    EXPECT_TRUE(wait_for([&] { return raglan.height() >= height; })) << "a card that is still collapsing expands again";
    seller.click(u"Collapse all product sections"_s);
    EXPECT_TRUE(wait_for([&] { return count_open_cards() == 0; }));
}

TEST_F(TemplatesPageTest, ShortensLongTitleInSmallWindow) {
    auto& title =
        *seller.place(u"Comfort Colors heavyweight t-shirt"_s).findChild<QPushButton*>(u"ProductTitleButton"_s);
    // The button was looked up while its title was whole. PageUser::place() compares the full
    // title and an opening bracket, so it can't find the product once the title is shortened.
    const QString whole = title.text();
    const QString hint = title.toolTip();
    page.resize(660, 600);
    ASSERT_TRUE(wait_for([&] { return title.text() != whole; }));
    EXPECT_TRUE(title.text().endsWith(u"… (1)"_s)) << title.text().toStdString();
    EXPECT_LE(title.sizeHint().width(), title.width());
    EXPECT_TRUE(title.toolTip().startsWith(u"Comfort Colors heavyweight t-shirt"_s));
    page.resize(1200, 600);
    EXPECT_TRUE(wait_for([&] { return title.text() == whole && title.toolTip() == hint; }));
}

TEST_F(TemplatesPageTest, ExpandedProductFitsSmallerWindow) {
    const QString shirt = u"Standard T-shirt"_s;
    seller.open(shirt);
    const QWidget& card = seller.place(shirt);
    const QWidget& last = seller.control<QAbstractSpinBox>(u"Scale"_s, shirt);
    const auto is_whole = [&] { return card.rect().contains(QRect(last.mapTo(&card, QPoint()), last.size())); };
    ASSERT_TRUE(wait_for(is_whole));
    const int height = card.height();
    // Less width must be made up for by more height. Without the height comparison, the condition
    // could be true before the new layout.
    page.resize(660, 600);
    EXPECT_TRUE(wait_for([&] { return card.height() > height && is_whole(); }));
}

// Opening the card leaves the focus on its title, so the first Tab reaches the first control
// inside. Of the 16 stops, 13 are in the bag's card; the other three show that the focus then
// moves on to the next products, and that a closed card has only two stops.
TEST_F(TemplatesPageTest, TabVisitsExpandedCardBeforeNextOne) {
    const QString bag = u"Tote bag"_s;
    seller.open(bag);
    QStringList stops;
    for (int tabs = 0; tabs < 16; ++tabs) {
        QTest::keyClick(page.focusWidget(), Qt::Key_Tab);
        const QWidget& stop = *page.focusWidget();
        stops.append(stop.accessibleName().isEmpty() ? stop.property("text").toString() : stop.accessibleName());
    }
    EXPECT_EQ(stops.join(u", "_s),
              u".com, Background Color, Background Color, Set Default, Set Minimum, Lower all prices, Price step, "
              "Raise all prices, Price in United States, Horizontal, Vertical, Fill, Scale, "
              "Select/Deselect all markets for Throw pillows,  Throw pillows (1), "
              "Select/Deselect all markets for Tumbler");
}
