#pragma once

#include "cards/card_host.h"
#include "cards/card_widget.h"
#include "cards/field_editor.h"
#include "support/fake_user.h"
#include "support/shown.h"
#include "support/wait.h"
#include "widgets/clickable_label.h"

#include <QClipboard>
#include <QDir>
#include <QGuiApplication>
#include <QPushButton>
#include <QTabWidget>

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;

/// The page as a card knows it.
class FakeHost : public CardHost {
public:
    bool is_queued_or_running(const CardWidget&) const override { return is_waiting; }
    void toggle_pause_from_card(CardWidget&) override { ++pauses; }

    bool is_waiting = false;
    int pauses = 0;
};

/// One card in a window, and the user before it.
class CardTest : public testing::Test {
protected:
    CardTest() {
        card.card_id = u"card_1"_s;
        card.resize(1200, 800);
        show_active(card);
    }

    /// A control by what it says: its text or its accessible name.
    template <typename Widget>
    Widget& control(const QString& name) const {
        for (Widget* const widget : card.findChildren<Widget*>()) {
            const QString text = widget->property("text").toString().trimmed();
            if (widget->accessibleName() == name || (!text.isEmpty() && text == name)) return *widget;
        }
        throw std::runtime_error("There is no " + name.toStdString());
    }
    FieldEditor& editor(const QString& name) const {
        for (FieldEditor* const editor : card.findChildren<FieldEditor*>())
            if (editor->input->accessibleName() == name) return *editor;
        throw std::runtime_error("There is no field " + name.toStdString());
    }

    void click(const QString& button) const { QTest::mouseClick(&control<QPushButton>(button), Qt::LeftButton); }
    void open() {
        click(u"Expand or collapse this listing"_s);
        const auto* const tabs = card.findChild<QTabWidget*>();
        ASSERT_TRUE(wait_for([&] { return !tabs->currentWidget()->visibleRegion().isEmpty(); }));
    }
    /// Replaces a field's text as a person does.
    void type(const QString& field, const QString& text) const {
        QWidget* const input = editor(field).input;
        input->setFocus();
        QTest::keySequence(input, QKeySequence::SelectAll);
        QTest::keyClicks(input, text);
    }
    void paste(const QString& field, const QString& text) const {
        QWidget* const input = editor(field).input;
        input->setFocus();
        QGuiApplication::clipboard()->setText(text);
        QTest::keySequence(input, QKeySequence::SelectAll);
        QTest::keySequence(input, QKeySequence::Paste);
    }
    void click_mark(const QString& language) const {
        for (auto* const mark : card.findChildren<ClickableLanguageLabel*>())
            if (mark->lang_code == language) QTest::mouseClick(mark, Qt::LeftButton);
    }

    QString shown(const QString& field) const { return editor(field).input->property("text").toString(); }
    QString stored(const QString& language, Field field) const {
        return card.get_data().texts.text(language_index(language), field);
    }
    bool is_red() const { return card.property("error_state").toBool(); }

    /// How often the card announces its record for what was done since the last call.
    int saves() {
        card.write_pending_save();
        return std::exchange(announced, 0);
    }

    FakeUser user;
    FakeHost host;
    QSettings settings{QDir::homePath() + u"/settings.conf"_s, QSettings::IniFormat};
    CardWidget card{1, host, settings};
    int announced = 0;

private:
    QMetaObject::Connection counting_ = QObject::connect(&card, &CardWidget::data_changed, [this] { ++announced; });
};
