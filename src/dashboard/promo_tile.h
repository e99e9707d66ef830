#pragma once

#include "foundation/json.h"
#include "widgets/clickable_frame.h"

#include <QPixmap>

#include <optional>
#include <stop_token>

class QLabel;
class QVBoxLayout;

/// One promotion: a headline, a picture that comes later, and a button that opens an address. A click anywhere is one
/// on the button.
class PromoTile : public ClickableFrame {
    Q_OBJECT

public:
    explicit PromoTile(QWidget* parent = nullptr);
    ~PromoTile() override;

    void show_promo(const Json& promo);  ///< in place of what it showed; hides when it makes no sense

protected:
    void resizeEvent(QResizeEvent* event) override;

private:
    void clear();
    void add_image(QVBoxLayout& column, const QString& address);
    void show_picture(const std::optional<QImage>& picture);  ///< none: it could not be fetched
    void fit_picture();

    QWidget* content_ = nullptr;
    QLabel* image_ = nullptr;
    QPixmap picture_;  ///< as large as a tile may show it
    std::stop_source picture_request_{std::nostopstate};
};
