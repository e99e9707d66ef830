#include "services/deepl_usage.h"
#include "support/fake_service.h"
#include "support/wait.h"

#include <gtest/gtest.h>

#include <QSettings>
#include <QTemporaryDir>

#include <semaphore>

using namespace Qt::StringLiterals;

namespace {

class DeepLUsageTest : public testing::Test {
protected:
    bool wait_for_refresh() {
        return wait_for([&] { return !usage.is_refreshing(); });
    }

    std::counting_semaphore<> allowed_responses{0};
    std::atomic<int> status = 200;
    QTemporaryDir folder;
    QSettings settings{folder.filePath(u"settings.conf"_s), QSettings::IniFormat};
    ServiceKeys keys{settings};
    FakeService deepl{[this, used = 0](const FakeService::Call&) mutable {
        allowed_responses.acquire();
        const QByteArray count = QByteArray::number(++used * 100);
        return FakeService::Answer{.status = status,
                                   .body = R"({"character_limit": 1000, "character_count": )" + count + '}'};
    }};
    DeepLUsage usage{keys};
};

}  // namespace

TEST_F(DeepLUsageTest, SendsOneMoreRequestAfterCallsDuringARequest) {
    keys.store(ServiceKey::DeepL, u"key"_s);
    for (int call = 0; call < 4; ++call) usage.refresh();
    allowed_responses.release(3);
    ASSERT_TRUE(wait_for_refresh());
    EXPECT_EQ(deepl.calls().size(), 2);
    EXPECT_EQ(usage.figures(), (UsageData{200, 1000}));
}

TEST_F(DeepLUsageTest, KeepsFiguresAfterFailureButNotForAnotherKey) {
    keys.store(ServiceKey::DeepL, u"key"_s);
    allowed_responses.release(10);
    usage.refresh();
    ASSERT_TRUE(wait_for_refresh());
    status = 500;
    usage.refresh();
    ASSERT_TRUE(wait_for_refresh());
    EXPECT_EQ(usage.figures(), (UsageData{100, 1000}));
    EXPECT_FALSE(usage.problem().isEmpty());

    keys.store(ServiceKey::DeepL, u"another"_s);
    usage.refresh();
    ASSERT_TRUE(wait_for_refresh());
    EXPECT_EQ(usage.figures(), std::nullopt);
}

TEST_F(DeepLUsageTest, IgnoresResponseForDeletedKey) {
    keys.store(ServiceKey::DeepL, u"key"_s);
    usage.refresh();
    keys.forget(ServiceKey::DeepL);
    allowed_responses.release();
    ASSERT_TRUE(wait_for_refresh());
    EXPECT_EQ(usage.figures(), std::nullopt);
    EXPECT_EQ(deepl.calls().size(), 1);
}
