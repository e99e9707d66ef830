#include "automation/run_context.h"
#include "automation/steps/product_details.h"
#include "foundation/console.h"

using namespace Qt::StringLiterals;
using webdriver::Element;
using webdriver::Locator;

namespace {

struct ColorBox {
    Element element;
    bool ticked = false;
};

/// Class names and icon classes of all boxes at once; null where a box has none.
constexpr auto READ_BOXES = R"(
    return [...arguments].map(box => {
        const icon = box.querySelector('i');
        return [box.getAttribute('class'), icon && (icon.getAttribute('class') || '')];
    });
)";

/// "dark_heather-checkbox ..." stands for "Dark Heather".
QString color_name(const QString& class_names) {
    QString token = class_names.section(u' ', 0, 0);
    token.remove(u"-checkbox"_s);
    QStringList words = token.split(u'_');
    for (QString& word : words) word = word.left(1).toUpper() + word.mid(1).toLower();
    return words.join(u' ');
}

/// By colour. Of two boxes for the same colour only the last is used: clicking both would undo the click.
OrderedMap<ColorBox> read_boxes(RunContext& run, const Element& editor) {
    const QList<Element> elements = editor.find_elements(Locator::css(u"colorcheckbox"_s));
    const Json states = run.browser().execute_script(QString::fromLatin1(READ_BOXES),
                                                     QList<webdriver::Argument>(elements.begin(), elements.end()));
    OrderedMap<ColorBox> boxes;
    for (qsizetype i = 0; i < elements.size(); ++i) {
        const Json& state = states.at(static_cast<std::size_t>(i));
        if (!state.at(0).is_null() && !state.at(1).is_null())
            boxes.set(color_name(json::to_text(state.at(0))),
                      {elements[i], json::to_text(state.at(1)).contains(u"sci-check")});
    }
    return boxes;
}

void report_missing(RunContext& run, const QStringList& wanted, const OrderedMap<ColorBox>& boxes) {
    QStringList missing;
    for (const QString& color : wanted)
        if (!boxes.contains(color)) missing.append(u'\'' + color + u'\'');
    if (!missing.isEmpty())
        run.log.report(
            u" - [Warning] The following colors from your template were NOT found on the page and will be "
            u"skipped: [%1]"_s.arg(missing.join(u", "_s)));
}

}  // namespace

namespace steps {

void handle_colors(RunContext& run, const ProductSettings& product) {
    run.check_cancelled();
    const QStringList wanted = product.colors.value_or(QStringList());
    if (wanted.isEmpty()) {
        console::print(u" - [%1] No colors to select in template, skipping."_s.arg(product.product_id));
        return;
    }
    run.attempt(u" - CRITICAL ERROR during color sync for %1. Error: "_s.arg(product.product_id), [&] {
        run.sleep(0.5);
        const Element editor = run.wait_visible(Locator::css(u"dimension-editor"_s), u"The product's editor"_s);
        const OrderedMap<ColorBox> boxes = read_boxes(run, editor);
        report_missing(run, wanted, boxes);
        for (const auto& [color, box] : boxes) {
            run.check_cancelled();
            const bool should_be_ticked = wanted.contains(color);
            if (box.ticked == should_be_ticked) continue;
            console::print(
                u" - [Action] %1 '%2'..."_s.arg(should_be_ticked ? u"Selecting"_s : u"Deselecting"_s, color));
            run.attempt(u"   - [Warning] An issue occurred while clicking '%1'. Skipping. Error: "_s.arg(color),
                        [&run, &element = box.element] {
                            run.click(element);
                            run.sleep(0.05);
                        });
        }
    });
}

}  // namespace steps
