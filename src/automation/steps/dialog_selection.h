#pragma once

#include "automation/steps/product_dialog.h"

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

    /// Unticks what the dialog has added to a new design by itself. Gives whether there was any.
    bool take_out_additions(const webdriver::Element& dialog);

    QStringList wanted() const { return wanted_; }
    QStringList offered() const;
    QStringList ticked() const { return ticked_; }  ///< but for what an edit's page has shown late
    bool marks_tell() const { return marks_tell_; }

private:
    using Boxes = QList<ProductBox> (DialogSelection::*)() const;

    void clear();
    void see_design();
    void wait_for_design();
    void find_unmarked(const QStringList& shown_products);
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
    const bool edits_;
    const QStringList wanted_;
    QList<ProductBox> boxes_;
    bool marks_tell_ = false;  ///< whether what a box shows has anything to do with its being ticked
    QStringList unmarked_;     ///< which the design has or may have, though no box shows it
    QStringList ticked_;
};

}  // namespace steps
