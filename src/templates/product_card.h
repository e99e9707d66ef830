#pragma once

#include "catalog/preferred_colors.h"
#include "store/templates/editable_product.h"

#include <QFrame>

class ProductSection;
class QCheckBox;
class QLabel;
class QPushButton;
class SlidingPanel;

/// Card for a product in the template editor. The header shows the number of selected markets; expanding the card
/// shows all settings of the product.
class ProductCard : public QFrame {
    Q_OBJECT

public:
    ProductCard(EditableProduct& product, const PreferredColors& preferred_colors);

    void load();  ///< updates the controls to show the product's current settings

    /// Creates the content of the card. Call this in advance to let the card open without a delay. Returns false if the
    /// content exists already.
    bool prepare();

    bool is_open() const;
    void set_open(bool expanded);

signals:
    void opened_by_user();  ///< not emitted by set_open()
    /// Emitted after a change by the user. `description` says what a bulk action has changed. It is empty if that is
    /// nothing, and after a change of a single value.
    void edited(const QString& description);

protected:
    bool eventFilter(QObject* watched, QEvent* event) override;

private:
    QWidget* create_header();
    void show_title();
    void toggle();
    void put_into_tab_order(const QWidget& content);
    void load_header();
    void load_sections();

    EditableProduct& product_;
    const PreferredColors& preferred_colors_;
    QCheckBox* all_markets_;
    QPushButton* title_button_;
    QLabel* color_notice_;
    SlidingPanel* panel_;
    QList<ProductSection*> sections_;  ///< empty until prepare() has created them
};
