#include "cards/artwork_area.h"

#include "foundation/app_config.h"
#include "foundation/icon_cache.h"
#include "store/list/unsent_changes.h"
#include "store/records/run_notices.h"
#include "widgets/button.h"
#include "widgets/desktop.h"
#include "widgets/focus.h"
#include "widgets/plain_tooltip.h"
#include "widgets/style_property.h"

#include <QButtonGroup>
#include <QDir>
#include <QFileInfo>
#include <QStandardPaths>
#include <QVBoxLayout>

#include <algorithm>

using namespace Qt::StringLiterals;

namespace {

constexpr auto LAST_FOLDER_KEY = "last_image_directory";
constexpr std::array SIDES{ArtworkSide::Front, ArtworkSide::Back};

std::size_t index_of(ArtworkSide side) { return static_cast<std::size_t>(side); }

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

/// Returns the message that the card shows after an image file was checked. If the format is wrong, the message names
/// the file, since the card may still show the previous image.
QString message_of(const artwork::Inspection& inspection) {
    if (inspection.wrong_format.isEmpty()) return inspection.message;
    return u"%1 is a %2 file, not a PNG. Save it as a PNG."_s.arg(QFileInfo(inspection.path).fileName(),
                                                                  inspection.wrong_format);
}

QLabel* plain_label(const QString& object_name) {
    auto* const label = new QLabel;
    label->setObjectName(object_name);
    label->setWordWrap(true);
    label->setTextFormat(Qt::PlainText);
    return label;
}

}  // namespace

ArtworkArea::ArtworkArea(QSettings& settings, ArtworkCache& artwork_cache, QWidget* parent)
    : QWidget(parent),
      image_path_label(plain_label(u"ImagePathLabel"_s)),
      image_info_label(plain_label(u"ImageInfoLabel"_s)),
      settings_(settings),
      artwork_cache_(artwork_cache),
      thumbnail_remove_btn_(make_button({.object_name = u"ThumbnailRemoveButton"_s})) {
    setObjectName(u"ThumbnailContainer"_s);
    build_thumbnail();
    connect(thumbnail_remove_btn_, &QPushButton::clicked, this, &ArtworkArea::remove_image);
    connect(&artwork_cache, &ArtworkCache::updated, this, &ArtworkArea::on_artwork_updated);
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
        QPushButton* const button = make_button({.text = side_name(side),
                                                 .object_name = u"ActionButton"_s,
                                                 .tooltip = u"Show and edit the %1 image"_s.arg(side_name(side))});
        button->setCheckable(true);
        connect(button, &QPushButton::clicked, this, [this, side] { show_side(side); });
        group->addButton(button);
        row->addWidget(button);
        side_buttons_[index_of(side)] = button;
    }
    column->addLayout(row);
    column->addWidget(thumbnail_remove_btn_, 0, Qt::AlignCenter);
    column->addStretch();
}

void ArtworkArea::set_card(Card& card) {
    card_ = &card;
    rejections_ = {};
    is_side_selected_ = false;
    select_default_side();
    update_display();
}

bool ArtworkArea::has_usable_image(ArtworkSide side) const {
    const QString& path = card_->artwork(side);
    const artwork::Details* const details = artwork_cache_.find(path);
    return !path.isEmpty() &&
           (!details || (details->exists && details->inspection.verdict != artwork::Verdict::Rejected));
}

void ArtworkArea::select_default_side() {
    if (is_side_selected_) return;
    const bool has_only_back = !has_usable_image(ArtworkSide::Front) && has_usable_image(ArtworkSide::Back);
    active_ = has_only_back ? ArtworkSide::Back : ArtworkSide::Front;
}

/// Updates the card after the ArtworkCache has read one of the card's image files. A damaged file stays assigned, since
/// the user may repair it later.
void ArtworkArea::on_artwork_updated(const QString& path) {
    if (!card_ || path.isEmpty()) return;
    if (std::ranges::none_of(SIDES, [&](ArtworkSide side) { return card_->artwork(side) == path; })) return;
    select_default_side();
    if (path == card_->artwork(ArtworkSide::Front))
        card_->set_front_fingerprint(artwork_cache_.find(path)->fingerprint);
    emit artwork_updated();
}

QStringList ArtworkArea::warnings() const {
    QStringList warnings;
    for (const ArtworkSide side : SIDES) {
        const artwork::Details* const details = artwork_cache_.find(card_->artwork(side));
        if (details && details->inspection.verdict == artwork::Verdict::TooSmall)
            warnings.append(side_name(side) + u" image: "_s + details->inspection.message);
    }
    return warnings;
}

void ArtworkArea::refresh_files() {
    if (card_)
        for (const ArtworkSide side : SIDES) artwork_cache_.refresh(card_->artwork(side));
}

void ArtworkArea::upload_image() {
    const QString start = settings_
                              .value(QLatin1StringView(LAST_FOLDER_KEY),
                                     QStandardPaths::writableLocation(QStandardPaths::PicturesLocation))
                              .toString();
    const QPointer<ArtworkArea> self(this);
    const QPointer<Card> original_card = card_;  // the card may be deleted or replaced while the dialog is open
    const QString path = desktop().open_file(
        {.parent = window(), .title = u"Select Image"_s, .start = start, .filter = u"PNG Files (*.png)"_s});
    if (!self || path.isEmpty() || !original_card || card_ != original_card) return;
    settings_.setValue(QLatin1StringView(LAST_FOLDER_KEY), QFileInfo(path).path());
    process_new_image(path);
}

void ArtworkArea::process_new_image(const QString& file_path) {
    if (!card_) return;
    const ArtworkSide side = active_;
    is_side_selected_ = true;
    artwork_cache_.assign(
        *card_, side, file_path, [area = QPointer(this), card = card_, side](const artwork::Inspection& inspection) {
            if (!area || area->card_ != card) return;
            const bool is_rejected = inspection.verdict == artwork::Verdict::Rejected;
            area->rejections_[index_of(side)] = is_rejected ? std::optional(inspection) : std::nullopt;
            area->update_display();
        });
}

void ArtworkArea::remove_image() {
    if (!card_) return;
    is_side_selected_ = true;
    rejections_[index_of(active_)].reset();
    artwork_cache_.unassign(*card_, active_);
}

void ArtworkArea::show_side(ArtworkSide side) {
    active_ = side;
    is_side_selected_ = true;
    update_display();
}

void ArtworkArea::set_background(const QString& css) {
    const QString sheet =
        AppConfig::style(
            u"QLabel { background-color: %1; border-radius: 5px; border: 2px solid transparent; color: @TEXT_COLOR; } "
            "QLabel:hover, QLabel:focus { border-color: @PRIMARY_COLOR; }")
            .arg(css);
    if (thumbnail_->styleSheet() != sheet) thumbnail_->setStyleSheet(sheet);
}

QString ArtworkArea::placeholder() const {
    return side_name(active_) +
           (card_->is_edit_mode() ? u" Image\nEdit Mode\nImage Optional"_s : u" Image\nClick or\nDrop PNG"_s);
}

void ArtworkArea::show_thumbnail(const artwork::Details* details) {
    if (card_->artwork(active_).isEmpty() || (details && !details->exists))
        thumbnail_->setText(placeholder());
    else if (!details)
        thumbnail_->setPixmap(get_cached_icon({u"fa5s.image"_s, AppConfig::SUBTLE_TEXT_COLOR}, QSize(48, 48)));
    else if (details->thumbnail.isNull())
        thumbnail_->setPixmap(
            get_cached_icon({u"fa5s.exclamation-circle"_s, AppConfig::DANGER_COLOR}, artwork::THUMBNAIL_SIZE));
    else
        thumbnail_->setPixmap(QPixmap::fromImage(details->thumbnail));
}

void ArtworkArea::show_message(const artwork::Details* details) {
    const std::optional<artwork::Inspection>& rejection = rejections_[index_of(active_)];
    QString message = u"Drop a PNG image (<= 25 MB, recommended 4500x5400)."_s;
    QString color;
    if (rejection) {
        message = message_of(*rejection);
        color = color_of(rejection->verdict);
    } else if (details && !details->exists) {
        message =
            active_ == ArtworkSide::Front ? u"Primary image path not found."_s : u"Secondary image path not found."_s;
        color = AppConfig::WARNING_COLOR;
    } else if (details) {
        message = message_of(details->inspection);
        color = color_of(details->inspection.verdict);
    } else if (!card_->artwork(active_).isEmpty()) {
        message = u"Reading the image..."_s;
    }
    if (active_ == ArtworkSide::Back && card_->has_unused_back_picture() && !rejection) {
        message += u'\n' + BACK_NOT_PRINTED;
        if (color != color_of(artwork::Verdict::Rejected)) color = AppConfig::WARNING_COLOR;
    }
    if (active_ == ArtworkSide::Front && UnsentChanges(*card_).keeps_old_front()) {
        message += u'\n' + FRONT_NOT_REPLACED;
        if (color != color_of(artwork::Verdict::Rejected)) color = AppConfig::WARNING_COLOR;
    }
    image_info_label->setText(message);
    const QString sheet = color.isEmpty() ? QString() : u"color: %1;"_s.arg(color);
    if (image_info_label->styleSheet() != sheet) image_info_label->setStyleSheet(sheet);
}

void ArtworkArea::update_display() {
    const QString& path = card_->artwork(active_);
    const artwork::Details* const details = path.isEmpty() ? nullptr : artwork_cache_.find(path);
    const QString name = side_name(active_);
    thumbnail_->setAccessibleDescription(path.isEmpty() ? u"%1 image: none. Press Space to choose a file."_s.arg(name)
                                                        : u"%1 image: %2"_s.arg(name, QFileInfo(path).fileName()));
    show_thumbnail(details);
    show_message(details);
    image_path_label->setText(path.isEmpty() ? u"No %1 image selected"_s.arg(name.toLower())
                                             : u"%1 Image: %2"_s.arg(name, QFileInfo(path).fileName()));
    set_plain_tooltip(*image_path_label, path);
    set_text_and_icon(*thumbnail_remove_btn_, u" Remove "_s + name, u"fa5s.times-circle"_s,
                      AppConfig::SUBTLE_TEXT_COLOR);
    thumbnail_remove_btn_->setToolTip(u"Remove %1 Image"_s.arg(name));
    set_visible(*thumbnail_remove_btn_, !path.isEmpty());
    for (const ArtworkSide side : SIDES) {
        QPushButton* const button = side_buttons_[index_of(side)];
        button->setChecked(side == active_);
        set_style_property(button, "active", side == active_);
    }
}
