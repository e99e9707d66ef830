#include "automation/steps/product_dialog.h"

#include "automation/run/run_context.h"
#include "webdriver/wire.h"

#include <algorithm>
#include <chrono>

using namespace Qt::StringLiterals;
using webdriver::Element;
using webdriver::Locator;

namespace {

/// There are over a hundred boxes, and the pages mark a ticked one in several ways.
constexpr auto READ_CHECKBOXES = R"(
    const states = ['aria-checked', 'aria-selected', 'data-checked', 'data-selected', 'ng-reflect-model',
                    'ng-reflect-checked'];
    const hasTickedIcon = box => [...box.querySelectorAll('i.sci-icon')].some(icon => {
        const names = icon.getAttribute('class');
        return names.includes('sci-check') && !names.includes('sci-check-box-outline-blank');
    });
    const isTicked = box =>
        states.some(name => ['true', '1', 'checked', 'selected'].includes((box.getAttribute(name) || '').toLowerCase())) ||
        (box.hasAttribute('checked') && box.getAttribute('checked') !== 'false') ||
        [...box.classList].some(name => ['checked', 'selected', 'active', 'chosen'].includes(name.toLowerCase())) ||
        [...box.querySelectorAll("input[type='checkbox'], input[type='radio']")].some(input => input.checked) ||
        hasTickedIcon(box);
    const isOff = box => [box, ...box.querySelectorAll('input')].some(part =>
        part.matches(':disabled, [disabled]:not([disabled="false"]), [aria-disabled="true"], .disabled'));
    return [...arguments[0].querySelectorAll("flowcheckbox[class*='-']")].map(box =>
        [box, box.getAttribute('class').split(' ')[0].trim(), isTicked(box), !isOff(box)]);
)";

/// A page adds what follows when it has drawn this one. A tab behind another one draws seldom, or never.
constexpr auto SHOW_LAST_BOX = R"(
    arguments[0].scrollIntoView({ behavior: 'instant', block: 'center' });
    return new Promise(done => {
        requestAnimationFrame(() => requestAnimationFrame(() => done()));
        setTimeout(done, 1000);
    });
)";

}  // namespace

namespace steps {

/// A page whose scripts are not ready yet loses a click without a word. One that only takes its time must not open two.
Element open_product_dialog(RunContext& run) {
    constexpr std::chrono::seconds TIME_TO_OPEN{5};
    const Locator button = Locator::id(u"select-marketplace-button-original"_s);
    const Locator dialog = Locator::class_name(u"modal-body"_s);
    run.click(button, u"The button that opens the product dialog"_s, run.seconds_after_upload());
    auto clicked = std::chrono::steady_clock::now();
    return *run.wait_for(u"The product dialog"_s, [&] {
        const std::optional<Element> shown = visible(run.browser(), dialog);
        if (shown || std::chrono::steady_clock::now() - clicked < TIME_TO_OPEN) return shown;
        if (const auto again = clickable(run.browser(), button)) run.click(*again);
        clicked = std::chrono::steady_clock::now();
        return shown;
    });
}

QList<ProductBox> read_product_boxes(RunContext& run, const Element& dialog) {
    QList<ProductBox> boxes;
    for (const Json& box : run.browser().read_with_script(QString::fromLatin1(READ_CHECKBOXES), {dialog}))
        boxes.append({webdriver::wire::to_element(run.browser(), box.at(0)), json::to_text(box.at(1)),
                      box.at(2).get<bool>(), box.at(3).get<bool>()});
    return boxes;
}

QList<ProductBox> wait_for_product_boxes(RunContext& run, const Element& dialog) {
    using Clock = std::chrono::steady_clock;
    const auto is_same = [](const ProductBox& left, const ProductBox& right) {
        return left.key == right.key && left.is_ticked == right.is_ticked && left.is_offered == right.is_offered;
    };
    QList<ProductBox> boxes;
    Clock::time_point last_change;
    run.wait_for(u"The boxes of the product dialog"_s, [&] {
        const QList<ProductBox> found = read_product_boxes(run, dialog);
        if (found.isEmpty() || !std::ranges::equal(found, boxes, is_same)) {
            if (!found.isEmpty())
                run.browser().read_with_script(QString::fromLatin1(SHOW_LAST_BOX), {found.last().element});
            last_change = Clock::now();
            boxes = found;
            return false;
        }
        return Clock::now() - last_change >= std::chrono::milliseconds(500);
    });
    return boxes;
}

}  // namespace steps
