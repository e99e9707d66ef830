#pragma once

#include "store/templates/template_list.h"
#include "widgets/styled_combo_box.h"

class QAbstractItemModel;

inline constexpr QLatin1StringView WHAT_CUSTOM_SETTINGS_ARE{
    "The marketplace's own products, colors and prices are taken, as they are saved in your account."};

/// Offers "Custom settings" and the templates. All boxes that show the same list share one model of it.
class TemplateCombo : public StyledComboBox {
    Q_OBJECT

public:
    explicit TemplateCombo(QWidget* parent = nullptr);
    ~TemplateCombo() override;

    /// Without a signal; a null choice selects the placeholder.
    /// `wanted_name` is that of the card's template, which may be gone from the list.
    void show_choice(const SharedTemplateList& list, const QString& choice, const QString& wanted_name = {});

    /// The minimum width, whatever the names: a long one must not break the row. A layout may give it more.
    QSize sizeHint() const override;
    QSize minimumSizeHint() const override { return sizeHint(); }

signals:
    void template_chosen(const QString& id);  ///< null: the placeholder

protected:
    bool event(QEvent* event) override;
    void initStyleOption(QStyleOptionComboBox* option) const override;

private:
    void limit_width();

    std::shared_ptr<QAbstractItemModel> model_;
};
