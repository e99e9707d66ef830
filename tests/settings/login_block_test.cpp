#include "settings/login_block.h"
#include "foundation/machine_names.h"
#include "services/machine_cipher.h"
#include "settings_fixture.h"

using namespace Qt::StringLiterals;

namespace {

class LoginBlockTest : public SettingsTest {
protected:
    void enter(const QString& email, const QString& password) {
        type(block, u"Email"_s, email);
        type(block, u"Password"_s, password);
        click(block, u"Save (Encrypted)"_s);
    }

    StoredLogin login{settings};
    LoginBlock block{settings};
};

}  // namespace

TEST_F(LoginBlockTest, StoresAndMasksLogin) {
    open_block(block);
    enter(u" seller@mailhost.co.uk "_s, u" pass word "_s);
    EXPECT_EQ(status_text(block), u"✓ Credentials saved securely with encryption"_s);
    EXPECT_EQ(masked_values(block), (QStringList{u"s••••r@ma••••.uk"_s, u"••••••••••••"_s}));
    EXPECT_EQ(login.read().login.email, u"seller@mailhost.co.uk"_s);
    EXPECT_EQ(login.read().login.password, u" pass word "_s);
    EXPECT_TRUE(contents(settings.fileName()).contains("AMAZON_PASSWORD="));

    click(block, u"Edit"_s);
    EXPECT_EQ(control<QLineEdit>(block, u"Email"_s).text(), u"seller@mailhost.co.uk"_s);
    EXPECT_EQ(control<QLineEdit>(block, u"Password"_s).text(), u" pass word "_s);
    open_block(block);  // discards the unsaved edit
    EXPECT_EQ(masked_values(block).size(), 2);

    click(block, u"Edit"_s);
    type(block, u"Password"_s, u"new"_s);
    QTest::keyClick(&control<QLineEdit>(block, u"Password"_s), Qt::Key_Return);
    EXPECT_EQ(login.read().login.password, u"new"_s);

    click(block, u"Edit"_s);
    control<QLineEdit>(block, u"Password"_s).selectAll();
    control<QLineEdit>(block, u"Password"_s).insert(u"copied cell\r\n"_s);  // as copied from a spreadsheet
    click(block, u"Save (Encrypted)"_s);
    EXPECT_EQ(login.read().login.password, u"copied cell"_s);

    click(block, u"Delete"_s);
    EXPECT_EQ(status_text(block), u"✓ Amazon credentials deleted securely"_s);
    EXPECT_TRUE(control<QLineEdit>(block, u"Email"_s).text().isEmpty());
    EXPECT_EQ(login.read().state, SecretState::None);
    EXPECT_TRUE(user.dialogs.isEmpty());
}

TEST_F(LoginBlockTest, RejectsInvalidLogins) {
    const struct {
        QString email, password, answer;
    } cases[] = {
        {{}, u"secret"_s, u"✗ Both email and password are required"_s},
        {u"seller@example.com"_s, {}, u"✗ Both email and password are required"_s},
        {u"seller"_s, u"secret"_s, u"✗ Please enter a valid email address"_s},
        {u"the.seller@example"_s, u"secret"_s, u"✗ Please enter a valid email address"_s},
        {u"a@example.com@host"_s, u"secret"_s, u"✗ Please enter a valid email address"_s},
    };
    open_block(block);
    for (const auto& [email, password, answer] : cases) {
        enter(email, password);
        EXPECT_EQ(status_text(block), answer) << email.toStdString();
        EXPECT_EQ(control<QLineEdit>(block, u"Email"_s).text(), email);
    }
    EXPECT_TRUE(settings.allKeys().isEmpty());
}

TEST_F(LoginBlockTest, AsksForLoginEncryptedOnAnotherComputer) {
    const MachineCipher other_computer({u"OTHER-PC"_s, u"x86_64"_s, u"Linux"_s});
    put("AMAZON_EMAIL", other_computer.encrypt(u"seller@example.com"_s));
    put("AMAZON_PASSWORD", other_computer.encrypt(u"secret"_s));
    open_block(block);
    EXPECT_EQ(status_text(block), u"✗ The stored login cannot be read on this computer. Please enter it again."_s);
    EXPECT_TRUE(masked_values(block).isEmpty());
    EXPECT_TRUE(control<QLineEdit>(block, u"Email"_s).text().isEmpty());
}

TEST_F(LoginBlockTest, ReportsFailureOnFullDisk) {
    if (!FullDisk::is_supported()) GTEST_SKIP();
    open_block(block);
    {
        const FullDisk full;
        enter(u"seller@example.com"_s, u"secret"_s);
        EXPECT_EQ(status_text(block), u"✗ The settings file could not be written"_s);
    }
    click(block, u"Edit"_s);
    click(block, u"Save (Encrypted)"_s);
    EXPECT_EQ(status_text(block), u"✓ Credentials saved securely with encryption"_s);
}

TEST(StatusLineTest, TimeoutClearsOnlyItsOwnMessage) {
    using namespace std::chrono_literals;
    StatusLine line(u"StatusLabel"_s, StatusLine::Colors::ByOutcome);
    line.show_message(u"✓ <b>first</b>"_s, 20ms);
    EXPECT_TRUE(wait_for([&] { return line.text().isEmpty(); }));

    line.show_message(u"✗ second"_s, 20ms);
    line.show_message(u"third"_s);
    bool has_timed_out = false;
    QTimer::singleShot(100ms, [&] { has_timed_out = true; });
    EXPECT_TRUE(wait_for([&] { return has_timed_out; }));
    EXPECT_EQ(line.text(), u"third"_s);
}
