#pragma once

#include "foundation/json.h"
#include "widgets/clickable_frame.h"

#include <QPixmap>

#include <optional>
#include <stop_token>

class QLabel;
class QVBoxLayout;

/// Tile that shows one promotion, which may have a headline, an image and a button that opens a web address. A click
/// anywhere on the tile counts as a click on the button.
class PromoTile : public ClickableFrame {
    Q_OBJECT

public:
    explicit PromoTile(QWidget* parent = nullptr);
    ~PromoTile() override;

    void show_promo(const Json& promo);  ///< replaces the current promotion; hides the tile if `promo` has no content

protected:
    void resizeEvent(QResizeEvent* event) override;

private:
    void clear();
    void add_image(QVBoxLayout& column, const QString& address);
    /// Shows the downloaded image or an error message. `picture` is `std::nullopt` if the download failed, and a null
    /// image if the data is invalid or the image too large.
    void show_picture(const std::optional<QImage>& picture);
    void fit_picture();

    QWidget* content_ = nullptr;
    QLabel* image_ = nullptr;
    QPixmap picture_;  ///< image in the largest size that a tile can show
    std::stop_source picture_request_{std::nostopstate};
};
