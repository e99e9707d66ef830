#pragma once

#include "store/templates/editable_product.h"

#include <QFrame>

#include <functional>

class QCheckBox;
class QVBoxLayout;

/// Panel of an expanded product card. Shows some settings of the product and applies the changes that the user makes.
class ProductSection : public QFrame {
    Q_OBJECT

public:
    virtual void load() = 0;  ///< updates the controls to show the product's current settings

signals:
    /// Emitted after a change by the user. `description` says what a bulk action has changed. It is empty if that is
    /// nothing, and after a change of a single value.
    void edited(const QString& description);

protected:
    explicit ProductSection(EditableProduct& product);

    QVBoxLayout* rows() const { return rows_; }

    using Summary = std::function<QString(const EditableProduct& before, const EditableProduct& now)>;

    /// Applies a change by the user, updates the controls and emits edited(). For a bulk change, `summarize` returns
    /// the description that edited() passes on.
    void edit(const std::function<void()>& change, const Summary& summarize = {});

    EditableProduct& product_;

private:
    QVBoxLayout* rows_;
};

QWidget* make_heading(const QString& text, const QString& icon = {});
QCheckBox* make_check_box(const QString& text);
