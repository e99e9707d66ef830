/*
 * Gives the sections of a product card their common frame and edit(), the path of a user's change
 * from the product through the controls to the edited() signal, along with helpers for headings
 * and check boxes.
 */
#include "templates/product_section.h"

#include "foundation/app_config.h"
#include "foundation/icon_cache.h"

#include <QCheckBox>
#include <QLabel>
#include <QVBoxLayout>

using namespace Qt::StringLiterals;

ProductSection::ProductSection(EditableProduct& product) : product_(product), rows_(new QVBoxLayout(this)) {
    setObjectName(u"SectionFrame"_s);
    rows_->setContentsMargins(20, 15, 20, 15);
    rows_->setSpacing(12);
}

void ProductSection::edit(const std::function<void()>& change, const Summary& summarize) {
    // A copy, since change() alters product_ and the summary compares both states.
    const EditableProduct before = product_;
    change();
    // Reloads before emitting, so receivers of edited() find the controls up to date.
    load();
    emit edited(summarize ? summarize(before, product_) : QString());
}

QWidget* make_heading(const QString& text, const QString& icon) {
    auto* const label = new QLabel(text);
    label->setObjectName(u"SectionLabel"_s);
    if (icon.isEmpty()) return label;
    auto* const picture = new QLabel;
    picture->setPixmap(get_cached_icon({icon, AppConfig::PRIMARY_COLOR}, QSize(20, 20)));
    auto* const heading = new QWidget;
    auto* const row = new QHBoxLayout(heading);
    row->setContentsMargins(0, 0, 0, 0);
    row->setSpacing(8);
    row->addWidget(picture);
    row->addWidget(label);
    return heading;
}

QCheckBox* make_check_box(const QString& text) {
    auto* const box = new QCheckBox(text);
    box->setCursor(Qt::PointingHandCursor);
    return box;
}
