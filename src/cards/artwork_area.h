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

/// A card's two artworks: the thumbnail with its Front and Back buttons, and the lines that describe the one shown. It
/// reads no file: the shelf does, in the background.
class ArtworkArea : public QWidget {
    Q_OBJECT

public:
    ArtworkArea(QSettings& settings, ArtworkShelf& shelf, QWidget* parent = nullptr);

    // Laid out by the card, beside this widget.
    QLabel* const image_path_label;
    QLabel* const image_info_label;

    void set_card(Card& card);  ///< shows its front, or its back when there is nothing else
    void let_go() { card_.clear(); }
    void update_display();
    bool has_warning() const;  ///< an artwork is smaller than recommended
    void look_again();         ///< the files may have changed since they were last in view

    void process_new_image(const QString& file_path);  ///< checks a file that the user chose, then takes it
    void remove_image();

    void set_background(const QString& css);
    QWidget* thumbnail() const { return thumbnail_; }

signals:
    void looked();  ///< something new is known of the card's files

private:
    void build_thumbnail();
    void upload_image();
    void on_looked(const QString& path);
    void show_side(ArtworkSide side);
    void choose_side();
    bool has_picture(ArtworkSide side) const;  ///< as far as is known
    void show_picture(const artwork::Look* look);
    void show_message(const artwork::Look* look);
    QString placeholder() const;

    QSettings& settings_;
    ArtworkShelf& shelf_;
    QPointer<Card> card_;
    InteractiveImageLabel* thumbnail_ = nullptr;
    QPushButton* const thumbnail_remove_btn_;
    std::array<QPushButton*, 2> side_buttons_{};
    std::array<std::optional<artwork::Inspection>, 2> refusals_;  ///< of files that the user has just tried
    ArtworkSide active_ = ArtworkSide::Front;
    bool is_side_chosen_ = false;  ///< by the user
};
