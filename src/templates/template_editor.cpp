#include "templates/template_editor.h"

#include "store/text_rules.h"
#include "templates/name_section.h"
#include "templates/product_card.h"
#include "widgets/shadowed_column.h"

#include <QAbstractSpinBox>
#include <QLineEdit>
#include <QPushButton>
#include <QVBoxLayout>

#include <algorithm>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

namespace {

constexpr int ROOMY_WIDTH = 600;

}  // namespace

TemplateEditor::TemplateEditor(const UserCatalog& catalog)
    : catalog_(catalog), editing_(catalog.prices), name_section_(new NameSection) {
    setObjectName(u"EditorPanel"_s);
    setWidgetResizable(true);
    setFrameShape(QFrame::NoFrame);
    setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    setFocusPolicy(Qt::ClickFocus);  // Tab would halt where nothing shows it

    auto* const content = new ShadowedColumn;
    column_ = new QVBoxLayout(content);
    column_->setSpacing(25);
    column_->addWidget(name_section_);
    connect_name_section();
    for (ProductEditing& product : editing_.products) add_product_card(product);
    column_->addStretch();
    setWidget(content);
    connect(&preparation_, &QTimer::timeout, this, &TemplateEditor::prepare_next_card);
}

void TemplateEditor::connect_name_section() {
    connect(name_section_->template_name_input, &QLineEdit::textEdited, this, [this](const QString& name) {
        editing_.name = text_rules::cleaned(Field::Title, name);  // a copied cell ends with a line break
        emit edited();
    });
    connect(name_section_->expand_all_btn, &QPushButton::clicked, this, [this] { expand_all_products(true); });
    connect(name_section_->collapse_all_btn, &QPushButton::clicked, this, [this] { expand_all_products(false); });
    connect(name_section_->select_all_products_btn, &QPushButton::clicked, this,
            [this] { set_all_products_selection(true); });
    connect(name_section_->deselect_all_products_btn, &QPushButton::clicked, this,
            [this] { set_all_products_selection(false); });
}

void TemplateEditor::add_product_card(ProductEditing& product) {
    auto* const card = new ProductCard(product, catalog_.colors);
    connect(card, &ProductCard::edited, this, &TemplateEditor::edited);
    // Once the card has its place
    connect(card, &ProductCard::opening, this,
            [this, card] { QTimer::singleShot(0, card, [this, card] { ensureWidgetVisible(card, 0, 80); }); });
    column_->addWidget(card);
    product_cards_.append(card);
}

void TemplateEditor::showEvent(QShowEvent* event) {
    QScrollArea::showEvent(event);
    preparation_.start(30ms);  // leaves time between two cards for what the user does
}

void TemplateEditor::prepare_next_card() {
    if (std::ranges::none_of(product_cards_, &ProductCard::prepare)) preparation_.stop();
}

void TemplateEditor::open(const TemplateRecord& record) {
    editing_.open(record);
    name_section_->template_name_input->setText(editing_.name);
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

void TemplateEditor::expand_all_products(bool are_open) {
    for (ProductCard* const card : product_cards_)
        if (card->is_open() != are_open) card->toggle();
}

void TemplateEditor::set_all_products_selection(bool are_chosen) {
    const bool changes = std::ranges::any_of(editing_.products, [are_chosen](const ProductEditing& product) {
        return product.markets.chosen() != (are_chosen ? product.markets.offered() : QStringList());
    });
    if (!changes) return;
    editing_.set_all_markets(are_chosen);
    load_products();
    emit edited();
}

/// In a small window the margins give way to the cards.
void TemplateEditor::resizeEvent(QResizeEvent* event) {
    QScrollArea::resizeEvent(event);
    const int side = width() >= ROOMY_WIDTH ? 30 : 10;
    column_->setContentsMargins(side, 5, side, 25);
}
