#pragma once

#include "store/list/artwork_cache.h"
#include "store/list/card.h"

#include <QFrame>
#include <QPointer>
#include <QPropertyAnimation>
#include <QSettings>

#include <functional>

class CardBody;
class CardHeader;
class TextServices;

/// Shows one card of the Uploader page and tells it what the user does. Only cards near the view have a widget; it can
/// show one card after another. Its editors exist once an open card has been shown.
class CardWidget : public QFrame {
    Q_OBJECT

public:
    CardWidget(QSettings& settings, TextServices& texts, ArtworkShelf& shelf, QWidget* parent = nullptr);
    ~CardWidget() override;

    Card* card() const { return card_; }
    void show_card(Card& card);  ///< another one than before, and all of it at once

    void let_go();  ///< of its card, which is leaving
    bool has_body() const { return body_ != nullptr; }

    bool has_focus() const;
    void come_into_view();  ///< the reader has stopped here
    void start_typing();    ///< puts the cursor into Brand, or into Title if Brand is filled in
    void set_screenshot_mode(bool enabled);
    void refresh_thumbnail_default_option();

signals:
    void delete_requested(Card* card);
    void duplicate_requested(Card* card);
    void apply_to_selected_requested(Card* card, const CardValue& value);

    /// The user wants many of the card's values changed at once. `what` tells it, "%1" stands for the card.
    void tool_used(Card* card, const QString& what, const std::function<void(Card&)>& tool);
    void run_single_requested(Card* card);
    void cancel_single_requested(Card* card);
    void pause_toggled(Card* card);

protected:
    void hideEvent(QHideEvent* event) override;

private:
    void connect_header();
    void build_body();
    void refresh(Card::Changes what);

    void show_texts();
    void show_language();
    void show_design();
    void show_opening();
    void open_body();
    void close_body();
    void check_for_errors();

    void type_design_id(const QString& text);
    void apply_design_id(bool show_feedback);
    void apply_template(const QString& id);
    void cancel_edit_mode();
    void clear_all_language_fields();
    void on_run_single_clicked();
    void apply_thumbnail_background();
    QList<QWidget*> sensitive_widgets() const;

    QSettings& settings_;
    TextServices& texts_;
    QPointer<Card> card_;
    bool is_screenshot_mode_ = false;
    bool has_looked_ = false;  ///< at the artworks' files, since the card came into view

    CardHeader* header_ = nullptr;
    CardBody* body_ = nullptr;
    QPropertyAnimation* animation_ = nullptr;
};
