#pragma once

#include "services/deepl_usage.h"

#include <QFrame>
#include <QSettings>

class QLabel;
class QProgressBar;
class QPushButton;

/// Status bar below the cards. It shows whether uploads are published or saved as drafts, whether the marketplace
/// translates their texts, and the DeepL usage.
class UploaderFooter : public QFrame {
    Q_OBJECT

public:
    UploaderFooter(const QSettings& settings, const ServiceKeys& keys, DeepLUsage& usage, QWidget* parent = nullptr);

    void refresh_deepl_usage();  ///< updates the DeepL usage and the summary of the settings

protected:
    void resizeEvent(QResizeEvent* event) override;

private:
    QWidget* create_deepl_container();
    void update_footer_settings_summary();
    void update_deepl_usage_display();
    void show_usage();
    void update_visible_parts();
    void show_figures(const UsageData& figures);

    const QSettings& settings_;
    const ServiceKeys& keys_;
    DeepLUsage& usage_;
    QLabel* const footer_settings_label_;
    QWidget* deepl_container_ = nullptr;
    QLabel* deepl_usage_summary_label_ = nullptr;
    QProgressBar* deepl_progress_bar_ = nullptr;
    QLabel* deepl_percentage_label_ = nullptr;
    QLabel* deepl_status_label_ = nullptr;
    QPushButton* deepl_refresh_btn_ = nullptr;
};
