#pragma once

#include "services/deepl_client.h"

#include <QWidget>

#include <optional>

class QLabel;
class QProgressBar;

/// Panel that shows the plan of a DeepL account and how much of its character limit has been used.
class DeepLUsagePanel : public QWidget {
    Q_OBJECT

public:
    DeepLUsagePanel();

    void show_usage(const UsageData& usage, bool free_plan);
    void show_unavailable();  ///< replaces the figures with a note that the usage could not be retrieved

private:
    QLabel* account_type_;
    QLabel* summary_;
    QLabel* percentage_;
    QProgressBar* bar_;
};
