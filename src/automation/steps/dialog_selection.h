#pragma once

#include "automation/steps/product_dialog.h"

#include <QList>
#include <QStringList>

#include <optional>

class RunContext;

namespace steps {

/// Selection of the template's products in the marketplace's product dialog.
class DialogSelection {
public:
    explicit DialogSelection(RunContext& run);

    /// Ticks the template's markets, and unticks all others of a new design. Records in the run's plan which markets
    /// the dialog shows as ticked.
    void tick(const webdriver::Element& dialog);

    /// Tries to correct the boxes if any is ticked that the run should untick, such as a market that the marketplace
    /// has added to a new design. Returns whether there was such a box.
    bool remove_additions(const webdriver::Element& dialog);

    QStringList template_keys() const { return template_keys_; }
    bool has_box(const QString& key) const;
    QStringList offered() const;  ///< keys of the boxes that are ticked or can be ticked

    /// Returns the keys of the boxes that are ticked or, if the dialog doesn't show that, probably ticked. tick()
    /// leaves out markets that appeared only during an edit although the template lacks them.
    QStringList ticked() const { return ticked_; }
    bool is_checked_state_reliable() const { return is_checked_state_reliable_; }

private:
    using Boxes = QList<ProductBox> (DialogSelection::*)() const;

    void clear();
    void record_design();
    void wait_for_design();
    void find_hidden_selection(const QStringList& shown_products);
    void show_boxes_to_tick(const QList<ProductBox>& boxes_to_tick) const;
    void print_result(const QStringList& before, QStringList added) const;
    void update_boxes(const QList<ProductBox>& boxes);
    QList<ProductBox> boxes_to_tick() const;
    bool must_remove(const ProductBox& box) const;
    QList<ProductBox> wrong_boxes() const;
    QStringList click_all(Boxes find);
    bool click(const QString& key, Boxes find);
    void fix_wrong_boxes();

    RunContext& run_;
    std::optional<webdriver::Element> dialog_;
    const bool edits_;
    const QStringList template_keys_;
    QList<ProductBox> boxes_;
    /// Whether the product dialog shows which boxes are ticked. Some dialogs never do, so this is false until a box has
    /// visibly changed, or until the dialog of an edited design has shown a ticked box.
    bool is_checked_state_reliable_ = false;
    /// Keys of boxes that may be ticked although they look unticked, since some dialogs don't show ticks. The run
    /// doesn't try to tick these boxes, because a click could untick them.
    QStringList possibly_ticked_;
    QStringList ticked_;
};

}  // namespace steps
