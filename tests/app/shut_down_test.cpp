#include "app/shut_down.h"
#include "app/dialog_suppressor.h"
#include "foundation/app_paths.h"
#include "foundation/background_task.h"
#include "store/records/store_settings.h"
#include "support/control.h"
#include "support/disk.h"
#include "uploader/app_context.h"
#include "widgets/desktop.h"
#include "widgets/page.h"

#include <gtest/gtest.h>

#include <QCoreApplication>
#include <QDialog>
#include <QLabel>
#include <QThread>

#include <optional>
#include <stdexcept>

namespace {

/// Page that records the order in which its functions are called when the program closes.
class RecordingPage : public Page {
public:
    explicit RecordingPage(QStringList& steps) : steps_(steps) {}

    QStringList unsaved;
    bool fails = false;

    QStringList save(CloseReason /*reason*/) override {
        record("save");
        return unsaved;
    }
    void prepare_for_shutdown() override { record("prepare"); }

private:
    void record(const QString& step) {
        steps_.append(step);
        if (fails) throw std::runtime_error("a step that fails");
    }

    QStringList& steps_;
};

class ShutDownTest : public testing::Test {
protected:
    static void SetUpTestSuite() { AppPaths::init_dirs(); }
    ShutDownTest() {
        desktop().run_dialog = [this](QDialog& dialog) {
            steps.append("dialog");
            for (const auto* const label : dialog.findChildren<QLabel*>()) dialog_text += label->text() + '\n';
            return QDialog::Accepted;
        };
    }

    void shut_down_all() {
        shut_down::save_and_stop({&page}, Page::CloseReason::ByUser, [this](const QStringList& unsaved) {
            return shut_down::show_unsaved_changes(window, unsaved, dialog_suppressor);
        });
        shut_down::finish(context);
    }

    AppContext context;
    QStringList steps;
    QString dialog_text;
    QWidget window;
    RecordingPage page{steps};
    DialogSuppressor dialog_suppressor;
};

}  // namespace

TEST_F(ShutDownTest, ReportsUnsavedWorkAfterAutomationHasStopped) {
    page.unsaved = {"3 listings could not be saved."};
    shut_down_all();
    EXPECT_EQ(steps, QStringList({"save", "prepare", "dialog"}));
    EXPECT_TRUE(dialog_text.contains("3 listings could not be saved.")) << dialog_text.toStdString();
}

TEST_F(ShutDownTest, RetriesAsOftenAsUserWants) {
    page.unsaved = {"One listing could not be saved: The disk is full."};
    desktop().run_dialog = [this](QDialog& dialog) {
        steps.append("dialog");
        if (steps.count("dialog") == 2) page.unsaved.clear();
        dialog.show();
        click(dialog, "Try Again");
        return dialog.result();
    };
    shut_down_all();
    EXPECT_EQ(steps, QStringList({"save", "prepare", "dialog", "save", "dialog", "save"}));
}

TEST_F(ShutDownTest, ContinuesAfterFailedStep) {
    page.fails = true;
    shut_down_all();
    EXPECT_EQ(steps, QStringList({"save", "prepare"}));
}

TEST_F(ShutDownTest, SavesBeforeWaitingAndAgainAfterLateResults) {
    AUTO_SAVE_ON_EXIT.write(context.settings, true);
    const auto stored = [] { return *DatabaseManager(AppPaths::DB_FILE()).load_cards().last().data; };
    Card& card = *context.deck.add_new_cards(-1, {CardRecord()}).first();
    card.set_text(ENGLISH, Field::Title, "Tee");
    QString written;
    run_in_background(
        pools::automation(), &window,
        [stored] {
            while (!pools::shutdown_token().stop_requested()) QThread::msleep(1);
            return stored().texts.text(ENGLISH, Field::Title);
        },
        [&](const QString& title) {
            written = title;
            card.set_status(CardStatus::Failed);
        });
    shut_down_all();
    EXPECT_EQ(written, "Tee");
    EXPECT_EQ(stored().automation_status, CardStatus::Failed);
}

TEST_F(ShutDownTest, RestoresDeletedSettingsFile) {
    for (const bool keeps_listings : {false, true}) {
        SCOPED_TRACE(keeps_listings);
        context.settings.setValue("AMAZON_EMAIL", "secret");
        ASSERT_TRUE(write_settings(context.settings));
        ASSERT_TRUE(QFile::remove(AppPaths::APP_SETTINGS()));
        if (keeps_listings) AUTO_SAVE_ON_EXIT.write(context.settings, true);
        shut_down::write_settings_on_thread(context.settings);
        EXPECT_TRUE(contents(AppPaths::APP_SETTINGS()).contains("AMAZON_EMAIL=secret"));
    }
}

/// While the program closes, only a dialog that was passed to allow() may open, because any other dialog would keep the
/// program running. If the allowed dialog is destroyed, a new one may get its address, but must stay hidden.
TEST_F(ShutDownTest, RejectsNewDialogAtAddressOfAllowedOne) {
    std::optional<QDialog> dialog(std::in_place);
    dialog_suppressor.allow(*dialog);
    dialog.emplace();  // destroys the dialog and creates a new one at the same address
    dialog->show();
    QCoreApplication::processEvents();
    EXPECT_FALSE(dialog->isVisible());
}
