#pragma once

#include "cards/run_controls.h"
#include "store/card_record.h"
#include "store/template_record.h"

#include <QFrame>
#include <QPropertyAnimation>
#include <QSettings>
#include <QTimer>

class CardBody;
class CardHeader;
class CardHost;

/// One listing on the Uploader page. Its record is the truth; the editors show it and exist only once the card has
/// been opened. A card that was never opened saves, exports and runs just the same.
class CardWidget : public QFrame {
    Q_OBJECT

public:
    CardWidget(int number, CardHost& host, QSettings& settings, QWidget* parent = nullptr);

    QString card_id;  ///< set by the creator; a card without one announces nothing

    int card_number() const { return card_number_; }
    void set_card_number(int number);

    // The record
    CardRecord get_data() const;
    void set_data(const CardRecord& record);  ///< requests no save
    const QString& get_field_text(int language, Field field) const { return record_.texts.text(language, field); }
    void set_field_text(int language, Field field, const QString& text);
    int current_language() const { return current_language_; }
    void copy_content_between_languages(int source, int destination);

    // Template
    void populate_templates(SharedTemplates templates);           ///< keeps the card's choice
    QString template_choice() const { return template_choice_; }  ///< an id, "custom", or null for none
    void choose_template(const QString& id);

    // Edit mode
    bool is_edit_mode() const { return record_.is_edit_mode(); }
    void set_edit_url(const QString& value, bool trigger_save = false, bool update_design_id = true);
    void cancel_edit_mode();

    // The automation's side
    void set_run_button_mode(RunButtonMode mode);
    void refresh_run_button_state();
    void set_cancel_enabled(bool enabled);
    void update_automation_progress(int percentage, const QString& message);
    void set_status(const QString& text, const QString& color, const QString& icon_name, const QString& tooltip = {});
    bool is_currently_running = false;  ///< such a card keeps its pictures out of view

    // The list's side
    bool is_selected() const { return is_selected_; }
    void select_card(bool selected);
    bool is_expanded() const { return is_expanded_; }
    void expand_card() { toggle_content(true); }
    void collapse_card() { toggle_content(false); }
    void start_typing();      ///< puts the cursor into the first text
    void expand_when_seen();  ///< counts as expanded at once; the body is built when the card comes into view
    void set_screenshot_mode(bool enabled);
    void refresh_thumbnail_default_option();
    void handle_viewport_visibility(bool is_visible);

    // Saving
    void request_save();  ///< announces the record a little later, once for many changes
    void drop_pending_save() { save_timer_.stop(); }
    void write_pending_save();     ///< announces at once what request_save() holds back
    void apply_typed_design_id();  ///< one that stands in its field and was not confirmed yet

signals:
    void data_changed(const QString& card_id, int card_number, const CardRecord& record);
    void delete_requested(CardWidget* card);
    void selection_changed();
    void duplicate_requested(CardWidget* card);
    void toggle_state_changed();
    void run_single_requested(CardWidget* card);
    void cancel_single_requested(CardWidget* card);
    void deepl_used();  ///< the account's usage has changed

private:
    void connect_header();
    void build_body();
    void open_body();
    void toggle_content(bool expanded);

    void put_text(int language, Field field, const QString& text);
    void show_field(int language, Field field);
    void show_all_fields();
    void on_language_changed(int language);
    void check_for_errors();
    void content_changed();
    void clear_language(int language);
    void clear_all_language_fields();

    void apply_design_id(const QString& text, bool trigger_save, bool show_feedback);
    void show_design_id();
    void show_edit_mode();
    void apply_template(const QString& id);
    void apply_thumbnail_background();
    void on_run_single_clicked();
    void announce();
    QList<QWidget*> sensitive_widgets() const;

    CardHost& host_;
    QSettings& settings_;
    CardRecord record_;
    SharedTemplates templates_;
    QString template_choice_;
    int card_number_ = 0;
    int current_language_ = 0;
    bool is_selected_ = false;
    bool is_expanded_ = false;
    bool is_screenshot_mode_ = false;
    bool is_in_viewport_ = true;

    CardHeader* header_ = nullptr;
    CardBody* body_ = nullptr;
    QPropertyAnimation* animation_ = nullptr;
    QTimer save_timer_;
};
