#include "cards/template_combo.h"

#include "widgets/plain_tooltip.h"

#include <QAbstractListModel>
#include <QEvent>
#include <QSignalBlocker>
#include <QStyleOptionComboBox>

#include <algorithm>

using namespace Qt::StringLiterals;

namespace {

class TemplateModel : public QAbstractListModel {
public:
    explicit TemplateModel(SharedTemplateList templates) : list(std::move(templates)) {}

    const SharedTemplateList list;

    int rowCount(const QModelIndex& parent = {}) const override {
        return parent.isValid() ? 0 : FIRST_TEMPLATE + static_cast<int>(list->entries().size());
    }

    QVariant data(const QModelIndex& index, int role) const override {
        if (role == Qt::ToolTipRole && index.row() == 1) return QString(CUSTOM_SETTINGS_HINT);
        if (role != Qt::DisplayRole && role != Qt::UserRole) return {};
        const bool is_text = role == Qt::DisplayRole;
        if (index.row() == 0) return is_text ? u"— Please select a template —"_s : QVariant();
        if (index.row() == 1) return QString(is_text ? CUSTOM_SETTINGS_NAME : CUSTOM_SETTINGS_ID);
        const TemplateList::Entry& entry = list->entries().at(index.row() - FIRST_TEMPLATE);
        return is_text ? entry.label : entry.id;
    }

private:
    static constexpr int FIRST_TEMPLATE = 2;
};

std::shared_ptr<TemplateModel> model_of(const SharedTemplateList& list) {
    static std::weak_ptr<TemplateModel> latest;
    std::shared_ptr<TemplateModel> model = latest.lock();
    if (!model || model->list != list) latest = model = std::make_shared<TemplateModel>(list);
    return model;
}

}  // namespace

TemplateCombo::TemplateCombo(QWidget* parent) : StyledComboBox(250, parent) {
    setAccessibleName(u"Apply Template"_s);
    show_choice(std::make_shared<const TemplateList>(), {});
    connect(this, &QComboBox::currentIndexChanged, this, [this] { emit template_chosen(currentData().toString()); });
}

TemplateCombo::~TemplateCombo() = default;

void TemplateCombo::show_choice(const SharedTemplateList& list, const QString& choice, const QString& template_name) {
    const QSignalBlocker blocker(this);
    if (const std::shared_ptr<QAbstractItemModel> model = model_of(list); model != model_) {
        setModel(model.get());
        model_ = model;
        limit_width();
    }
    setCurrentIndex(choice.isNull() ? 0 : std::max(findData(choice), 0));
    if (choice == CUSTOM_SETTINGS_ID)
        set_plain_tooltip(*this, CUSTOM_SETTINGS_HINT);
    else if (!choice.isNull())
        set_plain_tooltip(*this, currentText());  // the box may cut off a long name
    else if (template_name.isEmpty())
        set_plain_tooltip(*this, {});
    else if (const qsizetype count = list->count_named(template_name); count > 1)
        set_plain_tooltip(*this, u"There are %1 templates named \"%2\". Choose one."_s.arg(count).arg(template_name));
    else
        set_plain_tooltip(*this, u"The template \"%1\" no longer exists."_s.arg(template_name));
}

QSize TemplateCombo::sizeHint() const { return {minimumWidth(), StyledComboBox::sizeHint().height()}; }

/// Limits the width to that of the longest template name.
void TemplateCombo::limit_width() { setMaximumWidth(std::max(minimumWidth(), StyledComboBox::sizeHint().width())); }

bool TemplateCombo::event(QEvent* event) {
    const bool is_handled = StyledComboBox::event(event);
    if (event->type() == QEvent::Polish) limit_width();  // the width depends on the font, which the style has now set
    return is_handled;
}

void TemplateCombo::initStyleOption(QStyleOptionComboBox* option) const {
    StyledComboBox::initStyleOption(option);
    const QRect room = style()->subControlRect(QStyle::CC_ComboBox, option, QStyle::SC_ComboBoxEditField, this);
    option->currentText = fontMetrics().elidedText(option->currentText, Qt::ElideRight, room.width());
}
