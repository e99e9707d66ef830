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

TEST_F(TemplateStoreTest, FollowsTheFileAndKeepsItsTemplatesWhenItIsOfNoUse) {
    int replacements = 0;
    QObject::connect(&store, &TemplateStore::replaced, &store, [&] { ++replacements; });
    put(path, R"({"t1": {"name": "Tees"}})");
    for (const char* text : {"", "[1, 2]", "{\"t1\": "}) {
        store.refresh();
        EXPECT_EQ(names(), QStringList{u"Tees"_s}) << "before: " << text;
        EXPECT_EQ(store.list()->entries().size(), 1);
        put(path, text);
    }
    EXPECT_EQ(replacements, 1);
    store.refresh();
    store.set(u"t2"_s, named(u"Mugs"_s));
    EXPECT_TRUE(store.save());
    EXPECT_EQ(kept_aside(path).size(), 1) << "the damaged file is kept";

    put(path, "{}");
    store.refresh();
    EXPECT_TRUE(names().isEmpty());
}

TEST_F(TemplateStoreTest, KeepsAFileThatWasDamagedAtTheStart) {
    put(path, "{\"t1\": ");
    TemplateStore damaged(path);
    EXPECT_EQ(kept_aside(path), QStringList{damaged.damaged_file()}) << "at once";
    damaged.refresh();
    damaged.add(named(u"Mugs"_s));
    EXPECT_TRUE(damaged.save());
    EXPECT_EQ(kept_aside(path).size(), 1);
}

/// A virus scanner or a backup program can do that for seconds, above all when the computer has just started.
TEST_F(TemplateStoreTest, AFileThatIsHeldForAMomentLosesNothing) {
    const QString away = path + u".away"_s;
    put(away, R"({"t1": {"name": "Tees"}, "t2": {"name": "Mugs"}, "t3": {"name": "Caps"}})");
    ASSERT_TRUE(QDir().mkdir(path));  // which nobody can read as a file
    const auto free_file = [&] { ASSERT_TRUE(QDir().rmdir(path) && QFile::rename(away, path)); };
    TemplateStore late(path);
    int lists = 0;
    QObject::connect(&late, &TemplateStore::list_changed, &late, [&] { ++lists; });
    EXPECT_TRUE(late.save()) << "nothing waits";
    const QString added = late.add(named(u"New"_s));
    EXPECT_FALSE(late.save());
    free_file();
    ASSERT_TRUE(wait_for([&] { return contents(path).contains("New"); })) << "without anybody's doing";
    EXPECT_EQ(json::parse(contents(path)).size(), 4);
    EXPECT_EQ(late.templates()->keys(), QStringList({u"t1"_s, u"t2"_s, u"t3"_s, added}));
    EXPECT_EQ(lists, 1) << "the cards find their templates again";

    put(away, R"({"t1": {"name": "Tees"}, "t2": {"name": "Mugs"}, "t3": {"name": "Caps"}, "t4": {"name": "Bags"}})");
    QFile::remove(path);
    ASSERT_TRUE(QDir().mkdir(path));
    late.refresh();
    late.set(u"t1"_s, named(u"Shirts"_s));
    late.remove(u"t2"_s);
    free_file();
    EXPECT_TRUE(late.save());
    const Json written = json::parse(contents(path));
    EXPECT_EQ(written.size(), 3) << contents(path).toStdString();
    EXPECT_EQ(written["t1"]["name"], "Shirts");
    EXPECT_EQ(written["t4"]["name"], "Bags");
    EXPECT_TRUE(kept_aside(path).isEmpty());
}

TEST_F(TemplateStoreTest, MakesAFolderAnewThatWasDeletedMeanwhile) {
    const QString folder = user_folders::home() + u"/data"_s;
    QDir().mkpath(folder);
    TemplateStore templates(folder + u"/templates.json"_s);
    ASSERT_TRUE(QDir(folder).removeRecursively());
    templates.set(u"t1"_s, named(u"Tees"_s));
    EXPECT_TRUE(templates.save());
    EXPECT_TRUE(contents(folder + u"/templates.json"_s).contains("Tees"));
}

/// Nothing changed here, but the templates would be gone at the next start.
TEST_F(TemplateStoreTest, GivesTheTemplatesBackToAFileThatSomebodySpoiled) {
    for (const QString& copy : kept_aside(path)) QFile::remove(copy);
    put(path, R"({"t1": {"name": "Tees"}})");
    store.refresh();
    for (const char* text : {"", "{\"t1\": "}) {
        put(path, text);
        store.refresh();
        store.refresh();
        EXPECT_TRUE(store.save());
        EXPECT_EQ(json::parse(contents(path))["t1"]["name"], "Tees") << "after: " << text;
    }
    ASSERT_EQ(kept_aside(path).size(), 1);
    EXPECT_EQ(contents(kept_aside(path).first()), "{\"t1\": ");

    QFile::remove(kept_aside(path).first());
    put(path, "{\"t2\": ");
    store.set(u"t1"_s, named(u"Shirts"_s));  // without a look at the file before
    EXPECT_TRUE(store.save());
    ASSERT_EQ(kept_aside(path).size(), 1);
    EXPECT_EQ(contents(kept_aside(path).first()), "{\"t2\": ");
}

TEST_F(TemplateStoreTest, AChangeCountsAtOnceAndReachesTheFileSoon) {
    put(path, R"({"t1": {"name": "Tees", "later": 2500.0}})");
    store.refresh();
    int lists = 0;
    QObject::connect(&store, &TemplateStore::list_changed, &store, [&] { ++lists; });
    const QString added = store.add(named(u"Mügs"_s));
    EXPECT_NE(added, store.add(named(u"Caps"_s)));
    EXPECT_EQ(names(), QStringList({u"Tees"_s, u"Mügs"_s, u"Caps"_s}));
    EXPECT_EQ(store.list()->entries().size(), 1) << "the cards follow at the next visit";

    put(path, "{}");  // someone else's change in between loses against the user's
    store.refresh();
    EXPECT_EQ(lists, 1);
    EXPECT_EQ(store.list()->entries().size(), 3);

    store.remove(u"t1"_s);
    ASSERT_TRUE(wait_for([&] { return contents(path) != "{}"; }));
    const Json written = json::parse(contents(path));
    EXPECT_EQ(written.size(), 2);
    EXPECT_EQ(written[added.toStdString()]["name"], "Mügs");
    EXPECT_TRUE(contents(path).contains(R"("name": "M\u00fcgs")"));
}

TEST_F(TemplateStoreTest, ANameIsStoredWhileItIsTyped) {
    int keys = 0;
    EXPECT_TRUE(wait_for(
        [&] {
            store.set(u"t1"_s, named(u"Tees "_s + QString::number(++keys)));
            return contents(path).contains("Tees");
        },
        10));
}

TEST_F(TemplateStoreTest, AFailedSaveIsToldOnceAndTriedAgain) {
    if (!FullDisk::works()) GTEST_SKIP() << FullDisk::WHY_NOT;
    QStringList reasons;
    QObject::connect(&store, &TemplateStore::save_failed, &store, [&](const QString& why) { reasons.append(why); });
    for (const QString& name : {u"Tees"_s, u"Mugs"_s}) {
        store.set(u"t1"_s, named(name));
        {
            const FullDisk full;
            EXPECT_FALSE(store.save());
            EXPECT_FALSE(store.save());
        }
        EXPECT_TRUE(name == u"Mugs" || store.save());
        EXPECT_TRUE(wait_for([&] { return contents(path).contains(name.toUtf8()); })) << "without anybody's doing";
    }
    EXPECT_EQ(reasons.size(), 2);
    EXPECT_FALSE(reasons.value(0).isEmpty());
}
