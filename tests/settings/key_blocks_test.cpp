#include "foundation/task_pools.h"
#include "services/machine_cipher.h"
#include "settings/deepl_block.h"
#include "settings/gemini_block.h"
#include "settings/search_block.h"
#include "settings_fixture.h"
#include "support/fake_service.h"

#include <QComboBox>
#include <QProgressBar>

#include <semaphore>

using namespace Qt::StringLiterals;

namespace {

const QString KEY = u"AIzaSyFakeKey-0123456789"_s;
const QString OTHER_KEY = u"AIzaSyOtherKey-987654321"_s;
const QString GEMINI_FIELD = u"Gemini API Key"_s;
const QString DEEPL_FIELD = u"DeepL API Key"_s;
const QString SAVE = u"Save && Verify"_s;

FakeService::Answer models(const QStringList& names) {
    Json reply;
    for (const QString& name : names)
        reply["models"].push_back({{"name", name.toStdString()}, {"supportedGenerationMethods", {"generateContent"}}});
    return {.body = json::dump_line(reply)};
}

class KeyBlocksTest : public SettingsTest {
protected:
    ~KeyBlocksTest() override { hold_answers(false); }

    /// If `hold` is true, delays all responses of the service until this function is called with false.
    void hold_answers(bool hold) {
        if (held_ == hold) return;
        held_ = hold;
        if (hold)
            gate_.acquire();
        else
            gate_.release();
    }
    /// Waits until all requests have been answered and processed.
    static void finish_requests() {
        ASSERT_TRUE(wait_for([] { return pools::all_idle(); }));
        QCoreApplication::processEvents();
    }
    void let_service_answer() {
        hold_answers(false);
        finish_requests();
    }
    qsizetype calls() const { return service_.calls().size(); }

    std::function<FakeService::Answer(const FakeService::Call&)> answer = [](const auto&) {
        return FakeService::Answer{.body = R"({"character_count": 412345, "character_limit": 500000})"};
    };
    ServiceKeys keys{settings};
    DeepLUsage deepl_usage{keys};

private:
    std::binary_semaphore gate_{1};
    bool held_ = false;
    FakeService service_{[this](const FakeService::Call& call) {
        gate_.acquire();
        gate_.release();
        return answer(call);
    }};
};

class GeminiBlockTest : public KeyBlocksTest {
protected:
    void answer_models(const QStringList& names) {
        answer = [names](const auto&) { return models(names); };
    }
    QComboBox& model() const { return control<QComboBox>(block, u"Translation Model"_s); }

    GeminiBlock block{settings, keys};
};

class DeepLBlockTest : public KeyBlocksTest {
protected:
    DeepLBlock block{settings, keys, deepl_usage};
};

}  // namespace

TEST_F(GeminiBlockTest, StoresVerifiedKeyEvenIfInputHasChanged) {
    answer_models({u"models/only"_s});
    open_block(block);
    type(block, GEMINI_FIELD, u"  "_s + KEY + u' ');
    hold_answers(true);
    QTest::keyClick(&control<QLineEdit>(block, GEMINI_FIELD), Qt::Key_Return);
    EXPECT_EQ(status_text(block), u"Verifying key..."_s);
    EXPECT_FALSE(control(block, u"Verifying..."_s).isEnabled());
    type(block, GEMINI_FIELD, u"typed meanwhile"_s);

    let_service_answer();
    EXPECT_EQ(status_text(block), u"✓ Key is valid!"_s);
    EXPECT_EQ(keys.read(ServiceKey::Gemini), KEY);
    EXPECT_EQ(masked_values(block), QStringList{u"AIzaSy...6789"_s});
    EXPECT_EQ(model().currentText(), u"models/only"_s);
    EXPECT_TRUE(file_has_line("GEMINI_MODEL=models/only"));
    EXPECT_FALSE(contents(settings.fileName()).contains(KEY.toUtf8()));
}

TEST_F(GeminiBlockTest, UsesOnlyLatestCheck) {
    answer = [](const FakeService::Call& call) {
        return call.target.contains(KEY.toUtf8()) ? models({u"models/a"_s}) : fake::google_error(403, u"Forbidden"_s);
    };
    open_block(block);
    hold_answers(true);
    for (const QString& key : {KEY, OTHER_KEY}) {
        type(block, GEMINI_FIELD, key);
        QTest::keyClick(&control<QLineEdit>(block, GEMINI_FIELD), Qt::Key_Return);
    }
    let_service_answer();
    EXPECT_EQ(calls(), 2);
    EXPECT_EQ(status_text(block), u"✗ Invalid API Key. (Error: PermissionDenied) Reason: Forbidden"_s);
    EXPECT_EQ(control<QLineEdit>(block, GEMINI_FIELD).selectedText().size(), OTHER_KEY.size());
    EXPECT_EQ(keys.state(ServiceKey::Gemini), SecretState::None);
}

TEST_F(GeminiBlockTest, RejectionKeepsLaterInput) {
    answer = [](const auto&) { return fake::google_error(403, u"Forbidden"_s); };
    open_block(block);
    type(block, GEMINI_FIELD, KEY);
    hold_answers(true);
    click(block, SAVE);
    type(block, GEMINI_FIELD, OTHER_KEY);
    let_service_answer();
    EXPECT_EQ(status_text(block), u"✗ Invalid API Key. (Error: PermissionDenied) Reason: Forbidden"_s);
    EXPECT_EQ(control<QLineEdit>(block, GEMINI_FIELD).text(), OTHER_KEY);
    EXPECT_FALSE(control<QLineEdit>(block, GEMINI_FIELD).hasSelectedText());
}

TEST_F(GeminiBlockTest, DeletingKeyCancelsRunningCheck) {
    answer_models({u"models/a"_s});
    keys.store(ServiceKey::Gemini, OTHER_KEY);
    open_block(block);
    click(block, u"Edit"_s);
    type(block, GEMINI_FIELD, KEY);
    hold_answers(true);
    click(block, SAVE);
    open_block(block);  // returning to the page discards the edit
    click(block, u"Delete"_s);
    EXPECT_TRUE(control(block, SAVE).isEnabled());

    let_service_answer();
    EXPECT_TRUE(settings.allKeys().isEmpty());
    EXPECT_TRUE(status_text(block).isEmpty());
    EXPECT_TRUE(masked_values(block).isEmpty());
}

TEST_F(GeminiBlockTest, VerifyingStoredKeyAgainUpdatesModels) {
    keys.store(ServiceKey::Gemini, KEY);
    put("AVAILABLE_MODELS", QStringList{u"models/gone"_s});
    answer_models({u"models/new"_s});
    open_block(block);
    click(block, u"Edit"_s);
    click(block, SAVE);
    finish_requests();
    EXPECT_EQ(model().currentText(), u"models/new"_s);
    EXPECT_EQ(stored("GEMINI_MODEL"), QVariant(u"models/new"_s));
}

TEST_F(GeminiBlockTest, KeepsChosenModelIfAvailable) {
    const QStringList names{u"models/a"_s, u"models/b"_s, u"models/gemini-2.0-flash"_s};
    keys.store(ServiceKey::Gemini, KEY);
    put("AVAILABLE_MODELS", names);
    open_block(block);
    EXPECT_EQ(stored("GEMINI_MODEL"), QVariant(u"models/gemini-2.0-flash"_s));

    QTest::keyClick(&model(), Qt::Key_Up);
    EXPECT_EQ(stored("GEMINI_MODEL"), QVariant(u"models/b"_s));
    open_block(block);
    EXPECT_EQ(model().currentText(), u"models/b"_s);

    put("AVAILABLE_MODELS", names.mid(0, 1));
    open_block(block);
    EXPECT_EQ(stored("GEMINI_MODEL"), QVariant(u"models/a"_s));
}

TEST_F(KeyBlocksTest, AsksForKeyEncryptedOnAnotherComputer) {
    const QString foreign = MachineCipher({u"OTHER-PC"_s, u"x86_64"_s, u"Linux"_s}).encrypt(KEY);
    for (const char* const key : {"GEMINI_API_KEY", "SEARCH_API_KEY", "DEEPL_API_KEY"}) put(key, foreign);
    put("SEARCH_CX_ID", u"engine"_s);
    GeminiBlock gemini(settings, keys);
    SearchBlock search(settings, keys);
    DeepLBlock deepl(settings, keys, deepl_usage);
    for (SettingsBlock* const block : {static_cast<SettingsBlock*>(&gemini), static_cast<SettingsBlock*>(&search),
                                       static_cast<SettingsBlock*>(&deepl)}) {
        open_block(*block);
        EXPECT_EQ(status_text(*block), u"✗ The stored key cannot be read on this computer. Please enter it again."_s);
        EXPECT_TRUE(masked_values(*block).isEmpty());
    }
    EXPECT_EQ(calls(), 0);
}

TEST_F(KeyBlocksTest, StoresSearchKeyOnlyWithValidEngine) {
    SearchBlock block(settings, keys);
    open_block(block);
    const struct {
        QString key, engine;
        FakeService::Answer answer;
        QString status, field_to_correct;
    } refusals[] = {
        {u" "_s, u" "_s, {}, u"✗ Search API Key cannot be empty."_s, u"Search API Key"_s},
        {KEY, u" "_s, {}, u"✗ Search Engine ID (cx) cannot be empty."_s, u"Search Engine ID"_s},
        {KEY, u"cx"_s, fake::google_error(403, u"Forbidden"_s),
         u"✗ Permission Denied. Check API key or ensure the API is enabled. Reason: Forbidden"_s, u"Search API Key"_s},
        {KEY, u"cx"_s, fake::google_error(400, u"Invalid"_s),
         u"✗ Bad Request. Check the Search Engine ID (cx). Reason: Invalid"_s, u"Search Engine ID"_s},
    };
    for (const auto& [key, engine, reply, message, field] : refusals) {
        answer = [given = reply](const auto&) { return given; };
        type(block, u"Search API Key"_s, key);
        type(block, u"Search Engine ID"_s, engine);
        click(block, SAVE);
        finish_requests();
        EXPECT_EQ(status_text(block), message);
        EXPECT_TRUE(control<QLineEdit>(block, field).hasFocus()) << message.toStdString();
    }
    EXPECT_TRUE(settings.allKeys().isEmpty());

    answer = [](const auto&) { return FakeService::Answer{.body = R"({"kind": "customsearch#search"})"}; };
    type(block, u"Search Engine ID"_s, u"engine-12345"_s);
    click(block, SAVE);
    finish_requests();
    EXPECT_EQ(status_text(block), u"✓ Key and Engine ID are valid!"_s);
    EXPECT_EQ(masked_values(block), (QStringList{u"AIzaSy...6789"_s, u"engine...2345"_s}));
    click(block, u"Edit"_s);
    EXPECT_EQ(control<QLineEdit>(block, u"Search Engine ID"_s).text(), u"engine-12345"_s);
    open_block(block);
    click(block, u"Delete"_s);
    EXPECT_TRUE(settings.allKeys().isEmpty());
}

TEST_F(DeepLBlockTest, ShowsUsageAfterKeyIsAccepted) {
    open_block(block);
    type(block, DEEPL_FIELD, u"short:fx"_s);
    click(block, SAVE);
    finish_requests();
    finish_requests();
    EXPECT_TRUE(status_text(block).startsWith("Last updated: "_L1)) << status_text(block).toStdString();
    EXPECT_EQ(masked_values(block), QStringList{u"••••••••"_s});
    EXPECT_EQ(control<QProgressBar>(block, u"DeepL Usage"_s).value(), 82);
}

TEST_F(DeepLBlockTest, RequestsUsageOnceAndIgnoresItAfterDeletion) {
    keys.store(ServiceKey::DeepL, KEY);
    hold_answers(true);
    for (int visit = 0; visit < 3; ++visit) open_block(block);
    EXPECT_EQ(status_text(block), u"Refreshing usage..."_s);
    const auto& refresh = control(block, u"Refresh"_s);
    click(block, u"Delete"_s);
    let_service_answer();
    EXPECT_EQ(calls(), 1);
    EXPECT_EQ(status_text(block), u"✓ API Key deleted"_s);
    EXPECT_TRUE(refresh.isEnabled());
}

TEST_F(DeepLBlockTest, KeepsFiguresAfterFailedRefresh) {
    keys.store(ServiceKey::DeepL, KEY);
    open_block(block);
    finish_requests();
    answer = [](const auto&) { return FakeService::Answer{.status = 500, .body = R"({"message": "<b>Down</b>"})"}; };
    click(block, u"Refresh"_s);
    finish_requests();
    EXPECT_TRUE(status_text(block).startsWith("Refresh failed: "_L1)) << status_text(block).toStdString();
    EXPECT_TRUE(status_text(block).contains("<b>Down</b>"_L1)) << status_text(block).toStdString();
    EXPECT_EQ(control<QProgressBar>(block, u"DeepL Usage"_s).value(), 82);
}

TEST(DeepLUsagePanelTest, ShowsPercentageAndColorsBar) {
    const struct {
        UsageData usage;
        bool free_plan;
        QStringList lines;
        int bar;
        QString color;
    } cases[] = {
        {{12345, 500000},
         true,
         {u"Account Type: <b>Free</b>"_s, u"Usage: <b>12,345</b> / <b>500,000</b> characters"_s, u"<b>2.5%</b>"_s},
         2,
         u"#81c784"_s},
        {{350000, 500000}, false, {u"Account Type: <b>Pro</b>"_s, u"<b>70.0%</b>"_s}, 70, u"#81c784"_s},
        {{450000, 500000}, false, {u"<b>90.0%</b>"_s}, 90, u"#ffb74d"_s},
        {{450001, 500000}, false, {u"<b>90.0%</b>"_s}, 90, u"#e57373"_s},
        {{550000, 500000}, false, {u"<b>110.0%</b>"_s}, 100, u"#e57373"_s},
        {{5, 0}, false, {u"Usage: <b>5</b> / <b>0</b> characters"_s, u"<b>0.0%</b>"_s}, 0, u"#81c784"_s},
    };
    DeepLUsagePanel panel;
    panel.show();
    for (const auto& [usage, free_plan, lines, value, color] : cases) {
        panel.show_usage(usage, free_plan);
        QStringList shown;
        for (const auto* const label : panel.findChildren<QLabel*>()) shown.append(label->text());
        for (const QString& line : lines) EXPECT_TRUE(shown.contains(line)) << line.toStdString();
        const auto& bar = control<QProgressBar>(panel, u"DeepL Usage"_s);
        EXPECT_EQ(bar.value(), value);
        EXPECT_TRUE(bar.styleSheet().contains(color)) << usage.character_count;
    }
}
