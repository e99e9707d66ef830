#include "practice/home/practice_home.h"
#include "foundation/app_paths.h"
#include "practice/practice_site.h"
#include "services/stored_login.h"
#include "store/artwork/artwork.h"
#include "store/database/database_manager.h"
#include "store/records/store_settings.h"
#include "store/records/template_record.h"
#include "store/records/text_rules.h"

#include <gtest/gtest.h>

#include <QFile>

using namespace Qt::StringLiterals;

TEST(PracticeHome, ContainsListingsReadyToRun) {
    make_practice_home();

    QFile file(AppPaths::TEMPLATES_FILE());
    ASSERT_TRUE(file.open(QIODevice::ReadOnly));
    const Json templates = json::parse(file.readAll());
    const QList<StoredCard> cards = DatabaseManager(AppPaths::DB_FILE()).load_cards();
    ASSERT_EQ(cards.size(), 2);
    for (const StoredCard& card : cards) {
        EXPECT_EQ(artwork::inspect(card.data->image_path).verdict, artwork::Verdict::Good);
        EXPECT_EQ(text_rules::error_messages(card.data->texts), QStringList());
        const TemplateRecord record(templates.at(card.data->template_id.toStdString()));
        EXPECT_EQ(record.name(), card.data->template_name);
        for (const QString& market : record.enabled_markets())
            EXPECT_FALSE(card.data->texts.is_blank(market == u"DE" ? language_index(u"de") : 0)) << qPrintable(market);
    }

    QSettings settings(AppPaths::APP_SETTINGS(), QSettings::IniFormat);
    EXPECT_TRUE(AUTO_SAVE_ON_EXIT.read(settings));
    const StoredLogin::DecryptionResult result = StoredLogin(settings).read();
    EXPECT_EQ(result.login.email, PracticeSite::EMAIL);
    EXPECT_EQ(result.login.password, PracticeSite::PASSWORD);
}
