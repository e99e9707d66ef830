/*
 * Checks how the user's prices and preferred colors are edited, saved as JSON and loaded over the
 * built-in values. Most tests put a file on disk, load it, change something and save, then look at
 * both the file and the values in memory. They cover files that are incomplete, damaged, locked or
 * hold unknown entries, and saves that fail. In these cases the user's data must survive, either
 * in the file, in a preserved copy or as changes still in memory.
 */
#include "catalog/user_catalog.h"
#include "catalog/product_data.h"
#include "foundation/app_paths.h"
#include "foundation/debug_log.h"
#include "foundation/files.h"
#include "support/disk.h"
#include "support/wait.h"

#include <gtest/gtest.h>

#include <QDir>
#include <QFile>

namespace {

/// Fixture with an empty data folder and the built-in products, as on the program's first start.
class UserCatalogTest : public testing::Test {
protected:
    UserCatalogTest() {
        QDir(AppPaths::UPLOADER_DIR()).removeRecursively();
        AppPaths::init_dirs();
    }

    double price(QStringView product, QStringView market, PriceType type = PriceType::default_) const {
        return prices_.prices_for(product)[type].value(market);
    }

    const QList<CatalogProduct>& built_in_ = ProductData::PRODUCTS();
    const QStringList built_in_light_ = ProductData::LIGHT_COLORS();
    const QStringList built_in_dark_ = ProductData::DARK_COLORS();
    UserCatalog catalog_;
    // This reference and the next one point into catalog_, so they must be declared after it.
    UserPrices& prices_ = catalog_.prices;
    PreferredColors& colors_ = catalog_.colors;
    const QString prices_file_ = AppPaths::PRICES_FILE();
    const QString colors_file_ = AppPaths::COLORS_FILE();
};

}  // namespace

TEST_F(UserCatalogTest, SavesAndLoadsPrices) {
    EXPECT_TRUE(prices_.set(u"STANDARD_TSHIRT", PriceType::default_, "US", 21.5));
    EXPECT_TRUE(prices_.set(u"ZIP_HOODIE", PriceType::minimum, "JP", 4000));
    EXPECT_FALSE(prices_.set(u"POP_SOCKET", PriceType::default_, "JP", 1.0)) << "not sold in this market";
    EXPECT_FALSE(prices_.set(u"MOUSE_PAD", PriceType::default_, "US", 1.0));
    const QList<CatalogProduct> edited = prices_.products();
    prices_.save();

    const QByteArray saved = contents(prices_file_);
    // Products are written in catalog order with an indent of four spaces, so the edited T-shirt
    // price comes first.
    EXPECT_TRUE(saved.startsWith("{\n    \"STANDARD_TSHIRT\": {\n        \"default\": {\n            \"US\": 21.5,\n"));
    // Whole numbers keep a decimal point in the file: 4000 is written as 4000.0.
    EXPECT_TRUE(saved.contains("\"JP\": 4000.0"));
    // The file lists every product, not just the two that were edited.
    EXPECT_EQ(saved.count("\"default\""), built_in_.size());

    prices_.reset_all();
    EXPECT_EQ(prices_.products(), built_in_);
    EXPECT_FALSE(QFile::exists(prices_file_));

    // Resetting has deleted the file, so the saved bytes are put back. Loading must then restore
    // both edits from the disk alone.
    put(prices_file_, saved);
    prices_.load();
    EXPECT_EQ(prices_.products(), edited);
}

TEST_F(UserCatalogTest, UsesBuiltInPricesMissingFromFile) {
    put(prices_file_, R"({"VNECK": {"minimum": {"US": 15}}, "MOUSE_PAD": {"default": {"US": 1.0}},
                          "POP_SOCKET": {"default": {"JP": 1500.0}}})");
    // This change is never saved. Loading must drop it, and as the file has no default price for
    // VNECK, the built-in 16.99 applies again.
    prices_.set(u"VNECK", PriceType::default_, "US", 18.0);
    prices_.load();
    EXPECT_EQ(price(u"VNECK", u"US", PriceType::minimum), 15.0);
    EXPECT_EQ(price(u"VNECK", u"US"), 16.99);
    EXPECT_EQ(price(u"POP_SOCKET", u"JP"), 1500.0) << "prices of other markets must be kept";

    prices_.save();
    EXPECT_TRUE(contents(prices_file_).contains("\"US\": 15.0"));
    // Missing prices and unknown products don't count as damage, so no copy of the file is made.
    EXPECT_TRUE(preserved_copies(prices_file_).isEmpty());
}

/// Saving must keep entries that the program doesn't know. They may be typos, or come from a newer version.
TEST_F(UserCatalogTest, PreservesUnknownEntries) {
    put(prices_file_, R"({"MOUSE_PAD": {"default": {"US": 1.0}}, "VNECK": {"defualt": {"US": 12.5}, "minimum": {}}})");
    put(colors_file_, R"({"lihgt": ["Tan"], "dark": ["Brown"]})");
    catalog_.load();
    prices_.set(u"VNECK", PriceType::minimum, "US", 13.0);
    // The second round saves what was loaded from the program's own output, so unknown entries
    // must survive a full cycle and not just the first save.
    for (int saves = 0; saves < 2; ++saves) {
        EXPECT_TRUE(prices_.save());
        EXPECT_TRUE(colors_.save());
        const Json prices = json::parse(contents(prices_file_));
        EXPECT_EQ(prices["MOUSE_PAD"]["default"]["US"], 1.0);
        EXPECT_EQ(prices["VNECK"]["defualt"]["US"], 12.5);
        EXPECT_EQ(prices["VNECK"]["minimum"]["US"], 13.0);
        EXPECT_EQ(json::parse(contents(colors_file_))["lihgt"][0], "Tan");
        catalog_.load();
    }
    // A full reset also drops the unknown entries, so the next save can't bring them back.
    prices_.reset_all();
    prices_.save();
    EXPECT_FALSE(contents(prices_file_).contains("MOUSE_PAD"));
}

TEST_F(UserCatalogTest, AdjustedPricesStayWithinLimits) {
    // Results are clamped to the range from 0.01 to 99999.99: 0.5 - 1 gives 0.01, and 99999.5 + 1
    // gives 99999.99. The comparison below is exact, so 19.99 - 5 must give the very number
    // written as 14.99.
    const struct {
        double price;
        int amount;
        double adjusted;
    } cases[] = {{0.5, -1, 0.01}, {0.01, -1, 0.01}, {99999.5, 1, 99999.99}, {2500, 100, 2600}, {19.99, -5, 14.99}};
    for (const auto& [old, amount, adjusted] : cases) {
        // Both prices start out equal, so that a single expected value fits both after the
        // adjustment.
        for (const PriceType type : {PriceType::default_, PriceType::minimum}) prices_.set(u"VNECK", type, "US", old);
        prices_.adjust(u"VNECK", amount);
        EXPECT_EQ(price(u"VNECK", u"US"), adjusted) << old << " by " << amount;
        EXPECT_EQ(price(u"VNECK", u"US", PriceType::minimum), adjusted) << old << " by " << amount;
    }
    prices_.reset(u"VNECK");
    prices_.reset(u"MOUSE_PAD");
    EXPECT_EQ(prices_.products(), built_in_);
}

TEST_F(UserCatalogTest, MergesLockedFilesBeforeSaving) {
    put(prices_file_, R"({"VNECK": {"default": {"US": 12.0, "UK": 11.0}}, "RAGLAN": {"default": {"US": 13.0}}})");
    put(colors_file_, R"({"light": ["White", "Tan"], "dark": ["Brown"]})");
    // Puts a folder in place of the file, so that the path exists but can't be read or written as
    // a file.
    const auto lock = [](const QString& path) {
        QFile::rename(path, path + ".away");
        QDir().mkdir(path);
    };
    // The folder must go first, because QFile::rename doesn't replace something that already
    // exists.
    const auto unlock = [](const QString& path) {
        QDir().rmdir(path);
        QFile::rename(path + ".away", path);
    };
    for (const QString& path : {prices_file_, colors_file_}) lock(path);
    prices_.load();
    colors_.load();
    EXPECT_TRUE(prices_.save()) << "there are no changes to save";
    prices_.set(u"VNECK", PriceType::default_, "UK", 20.0);
    prices_.reset(u"RAGLAN");
    // Against the built-in list, the user removes "Tan" and adds "Navy". Applied to the light
    // colors in the file, White and Tan, this must give White and Navy. The dark list is
    // unchanged, so the file's "Brown" must win.
    QStringList light = built_in_light_;
    light.removeAll("Tan");
    colors_.set({light + QStringList{"Navy"}, built_in_dark_});
    QString reason;
    EXPECT_FALSE(prices_.save(&reason));
    EXPECT_FALSE(reason.isEmpty());
    EXPECT_FALSE(colors_.save());

    for (const QString& path : {prices_file_, colors_file_}) unlock(path);
    // This save has to read the files that couldn't be loaded before and apply only the user's
    // changes to them. The US price of VNECK was never touched, so it stays at the file's 12.0,
    // while the UK price goes from 11.0 to 20.0.
    EXPECT_TRUE(prices_.save());
    EXPECT_TRUE(colors_.save());
    // Loading again shows that the merged values have reached the disk.
    prices_.load();
    colors_.load();
    EXPECT_EQ(price(u"VNECK", u"US"), 12.0);
    EXPECT_EQ(price(u"VNECK", u"UK"), 20.0) << "changed while the file was locked";
    // The expected price is taken by position, so RAGLAN must stay the seventh built-in product.
    EXPECT_EQ(price(u"RAGLAN", u"US"), built_in_[6].prices.default_.value(u"US")) << "reset while the file was locked";
    EXPECT_EQ(colors_.lists().light, QStringList({"White", "Navy"}));
    EXPECT_EQ(colors_.lists().dark, QStringList{"Brown"});
    EXPECT_TRUE(preserved_copies(prices_file_).isEmpty());
}

TEST_F(UserCatalogTest, KeepsAndReportsDamagedPriceFile) {
    // The first three files are unusable as a whole: empty, not an object, and cut off before the
    // last brace. The others are valid JSON with wrong types inside VNECK, so the price of
    // TANK_TOP can still be used.
    const QByteArray files[] = {
        "",
        "[1, 2]",
        R"({"VNECK": {"default": {"US": 12.0}})",
        R"({"VNECK": [12.0], "TANK_TOP": {"default": {"US": 12.0}}})",
        R"({"VNECK": {"default": {"US": "12", "UK": true, "DE": null}}, "TANK_TOP": {"default": {"US": 12.0}}})",
        R"({"VNECK": {"default": 12.0}, "TANK_TOP": {"default": {"US": 12.0}}})",
    };
    for (const QByteArray& damaged : files) {
        SCOPED_TRACE(damaged.toStdString());
        // Clears the prices and the copies left by the previous file, so that the count of copies
        // below refers to this file only.
        prices_.reset_all();
        for (const QString& copy : preserved_copies(prices_file_)) QFile::remove(copy);
        put(prices_file_, damaged);
        prices_.load();
        EXPECT_EQ(prices_.prices_for(u"VNECK"), ProductData::product(u"VNECK")->prices);
        EXPECT_EQ(price(u"TANK_TOP", u"US"), damaged.contains("TANK_TOP") ? 12.0 : 17.99)
            << "valid prices must be used";

        prices_.save();
        // Stops the test on failure, because the next line needs a first element.
        ASSERT_EQ(preserved_copies(prices_file_).size(), 1);
        EXPECT_EQ(contents(preserved_copies(prices_file_).first()), damaged);
        EXPECT_EQ(contents(prices_file_).count("\"default\""), built_in_.size());
    }
    // The path was damaged six times but must be listed once.
    EXPECT_EQ(files::damaged_files().count(prices_file_), 1);

    debug_log::start();
    put(prices_file_, "garbage");
    prices_.load();
    // Polls the log, as the entry need not be there as soon as load() returns.
    EXPECT_TRUE(wait_for([&] { return contents(debug_log::path()).contains(prices_file_.toUtf8()); }));
}

TEST_F(UserCatalogTest, SavesAndLoadsColors) {
    colors_.set({{"White", "Pink"}, {}});
    colors_.save();
    EXPECT_EQ(contents(colors_file_),
              "{\n    \"light\": [\n        \"White\",\n        \"Pink\"\n    ],\n    \"dark\": []\n}");

    // Changes only the values in memory, so the lists checked below must come from the file. The
    // empty dark list is a valid choice and must not be replaced by the built-in colors.
    colors_.set({built_in_light_, built_in_dark_});
    colors_.load();
    EXPECT_EQ(colors_.lists().light, QStringList({"White", "Pink"}));
    EXPECT_EQ(colors_.lists().dark, QStringList());
}

TEST_F(UserCatalogTest, LoadsOnlyValidColorLists) {
    // A missing list is not damage and leaves the built-in colors in use. One wrong entry, such as
    // the 3 after "White", rejects its whole list but not the other one.
    const struct {
        QByteArray file;
        QStringList dark;
        bool damaged;
    } cases[] = {
        {R"({"dark": ["Black"]})", {"Black"}, false},
        {R"({"light": ["White", 3], "dark": ["Black"]})", {"Black"}, true},
        {R"({"light": null, "dark": {"0": "Black"}})", built_in_dark_, true},
        {"", built_in_dark_, true},
    };
    for (const auto& test : cases) {
        SCOPED_TRACE(test.file.toStdString());
        colors_.set({built_in_light_, built_in_dark_});
        for (const QString& copy : preserved_copies(colors_file_)) QFile::remove(copy);
        put(colors_file_, test.file);
        colors_.load();
        EXPECT_EQ(colors_.lists().light, built_in_light_);
        EXPECT_EQ(colors_.lists().dark, test.dark);
        colors_.save();
        // A copy is made only if the file was damaged, since saving would otherwise lose its
        // original content.
        EXPECT_EQ(preserved_copies(colors_file_).size(), test.damaged ? 1 : 0);
    }
}

TEST_F(UserCatalogTest, FailedSaveKeepsFileAndChanges) {
    // Where a full disk can't be simulated, only the second half of the test runs.
    if (FullDisk::is_supported()) {
        prices_.save();
        const QByteArray before = contents(prices_file_);
        prices_.set(u"VNECK", PriceType::default_, "US", 18.0);
        {
            // The disk counts as full until the end of this block, so the checks after it run
            // under normal conditions.
            const FullDisk full;
            EXPECT_FALSE(prices_.save());
        }
        // A failed save must not leave a shortened file behind, and the change must stay in memory
        // so that it can be saved later.
        EXPECT_EQ(contents(prices_file_), before);
        EXPECT_EQ(price(u"VNECK", u"US"), 18.0);
    }

    // Saving must not create the data folder again once it has been removed.
    QDir(AppPaths::UPLOADER_DIR()).removeRecursively();
    prices_.save();
    colors_.save();
    EXPECT_FALSE(QDir(AppPaths::UPLOADER_DIR()).exists());
}
