#pragma once

#include "store/list/artwork_cache.h"
#include "widgets/clickable_label.h"

#include <QLabel>
#include <QPointer>
#include <QPushButton>
#include <QSettings>
#include <QWidget>

#include <array>
#include <optional>

/// Front and back artwork of a card: a thumbnail with buttons for the two sides, and labels that describe the visible
/// side. The ArtworkCache reads the files in the background.
class ArtworkArea : public QWidget {
    Q_OBJECT

public:
    ArtworkArea(QSettings& settings, ArtworkCache& artwork_cache, QWidget* parent = nullptr);

    // Labels that describe the visible side, to be placed beside this widget.
    QLabel* const image_path_label;
    QLabel* const image_info_label;

    void set_card(Card& card);  ///< shows the card's front, or its back if only the back has a usable image
    void clear_card() { card_.clear(); }
    void update_display();
    QStringList warnings() const;  ///< one for each artwork that is smaller than recommended
    void refresh_files();          ///< reads the image files, even cached ones, which may have changed

    void process_new_image(const QString& file_path);  ///< assigns a file to the visible side, or shows an error
    void remove_image();

    void set_background(const QString& css);
    QWidget* thumbnail() const { return thumbnail_; }

signals:
    void artwork_updated();  ///< emitted when the ArtworkCache has read one of the card's image files

private:
    void build_thumbnail();
    void upload_image();
    void on_artwork_updated(const QString& path);
    void show_side(ArtworkSide side);
    void select_default_side();
    bool has_usable_image(ArtworkSide side) const;  ///< whether the side's image was accepted or hasn't been read yet
    void show_thumbnail(const artwork::Details* details);
    void show_message(const artwork::Details* details);
    QString placeholder() const;

    QSettings& settings_;
    ArtworkCache& artwork_cache_;
    QPointer<Card> card_;
    InteractiveImageLabel* thumbnail_ = nullptr;
    QPushButton* const thumbnail_remove_btn_;
    std::array<QPushButton*, 2> side_buttons_{};
    /// For front and back, why the last chosen file was rejected; std::nullopt if it was accepted or there is none.
    std::array<std::optional<artwork::Inspection>, 2> rejections_;
    ArtworkSide active_ = ArtworkSide::Front;
    bool is_side_selected_ = false;  ///< whether the user has selected a side or changed an image, which fixes the side
};
