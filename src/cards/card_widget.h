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

/// Widget for a card on the Uploader page. It shows the card's data and applies the user's actions to the card or emits
/// signals for them. The widget can be reused for another card. The CardBody is created when the widget first shows an
/// expanded card.
class CardWidget : public QFrame {
    Q_OBJECT

public:
    CardWidget(QSettings& settings, TextServices& texts, ArtworkCache& artwork_cache, QWidget* parent = nullptr);
    ~CardWidget() override;

    Card* card() const { return card_; }
    void show_card(Card& card);  ///< replaces the previous card without an animation

    void clear_card();  ///< detaches the widget from a card that was removed from the list, and hides the widget
    bool has_body() const { return body_ != nullptr; }

    bool has_focus() const;
    void on_scroll_settled();     ///< reads the artwork files unless it has done so since the card appeared
    void focus_brand_or_title();  ///< moves the cursor to Brand, or to Title if Brand is filled in
    void set_screenshot_mode(bool enabled);
    void refresh_thumbnail_default_option();

signals:
    void delete_requested(Card* card);
    void duplicate_requested(Card* card);
    void apply_to_selected_requested(Card* card, const CardValueKind& value);

    /// Emitted when the user copies texts to other languages, clears texts or removes the Design ID. The receiver
    /// applies `edit` to the card and offers to undo it. "%1" in the description stands for the card.
    void bulk_edit_requested(Card* card, const QString& description, const std::function<void(Card&)>& edit);
    void run_single_requested(Card* card);
    void cancel_single_requested(Card* card);
    void pause_toggled(Card* card);

protected:
    void hideEvent(QHideEvent* event) override;

private:
    void connect_header();
    void build_body();
    void refresh(Card::Changes changes);

    void show_texts();
    void show_language();
    void show_design();
    void show_open_state();
    void open_body();
    void close_body();
    void check_for_errors();

    void on_design_id_text_changed(const QString& text);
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
    bool are_files_refreshed_ = false;  ///< whether the artwork files have been read since the card appeared

    CardHeader* header_ = nullptr;
    CardBody* body_ = nullptr;
    QPropertyAnimation* animation_ = nullptr;
};
