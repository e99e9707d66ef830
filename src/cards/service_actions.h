#pragma once

#include "store/list/card.h"

#include <QLabel>
#include <QPushButton>

/// Buttons that ask a service to write or translate a card's texts, and a label with the progress or result.
class ServiceActions : public QObject {
    Q_OBJECT

public:
    explicit ServiceActions(QObject* parent);

    QPushButton* const deepl_translate_btn;
    QPushButton* const translate_btn;
    QPushButton* const generate_listing_btn;
    QLabel* const translation_status_label;

    void show_state(const Card& card);
    void show_source_language(int source);

signals:
    void requested(Card::TextRequest request);
};
