/*
 * Lists the readable templates and tracks the current one by the ID that its item stores under
 * Qt::UserRole. The search only hides items, so row numbers count hidden templates too, and
 * make_current() relies on this to find or insert an item. When another item becomes current,
 * on_current_changed() updates the buttons and emits current_changed(). Methods that add, remove,
 * show or hide items must finish with update_empty_text(), directly or through filter_templates(),
 * to keep the placeholder in step with the list.
 */
#include "templates/template_list_panel.h"

#include "catalog/product_data.h"
#include "foundation/app_config.h"
#include "foundation/console.h"
#include "foundation/icon_cache.h"
#include "widgets/button.h"
#include "widgets/focus.h"
#include "widgets/full_text_tooltip_delegate.h"
#include "widgets/text_fields.h"

#include <QLabel>
#include <QListWidget>
#include <QPainter>
#include <QPushButton>
#include <QRegularExpression>
#include <QVBoxLayout>

using namespace Qt::StringLiterals;

namespace {

/// Writes the print options of the template's first product to the console. They help to explain why a design was
/// placed in a certain way.
void print_sample(const TemplateRecord& record) {
    const QList<ProductSettings> products = record.products();
    // first() below requires a list that isn't empty.
    if (products.isEmpty()) {
        console::print(u"[Templates] No products configured."_s);
        return;
    }
    const ProductSettings& first = products.first();
    const CatalogProduct* const product = ProductData::product(first.product_id);
    // A null name is printed as Unnamed. If ProductData has no product for the ID, a default
    // CatalogProduct takes its place.
    console::print(
        u"[Templates] Loaded template '"_s + (record.name().isNull() ? u"Unnamed"_s : record.name()) + u"' sample ("_s +
        first.product_id + u") print options: "_s +
        QString::fromUtf8(json::dump_line(first.print_options.to_json(product ? *product : CatalogProduct()))));
}

/// Item delegate that shortens long names, but keeps the end of the label, such as "(7) [Youth]", which distinguishes
/// templates with similar names.
class TemplateDelegate : public FullTextTooltipDelegate {
public:
    using FullTextTooltipDelegate::FullTextTooltipDelegate;

    void paint(QPainter* painter, const QStyleOptionViewItem& option, const QModelIndex& index) const override {
        QStyleOptionViewItem item = option;
        initStyleOption(&item, index);
        const QStyle& style = *item.widget->style();
        // Qt's common style insets the item text by this margin on both sides. With a frame margin
        // of 2, the text loses 2 * 3 = 6 pixels of its rectangle.
        const int margin = style.pixelMetric(QStyle::PM_FocusFrameHMargin, nullptr, item.widget) + 1;
        const int available_width =
            style.subElementRect(QStyle::SE_ItemViewItemText, &item, item.widget).width() - 2 * margin;
        item.text = shortened(item.text, item.font, available_width);
        // The text fits by now, so the style has no need to cut off its end.
        style.drawControl(QStyle::CE_ItemViewItem, &item, painter, item.widget);
    }

private:
    // Takes the font by value, so that the bold setting doesn't reach the item that is drawn.
    static QString shortened(const QString& label, QFont font, int available_width) {
        static const QRegularExpression numbers(u" \\(\\d+\\)( \\[[^\\]]*\\])?$"_s);
        font.setBold(true);  // the text must also fit when its item is selected and therefore drawn in bold
        const QFontMetrics metrics(font);
        if (metrics.horizontalAdvance(label) <= available_width) return label;
        // For "Summer Flowers (7) [Youth]", this is " (7) [Youth]". If 200 pixels are available
        // and the end takes 70, the name is cut to 130. Without a match, the end is empty and the
        // whole label is shortened.
        const QString end = numbers.match(label).captured();
        return metrics.elidedText(label.chopped(end.size()), Qt::ElideRight,
                                  available_width - metrics.horizontalAdvance(end)) +
               end;
    }
};

}  // namespace

TemplateListPanel::TemplateListPanel()
    : search_templates_input_(new SearchLineEdit), template_list_(new QListWidget), empty_text_(new QLabel) {
    setObjectName(u"LeftPanel"_s);
    setFixedWidth(280);

    search_templates_input_->setObjectName(u"SearchInput"_s);
    search_templates_input_->setPlaceholderText(u"Search templates..."_s);
    search_templates_input_->setAccessibleName(u"Search templates"_s);
    search_templates_input_->setClearButtonEnabled(true);
    connect(search_templates_input_, &QLineEdit::textChanged, this, &TemplateListPanel::filter_templates);

    template_list_->setObjectName(u"TemplateList"_s);
    template_list_->setAccessibleName(u"My Templates"_s);
    // A view doesn't own its delegate, so the list is also passed as the parent that deletes it.
    template_list_->setItemDelegate(new TemplateDelegate(template_list_));
    template_list_->setMinimumHeight(120);  // small enough to leave space for the buttons below
    template_list_->setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    // The slot uses buttons that create_buttons() creates further down. This works because the
    // list is still empty and no item can become current before then.
    connect(template_list_, &QListWidget::currentItemChanged, this, &TemplateListPanel::on_current_changed);
    connect(template_list_, &QListWidget::itemSelectionChanged, this, &TemplateListPanel::reselect_current);

    // The label sits in a layout on the list's viewport, so it appears where the items would be.
    empty_text_->setObjectName(u"PlaceholderText"_s);
    empty_text_->setAlignment(Qt::AlignCenter);
    empty_text_->setWordWrap(true);
    (new QVBoxLayout(template_list_->viewport()))->addWidget(empty_text_);

    auto* const column = new QVBoxLayout(this);
    column->setContentsMargins(20, 20, 20, 20);
    column->setSpacing(15);
    column->addLayout(create_title());
    column->addWidget(search_templates_input_);
    column->addWidget(template_list_, 1);
    column->addLayout(create_buttons());
}

QHBoxLayout* TemplateListPanel::create_title() {
    auto* const icon = new QLabel;
    icon->setPixmap(get_cached_icon({u"fa5s.layer-group"_s, AppConfig::PRIMARY_COLOR}, QSize(24, 24)));
    auto* const title = new QLabel(u"My Templates"_s);
    title->setObjectName(u"SectionTitle"_s);
    auto* const row = new QHBoxLayout;
    row->setSpacing(10);
    row->addWidget(icon);
    row->addWidget(title);
    row->addStretch();
    return row;
}

QHBoxLayout* TemplateListPanel::create_buttons() {
    const auto make_icon_button = [](const QString& icon, const QString& name) {
        auto* const button = make_button(
            {.icon = icon, .icon_color = AppConfig::SUBTLE_TEXT_COLOR, .object_name = u"ActionButton"_s, .name = name});
        button->setFixedSize(40, 40);
        // Stays disabled until on_current_changed() finds a current template.
        button->setEnabled(false);
        return button;
    };
    add_template_btn = make_button({.text = u" New"_s, .icon = u"fa5s.plus"_s, .object_name = u"PrimaryButton"_s});
    duplicate_template_btn = make_icon_button(u"fa5s.copy"_s, u"Duplicate selected template"_s);
    delete_template_btn = make_icon_button(u"fa5s.trash-alt"_s, u"Delete selected template"_s);
    auto* const row = new QHBoxLayout;
    row->setSpacing(10);
    row->addWidget(add_template_btn);
    row->addStretch();
    row->addWidget(duplicate_template_btn);
    row->addWidget(delete_template_btn);
    return row;
}

void TemplateListPanel::show_templates(const Templates& templates, const QString& current_id) {
    template_list_->clear();
    for (const auto& [id, record] : templates) {
        // make_current() leaves out unreadable templates in the same way. Both must agree, or its
        // row numbers would be wrong.
        if (!record.is_readable()) continue;
        insert(template_list_->count(), id, record);
        print_sample(record);
    }
    // Must run before the loop below, which checks which items are hidden.
    filter_templates(search_templates_input_->text());
    QListWidgetItem* current = nullptr;
    for (int row = 0; row < template_list_->count(); ++row) {
        QListWidgetItem* const item = template_list_->item(row);
        const bool is_first_shown = !current && !item->isHidden();
        // The first visible item is only a fallback: a later item with current_id replaces it. If
        // row 0 is hidden, row 1 is visible and row 2 has the ID, the choice goes from row 1 to
        // row 2. The item with the ID wins even if the search hides it.
        if (is_first_shown || item->data(Qt::UserRole) == current_id) current = item;
    }
    template_list_->setCurrentItem(current);
}

void TemplateListPanel::add_template(const QString& id, const TemplateRecord& record) {
    // The new item isn't filtered, so it is visible even if it doesn't match the search.
    template_list_->setCurrentItem(insert(template_list_->count(), id, record));
    update_empty_text();
}

QListWidgetItem* TemplateListPanel::insert(int row, const QString& id, const TemplateRecord& record) {
    auto* const item = new QListWidgetItem(record.label());
    item->setData(Qt::UserRole, id);
    // The list takes ownership of the item.
    template_list_->insertItem(row, item);
    return item;
}

void TemplateListPanel::make_current(const QString& id, const Templates& templates) {
    int row = 0;
    for (const auto& [other, record] : templates) {
        if (other == id) break;
        // Counts the readable templates before the wanted one. If the first is readable, the
        // second is not and the third is wanted, its row is 1.
        row += record.is_readable() ? 1 : 0;
    }
    QListWidgetItem* item = template_list_->item(row);
    // A different ID in this row, or no item at all, means that the template isn't listed yet, so
    // it is inserted here.
    if (!item || item->data(Qt::UserRole) != id) item = insert(row, id, templates.value(id));
    // The search may have hidden the item.
    item->setHidden(false);
    template_list_->setCurrentItem(item);
    update_empty_text();
}

/// Removes the current template from the list and selects a neighboring one, but never a template that the search
/// hides.
void TemplateListPanel::remove_current() {
    // The destructor takes the item out of the list, and Qt then makes a neighbor current.
    delete template_list_->currentItem();
    const auto* const next = template_list_->currentItem();
    if (next && next->isHidden()) template_list_->setCurrentItem(nullptr);
    update_empty_text();
}

void TemplateListPanel::set_current_label(const QString& label) {
    // Doesn't run the filter again, so the item stays visible while its new label no longer
    // matches the search.
    if (auto* const item = template_list_->currentItem()) item->setText(label);
}

QString TemplateListPanel::current_id() const {
    const auto* const item = template_list_->currentItem();
    return item ? item->data(Qt::UserRole).toString() : QString();
}

/// Selects the current template again after it was deselected, for example by a click below the last item. The editor
/// still shows it.
void TemplateListPanel::reselect_current() {
    QListWidgetItem* const current = template_list_->currentItem();
    // This triggers itemSelectionChanged() again, but the selection is no longer empty then, so
    // the recursion ends.
    if (current && template_list_->selectedItems().isEmpty()) current->setSelected(true);
}

void TemplateListPanel::on_current_changed() {
    const bool has_current = template_list_->currentItem();
    set_enabled(*duplicate_template_btn, has_current);
    set_enabled(*delete_template_btn, has_current);
    emit current_changed();
}

/// Shows only templates whose label contains the search text. The label includes the children's fit types chosen for
/// the standard T-shirt, but no others, so "[youth" finds templates with the fit type Youth.
void TemplateListPanel::filter_templates(const QString& search_text) {
    for (int row = 0; row < template_list_->count(); ++row) {
        QListWidgetItem* const item = template_list_->item(row);
        // A hidden item can still be the current one, so searching doesn't change which template
        // is current.
        item->setHidden(!item->text().toLower().contains(search_text.toLower()));
    }
    update_empty_text();
}

void TemplateListPanel::update_empty_text() {
    bool is_any_shown = false;
    for (int row = 0; row < template_list_->count() && !is_any_shown; ++row)
        is_any_shown = !template_list_->item(row)->isHidden();
    // Hidden items count too: with three templates that all fail the search, the text is "No
    // matching templates."
    empty_text_->setText(template_list_->count() == 0 ? u"No templates yet."_s : u"No matching templates."_s);
    empty_text_->setVisible(!is_any_shown);
}
