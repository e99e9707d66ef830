#pragma once

#include <QFrame>

class QBoxLayout;
class QLineEdit;
class QPushButton;

/// Bar above the product cards: the name of the template, and buttons that expand, collapse or select all products.
class NameSection : public QFrame {
    Q_OBJECT

public:
    NameSection();

    QLineEdit* template_name_input = nullptr;
    QPushButton* expand_all_btn = nullptr;
    QPushButton* collapse_all_btn = nullptr;
    QPushButton* select_all_products_btn = nullptr;
    QPushButton* deselect_all_products_btn = nullptr;

protected:
    void resizeEvent(QResizeEvent* event) override;

private:
    QPushButton* add_button(QBoxLayout& row, const QString& icon, const QString& name);

    QBoxLayout* lines_;
};
