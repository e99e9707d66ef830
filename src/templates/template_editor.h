#pragma once

#include "catalog/user_catalog.h"
#include "store/templates/editable_template.h"

#include <QScrollArea>
#include <QTimer>

#include <functional>

class NameSection;
class ProductCard;
class QVBoxLayout;

/// Editor for a template, with a card for each product. It can be reused for other templates, see open().
class TemplateEditor : public QScrollArea {
    Q_OBJECT

public:
    explicit TemplateEditor(const UserCatalog& catalog);

    void open(const TemplateRecord& record);
    const EditableTemplate& edited_template() const { return edited_template_; }

    void finish_typing();  ///< applies a number that the user is still typing
    void start_naming();   ///< selects the name, so that typing replaces it

    int extra_bottom_margin() const { return extra_bottom_margin_; }
    void set_extra_bottom_margin(int height);  ///< adds empty space below the last product

signals:
    /// Emitted after a change by the user. `description` says what a bulk action has changed. It is empty if that is
    /// nothing, and after a change of a single value.
    void edited(const QString& description);

protected:
    bool eventFilter(QObject* watched, QEvent* event) override;
    void showEvent(QShowEvent* event) override;
    void resizeEvent(QResizeEvent* event) override;

private:
    void connect_name_section();
    void add_product_card(EditableProduct& product);
    void prepare_next_card();
    void show_card(const ProductCard& card);
    void keep_in_view(QWidget* card, const std::function<void()>& scroll_into_view);
    void expand_all_products(bool are_open);
    void set_all_products_selection(bool are_chosen);
    void load_products();
    void update_margins();

    const UserCatalog& catalog_;
    EditableTemplate edited_template_;
    NameSection* name_section_;
    QList<ProductCard*> product_cards_;
    QVBoxLayout* column_ = nullptr;
    int extra_bottom_margin_ = 0;
    QTimer prepare_timer_;  ///< creates the content of collapsed cards, one after the other

    /// Scrolls to the card that was last passed to keep_in_view(). Called repeatedly while cards expand or collapse.
    std::function<void()> scroll_into_view_;
    QTimer resize_timer_;  ///< active until all cards have kept their size for RESIZE_TIMEOUT
};
