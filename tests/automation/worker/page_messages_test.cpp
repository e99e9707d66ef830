/*
 * Puts HTML fragments into a page of a real browser and checks which text steps::NewMessages
 * reports for them. Validation errors, alerts and dialogs that merely need to be closed count as
 * messages. Hidden elements, loading indicators and dialogs that ask for a choice or show progress
 * must give an empty text.
 */
#include "automation/steps/page_messages.h"

#include "automation/run/run_context.h"
#include "worker_fixture.h"

using namespace Qt::StringLiterals;

/// While a design is published, the page opens dialogs that report no problem.
TEST_F(WorkerTest, DistinguishesMessagesFromOrdinaryDialogs) {
    // The labels of buttons are left out, even with nested elements: "×Close" disappears and "Too
    // long" remains, while the × in "4500 × 5400" is kept because it's outside the button. A
    // visible progress indicator silences a dialog, but a hidden one doesn't, and an alert inside
    // the dialog is reported in spite of it. Separate blocks are joined by a space.
    const struct {
        const char* html;
        const char* message;
    } cases[] = {
        {"<input class='is-invalid'><div class='invalid-feedback'>Too long</div>", "Too long"},
        {"<div class='invalid-feedback' hidden>Too long</div>", ""},
        {"<div role='alert'>Use 4500 × 5400 pixels <button>×</button></div>", "Use 4500 × 5400 pixels"},
        {"<div role='alert'><button>×<p>Close</p></button>Too long</div>", "Too long"},
        {"<div role='alert'>Too long <button>close</button></div>", "Too long"},
        {"<div class='spinner-border' role='status'><span class='sr-only'>Loading...</span></div>", ""},
        {"<svg role='status'></svg><div role='alert'>Too long</div>", "Too long"},
        {"<div class='modal'><h4>Limit reached</h4><button>×</button><p>Try again later.</p><button>OK</button></div>",
         "Limit reached Try again later."},
        {"<dialog open>Limit reached<p><button>OK</button></p></dialog>", "Limit reached"},
        {"<div role='alertdialog'>Limit reached<p><button>OK</button></p></div>", "Limit reached"},
        {"<div role='dialog' hidden>Limit reached<button>OK</button></div>", ""},
        {"<div role='dialog'>Select products<flowcheckbox></flowcheckbox><button>Continue</button></div>", ""},
        {"<div role='dialog'>Publish your design?<button class='btn-submit'>Publish</button></div>", ""},
        {"<div role='dialog'>Creating products…</div>", ""},
        {"<div role='dialog'>Please wait<progress></progress><button>×</button></div>", ""},
        {"<div role='dialog'>Please wait<p role='progressbar'></p><button>×</button></div>", ""},
        {"<div role='dialog'>Please wait<p class='progress-bar'></p><button>×</button></div>", ""},
        {"<div role='dialog'>Please wait<p class='spinner-border'></p><button>×</button></div>", ""},
        {"<div role='dialog'><p role='status'>Product 3 of 7</p><progress></progress><button>×</button></div>", ""},
        {"<div role='dialog'><p role='alert'>Limit reached</p><progress></progress></div>", "Limit reached"},
        {"<div role='dialog'>Limit reached<progress hidden></progress><button>×</button></div>", "Limit reached"},
        {"<div role='dialog'>Your products are on their way<button id='redirect-manage'>Manage</button></div>", ""},
    };
    RunControl control;
    RunContext run(job_, browser(), control, {});
    // The scripts below replace the body of a loaded document, so a page has to be open first.
    run.browser().open(site_.address(u"/signin"_s));
    for (const auto& [html, message] : cases) {
        // Removes the previous fragment before NewMessages is created. Otherwise its text would
        // already be there at that moment, and an equal message in the next case, such as "Too
        // long", might not count as new.
        run.browser().execute_script(u"document.body.innerHTML = '';"_s);
        const steps::NewMessages messages(run);
        // Must follow the creation of NewMessages, so that the fragment appears as a change.
        // Passing the HTML as an argument avoids escaping its quotes within the script.
        run.browser().execute_script(u"document.body.innerHTML = arguments[0];"_s, {QString::fromUtf8(html)});
        EXPECT_EQ(messages.text().toStdString(), message) << html;
    }
}
