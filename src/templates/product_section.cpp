#include "templates/product_section.h"

#include "foundation/app_config.h"
#include "foundation/icon_cache.h"
#include "widgets/wheel.h"

#include <QAbstractSpinBox>
#include <QApplication>
#include <QCheckBox>
#include <QFocusEvent>
#include <QLabel>
#include <QVBoxLayout>

using namespace Qt::StringLiterals;

namespace {

/// A dialog that opens by itself, because a listing failed, takes the focus in the middle of a number. The next listing
/// must not go online with the half of it.
class TypingGuard : public QObject {
public:
    using QObject::QObject;

    bool eventFilter(QObject*, QEvent* event) override {
        return event->type() == QEvent::FocusOut && QApplication::activeModalWidget() &&
               static_cast<QFocusEvent*>(event)->reason() == Qt::ActiveWindowFocusReason;
    }
};

}  // namespace

ProductSection::ProductSection(ProductEditing& product) : product_(product), rows_(new QVBoxLayout(this)) {
    setObjectName(u"SectionFrame"_s);
    rows_->setContentsMargins(20, 15, 20, 15);
    rows_->setSpacing(12);
}

void ProductSection::edit(const std::function<void()>& change) {
    change();
    load();
    emit edited();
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

void set_up_number_box(QAbstractSpinBox& box, const QString& look, const QString& accessible_name) {
    box.setObjectName(look);
    box.setAccessibleName(accessible_name);
    box.setButtonSymbols(QAbstractSpinBox::NoButtons);
    box.setAlignment(Qt::AlignCenter);
    box.setKeyboardTracking(false);
    ignore_wheel_without_focus(&box);
    box.installEventFilter(new TypingGuard(&box));
}
