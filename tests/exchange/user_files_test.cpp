#include "exchange/backup.h"
#include "exchange/sheets/excel_export_worker.h"
#include "exchange/sheets/excel_import_worker.h"
#include "exchange/zip_archive.h"
#include "foundation/app_paths.h"
#include "foundation/user_folders.h"
#include "store/artwork/artwork.h"
#include "store/database/store_recovery.h"
#include "store/database/store_worker.h"
#include "support/disk.h"

#include <gtest/gtest.h>

#include <QDir>
#include <QImage>

#include <functional>
#include <memory>

using namespace Qt::StringLiterals;

namespace {

const TaskControl CONTROL({}, {});

CardRecord listing(const QString& image) {
    CardRecord record;
    record.image_path = image;
    return record;
}

class UserFiles : public testing::Test {
protected:
    UserFiles() { AppPaths::init_dirs(); }
};

}  // namespace

/// Windows accepts paths of more than 260 characters only if they start with `\\?\`.
TEST_F(UserFiles, CanHaveLongPaths) {
    QString folder = user_folders::home();
    while (folder.size() < 400) folder += u"/Entwürfe für den Sommer 夏のデザイン"_s;
    ASSERT_TRUE(QDir().mkpath(folder));

    const QString image = folder + u"/Hündchen 犬.png"_s;
    ASSERT_TRUE(QImage(600, 300, QImage::Format_Mono).save(image));
    EXPECT_EQ(artwork::decode(image).thumbnail.size(), QSize(126, 63));
    EXPECT_TRUE(QFile::exists(artwork::thumbnail_file(image)));

    const QString sheet = folder + u"/Liste.xlsx"_s;
    for (int i = 0; i < 2; ++i) ExcelExportWorker({listing(image)}, sheet).run(CONTROL);
    EXPECT_EQ(ExcelImportWorker(sheet).run(CONTROL).listings.value(0).image_path, image);

    put(AppPaths::TEMPLATES_FILE(), "{}");
    Backup(backup_items(), {}).write(folder + u"/Sicherung.zip"_s, CONTROL);
    EXPECT_TRUE(ZipArchive(folder + u"/Sicherung.zip"_s).names().contains(u"templates.json"_s));
}

TEST_F(UserFiles, AreRetriedWhileAnotherProgramHasThemOpen) {
    if (!LockedFile::is_supported()) GTEST_SKIP() << LockedFile::SKIP_REASON;
    const QString image = user_folders::home() + u"/Bild.png"_s;
    ASSERT_TRUE(QImage(600, 300, QImage::Format_Mono).save(image));
    while_briefly_locked(image, [&] { EXPECT_EQ(artwork::inspect(image).verdict, artwork::Verdict::TooSmall); });
    while_briefly_locked(image, [&] { EXPECT_FALSE(artwork::decode(image).thumbnail.isNull()); });

    put(AppPaths::TEMPLATES_FILE(), "{}");
    const QString path = user_folders::home() + u"/Datei"_s;
    const std::function<void()> write_functions[] = {
        [&] { ExcelExportWorker({listing(u"a.png"_s)}, path).run(CONTROL); },
        [&] { Backup(backup_items(), {}).write(path, CONTROL); },
    };
    for (const auto& write : write_functions) {
        put(path, "old");
        {
            const LockedFile held(path);
            try {
                write();
                ADD_FAILURE() << "writing must fail while the file is locked";
            } catch (const TaskFailure& failure) {
                EXPECT_TRUE(failure.error().message.contains(u"Another program has the file open."_s))
                    << failure.error().message.toStdString();
            }
        }
        EXPECT_EQ(contents(path), "old");
        while_briefly_locked(path, [&] { EXPECT_NO_THROW(write()); });
        while_briefly_locked(path, [&] { EXPECT_FALSE(ZipArchive(path).names().isEmpty()); });
    }
}

TEST_F(UserFiles, CardStoreIsOpenedOnceItIsUnlocked) {
    if (!LockedFile::is_supported()) GTEST_SKIP() << LockedFile::SKIP_REASON;
    DatabaseManager(AppPaths::DB_FILE()).save_card(u"a"_s, 1, {});
    StoreWorker worker(AppPaths::DB_FILE());
    {
        const LockedFile held(AppPaths::DB_FILE());
        EXPECT_TRUE(worker.card_ids(DatabaseManager::CardSet::All).is_locked) << "the store must be reported as locked";
        EXPECT_THROW(transfer_submissions(AppPaths::DB_FILE(), {}, user_folders::home() + u"/backup.db"_s), StoreLocked)
            << "restoring a backup would forget the submissions in the store";
    }
    EXPECT_EQ(worker.card_ids(DatabaseManager::CardSet::All).ids, QStringList{u"a"_s});
}
