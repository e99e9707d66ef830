#include "templates/template_editor.h"

#include "store/records/text_rules.h"
#include "templates/change_summaries.h"
#include "templates/name_section.h"
#include "templates/product_card.h"
#include "widgets/shadowed_column.h"

#include <QAbstractSpinBox>
#include <QEvent>
#include <QLineEdit>
#include <QPushButton>
#include <QScrollBar>
#include <QVBoxLayout>

#include <algorithm>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

namespace {

constexpr int MIN_WIDTH_FOR_WIDE_MARGINS = 600;
constexpr int MARGIN = 25;           // space between product cards
constexpr auto RESIZE_TIMEOUT = 1s;  // a product card that keeps its size for this long has finished its animation

}  // namespace

TemplateEditor::TemplateEditor(const UserCatalog& catalog)
    : catalog_(catalog), edited_template_(catalog.prices), name_section_(new NameSection) {
    setObjectName(u"EditorPanel"_s);
    setWidgetResizable(true);
    setFrameShape(QFrame::NoFrame);
    setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    setFocusPolicy(Qt::ClickFocus);  // the Tab key skips this area, because its focus would be invisible

    auto* const content = new ShadowedColumn;
    column_ = new QVBoxLayout(content);
    column_->setSpacing(MARGIN);
    column_->addWidget(name_section_);
    connect_name_section();
    for (EditableProduct& product : edited_template_.products) add_product_card(product);
    column_->addStretch();
    setWidget(content);
    connect(&prepare_timer_, &QTimer::timeout, this, &TemplateEditor::prepare_next_card);
    resize_timer_.setSingleShot(true);
}

void TemplateEditor::connect_name_section() {
    connect(name_section_->template_name_input, &QLineEdit::textEdited, this, [this](const QString& name) {
        // Removes or replaces line breaks and tabs. For example, a copied spreadsheet cell ends with a line break.
        edited_template_.name = text_rules::cleaned(Field::Title, name);
        emit edited({});
    });
    connect(name_section_->expand_all_btn, &QPushButton::clicked, this, [this] { expand_all_products(true); });
    connect(name_section_->collapse_all_btn, &QPushButton::clicked, this, [this] { expand_all_products(false); });
    connect(name_section_->select_all_products_btn, &QPushButton::clicked, this,
            [this] { set_all_products_selection(true); });
    connect(name_section_->deselect_all_products_btn, &QPushButton::clicked, this,
            [this] { set_all_products_selection(false); });
}

void TemplateEditor::add_product_card(EditableProduct& product) {
    auto* const card = new ProductCard(product, catalog_.colors);
    connect(card, &ProductCard::edited, this, &TemplateEditor::edited);
    connect(card, &ProductCard::opened_by_user, this,
            [this, card] { keep_in_view(card, [this, card] { show_card(*card); }); });
    column_->addWidget(card);
    product_cards_.append(card);
}

void TemplateEditor::showEvent(QShowEvent* event) {
    QScrollArea::showEvent(event);
    prepare_timer_.start(30ms);  // creates the content of one product card at a time, to keep the editor responsive
}

void TemplateEditor::prepare_next_card() {
    if (std::ranges::none_of(product_cards_, &ProductCard::prepare)) prepare_timer_.stop();
}

void TemplateEditor::open(const TemplateRecord& record) {
    edited_template_.open(record);
    name_section_->template_name_input->setText(edited_template_.name);
    load_products();
}

void TemplateEditor::load_products() {
    for (ProductCard* const card : product_cards_) card->load();
}

void TemplateEditor::finish_typing() {
    if (auto* const box = qobject_cast<QAbstractSpinBox*>(focusWidget())) box->interpretText();
}

void TemplateEditor::start_naming() {
    ensureWidgetVisible(name_section_);
    name_section_->template_name_input->selectAll();
    name_section_->template_name_input->setFocus();
}

// --- Scrolling -------------------------------------------------------------------------------------------------------

void TemplateEditor::keep_in_view(QWidget* card, const std::function<void()>& scroll_into_view) {
    scroll_into_view_ = scroll_into_view;
    resize_timer_.start(RESIZE_TIMEOUT);
    card->installEventFilter(this);
}

bool TemplateEditor::eventFilter(QObject* watched, QEvent* event) {
    const bool is_done = QScrollArea::eventFilter(watched, event);
    // Ignores Move events of the content widget, which only mean that the editor was scrolled.
    const bool is_moved_card = event->type() == QEvent::Move && watched != widget();
    if (event->type() != QEvent::Resize && !is_moved_card) return is_done;
    if (resize_timer_.isActive()) {
        scroll_into_view_();
        resize_timer_.start(RESIZE_TIMEOUT);
    } else if (watched != widget()) {
        watched->removeEventFilter(this);
    }
    return is_done;
}

/// Scrolls until the whole card is visible or, if the card is too tall, its upper part.
void TemplateEditor::show_card(const ProductCard& card) {
    QScrollBar& bar = *verticalScrollBar();
    bar.setValue(std::max(bar.value(), card.geometry().bottom() + MARGIN - viewport()->height()));
    bar.setValue(std::min(bar.value(), card.y() - MARGIN));
}

/// Expands or collapses all product cards. The first one whose top is in view keeps its position in the window, if
/// possible, even though the cards above it change their height.
void TemplateEditor::expand_all_products(bool are_open) {
    const int top = verticalScrollBar()->value();
    const auto first =
        std::ranges::find_if(product_cards_, [top](const ProductCard* card) { return card->y() >= top; });
    const int distance = first == product_cards_.end() ? 0 : (*first)->y() - top;
    for (ProductCard* const card : product_cards_) card->set_open(are_open);
    if (top > 0 && first != product_cards_.end())
        keep_in_view(*first, [this, card = *first, distance] { verticalScrollBar()->setValue(card->y() - distance); });
}

void TemplateEditor::set_all_products_selection(bool are_chosen) {
    const std::vector<EditableProduct> before = edited_template_.products;
    edited_template_.set_all_markets(are_chosen);
    const QString description = change_summaries::all_markets(before, edited_template_.products);
    if (description.isEmpty()) return;
    load_products();
    emit edited(description);
}

void TemplateEditor::resizeEvent(QResizeEvent* event) {
    QScrollArea::resizeEvent(event);
    update_margins();
}

void TemplateEditor::set_extra_bottom_margin(int height) {
    extra_bottom_margin_ = height;
    update_margins();
}

/// Uses narrow margins in a small window to leave more space for the product cards.
void TemplateEditor::update_margins() {
    const int side = width() >= MIN_WIDTH_FOR_WIDE_MARGINS ? 30 : 10;
    column_->setContentsMargins(side, 5, side, MARGIN + extra_bottom_margin_);
}
