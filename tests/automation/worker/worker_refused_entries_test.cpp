#include "worker_fixture.h"

using namespace Qt::StringLiterals;
using testing::ElementsAre;

namespace {

/// Script that makes the page refuse some entries. Its argument contains the CSS selector of each refused control and
/// the message with which the page explains that. After other entries, the page shows "Draft saved". All messages
/// disappear after three seconds.
constexpr auto REFUSE_ENTRIES = R"(
    const [messages] = arguments;
    const show = text => {
        document.body.insertAdjacentHTML('beforeend', `<div role="alert">${text} <button>&times;</button></div>`);
        const message = document.body.lastElementChild;
        setTimeout(() => message.remove(), 3000);
    };
    const respond = event => {
        const control = event.target.closest?.('flowcheckbox, colorcheckbox, price-editor, color-editable-input');
        const selector = control && Object.keys(messages).find(each => control.matches(each));
        if (selector) {
            event.stopPropagation();
            event.target.value = '';
        }
        if (control) show(messages[selector] ?? 'Draft saved');
    };
    for (const type of ['click', 'blur', 'keyup']) document.addEventListener(type, respond, true);
)";

}  // namespace

class WorkerRefusedEntries : public WorkerTest {
protected:
    Events refuse(const QString& stage, const Json& messages) {
        return script_at(stage, REFUSE_ENTRIES, {webdriver::Argument(messages)});
    }
};

TEST_F(WorkerRefusedEntries, FailWithMessageOfPage) {
    job_.submit_action = u"publish"_s;
    const struct {
        QString stage;
        const char* control;
        const char* message;
        QString error;
    } cases[] = {{u"product_selection"_s, ".STANDARD_TSHIRT-DE", "Not available in Germany.",
                  u"These products could not be selected: Standard T-shirt: DE"_s},
                 {u"product_details"_s, "[data-market=DE]", "The price is too low.",
                  u"Prices could not be set for: Standard T-shirt"_s},
                 {u"product_details"_s, ".dark_heather-checkbox", "Dark Heather is sold out.",
                  u"None of the template's colors could be selected for: Standard T-shirt"_s},
                 {u"product_details"_s, "color-editable-input", "This color can't be printed.",
                  u"The background color could not be set for: Tote bag"_s}};
    use_template(R"({
        "STANDARD_TSHIRT": {"enabled": true, "markets": ["US", "DE"], "colors": ["Dark Heather"],
                            "prices": {"US": 21.5, "DE": 19.99}},
        "TOTE_BAG": {"enabled": true, "markets": ["US"], "background_color": "#112233"}})");
    for (const auto& [stage, control, message, error] : cases)
        EXPECT_EQ(run(refuse(stage, {{control, message}})).error,
                  error + u"\nThe marketplace says: "_s + QString::fromLatin1(message));
    EXPECT_TRUE(site_.designs().isEmpty());
}

TEST_F(WorkerRefusedEntries, AreExplainedInWarningsAboutDraft) {
    use_template(TSHIRT);
    const Result result = run(refuse(u"product_details"_s, {{".youth-checkbox", "Youth sizes are sold out."},
                                                            {".dark_heather-checkbox", "Dark Heather is sold out."},
                                                            {"[data-market=DE]", "The price is too low."}}));
    EXPECT_EQ(result.error, QString());
    EXPECT_THAT(result.warnings, ElementsAre(u"The marketplace did not keep the fit types of Standard T-shirt.\n"
                                             "The marketplace says: Youth sizes are sold out."_s,
                                             u"The marketplace did not keep the colors of Standard T-shirt.\n"
                                             "The marketplace says: Dark Heather is sold out."_s,
                                             u"The marketplace did not keep the price of Standard T-shirt in Germany.\n"
                                             "The marketplace says: The price is too low."_s));
}
