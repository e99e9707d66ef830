#pragma once

#include "automation/steps/product_dialog.h"
#include "foundation/ordered_map.h"

#include <QList>
#include <QStringList>

#include <optional>

class RunContext;

namespace steps {

/// The dialog while the template's products are ticked in it.
class DialogSelection {
public:
    explicit DialogSelection(RunContext& run);

    void tick(const webdriver::Element& dialog);

    /// Unticks what the dialog has added by itself, and these products. Gives whether any was ticked.
    bool take_out(const webdriver::Element& dialog, const QStringList& products = {});

    QStringList wanted() const { return wanted_; }
    QStringList offered() const;
    QStringList ticked() const { return ticked_; }
    bool marks_tell() const { return marks_tell_; }

private:
    using Boxes = QList<ProductBox> (DialogSelection::*)() const;

    void clear();
    void show_additions(const QList<ProductBox>& additions) const;
    void look(const QList<ProductBox>& boxes);
    QList<ProductBox> additions() const;
    bool is_unwanted(const ProductBox& box) const;
    QList<ProductBox> wrong_boxes() const;
    QStringList click_all(Boxes find);
    bool click(const QString& key, Boxes find);
    void correct();

    RunContext& run_;
    std::optional<webdriver::Element> dialog_;
    const bool edits_;  ///< a new design gets exactly what is wanted, an existing one keeps its other products
    const QStringList wanted_;
    QStringList unwanted_products_;  ///< that even an existing design doesn't keep
    QList<ProductBox> boxes_;
    bool marks_tell_ = false;               ///< whether what a box shows has anything to do with its being ticked
    OrderedMap<QStringList> free_markets_;  ///< of an edit: those that looked free at first
    QStringList ticked_;
};

}  // namespace steps
