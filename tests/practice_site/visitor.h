#pragma once

#include "support/browser_options.h"
#include "support/flawless_site.h"
#include "webdriver/error.h"
#include "webdriver/keys.h"
#include "webdriver/session.h"
#include "webdriver/wait.h"

#include <QDir>
#include <QElapsedTimer>
#include <QImage>

#include <stdexcept>
#include <thread>

inline PracticeSwitches switches_without_sign_in() {
    PracticeSwitches switches;
    switches.needs_sign_in = false;
    return switches;
}

/// Saves an image filled with a single color in the home folder and returns its path.
inline QString picture(const QString& name, QColor color, QSize size = {90, 108}) {
    QImage image(size, QImage::Format_ARGB32);
    image.fill(color);
    const QString path = QDir::homePath() + u'/' + name;
    if (!image.save(path)) throw std::runtime_error("Could not save " + path.toStdString());
    return path;
}

/// Browser for the practice marketplace. Waits for an element to appear before using it.
class Visitor {
public:
    explicit Visitor(const PracticeSite& site) : site_(site), browser_(options(site)) {}

    webdriver::Session& browser() { return browser_; }
    void open(const QString& path) { browser_.open(site_.address(path)); }
    QString path() { return browser_.current_url().mid(site_.address({}).size()); }

    webdriver::Element find(const webdriver::Locator& locator) {
        QList<webdriver::Element> found;
        wait_for(locator.value, [&] {
            found = browser_.find_elements(locator);
            return !found.isEmpty();
        });
        return found.first();
    }
    webdriver::Element find(const QString& css) { return find(webdriver::Locator::css(css)); }
    bool has(const QString& css) { return !browser_.find_elements(webdriver::Locator::css(css)).isEmpty(); }
    void click(const QString& css) {
        webdriver::Wait wait;
        wait.interval = std::chrono::milliseconds(20);
        wait.until(css, [&] {  // tries again if the page has just replaced the element
            const auto element = webdriver::clickable(browser_, webdriver::Locator::css(css));
            if (element) element->click();
            return element;
        });
    }
    void type(const QString& css, const QString& text) { find(css).send_keys(text); }

    /// Returns a field's current text, even if the field is hidden.
    QString value(const QString& css) {
        return json::to_text(
            browser_.execute_idempotent_script(QStringLiteral("return arguments[0].value;"), {find(css)}));
    }

    void sign_in(const QString& password = PracticeSite::PASSWORD) {
        find(QStringLiteral("#ap_email")).clear();
        type(QStringLiteral("#ap_email"), PracticeSite::EMAIL);
        click(QStringLiteral("#continue"));
        type(QStringLiteral("#ap_password"), password);
        click(QStringLiteral("#signInSubmit"));
    }
    /// Selects exactly these products. Each key names a product and a market, such as "STANDARD_TSHIRT-GB".
    void select(const QStringList& keys) {
        click(QStringLiteral("#select-marketplace-button-original"));
        click(QStringLiteral("div.modal-body #select-none"));
        for (const QString& key : keys) click(QStringLiteral("div.modal-body flowcheckbox.") + key);
        click(QStringLiteral("div.modal-footer button.btn-primary"));
    }
    void publish() {
        click(QStringLiteral("#submit-button"));
        click(QStringLiteral("button.btn-submit"));
    }

    template <typename Condition>
    void wait_for(const QString& description, Condition condition) {
        QElapsedTimer elapsed;
        elapsed.start();
        while (!condition()) {
            if (elapsed.hasExpired(30000))
                throw std::runtime_error("Timed out waiting for " + description.toStdString());
            std::this_thread::sleep_for(std::chrono::milliseconds(20));
        }
    }
    void wait_for_path(const QString& part) {
        wait_for(part, [&] { return path().contains(part); });
    }

private:
    static webdriver::Options options(const PracticeSite& site) {
        webdriver::Options options = headless_options();
        options.arguments.append(site.chrome_argument());
        return options;
    }

    const PracticeSite& site_;
    webdriver::Session browser_;
};
