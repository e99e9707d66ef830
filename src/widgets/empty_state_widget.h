#pragma once

#include <QWidget>

#include <functional>

/// Placeholder for an empty card list, with buttons to add or import listings.
class EmptyStateWidget : public QWidget {
    Q_OBJECT

public:
    /// Shows the import button only if `import_action` is set.
    explicit EmptyStateWidget(const std::function<void()>& add_action, const std::function<void()>& import_action = {});
};
