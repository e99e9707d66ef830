#pragma once

#include "catalog/preferred_colors.h"
#include "store/templates/editable_product.h"

#include <QFrame>

class ProductSection;
class QCheckBox;
class QLabel;
class QPushButton;
class SlidingPanel;

/// A product in the template editor: a header that says in how many markets it is offered, and below it, once opened,
/// all its settings.
class ProductCard : public QFrame {
    Q_OBJECT

public:
    ProductCard(ProductEditing& product, const PreferredColors& preferred_colors);

    void load();  ///< shows the product as it is now

    /// Builds what an open card shows, unless that was done: it takes a moment, which opening would have to wait for.
    /// False when there was nothing to do.
    bool prepare();

    bool is_open() const;
    void set_open(bool is_open);

signals:
    void opening();                    ///< by a click on this very card
    void edited(const QString& what);  ///< as a section tells it

protected:
    bool eventFilter(QObject* watched, QEvent* event) override;

private:
    QWidget* create_header();
    void show_title();
    void toggle();
    void put_into_tab_order(const QWidget& content);
    void load_header();
    void load_sections();

    ProductEditing& product_;
    const PreferredColors& preferred_colors_;
    QCheckBox* all_markets_;
    QPushButton* title_button_;
    QLabel* color_notice_;
    SlidingPanel* panel_;
    QList<ProductSection*> sections_;  ///< empty until prepare()
};
