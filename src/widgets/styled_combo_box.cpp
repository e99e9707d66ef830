#include "widgets/styled_combo_box.h"

#include "foundation/app_config.h"
#include "foundation/icon_cache.h"
#include "widgets/wheel.h"

#include <QListView>
#include <QPainter>
#include <QScrollBar>
#include <QStyledItemDelegate>

#include <algorithm>

using namespace Qt::StringLiterals;

namespace {

const QString SEPARATOR = u"separator"_s;  ///< Qt marks separators with this accessible description

/// Delegate that draws separators as a thin line. Qt's default list does so too, but StyledComboBox replaces that list.
class SeparatorDelegate : public QStyledItemDelegate {
public:
    using QStyledItemDelegate::QStyledItemDelegate;

    void paint(QPainter* painter, const QStyleOptionViewItem& option, const QModelIndex& index) const override {
        if (!is_separator(index)) {
            QStyledItemDelegate::paint(painter, option, index);
            return;
        }
        QColor color(AppConfig::SUBTLE_TEXT_COLOR);
        color.setAlphaF(0.4F);
        painter->fillRect(option.rect.left(), option.rect.center().y(), option.rect.width(), 1, color);
    }
    QSize sizeHint(const QStyleOptionViewItem& option, const QModelIndex& index) const override {
        constexpr int SEPARATOR_HEIGHT = 9;
        return is_separator(index) ? QSize(0, SEPARATOR_HEIGHT) : QStyledItemDelegate::sizeHint(option, index);
    }

private:
    static bool is_separator(const QModelIndex& index) {
        return index.data(Qt::AccessibleDescriptionRole) == SEPARATOR;
    }
};

}  // namespace

StyledComboBox::StyledComboBox(int minimum_width, QWidget* parent) : QComboBox(parent) {
    setObjectName(u"LanguageComboBox"_s);
    setMinimumWidth(minimum_width);
    setMinimumHeight(38);
    setCursor(Qt::PointingHandCursor);
    setInsertPolicy(QComboBox::NoInsert);
    setSizeAdjustPolicy(QComboBox::AdjustToContents);
    setIconSize(QSize(16, 16));
    ignore_wheel(this);
}

/// Creates the list when the box is first opened, since it needs more memory than the box itself.
void StyledComboBox::configure_popup_view() {
    if (qobject_cast<QListView*>(view())->objectName() == u"LanguageComboBoxView") return;
    auto* list = new QListView(this);
    list->setObjectName(u"LanguageComboBoxView"_s);
    list->setSpacing(0);
    list->setUniformItemSizes(findData(SEPARATOR, Qt::AccessibleDescriptionRole) < 0);
    list->setItemDelegate(new SeparatorDelegate(list));
    list->setMouseTracking(true);
    list->setSelectionMode(QAbstractItemView::SingleSelection);
    list->setSelectionBehavior(QAbstractItemView::SelectRows);
    list->setEditTriggers(QAbstractItemView::NoEditTriggers);
    list->setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    setView(list);
    list->setVerticalScrollBarPolicy(Qt::ScrollBarAsNeeded);  // setView() may have disabled the scroll bar
}

int StyledComboBox::width_of_entries() const {
    const int scroll_bar = count() > maxVisibleItems() ? view()->verticalScrollBar()->sizeHint().width() : 0;
    return view()->sizeHintForColumn(0) + 2 * view()->frameWidth() + scroll_bar;
}

void StyledComboBox::showPopup() {
    configure_popup_view();
    if (QWidget* container = view()->parentWidget()) {
        container->setAttribute(Qt::WA_TranslucentBackground);
        container->setStyleSheet(u"background-color: transparent; border: none;"_s);
    }
    view()->setStyleSheet(
        AppConfig::style(uR"(
        QListView { background-color: @DARK_TWO; border: 1px solid @DARK_THREE; border-radius: 8px; padding: 6px 0;
                    outline: none; }
        QListView::item { padding: 8px 18px; color: @TEXT_COLOR; border: none; }
        QListView::item:hover { background-color: @DARK_THREE; }
        QListView::item:selected { background-color: @PRIMARY_COLOR; color: @LIGHT_TWO; }
    )"));
    view()->setMinimumWidth(std::max(width(), std::min(width_of_entries(), window()->width())));
    QComboBox::showPopup();
}

/// Resets the hover state. Qt sends no leave event if the pointer was last over the open list.
void StyledComboBox::hidePopup() {
    QComboBox::hidePopup();
    if (rect().contains(mapFromGlobal(QCursor::pos()))) return;
    setAttribute(Qt::WA_UnderMouse, false);
    update();
}

/// Draws the arrow as an icon of the icon font, which a style sheet can't do.
void StyledComboBox::paintEvent(QPaintEvent* event) {
    QComboBox::paintEvent(event);
    constexpr int SIZE = 12;
    constexpr int MARGIN = 16;
    QPainter painter(this);
    get_cached_icon(u"fa5s.chevron-down"_s, AppConfig::TEXT_COLOR)
        .paint(&painter, width() - MARGIN - SIZE, (height() - SIZE) / 2, SIZE, SIZE);
}
