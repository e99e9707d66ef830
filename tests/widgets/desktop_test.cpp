/*
 * Drives the file dialogs of desktop() and checks the paths that they return. These calls return
 * only after their dialog has closed, so each test first registers with when_open what the user
 * does and calls desktop() afterwards. A temporary folder with the single file art.png serves as
 * the place to browse.
 */
#include "widgets/desktop.h"
#include "support/disk.h"
#include "support/find.h"
#include "support/when_open.h"

#include <QFileDialog>
#include <QLineEdit>
#include <QTemporaryDir>
#include <QTest>

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;

namespace {

struct FileDialogsTest : testing::Test {
    FileDialogsTest() {
        // Native dialogs contain no Qt widgets, so the tests couldn't find the field fileNameEdit
        // in them.
        QCoreApplication::setAttribute(Qt::AA_DontUseNativeDialogs);
        put(in_folder("art.png"), "PNG");
    }
    QString in_folder(const char* name) const { return folder.filePath(QString::fromLatin1(name)); }
    // An empty name leaves the field as it is and only presses Enter, which accepts what the
    // dialog proposes, for example Backup.zip.
    static void type(const char* name) {
        when_open([name](QDialog& dialog) {
            auto& field = find<QLineEdit>(dialog, "fileNameEdit");
            if (*name) field.setText(QString::fromLatin1(name));
            QTest::keyClick(&field, Qt::Key_Return);
        });
    }

    QTemporaryDir folder;
};

}  // namespace

TEST_F(FileDialogsTest, ReturnChosenPath) {
    type("art.png");
    EXPECT_EQ(desktop().open_file({.title = u"Select Image"_s, .start = folder.path()}), in_folder("art.png"));
    type("");
    EXPECT_EQ(desktop().save_file({.title = u"Export"_s, .start = in_folder("Backup.zip")}), in_folder("Backup.zip"));
    type("");
    EXPECT_EQ(desktop().choose_folder({.title = u"Select Folder"_s, .start = folder.path()}), folder.path());
}

TEST_F(FileDialogsTest, StartInExistingFolder) {
    // Neither path exists, and for "stick/art" even the folder above it is missing. The dialog has
    // to go up to the nearest existing folder and must not propose the missing name as a file.
    for (const char* missing : {"Pictures", "stick/art"}) {
        QString shown;
        QString proposed;
        when_open([&](QDialog& dialog) {
            shown = dynamic_cast<QFileDialog&>(dialog).directory().path();
            proposed = find<QLineEdit>(dialog, "fileNameEdit").text();
            dialog.reject();
        });
        desktop().open_file({.title = u"Select Image"_s, .start = in_folder(missing)});
        EXPECT_EQ(shown, folder.path());
        EXPECT_EQ(proposed, QString());
    }
}

TEST_F(FileDialogsTest, ReturnNothingIfCancelledOrParentIsDeleted) {
    when_open([](QDialog& dialog) { dialog.reject(); });
    EXPECT_EQ(desktop().open_file({.title = u"Select Image"_s, .start = in_folder("art.png")}), QString());
    auto* page = new QWidget;
    // Deletes the parent while choose_folder is still running, which must then return an empty
    // path.
    when_open([page](QDialog&) { delete page; });
    EXPECT_EQ(desktop().choose_folder({.parent = page, .title = u"Select Folder"_s}), QString());
}
