#pragma once

#include "store/templates/template_list.h"
#include "widgets/styled_combo_box.h"

class QAbstractItemModel;

inline constexpr QLatin1StringView CUSTOM_SETTINGS_HINT{
    "Uses the products, colors and prices saved in your marketplace account."};

/// Drop-down list with "Custom settings" and the templates.
class TemplateCombo : public StyledComboBox {
    Q_OBJECT

public:
    explicit TemplateCombo(QWidget* parent = nullptr);
    ~TemplateCombo() override;

    /// Selects the entry with the ID `choice`, or "Please select a template" if there is none, without emitting a
    /// signal. `template_name` is the name of the card's template. If `choice` is null, the tooltip explains why that
    /// template can't be selected.
    void show_choice(const SharedTemplateList& list, const QString& choice, const QString& template_name = {});

    /// Returns the minimum width, so that long names don't widen the row. The layout may still stretch the box.
    QSize sizeHint() const override;
    QSize minimumSizeHint() const override { return sizeHint(); }

signals:
    void template_chosen(const QString& id);  ///< `id` is null if the user chose "Please select a template"

protected:
    bool event(QEvent* event) override;
    void initStyleOption(QStyleOptionComboBox* option) const override;

private:
    void limit_width();

    std::shared_ptr<QAbstractItemModel> model_;
};
