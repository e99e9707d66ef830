#pragma once

#include "services/deepl_client.h"

#include <QWidget>

#include <optional>

class QLabel;
class QProgressBar;

/// How much of its characters a DeepL account has used.
class DeepLUsagePanel : public QWidget {
    Q_OBJECT

public:
    DeepLUsagePanel();

    void show_usage(const UsageData& usage, bool free_plan);
    void show_nothing();  ///< the service told no figures

private:
    QLabel* account_type_;
    QLabel* summary_;
    QLabel* percentage_;
    QProgressBar* bar_;
};
