#pragma once

#include "catalog/user_catalog.h"
#include "store/templates/editable_template.h"

#include <QScrollArea>
#include <QTimer>

#include <functional>

class NameSection;
class ProductCard;
class QVBoxLayout;

/// Shows one template, each product on a card of its own, and changes it as the user does. Built once and refilled.
class TemplateEditor : public QScrollArea {
    Q_OBJECT

public:
    explicit TemplateEditor(const UserCatalog& catalog);

    void open(const TemplateRecord& record);
    const TemplateEditing& editing() const { return editing_; }

    void finish_typing();  ///< a number that is still being typed counts now
    void start_naming();   ///< so that the next key replaces the name

    int extra_bottom_margin() const { return extra_bottom_margin_; }
    void set_extra_bottom_margin(int height);  ///< empty space that scrolls with the products

signals:
    void edited(const QString& what);  ///< what a tool did to many values at once; empty: one was changed by hand

protected:
    bool eventFilter(QObject* watched, QEvent* event) override;
    void showEvent(QShowEvent* event) override;
    void resizeEvent(QResizeEvent* event) override;

private:
    void connect_name_section();
    void add_product_card(ProductEditing& product);
    void prepare_next_card();
    void show_card(const ProductCard& card);
    void keep_in_view(QWidget* card, const std::function<void()>& look);
    void expand_all_products(bool are_open);
    void set_all_products_selection(bool are_chosen);
    void load_products();
    void update_margins();

    const UserCatalog& catalog_;
    TemplateEditing editing_;
    NameSection* name_section_;
    QList<ProductCard*> product_cards_;
    QVBoxLayout* column_ = nullptr;
    int extra_bottom_margin_ = 0;
    QTimer preparation_;  ///< runs while the user looks at the closed cards

    std::function<void()> look_;  ///< brings into view what it should show, while cards grow or shrink
    QTimer growth_;
};
