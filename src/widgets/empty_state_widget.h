#pragma once

#include <QWidget>

#include <functional>

/// Stands in place of an empty card list and offers the ways to fill it.
class EmptyStateWidget : public QWidget {
    Q_OBJECT

public:
    /// Without an import action there is no button for it.
    explicit EmptyStateWidget(const std::function<void()>& add_action, const std::function<void()>& import_action = {});
};
