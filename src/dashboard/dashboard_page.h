#pragma once

#include "foundation/json.h"
#include "widgets/page.h"

#include <array>
#include <functional>

class PromoTile;
class QFrame;
class QScrollArea;

/// The first page of the day: what is new, and the ways to work.
class DashboardPage : public Page {
    Q_OBJECT

public:
    struct Ways {
        std::function<void()> to_uploader;
        std::function<void()> to_templates;
    };
    explicit DashboardPage(const Ways& ways, QWidget* parent = nullptr);

protected:
    void visited() override;

private:
    QWidget* create_promo_blocks();
    QFrame* create_actions_panel(const Ways& ways);
    void fetch_promo_async();
    void update_dashboard(const Json& promos);

    QScrollArea* blocks_ = nullptr;
    std::array<PromoTile*, 4> promo_blocks_{};
};
