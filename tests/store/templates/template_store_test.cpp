/*
 * Tests the store that holds templates in memory and keeps them in step with a JSON file that
 * other programs may change, damage or lock. Changes apply in memory at once and reach the file
 * through save() or a timer, while refresh() takes in what has happened to the file. The tests
 * separate three states of the file: valid contents replace the templates, damaged contents are
 * set aside in a copy, and an unreadable file makes pending changes wait. Signals tell listeners
 * about reloads, a changed list and failed saves.
 */
#include "store/templates/template_store.h"
#include "foundation/user_folders.h"
#include "support/disk.h"
#include "support/wait.h"

#include <gtest/gtest.h>

#include <QDir>
#include <QFile>

using namespace Qt::StringLiterals;

namespace {

TemplateRecord named(const QString& name) { return TemplateRecord(Json{{"name", name.toStdString()}}); }

class TemplateStoreTest : public testing::Test {
protected:
    QStringList names() const {
        QStringList names;
        for (const auto& [id, record] : *store.templates()) names.append(record.name());
        return names;
    }

    const QString path = user_folders::home() + u"/templates.json"_s;
    TemplateStore store{path};
};

}  // namespace

TEST_F(TemplateStoreTest, LoadsChangedFileAndKeepsTemplatesIfItIsDamaged) {
    int reloads = 0;
    QObject::connect(&store, &TemplateStore::reloaded, &store, [&] { ++reloads; });
    put(path, R"({"t1": {"name": "Tees"}})");
    // Each pass refreshes first and damages the file afterwards, so the first pass loads the valid
    // file, and the last text is read by the refresh after the loop.
    for (const char* text : {"", "[1, 2]", "{\"t1\": "}) {
        store.refresh();
        EXPECT_EQ(names(), QStringList{u"Tees"_s}) << "before: " << text;
        EXPECT_EQ(store.list()->entries().size(), 1);
        put(path, text);
    }
    EXPECT_EQ(reloads, 1);
    store.refresh();
    store.set(u"t2"_s, named(u"Mugs"_s));
    EXPECT_TRUE(store.save());
    EXPECT_EQ(preserved_copies(path).size(), 1) << "the damaged file is kept";

    // An empty object is valid, so unlike damaged text it does clear the templates.
    put(path, "{}");
    store.refresh();
    EXPECT_TRUE(names().isEmpty());
}

TEST_F(TemplateStoreTest, KeepsCopyOfFileThatWasDamagedAtStart) {
    put(path, "{\"t1\": ");
    TemplateStore damaged(path);
    // The constructor already makes the copy and reports its name. The save further down must not
    // add a second one.
    EXPECT_EQ(preserved_copies(path), QStringList{damaged.damaged_file()})
        << "copied at the start, not at the first save";
    damaged.refresh();
    damaged.add(named(u"Mugs"_s));
    EXPECT_TRUE(damaged.save());
    EXPECT_EQ(preserved_copies(path).size(), 1);
}

/// A virus scanner or a backup program can lock the file for seconds, especially right after the computer has started.
TEST_F(TemplateStoreTest, KeepsAllTemplatesWhileFileIsLocked) {
    const QString moved_file = path + u".moved"_s;
    put(moved_file, R"({"t1": {"name": "Tees"}, "t2": {"name": "Mugs"}, "t3": {"name": "Caps"}})");
    ASSERT_TRUE(QDir().mkdir(path));  // a folder at this path simulates an unreadable file
    // Puts the real file in place of the folder. A failed assertion in here leaves just the
    // lambda, not the whole test.
    const auto unlock_file = [&] { ASSERT_TRUE(QDir().rmdir(path) && QFile::rename(moved_file, path)); };
    TemplateStore locked_store(path);
    int list_changes = 0;
    QObject::connect(&locked_store, &TemplateStore::list_changed, &locked_store, [&] { ++list_changes; });
    EXPECT_TRUE(locked_store.save()) << "there are no pending changes";
    // The store hasn't been able to read the file yet, so it doesn't know the three templates in
    // it. Saving now must fail rather than write a file with the new one alone.
    const QString added = locked_store.add(named(u"New"_s));
    EXPECT_FALSE(locked_store.save());
    unlock_file();
    ASSERT_TRUE(wait_for([&] { return contents(path).contains("New"); })) << "saved by the timer";
    // The file's three templates are read first and the pending one is added at the end, which
    // makes four.
    EXPECT_EQ(json::parse(contents(path)).size(), 4);
    EXPECT_EQ(locked_store.templates()->keys(), QStringList({u"t1"_s, u"t2"_s, u"t3"_s, added}));
    EXPECT_EQ(list_changes, 1) << "cards find their templates again";

    put(moved_file,
        R"({"t1": {"name": "Tees"}, "t2": {"name": "Mugs"}, "t3": {"name": "Caps"}, "t4": {"name": "Bags"}})");
    // The file has to go first, because a folder can't be created under a name that is in use.
    QFile::remove(path);
    ASSERT_TRUE(QDir().mkdir(path));
    locked_store.refresh();
    locked_store.set(u"t1"_s, named(u"Shirts"_s));
    locked_store.remove(u"t2"_s);
    unlock_file();
    EXPECT_TRUE(locked_store.save());
    const Json written = json::parse(contents(path));
    // The pending changes are applied to the file's newest contents: t1 is renamed, t2 is removed,
    // and t3 and t4 stay. The template added earlier was already saved and is missing from this
    // file, so it doesn't come back.
    EXPECT_EQ(written.size(), 3) << contents(path).toStdString();
    EXPECT_EQ(written["t1"]["name"], "Shirts");
    EXPECT_EQ(written["t4"]["name"], "Bags");
    // A locked file isn't a damaged one, so no copy is made.
    EXPECT_TRUE(preserved_copies(path).isEmpty());
}

TEST_F(TemplateStoreTest, RecreatesDeletedFolder) {
    const QString folder = user_folders::home() + u"/data"_s;
    QDir().mkpath(folder);
    TemplateStore templates(folder + u"/templates.json"_s);
    // The folder disappears after the store was created, so creating it in the constructor would
    // not be enough; saving has to do it.
    ASSERT_TRUE(QDir(folder).removeRecursively());
    templates.set(u"t1"_s, named(u"Tees"_s));
    EXPECT_TRUE(templates.save());
    EXPECT_TRUE(contents(folder + u"/templates.json"_s).contains("Tees"));
}

/// Saving must restore the file even if the user has changed nothing. Otherwise, the next start finds no templates.
TEST_F(TemplateStoreTest, RestoresFileThatAnotherProgramDamaged) {
    for (const QString& copy : preserved_copies(path)) QFile::remove(copy);
    put(path, R"({"t1": {"name": "Tees"}})");
    store.refresh();
    for (const char* text : {"", "{\"t1\": "}) {
        put(path, text);
        store.refresh();
        // The second refresh finds the same damaged text again and must not make the store forget
        // that the file needs restoring.
        store.refresh();
        EXPECT_TRUE(store.save());
        EXPECT_EQ(json::parse(contents(path))["t1"]["name"], "Tees") << "after: " << text;
    }
    // Two damaged texts lead to one copy: the empty file holds nothing to preserve.
    ASSERT_EQ(preserved_copies(path).size(), 1);
    EXPECT_EQ(contents(preserved_copies(path).first()), "{\"t1\": ");

    QFile::remove(preserved_copies(path).first());
    put(path, "{\"t2\": ");
    // Saving must look at the file itself and copy the damaged text before overwriting it.
    store.set(u"t1"_s, named(u"Shirts"_s));  // without a refresh() that would detect the damage
    EXPECT_TRUE(store.save());
    ASSERT_EQ(preserved_copies(path).size(), 1);
    EXPECT_EQ(contents(preserved_copies(path).first()), "{\"t2\": ");
}

TEST_F(TemplateStoreTest, AppliesChangeAtOnceAndSavesItSoon) {
    put(path, R"({"t1": {"name": "Tees", "later": 2500.0}})");
    store.refresh();
    int list_changes = 0;
    QObject::connect(&store, &TemplateStore::list_changed, &store, [&] { ++list_changes; });
    const QString added = store.add(named(u"Mügs"_s));
    EXPECT_NE(added, store.add(named(u"Caps"_s)));
    EXPECT_EQ(names(), QStringList({u"Tees"_s, u"Mügs"_s, u"Caps"_s}));
    EXPECT_EQ(store.list()->entries().size(), 1) << "cards get the new list at the next refresh()";

    put(path, "{}");  // another program's change is overwritten by the user's
    store.refresh();
    EXPECT_EQ(list_changes, 1);
    // All three templates survive, including Tees, which the other program's empty file no longer
    // has.
    EXPECT_EQ(store.list()->entries().size(), 3);

    store.remove(u"t1"_s);
    // No save() is called here, so the new contents can come just from the timer.
    ASSERT_TRUE(wait_for([&] { return contents(path) != "{}"; }));
    const Json written = json::parse(contents(path));
    EXPECT_EQ(written.size(), 2);
    EXPECT_EQ(written[added.toStdString()]["name"], "Mügs");
    // The file holds non-ASCII characters as escapes, although parsing gives the plain name again.
    EXPECT_TRUE(contents(path).contains(R"("name": "M\u00fcgs")"));
}

TEST_F(TemplateStoreTest, SavesNameWhileUserIsTyping) {
    int keys = 0;
    EXPECT_TRUE(wait_for(
        [&] {
            // Every poll changes the name, like a key press. If each change restarted the save
            // timer, the file might not be written until the typing stopped.
            store.set(u"t1"_s, named(u"Tees "_s + QString::number(++keys)));
            return contents(path).contains("Tees");
        },
        10));
}

TEST_F(TemplateStoreTest, ReportsFailedSaveOnceAndRetries) {
    if (!FullDisk::is_supported()) GTEST_SKIP() << FullDisk::SKIP_REASON;
    QStringList reasons;
    QObject::connect(&store, &TemplateStore::save_failed, &store, [&](const QString& why) { reasons.append(why); });
    for (const QString& name : {u"Tees"_s, u"Mugs"_s}) {
        store.set(u"t1"_s, named(name));
        {
            // The disk is full just within this block. Of the two failures in it, one is reported.
            const FullDisk full;
            EXPECT_FALSE(store.save());
            EXPECT_FALSE(store.save());
        }
        // The first round saves explicitly, and after that success a new failure is reported
        // again, which gives two reports in total. The second round skips the call, so the timer
        // has to retry on its own.
        EXPECT_TRUE(name == u"Mugs" || store.save());
        EXPECT_TRUE(wait_for([&] { return contents(path).contains(name.toUtf8()); })) << "saved by the timer";
    }
    EXPECT_EQ(reasons.size(), 2);
    EXPECT_FALSE(reasons.value(0).isEmpty());
}
