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

QLabel* make_centered(const QString& text, const QString& look) {
    auto* const label = new QLabel(text);
    label->setObjectName(look);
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
    setMinimumWidth(660);  // in a small window the unfolded sidebar pushes the page aside and squeezes nothing

    editor_stack_->addWidget(create_placeholder());
    editor_stack_->addWidget(editor_);
    auto* const right = new QWidget;  // the buttons below the list stay free of the line
    right_column_ = new QVBoxLayout(right);
    right_column_->setContentsMargins(0, 0, 0, 0);
    right_column_->addWidget(editor_stack_);
    undo_line_ = new UndoLine(right, [this] {
        editor_->finish_typing();
        return history_.ask_first();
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
    connect(editor_, &TemplateEditor::edited, this, &TemplatesPage::keep_changes);
    connect(undo_line_, &UndoLine::undo_requested, this, &TemplatesPage::undo);
    connect(&templates, &TemplateStore::started_over, this, &TemplatesPage::end_undo);
    connect(&templates, &TemplateStore::replaced, this, &TemplatesPage::show_templates);
    connect(&templates, &TemplateStore::file_damaged, this, &TemplatesPage::tell_damaged_file, Qt::QueuedConnection);
    connect(&templates, &TemplateStore::save_failed, this, &TemplatesPage::tell_failed_save, Qt::QueuedConnection);
    show_templates();
    setStyleSheet(templates_style());
}

/// Whoever is typing in a template is not disturbed when others come to the list.
void TemplatesPage::show_templates() {
    const SharedTemplates templates = templates_.templates();
    const QString id = current_template_id_;
    const std::optional<TemplateRecord> current = templates->find(id);
    const bool is_as_shown = current && current->json() == editor_->editing().record().json();
    const QSignalBlocker undisturbed(is_as_shown ? list_panel_ : nullptr);
    list_panel_->show_templates(*templates, id);
    reword_undo_line();
}

void TemplatesPage::show_current() {
    editor_->finish_typing();
    current_template_id_ = list_panel_->current_id();
    const std::optional<TemplateRecord> record = templates_.templates()->find(current_template_id_);
    editor_stack_->setCurrentIndex(record ? 1 : 0);
    if (!record) return;
    editor_->open(*record);
    list_panel_->set_current_label(editor_->editing().label());
}

/// The prices of the Settings page may have changed: a template without a price of its own shows them.
void TemplatesPage::visited() {
    if (undo_line_->isHidden()) editor_->set_extra_bottom_margin(0);
    catalog_.retry_unread_files();
    show_current();
}

void TemplatesPage::keep_changes(const QString& what) {
    if (!templates_.templates()->contains(current_template_id_)) return;
    if (history_.change(current_template_id_, editor_->editing().record(), what))
        undo_line_->offer_undo(history_.said());
    reword_undo_line();
    list_panel_->set_current_label(editor_->editing().label());
}

/// The user sees what came back, also in a template that isn't in the editor.
void TemplatesPage::undo() {
    if (!history_.can_undo()) return;
    editor_->finish_typing();
    const QString id = history_.undo();
    const Templates& templates = *templates_.templates();
    if (id == current_template_id_)
        show_current();
    else if (templates.contains(id))
        list_panel_->make_current(id, templates);
    undo_line_->tell(history_.said(), history_.next());
}

/// It may name a template that has another name by now.
void TemplatesPage::reword_undo_line() { undo_line_->reword(history_.said(), history_.next()); }

bool TemplatesPage::eventFilter(QObject* watched, QEvent* event) {
    const QEvent::Type type = event->type();
    if (type == QEvent::Show || type == QEvent::Hide || type == QEvent::Resize) make_room_for_undo_line();
    return Page::eventFilter(watched, event);
}

/// Keeps the undo line from covering a product. When it shrinks or hides, the editor gets its space and adds as much
/// below the last product. Otherwise a list scrolled to its end would move just when the user is about to click there.
void TemplatesPage::make_room_for_undo_line() {
    const int reserved = right_column_->contentsMargins().bottom() + editor_->extra_bottom_margin();
    const int needed = undo_line_->isHidden() ? 0 : undo_line_->height() + 8;
    editor_->set_extra_bottom_margin(std::max(reserved - needed, 0));
    right_column_->setContentsMargins(0, 0, 0, needed);
}

void TemplatesPage::end_undo() {
    history_.forget();
    undo_line_->offer_undo({});
}

void TemplatesPage::add_new_template() {
    TemplateEditing fresh(catalog_.prices);
    fresh.name = template_names::for_new(*templates_.templates());
    const TemplateRecord record = fresh.record();
    history_.note_by_hand();
    list_panel_->add_template(templates_.add(record), record);
    editor_->start_naming();
}

void TemplatesPage::duplicate_template() {
    editor_->finish_typing();
    const Templates& templates = *templates_.templates();
    const TemplateRecord source = templates.value(current_template_id_);
    const TemplateRecord copy = source.renamed(template_names::for_copy(source.name(), templates));
    history_.note_by_hand();
    list_panel_->add_template(templates_.add(copy), copy);
}

void TemplatesPage::delete_template() {
    const qsizetype uses = deck_.count_with_template(current_template_id_);
    QString question = u"Are you sure you want to delete '%1'?"_s.arg(editor_->editing().label());
    if (uses == 1) question += u"\nOne listing uses it and will need another template."_s;
    if (uses > 1) question += u"\n%1 listings use it and will need another template."_s.arg(uses);
    if (!ConfirmDialog::ask(this, u"Confirm Deletion"_s, question)) return;
    history_.remove(current_template_id_);
    list_panel_->remove_current();
    undo_line_->offer_undo(history_.said());
}

void TemplatesPage::tell_damaged_file() {
    InfoDialog::announce(this, u"Damaged Templates File"_s,
                         u"The templates file was changed and can no longer be read. You go on with the templates "
                         "as they were."_s,
                         {.details = u"Nothing is lost: before the file is written anew, it is copied beside itself."_s,
                          .icon_name = u"fa5s.exclamation-triangle"_s,
                          .icon_color = AppConfig::WARNING_COLOR});
}

void TemplatesPage::tell_failed_save(const QString& reason) {
    InfoDialog::announce(this, u"Templates Not Saved"_s, u"Your latest changes could not be written to the disk."_s,
                         {.details = u"They count for your listings and are written with the next save that works. "
                                     "Please check that the disk is not full.\n\nError: "_s +
                                     reason,
                          .icon_name = u"fa5s.exclamation-triangle"_s,
                          .icon_color = AppConfig::DANGER_COLOR});
}

QStringList TemplatesPage::save(Ending ending) {
    finish_typing(ending);
    if (templates_.save()) return {};
    return {u"Your latest changes to the templates could not be saved."_s};
}

void TemplatesPage::paintEvent(QPaintEvent* event) {
    Page::paintEvent(event);
    QPainter painter(this);
    paint_shadow(painter, list_panel_->geometry().translated(0, 5));
}
