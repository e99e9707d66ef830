#include "cards/artwork_area.h"

#include "foundation/app_config.h"
#include "foundation/background_task.h"
#include "foundation/icon_cache.h"
#include "foundation/task_pools.h"
#include "foundation/text.h"
#include "widgets/desktop.h"
#include "widgets/focus.h"
#include "widgets/look.h"

#include <QButtonGroup>
#include <QDir>
#include <QFileInfo>
#include <QStandardPaths>
#include <QVBoxLayout>

using namespace Qt::StringLiterals;

namespace {

constexpr auto LAST_FOLDER_KEY = "last_image_directory";
constexpr std::array SIDES{ArtworkSide::Front, ArtworkSide::Back};

QString side_name(ArtworkSide side) { return side == ArtworkSide::Front ? u"Front"_s : u"Back"_s; }

QString color_of(artwork::Verdict verdict) {
    switch (verdict) {
        case artwork::Verdict::Good:
            return AppConfig::SUCCESS_COLOR;
        case artwork::Verdict::TooSmall:
            return AppConfig::WARNING_COLOR;
        case artwork::Verdict::Rejected:
            break;
    }
    return AppConfig::DANGER_COLOR;
}

QLabel* plain_label(const QString& object_name) {
    auto* const label = new QLabel;
    label->setObjectName(object_name);
    label->setWordWrap(true);
    label->setTextFormat(Qt::PlainText);
    return label;
}

}  // namespace

ArtworkArea::ArtworkArea(QSettings& settings, QWidget* parent)
    : QWidget(parent),
      image_path_label(plain_label(u"ImagePathLabel"_s)),
      image_info_label(plain_label(u"ImageInfoLabel"_s)),
      thumbnail_remove_btn(new QPushButton),
      settings_(settings) {
    setObjectName(u"ThumbnailContainer"_s);
    build_thumbnail();
    build_details();
    update_display();
}

void ArtworkArea::build_thumbnail() {
    thumbnail_ = new InteractiveImageLabel;
    thumbnail_->setObjectName(u"Thumbnail"_s);
    thumbnail_->setAccessibleName(u"Artwork"_s);
    thumbnail_->setFixedSize(artwork::THUMBNAIL_SIZE);
    connect(thumbnail_, &ClickableLabel::clicked, this, &ArtworkArea::upload_image);
    connect(thumbnail_, &InteractiveImageLabel::file_dropped, this, &ArtworkArea::process_new_image);

    auto* const column = new QVBoxLayout(this);
    column->setContentsMargins(0, 0, 0, 0);
    column->setSpacing(6);
    column->addWidget(thumbnail_, 0, Qt::AlignCenter);

    auto* const row = new QHBoxLayout;
    row->setSpacing(6);
    auto* const group = new QButtonGroup(this);
    for (const ArtworkSide side : SIDES) {
        auto* const button = new QPushButton(side_name(side));
        button->setObjectName(u"ActionButton"_s);
        button->setCursor(Qt::PointingHandCursor);
        button->setCheckable(true);
        button->setToolTip(u"Show and edit the %1 image"_s.arg(side_name(side)));
        connect(button, &QPushButton::clicked, this, [this, side] { show_side(side); });
        group->addButton(button);
        row->addWidget(button);
        side_buttons_[static_cast<std::size_t>(side)] = button;
    }
    column->addLayout(row);
    column->addStretch();
}

void ArtworkArea::build_details() {
    thumbnail_remove_btn->setObjectName(u"ThumbnailRemoveButton"_s);
    thumbnail_remove_btn->setIcon(get_cached_icon(u"fa5s.times-circle"_s, AppConfig::SUBTLE_TEXT_COLOR));
    thumbnail_remove_btn->setCursor(Qt::PointingHandCursor);
    connect(thumbnail_remove_btn, &QPushButton::clicked, this, &ArtworkArea::remove_image);
}

bool ArtworkArea::has_warning() const { return slots_[0].warning || slots_[1].warning; }

void ArtworkArea::load(const QString& front, const QString& back) {
    active_ = ArtworkSide::Front;
    const bool has_front = load_slot(ArtworkSide::Front, front);
    const bool has_back = load_slot(ArtworkSide::Back, back);
    if (has_back && !has_front) active_ = ArtworkSide::Back;
    update_display();
}

/// Tells whether there is a picture to show.
bool ArtworkArea::load_slot(ArtworkSide side, const QString& path) {
    SlotState& state = slot(side);
    state = {.path = path, .generation = state.generation + 1};
    if (path.isEmpty()) return false;
    if (!QFileInfo::exists(path)) {
        state.message =
            side == ArtworkSide::Front ? u"Primary image path not found."_s : u"Secondary image path not found."_s;
        state.message_color = AppConfig::WARNING_COLOR;
        return false;
    }
    const artwork::Inspection inspection = artwork::inspect(path);
    const bool is_readable = inspection.verdict != artwork::Verdict::Rejected;
    state.path = inspection.path;
    state.warning = inspection.verdict == artwork::Verdict::TooSmall;
    set_message(side, inspection);
    if (is_readable && isVisible()) request_thumbnail(side);
    return is_readable;
}

/// A card needs no picture before it is first shown, nor while it is out of view on a page that is shown again.
void ArtworkArea::showEvent(QShowEvent* event) {
    QWidget::showEvent(event);
    if (is_in_view_) set_in_view(true);
}

void ArtworkArea::request_thumbnail(ArtworkSide side) {
    const int generation = slot(side).generation;
    if (slot(side).awaited == generation) return;
    slot(side).awaited = generation;
    run_in_background(
        pools::files(), this, [path = slot(side).path] { return artwork::thumbnail(path); },
        [this, side, generation](const QImage& image) {
            SlotState& state = slot(side);
            if (state.generation != generation) return;
            state.awaited = -1;
            if (!is_in_view_) return;
            state.pixmap = image.isNull() ? get_cached_icon({u"fa5s.exclamation-circle"_s, AppConfig::DANGER_COLOR},
                                                            artwork::THUMBNAIL_SIZE)
                                          : QPixmap::fromImage(image);
            if (side == active_) update_display();
        });
}

void ArtworkArea::upload_image() {
    const QString start = settings_
                              .value(QLatin1StringView(LAST_FOLDER_KEY),
                                     QStandardPaths::writableLocation(QStandardPaths::PicturesLocation))
                              .toString();
    const QPointer<ArtworkArea> self(this);
    const QString path = desktop().open_file(
        {.parent = this, .title = u"Select Image"_s, .start = start, .filter = u"PNG Files (*.png)"_s});
    if (!self || path.isEmpty()) return;
    settings_.setValue(QLatin1StringView(LAST_FOLDER_KEY), QFileInfo(path).path());
    process_new_image(path);
}

/// A file whose name, size and header are good counts at once, since the card may be run, saved or duplicated before
/// the picture is decoded. A refused one leaves the slot as it was, under a message that says why.
void ArtworkArea::process_new_image(const QString& file_path) {
    const ArtworkSide side = active_;
    const artwork::Inspection inspection = artwork::inspect(file_path);
    set_message(side, inspection);
    if (inspection.verdict == artwork::Verdict::Rejected) return update_display();

    SlotState& state = slot(side);
    const QString old_path = state.path;
    const bool old_warning = state.warning;
    const int generation = state.awaited = ++state.generation;
    state.path = inspection.path;
    state.pixmap = {};
    state.warning = inspection.verdict == artwork::Verdict::TooSmall;
    update_display();
    emit changed();
    run_in_background(
        pools::files(), this, [file_path] { return artwork::take_in(file_path); },
        [=, this](const artwork::Intake& intake) {
            if (slot(side).generation != generation) return;
            slot(side).awaited = -1;
            if (intake.inspection.verdict == artwork::Verdict::Rejected)
                return take_back(side, old_path, old_warning, intake.inspection);
            if (is_in_view_) slot(side).pixmap = QPixmap::fromImage(intake.thumbnail);
            update_display();
        });
}

/// The file could not be decoded after all.
void ArtworkArea::take_back(ArtworkSide side, const QString& old_path, bool old_warning,
                            const artwork::Inspection& inspection) {
    slot(side) = {.path = old_path, .warning = old_warning, .generation = slot(side).generation + 1};
    set_message(side, inspection);
    if (QFileInfo(old_path).isFile()) request_thumbnail(side);
    update_display();
    emit changed();
}

void ArtworkArea::remove_image() {
    slot(active_) = {.generation = slot(active_).generation + 1};
    update_display();
    emit changed();
}

void ArtworkArea::set_message(ArtworkSide side, const artwork::Inspection& inspection) {
    slot(side).message = inspection.message;
    slot(side).message_color = color_of(inspection.verdict);
}

void ArtworkArea::show_side(ArtworkSide side) {
    active_ = side;
    update_display();
}

void ArtworkArea::set_edit_mode(bool is_edit_mode) {
    if (is_edit_mode_ == is_edit_mode) return;
    is_edit_mode_ = is_edit_mode;
    update_display();
}

void ArtworkArea::set_background(const QString& css) {
    const QString sheet =
        AppConfig::style(
            u"background-color: %1; border-radius: 5px; border: 2px solid transparent; color: @TEXT_COLOR;")
            .arg(css);
    if (thumbnail_->styleSheet() != sheet) thumbnail_->setStyleSheet(sheet);
}

void ArtworkArea::set_in_view(bool in_view) {
    is_in_view_ = in_view;
    for (const ArtworkSide side : SIDES) {
        SlotState& state = slot(side);
        if (!in_view)
            state.pixmap = {};
        else if (state.pixmap.isNull() && QFileInfo(state.path).isFile())
            request_thumbnail(side);
    }
    if (!in_view) update_display();
}

QString ArtworkArea::placeholder() const {
    return side_name(active_) +
           (is_edit_mode_ ? u" Image\nEdit Mode\nImage Optional"_s : u" Image\nClick or\nDrop PNG"_s);
}

void ArtworkArea::update_display() {
    const SlotState& state = slot(active_);
    const QString name = side_name(active_);
    if (state.pixmap.isNull())
        thumbnail_->setText(placeholder());
    else
        thumbnail_->setPixmap(state.pixmap);

    image_path_label->setText(state.path.isEmpty() ? u"No %1 image selected"_s.arg(name.toLower())
                                                   : u"%1 Image: %2"_s.arg(name, QFileInfo(state.path).fileName()));
    image_path_label->setToolTip(text::plain_tooltip(state.path));
    image_info_label->setText(state.message.isEmpty() ? u"Drop a PNG image (<= 25 MB, recommended 4500x5400)."_s
                                                      : state.message);
    image_info_label->setStyleSheet(state.message.isEmpty() ? QString() : u"color: %1;"_s.arg(state.message_color));
    thumbnail_remove_btn->setText(u" Remove "_s + name);
    thumbnail_remove_btn->setToolTip(u"Remove %1 Image"_s.arg(name));
    // The picture comes later and goes when the card leaves the view. Neither may move the cards below.
    QSizePolicy place = thumbnail_remove_btn->sizePolicy();
    place.setRetainSizeWhenHidden(!state.path.isEmpty());
    thumbnail_remove_btn->setSizePolicy(place);
    set_visible(*thumbnail_remove_btn, !state.pixmap.isNull());
    for (const ArtworkSide side : SIDES) {
        QPushButton* const button = side_buttons_[static_cast<std::size_t>(side)];
        button->setChecked(side == active_);
        set_look(button, "active", side == active_);
    }
}
