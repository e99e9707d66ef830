/*
 * Declares a page whose widgets are created once and whose four tiles are refilled in place by
 * later fetches.
 */
#pragma once

#include "foundation/json.h"
#include "widgets/page.h"

#include <array>
#include <functional>

class PromoTile;
class QFrame;
class QScrollArea;

/// Start page: promotions, and buttons that open the Uploader and the Templates page.
class DashboardPage : public Page {
    Q_OBJECT

public:
    // Both functions must be set, because the buttons call them without a check.
    struct Navigation {
        std::function<void()> to_uploader;
        std::function<void()> to_templates;
    };
    explicit DashboardPage(const Navigation& navigation, QWidget* parent = nullptr);

protected:
    void on_visited() override;

private:
    QWidget* create_promo_blocks();
    QFrame* create_actions_panel(const Navigation& navigation);
    void fetch_promo_async();
    void update_dashboard(const Json& promos);

    QScrollArea* blocks_ = nullptr;
    // Filled by create_promo_blocks(). The tiles belong to the scroll area's content widget, not
    // to this array.
    std::array<PromoTile*, 4> promo_blocks_{};
};
