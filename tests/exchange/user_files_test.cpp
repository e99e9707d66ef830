#include "exchange/backup.h"
#include "exchange/sheets/excel_export_worker.h"
#include "exchange/sheets/excel_import_worker.h"
#include "exchange/zip_archive.h"
#include "foundation/app_paths.h"
#include "foundation/user_folders.h"
#include "store/artwork/artwork.h"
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

/// What Windows takes as a path without further ado ends at 260 characters.
TEST_F(UserFiles, MayLieInADeepFolder) {
    QString folder = user_folders::home();
    while (folder.size() < 400) folder += u"/Entwürfe für den Sommer 夏のデザイン"_s;
    ASSERT_TRUE(QDir().mkpath(folder));

    const QString image = folder + u"/Hündchen 犬.png"_s;
    ASSERT_TRUE(QImage(600, 300, QImage::Format_Mono).save(image));
    EXPECT_EQ(artwork::take_in(image).thumbnail.size(), QSize(126, 63));
    EXPECT_TRUE(QFile::exists(artwork::thumbnail_file(image)));

    const QString sheet = folder + u"/Liste.xlsx"_s;
    for (int i = 0; i < 2; ++i) ExcelExportWorker({listing(image)}, sheet).run(CONTROL);
    EXPECT_EQ(ExcelImportWorker(sheet).run(CONTROL).listings.value(0).image_path, image);

    put(AppPaths::TEMPLATES_FILE(), "{}");
    Backup(backup_items(), {}).write(folder + u"/Sicherung.zip"_s, CONTROL);
    EXPECT_TRUE(ZipArchive(folder + u"/Sicherung.zip"_s).names().contains(u"templates.json"_s));
}

TEST_F(UserFiles, AreReadAndReplacedOnceNoOtherProgramHasThemOpen) {
    if (!HeldFile::works()) GTEST_SKIP() << HeldFile::WHY_NOT;
    const QString image = user_folders::home() + u"/Bild.png"_s;
    ASSERT_TRUE(QImage(600, 300, QImage::Format_Mono).save(image));
    while_held_for_a_moment(image, [&] { EXPECT_EQ(artwork::inspect(image).verdict, artwork::Verdict::TooSmall); });
    while_held_for_a_moment(image, [&] { EXPECT_FALSE(artwork::take_in(image).thumbnail.isNull()); });

    put(AppPaths::TEMPLATES_FILE(), "{}");
    const QString path = user_folders::home() + u"/Datei"_s;
    const std::function<void()> ways_to_write[] = {
        [&] { ExcelExportWorker({listing(u"a.png"_s)}, path).run(CONTROL); },
        [&] { Backup(backup_items(), {}).write(path, CONTROL); },
    };
    for (const auto& write : ways_to_write) {
        put(path, "old");
        {
            const HeldFile held(path);
            try {
                write();
                ADD_FAILURE() << "nothing can have been written";
            } catch (const TaskFailure& failure) {
                EXPECT_TRUE(failure.error().message.contains(u"Another program has the file open."_s))
                    << failure.error().message.toStdString();
            }
        }
        EXPECT_EQ(contents(path), "old");
        while_held_for_a_moment(path, [&] { EXPECT_NO_THROW(write()); });
        while_held_for_a_moment(path, [&] { EXPECT_FALSE(ZipArchive(path).names().isEmpty()); });
    }
}

TEST_F(UserFiles, AHeldCardStoreIsOpenedLater) {
    if (!HeldFile::works()) GTEST_SKIP() << HeldFile::WHY_NOT;
    DatabaseManager(AppPaths::DB_FILE()).save_card(u"a"_s, 1, {});
    StoreKeeper keeper(AppPaths::DB_FILE());
    {
        const HeldFile held(AppPaths::DB_FILE());
        EXPECT_TRUE(keeper.card_ids(DatabaseManager::Which::All).is_locked) << "the listings come later";
    }
    EXPECT_EQ(keeper.card_ids(DatabaseManager::Which::All).ids, QStringList{u"a"_s});
}
