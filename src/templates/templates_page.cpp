#include "templates/templates_page.h"

#include "foundation/app_config.h"
#include "foundation/icon_cache.h"
#include "store/list/card_deck.h"
#include "store/templates/editable_template.h"
#include "templates/template_editor.h"
#include "templates/template_list_panel.h"
#include "templates/templates_style.h"
#include "widgets/confirm_dialog.h"
#include "widgets/effects.h"
#include "widgets/info_dialog.h"
#include "widgets/undo_line.h"

#include <QEvent>
#include <QLabel>
#include <QPainter>
#include <QPushButton>
#include <QStackedWidget>
#include <QVBoxLayout>

#include <algorithm>

using namespace Qt::StringLiterals;

namespace {

QLabel* make_centered(const QString& text, const QString& object_name) {
    auto* const label = new QLabel(text);
    label->setObjectName(object_name);
    label->setAlignment(Qt::AlignCenter);
    return label;
}

QWidget* create_placeholder() {
    auto* const icon = make_centered({}, {});
    icon->setPixmap(get_cached_icon({u"fa5s.file-alt"_s, AppConfig::SUBTLE_TEXT_COLOR}, QSize(80, 80)));
    auto* const text = make_centered(u"Select a template from the list to edit,\nor create a new one to get started."_s,
                                     u"PlaceholderText"_s);
    text->setWordWrap(true);
    auto* const placeholder = new QWidget;
    auto* const column = new QVBoxLayout(placeholder);
    column->setSpacing(20);
    column->addStretch();
    column->addWidget(icon);
    column->addWidget(make_centered(u"No Template Selected"_s, u"PlaceholderTitle"_s));
    column->addWidget(text);
    column->addStretch();
    return placeholder;
}

}  // namespace

TemplatesPage::TemplatesPage(TemplateStore& templates, UserCatalog& catalog, const CardDeck& deck, QWidget* parent)
    : Page(parent),
      templates_(templates),
      catalog_(catalog),
      deck_(deck),
      list_panel_(new TemplateListPanel),
      editor_(new TemplateEditor(catalog)),
      editor_stack_(new QStackedWidget),
      history_(templates, catalog.prices) {
    setObjectName(u"TemplatesPage"_s);
    setAttribute(Qt::WA_StyledBackground);
    // Prevents the expanded sidebar from squeezing the page in a small window. Instead, part of the page moves out of
    // view.
    setMinimumWidth(660);

    editor_stack_->addWidget(create_placeholder());
    editor_stack_->addWidget(editor_);
    // Separate widget for the editor, so that the message with the Undo button appears only below the editor and not
    // below the list of templates.
    auto* const right = new QWidget;
    right_column_ = new QVBoxLayout(right);
    right_column_->setContentsMargins(0, 0, 0, 0);
    right_column_->addWidget(editor_stack_);
    undo_line_ = new UndoLine(right, [this] {
        editor_->finish_typing();
        return history_.take_undo_confirmation();
    });
    undo_line_->installEventFilter(this);
    auto* const row = new QHBoxLayout(this);
    row->setContentsMargins(10, 10, 10, 10);
    row->setSpacing(0);
    row->addWidget(list_panel_);
    row->addWidget(right, 1);

    connect(list_panel_, &TemplateListPanel::current_changed, this, &TemplatesPage::show_current);
    connect(list_panel_->add_template_btn, &QPushButton::clicked, this, &TemplatesPage::add_new_template);
    connect(list_panel_->duplicate_template_btn, &QPushButton::clicked, this, &TemplatesPage::duplicate_template);
    connect(list_panel_->delete_template_btn, &QPushButton::clicked, this, &TemplatesPage::delete_template);
    connect(editor_, &TemplateEditor::edited, this, &TemplatesPage::store_changes);
    connect(undo_line_, &UndoLine::undo_requested, this, &TemplatesPage::undo);
    connect(&templates, &TemplateStore::about_to_reload, this, &TemplatesPage::clear_undo);
    connect(&templates, &TemplateStore::reloaded, this, &TemplatesPage::show_templates);
    connect(&templates, &TemplateStore::file_damaged, this, &TemplatesPage::show_damaged_file, Qt::QueuedConnection);
    connect(&templates, &TemplateStore::save_failed, this, &TemplatesPage::show_failed_save, Qt::QueuedConnection);
    show_templates();
    setStyleSheet(templates_style());
}

/// Updates the list of templates. Doesn't reload the editor if its template hasn't changed, so that the user can go on
/// typing.
void TemplatesPage::show_templates() {
    const SharedTemplates templates = templates_.templates();
    const QString id = current_template_id_;
    const std::optional<TemplateRecord> current = templates->find(id);
    const bool is_unchanged = current && current->json() == editor_->edited_template().record().json();
    const QSignalBlocker blocker(is_unchanged ? list_panel_ : nullptr);
    list_panel_->show_templates(*templates, id);
    update_undo_line();
}

void TemplatesPage::show_current() {
    editor_->finish_typing();
    current_template_id_ = list_panel_->current_id();
    const std::optional<TemplateRecord> record = templates_.templates()->find(current_template_id_);
    editor_stack_->setCurrentIndex(record ? 1 : 0);
    if (!record) return;
    editor_->open(*record);
    list_panel_->set_current_label(editor_->edited_template().label());
}

/// Reloads the template when the user returns to this page, because default prices may have been changed on the
/// Settings page.
void TemplatesPage::on_visited() {
    if (undo_line_->isHidden()) editor_->set_extra_bottom_margin(0);
    catalog_.retry_failed_reads();
    show_current();
}

void TemplatesPage::store_changes(const QString& description) {
    if (!templates_.templates()->contains(current_template_id_)) return;
    if (history_.change(current_template_id_, editor_->edited_template().record(), description))
        undo_line_->offer_undo(history_.message());
    update_undo_line();
    list_panel_->set_current_label(editor_->edited_template().label());
}

/// Undoes the last bulk change or deletion and shows the affected template if it exists.
void TemplatesPage::undo() {
    if (!history_.can_undo()) return;
    editor_->finish_typing();
    const QString id = history_.undo();
    const Templates& templates = *templates_.templates();
    if (id == current_template_id_)
        show_current();
    else if (templates.contains(id))
        list_panel_->make_current(id, templates);
    undo_line_->show_outcome(history_.message(), history_.next_undo());
}

/// Updates the undo line, because the template that it mentions may have been renamed.
void TemplatesPage::update_undo_line() { undo_line_->update_texts(history_.message(), history_.next_undo()); }

bool TemplatesPage::eventFilter(QObject* watched, QEvent* event) {
    const QEvent::Type type = event->type();
    if (type == QEvent::Show || type == QEvent::Hide || type == QEvent::Resize) make_room_for_undo_line();
    return Page::eventFilter(watched, event);
}

/// Reserves space below the editor for the undo line. When the line shrinks or disappears, the freed space becomes a
/// margin below the last product, so that an editor scrolled to its end doesn't move just as the user is about to
/// click.
void TemplatesPage::make_room_for_undo_line() {
    const int reserved = right_column_->contentsMargins().bottom() + editor_->extra_bottom_margin();
    const int needed = undo_line_->isHidden() ? 0 : undo_line_->height() + 8;
    editor_->set_extra_bottom_margin(std::max(reserved - needed, 0));
    right_column_->setContentsMargins(0, 0, 0, needed);
}

void TemplatesPage::clear_undo() {
    history_.forget();
    undo_line_->offer_undo({});
}

void TemplatesPage::add_new_template() {
    EditableTemplate new_template(catalog_.prices);
    new_template.name = template_names::for_new(*templates_.templates());
    const TemplateRecord record = new_template.record();
    history_.record_manual_edit();
    list_panel_->add_template(templates_.add(record), record);
    editor_->start_naming();
}

void TemplatesPage::duplicate_template() {
    editor_->finish_typing();
    const Templates& templates = *templates_.templates();
    const TemplateRecord source = templates.value(current_template_id_);
    const TemplateRecord copy = source.renamed(template_names::for_copy(source.name(), templates));
    history_.record_manual_edit();
    list_panel_->add_template(templates_.add(copy), copy);
    editor_->start_naming();
}

void TemplatesPage::delete_template() {
    const qsizetype uses = deck_.count_with_template(current_template_id_);
    QString question = u"Are you sure you want to delete '%1'?"_s.arg(editor_->edited_template().label());
    if (uses == 1) question += u"\nOne listing uses it and will need another template."_s;
    if (uses > 1) question += u"\n%1 listings use it and will need another template."_s.arg(uses);
    if (!ConfirmDialog::ask(this, u"Confirm Deletion"_s, question)) return;
    history_.remove(current_template_id_);
    list_panel_->remove_current();
    undo_line_->offer_undo(history_.message());
}

void TemplatesPage::show_damaged_file() {
    InfoDialog::show_deferred(this, u"Damaged Templates File"_s,
                              u"The templates file was changed and can no longer be read. Vantrelle will "
                              "keep using the templates that are already loaded."_s,
                              {.details = u"Nothing is lost: the damaged file is copied before it is overwritten."_s,
                               .icon_name = u"fa5s.exclamation-triangle"_s,
                               .icon_color = AppConfig::WARNING_COLOR});
}

void TemplatesPage::show_failed_save(const QString& reason) {
    InfoDialog::show_deferred(this, u"Templates Not Saved"_s,
                              u"Your latest changes could not be written to the disk."_s,
                              {.details = u"Your listings already use them. Saving will be retried automatically. "
                                          "Please check that the disk is not full.\n\nError: "_s +
                                          reason,
                               .icon_name = u"fa5s.exclamation-triangle"_s,
                               .icon_color = AppConfig::DANGER_COLOR});
}

QStringList TemplatesPage::save(CloseReason reason) {
    finish_typing(reason);
    if (templates_.save()) return {};
    return {u"Your latest changes to the templates could not be saved."_s};
}

void TemplatesPage::paintEvent(QPaintEvent* event) {
    Page::paintEvent(event);
    QPainter painter(this);
    paint_shadow(painter, list_panel_->geometry().translated(0, 5));
}
