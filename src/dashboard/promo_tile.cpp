/*
 * Shows one promotion at a time and rebuilds the tile's content for the next. show_promo() clears
 * the old content, hides the tile if there is nothing to show, and otherwise adds the parts that
 * the JSON contains. An image is downloaded and decoded in the background, then kept in picture_,
 * from which fit_picture() derives the displayed size after loading and after a resize. clear()
 * ties this together: it stops the download and resets the widget pointers and the picture as one
 * step.
 */
#include "dashboard/promo_tile.h"

#include "foundation/background_task.h"
#include "foundation/task_pools.h"
#include "foundation/text.h"
#include "services/promotions.h"
#include "widgets/button.h"
#include "widgets/desktop.h"

#include <QBuffer>
#include <QImageReader>
#include <QLabel>
#include <QPushButton>
#include <QUrl>
#include <QVBoxLayout>

#include <utility>

using namespace Qt::StringLiterals;

namespace {

constexpr QSize IMAGE_SIZE(250, 120);
constexpr int MARGIN = 20;
constexpr qint64 MAX_PIXELS = 10'000'000;

/// Returns the string stored under `key`, or a null string if it is missing, empty or of another type.
QString text_of(const Json& record, const char* key) {
    // Promotions come from a server, so a record may be any JSON value. This check lets callers
    // pass one on unexamined.
    if (!record.is_object()) return {};
    const auto value = record.find(key);
    const QString text = value == record.end() ? QString() : json::to_text(*value);
    return text.isEmpty() ? QString() : text;
}

/// Decodes and scales an image. Checks the size first: a small file can contain an image that would need gigabytes of
/// memory.
QImage decode(QByteArray bytes, QSize bounds) {
    QBuffer buffer(&bytes);
    QImageReader reader(&buffer);
    const QSize size = reader.size();
    // The size is also empty if the reader can't tell it in advance, and such an image is rejected
    // as well. The product is computed in 64 bits, because 50,000 x 50,000 pixels would overflow
    // an int.
    if (size.isEmpty() || qint64{size.width()} * size.height() > MAX_PIXELS) return {};
    const QImage picture = reader.read();
    // Fits the image into the bounds in either direction, so small images are enlarged. With
    // bounds of 250 x 120, 1000 x 400 becomes 250 x 100, and 50 x 24 becomes 250 x 120.
    return picture.isNull() ? picture : picture.scaled(bounds, Qt::KeepAspectRatio, Qt::SmoothTransformation);
}

QPushButton* make_link(const Json& button) {
    const QString caption = button.contains("label") ? text_of(button, "label") : u"Click Here"_s;
    QPushButton* const link =
        make_button({.text = caption, .object_name = u"PrimaryActionButton"_s, .ignores_double_click = true});
    link->setFixedHeight(45);
    link->setSizePolicy(QSizePolicy::Maximum, QSizePolicy::Fixed);
    const QUrl address(text_of(button, "url"));
    // If the address fails this check, the button still appears, but a click on it opens nothing.
    if (text::is_web_address(address))
        QObject::connect(link, &QPushButton::clicked, link, [address] { desktop().open_link(address); });
    return link;
}

}  // namespace

PromoTile::PromoTile(QWidget* parent) : ClickableFrame(parent) {
    setObjectName(u"PromoBlock"_s);
    auto* const layout = new QVBoxLayout(this);
    layout->setContentsMargins(MARGIN, MARGIN, MARGIN, MARGIN);
}

// Destroying a stop_source doesn't request a stop, so clear() has to do it. It also deletes the
// label, which receives the download, while the members of this class still exist.
PromoTile::~PromoTile() { clear(); }

void PromoTile::clear() {
    picture_request_.request_stop();
    delete std::exchange(content_, nullptr);
    // The label was a child of content_ and is gone now. picture_ has to be reset with it:
    // fit_picture() takes a non-null picture as proof that image_ is valid.
    image_ = nullptr;
    picture_ = QPixmap();
}

void PromoTile::show_promo(const Json& promo) {
    clear();
    const QString text = text_of(promo, "text");
    const QString image = text_of(promo, "image_url");
    const bool has_button =
        promo.is_object() && promo.contains("button") && promo["button"].is_object() && !promo["button"].empty();
    setVisible(!text.isNull() || !image.isNull() || has_button);  // without content, the tile would be an empty frame
    // isHidden() reflects the call above even if a parent is hidden. isVisible() would be false
    // then, and the tile would stay without content.
    if (isHidden()) return;

    // A single parent for all parts of the promotion lets clear() remove them with one delete.
    content_ = new QWidget;
    layout()->addWidget(content_);
    auto* const column = new QVBoxLayout(content_);
    column->setContentsMargins(0, 0, 0, 0);
    column->setSpacing(15);
    // Together with the stretch at the end, this centers the content vertically if another tile
    // makes the row higher.
    column->addStretch();
    if (!text.isNull()) {
        auto* const headline = new QLabel(text);
        headline->setTextFormat(Qt::PlainText);  // HTML from the promotion server could load local files
        QFont font;
        font.setPointSize(14);
        font.setBold(true);
        headline->setFont(font);
        headline->setStyleSheet(u"color: orange; background-color: transparent;"_s);
        headline->setWordWrap(true);
        headline->setAlignment(Qt::AlignCenter);
        column->addWidget(headline);
    }
    if (!image.isNull()) add_image(*column, image);
    if (has_button) column->addWidget(make_link(promo["button"]), 0, Qt::AlignHCenter);
    column->addStretch();
}

void PromoTile::add_image(QVBoxLayout& column, const QString& address) {
    image_ = new QLabel(u"Loading image..."_s);
    image_->setAlignment(Qt::AlignCenter);
    image_->setStyleSheet(u"color: gray; font-size: 10pt; padding: 0px;"_s);
    image_->setMinimumHeight(40);
    column.addWidget(image_);
    const QUrl url(address);
    if (!text::is_web_address(url)) {
        image_->setText(u"Image error"_s);
        return;
    }
    // The image label receives the download. If another promotion replaces this one in the meantime, the label is
    // deleted and the download is ignored.
    picture_request_ = run_in_background(
        pools::files(), image_,
        [url, size = IMAGE_SIZE * devicePixelRatio()](const TaskControl& control) {
            const QByteArray bytes = promotions::fetch_picture(url, control.stop);
            return bytes.isNull() ? std::nullopt : std::optional(decode(bytes, size));
        },
        [this](const std::optional<QImage>& picture) { show_picture(picture); });
}

void PromoTile::show_picture(const std::optional<QImage>& picture) {
    if (!picture || picture->isNull()) {
        image_->setText(picture ? u"Image failed to load"_s : u"Image error"_s);
        return;
    }
    picture_ = QPixmap::fromImage(*picture);
    // Must come before fit_picture(), which reads the ratio. It makes a picture of 500 device
    // pixels take up 250 layout pixels at a ratio of 2.
    picture_.setDevicePixelRatio(devicePixelRatio());
    image_->setMinimumWidth(1);  // otherwise, the image would keep the tile from shrinking
    fit_picture();
}

void PromoTile::resizeEvent(QResizeEvent* event) {
    ClickableFrame::resizeEvent(event);
    fit_picture();
}

void PromoTile::fit_picture() {
    if (picture_.isNull()) return;
    // A tile that isn't visible may not have its final width yet, so the full image width is
    // assumed.
    const qreal available_width = isVisible() ? contentsRect().width() - 2 * MARGIN : IMAGE_SIZE.width();
    const qreal pixel_ratio = picture_.devicePixelRatio();
    // Scales from picture_ and not from the displayed pixmap, so repeated resizing doesn't blur
    // the image. If 180 layout pixels are available for a picture of 500 device pixels at a ratio
    // of 2, then 180 < 250, and it is scaled to 360 device pixels. A picture that fits is never
    // enlarged.
    image_->setPixmap(available_width < picture_.width() / pixel_ratio
                          ? picture_.scaledToWidth(int(available_width * pixel_ratio), Qt::SmoothTransformation)
                          : picture_);
}
