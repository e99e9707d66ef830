/*
 * Lets the user enter, verify, store and delete a Gemini API key and choose the translation model.
 * Verifying a key also yields the list of models, which is stored in the settings so that
 * show_stored() can fill the combo box later without another request. Each selection passes
 * through on_model_selection_changed(), which saves it at once, whether it was made by the user or
 * by populate_model_combobox().
 */
#include "settings/gemini_block.h"

#include "services/key_checks.h"
#include "services/service_settings.h"
#include "widgets/wheel.h"

#include <QAbstractItemView>
#include <QComboBox>
#include <QHBoxLayout>
#include <QLabel>
#include <QLineEdit>
#include <QPushButton>
#include <QSignalBlocker>
#include <QStyledItemDelegate>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

namespace {

constexpr int LIST_MARGIN = 20;  // width of the frame and scroll bar of the drop-down list

}  // namespace

// create_model_row() configures model_combo_, so that member must be initialized before
// model_row_. The block starts in edit mode, with the model row hidden.
GeminiBlock::GeminiBlock(QSettings& settings, ServiceKeys& keys)
    : KeyBlock(settings, keys, {u"fa5s.key"_s, u"Gemini API Configuration"_s}, QSize(430, 180), new StatusLine),
      key_(add_field(u"API Key:"_s, new SecretField(u"Gemini API Key"_s, u"Paste your Gemini API Key here..."_s))),
      model_combo_(new QComboBox),
      model_row_(create_model_row()) {
    rows()->addWidget(model_row_);
    add_button_row();
    show_mode(true);
}

QWidget* GeminiBlock::create_model_row() {
    model_combo_->setObjectName(u"ModelCombo"_s);
    model_combo_->setAccessibleName(u"Translation Model"_s);
    model_combo_->setSizeAdjustPolicy(QComboBox::AdjustToContents);
    model_combo_->setMinimumWidth(180);
    model_combo_->setCursor(Qt::PointingHandCursor);
    // Replaces the combo box's default delegate, which ignores the row height in the style sheet.
    model_combo_->setItemDelegate(new QStyledItemDelegate(model_combo_));
    // Without this, scrolling the page with the pointer over the combo box could change the model,
    // which would be saved immediately.
    ignore_wheel(model_combo_);
    connect(model_combo_, &QComboBox::currentTextChanged, this, &GeminiBlock::on_model_selection_changed);

    auto* const widget = new QWidget;
    auto* const row = new QHBoxLayout(widget);
    row->setContentsMargins(0, 0, 0, 0);
    row->setSpacing(8);
    row->addWidget(make_caption(u"Translation Model:"_s));
    row->addWidget(model_combo_);
    row->addStretch();
    return widget;
}

void GeminiBlock::show_stored() {
    const SecretState state = keys_.state(ServiceKey::Gemini);
    if (state != SecretState::Ok) {
        show_mode(true);
        if (state == SecretState::Unreadable) show_unreadable(u"key"_s);
        return;
    }
    set_view_mode();
    const QStringList models = AVAILABLE_MODELS.read(settings_);
    // An empty list would only clear the combo box, so it is skipped.
    if (!models.isEmpty()) populate_model_combobox(models);
}

void GeminiBlock::set_view_mode() {
    key_->display()->setText(mask_api_key(keys_.read(ServiceKey::Gemini)));
    show_mode(false);
}

void GeminiBlock::set_edit_mode() {
    key_->fill(keys_.read(ServiceKey::Gemini));  // the user can save the stored key again to update the list of models
    show_mode(true);
}

void GeminiBlock::show_mode(bool editing) {
    show_fields(editing);
    model_row_->setVisible(!editing);
}

void GeminiBlock::save() {
    const QString key = key_->trim_text();
    if (key.isEmpty()) {
        // Ends a check of an earlier key first, so that its result can't arrive after this error
        // and contradict it.
        abandon_check();
        show_input_error(u"API key cannot be empty."_s, key_);
        return;
    }
    check(
        u"Verifying key..."_s, [key] { return key_checks::check_gemini_key(key); },
        [this, key](const TaskResult<QStringList>& models) { on_validation_complete(key, models); });
}

// If the check failed, this returns before writing anything, so a key and models stored earlier
// stay in place, and the rejected key goes back into the field.
void GeminiBlock::on_validation_complete(const QString& key, const TaskResult<QStringList>& models) {
    if (!models) {
        key_->restore_input(key);
        show_mode(true);
        show_input_error(models.error().message, key_, 5s);
        return;
    }
    key_->fill(key);
    // If the key can't be stored, the model list isn't saved either, so the settings don't end up
    // with models for a key that was never kept.
    if (!store_key(ServiceKey::Gemini, key)) return;
    AVAILABLE_MODELS.write(settings_, *models);
    populate_model_combobox(*models);
    set_view_mode();
    save_and_report(u"✓ Key is valid!"_s, 5s);
}

// Replaces the list and selects the stored model, else the default model, else the first one. If
// the stored model is C, the default is B and the list holds A and B, then C isn't found and B is
// selected.
void GeminiBlock::populate_model_combobox(const QStringList& models) {
    {
        // Adding items to an empty combo box selects the first one. With signals on, that would
        // overwrite the stored model before the loop below has read it.
        const QSignalBlocker blocker(model_combo_);
        model_combo_->clear();
        model_combo_->addItems(models);
        for (const QString& model : {GEMINI_MODEL.read(settings_), QString(DEFAULT_GEMINI_MODEL), models.value(0)}) {
            // findText() returns -1 for a missing model, which clears the selection, and the loop
            // goes on. With an empty list, nothing is ever selected.
            model_combo_->setCurrentIndex(model_combo_->findText(model));
            if (model_combo_->currentIndex() >= 0) break;
        }
    }
    // Makes the drop-down list wider than the combo box if a model name needs the space.
    model_combo_->view()->setMinimumWidth(model_combo_->view()->sizeHintForColumn(0) + LIST_MARGIN);
    // Makes up for the blocked signals: sets the tooltip and saves the model if the choice differs
    // from the stored one.
    on_model_selection_changed(model_combo_->currentText());
}

void GeminiBlock::on_model_selection_changed(const QString& model) {
    model_combo_->setToolTip(model);
    // The text is empty when the combo box has been cleared, which must not erase the stored
    // model. An unchanged model needs no write.
    if (model.isEmpty() || model == GEMINI_MODEL.read(settings_)) return;
    GEMINI_MODEL.write(settings_, model);
    write_settings(settings_);
}

void GeminiBlock::forget_stored() {
    abandon_check();
    keys_.forget(ServiceKey::Gemini);
    for (const char* const key : {AVAILABLE_MODELS.key, GEMINI_MODEL.key}) settings_.remove(QString::fromLatin1(key));
    key_->input()->clear();
    // Emits a change to an empty text, which on_model_selection_changed() ignores, so the model
    // setting removed above isn't written again.
    model_combo_->clear();
    show_mode(true);
    save_and_report({}, 5s);
}
