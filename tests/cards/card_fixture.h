/*
 * Sets up a card in a visible widget together with the settings, services and simulated user that
 * it works with, all based on files in the home directory. Tests act through helpers that click,
 * type and paste like a user, then compare what the widget shows with what the card stores. show()
 * swaps in a new card while the widget stays, much as a list reuses a widget during scrolling.
 * Requests to save are only counted, and reading the count resets it.
 */
#pragma once

#include "cards/card_widget.h"
#include "cards/field_editor.h"
#include "services/deepl_usage.h"
#include "services/text_services.h"
#include "store/list/card_history.h"
#include "store/list/card_saver.h"
#include "support/control.h"
#include "support/fake_user.h"
#include "support/shown.h"
#include "support/wait.h"
#include "widgets/clickable_label.h"

#include <QApplication>
#include <QClipboard>
#include <QDir>
#include <QHelpEvent>
#include <QLayout>
#include <QPushButton>
#include <QTabWidget>
#include <QToolTip>

#include <gtest/gtest.h>

#include <memory>
#include <utility>

using namespace Qt::StringLiterals;

/// Fixture with a card in a window and a simulated user.
class CardTest : public testing::Test {
protected:
    CardTest() {
        show({});
        // Stands in for the card list: applies the edit at once to the card that asked for it.
        // Without a receiver, the signal would have no effect.
        QObject::connect(&widget, &CardWidget::bulk_edit_requested,
                         [](Card* edited_card, const QString&, const auto& edit) { edit(*edited_card); });
        widget.resize(1200, 800);
        show_active(widget);
    }

    /// Shows a new card, which takes over the previous card's templates and expanded state.
    void show(const CardRecord& record) {
        const SharedTemplateList templates = card ? card->templates() : std::make_shared<const TemplateList>();
        auto next = std::make_unique<Card>(u"card_1"_s, record, settings, templates);
        next->set_open(card && card->is_open());
        // Counts only changes flagged as unsaved, so a change of display alone leaves the count as
        // it is.
        QObject::connect(next.get(), &Card::changed, &widget, [this](Card::Changes what) {
            if (what & Card::Unsaved) ++save_count;
        });
        // The widget must switch to the new card before the assignment below deletes the old one.
        widget.show_card(*next);
        widget.layout()->activate();  // the card list does this when it positions the widget
        card = std::move(next);
    }

    // Finds a field by its accessible name, which can include the language, as in "Bullet 1 (EN)".
    // A wrong name throws, so the test fails with that name instead of using a null pointer.
    FieldEditor& editor(const QString& name) const {
        for (FieldEditor* const editor : widget.findChildren<FieldEditor*>())
            if (editor->input->accessibleName() == name) return *editor;
        throw std::runtime_error("There is no field " + name.toStdString());
    }

    // The button is a toggle, so call this only while the card is collapsed. A failed ASSERT
    // leaves this function, but the calling test goes on.
    void open() {
        click(widget, u"Expand or collapse this listing"_s);
        const auto* const tabs = widget.findChild<QTabWidget*>();
        ASSERT_TRUE(wait_for([&] { return !tabs->currentWidget()->visibleRegion().isEmpty(); }));
    }
    /// Replaces a field's text by typing.
    void type(const QString& field, const QString& text) const {
        QWidget* const input = editor(field).input;
        input->setFocus();
        QTest::keySequence(input, QKeySequence::SelectAll);
        QTest::keyClicks(input, text);
    }
    // Replaces the field's text in one step through the application's clipboard, which keeps the
    // text afterwards.
    void paste(const QString& field, const QString& text) const {
        QWidget* const input = editor(field).input;
        input->setFocus();
        QGuiApplication::clipboard()->setText(text);
        QTest::keySequence(input, QKeySequence::SelectAll);
        QTest::keySequence(input, QKeySequence::Paste);
    }
    void click_language(const QString& language) const {
        for (auto* const indicator : widget.findChildren<ClickableLanguageLabel*>())
            if (indicator->lang_code == language) QTest::mouseClick(indicator, Qt::LeftButton);
    }

    // This reads the input widget while stored() reads the card, so a test can tell a stale
    // display from wrong data.
    QString shown(const QString& field) const { return editor(field).input->property("text").toString(); }
    QString stored(const QString& language, Field field) const { return card->text(language_index(language), field); }
    bool has_error_frame() const { return widget.property("error_state").toBool(); }

    /// Returns the tooltip that appears when the mouse rests on the label with this object name.
    QString tooltip(const QString& label) const {
        auto* const hovered = widget.findChild<QLabel*>(label);
        QHelpEvent request(QEvent::ToolTip, {1, 1}, hovered->mapToGlobal(QPoint(1, 1)));
        QApplication::sendEvent(hovered, &request);
        return QToolTip::text();
    }

    /// Returns how often the card has requested saving since the last call.
    int take_save_count() { return std::exchange(save_count, 0); }

    FakeUser user;
    // The order of these members matters. They are created from top to bottom, and many hold on to
    // earlier ones. Destruction runs the other way, so the widget goes before the card that it
    // shows.
    QSettings settings{QDir::homePath() + u"/settings.conf"_s, QSettings::IniFormat};
    ServiceKeys keys{settings};
    DeepLUsage usage{keys};
    CardSaver saver{QDir::homePath() + u"/data.db"_s, settings};
    CardDeck deck{settings, saver};
    CardHistory history{deck};
    TextServices services{settings, keys, usage, history};
    ArtworkCache artwork_cache;
    std::unique_ptr<Card> card;
    CardWidget widget{settings, services, artwork_cache};
    int save_count = 0;
};
