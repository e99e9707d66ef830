#pragma once

#include "store/templates/editable_product.h"

#include <QFrame>

#include <functional>

class QCheckBox;
class QVBoxLayout;

/// One panel of an open product card. It shows a part of the product's settings and changes them as the user does.
class ProductSection : public QFrame {
    Q_OBJECT

public:
    virtual void load() = 0;  ///< shows the settings as they are now

signals:
    void edited(const QString& what);  ///< what a tool did to many values at once; empty: one was changed by hand

protected:
    explicit ProductSection(ProductEditing& product);

    QVBoxLayout* rows() const { return rows_; }

    /// What the user did: changes the settings and shows what became of them. A tool that changes many values at once
    /// gives an account of it.
    using Account = std::function<QString(const ProductEditing& before, const ProductEditing& now)>;
    void edit(const std::function<void()>& change, const Account& account = {});

    ProductEditing& product_;

private:
    QVBoxLayout* rows_;
};

QWidget* make_heading(const QString& text, const QString& icon = {});  ///< a section's name
QCheckBox* make_check_box(const QString& text);
