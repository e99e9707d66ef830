#pragma once

#include "store/artwork.h"
#include "widgets/clickable_label.h"

#include <QLabel>
#include <QPixmap>
#include <QPushButton>
#include <QSettings>
#include <QWidget>

#include <array>

enum class ArtworkSide { Front, Back };

/// A card's two artworks: the thumbnail with its Front and Back buttons, and the lines that describe the one shown.
/// Pictures are decoded in the background and appear when they are ready.
class ArtworkArea : public QWidget {
    Q_OBJECT

public:
    explicit ArtworkArea(QSettings& settings, QWidget* parent = nullptr);

    // Laid out by the card, beside this widget.
    QLabel* const image_path_label;
    QLabel* const image_info_label;
    QPushButton* const thumbnail_remove_btn;

    const QString& path(ArtworkSide side) const { return slot(side).path; }
    bool has_warning() const;  ///< an artwork is smaller than recommended

    /// Shows the artworks of a stored card. A file that is missing or can't be read just now keeps its path; one that
    /// is no PNG or too large is let go.
    void load(const QString& front, const QString& back);
    void process_new_image(const QString& file_path);  ///< checks a file that the user chose, then takes it
    void remove_image();

    void set_edit_mode(bool is_edit_mode);
    void set_background(const QString& css);
    void set_in_view(bool in_view);  ///< out of view, thumbnails are let go
    QWidget* thumbnail() const { return thumbnail_; }

protected:
    void showEvent(QShowEvent* event) override;

signals:
    void changed();  ///< the user changed an artwork

private:
    struct SlotState {
        QString path = {};
        QPixmap pixmap = {};
        bool warning = false;
        QString message = {};
        QString message_color = {};
        int generation = 0;  ///< an answer for an earlier file is ignored
        int awaited = -1;    ///< the generation whose picture is being made
    };

    SlotState& slot(ArtworkSide side) { return slots_[static_cast<std::size_t>(side)]; }
    const SlotState& slot(ArtworkSide side) const { return slots_[static_cast<std::size_t>(side)]; }

    void build_thumbnail();
    void build_details();
    void upload_image();
    void show_side(ArtworkSide side);
    void set_message(ArtworkSide side, const artwork::Inspection& inspection);
    void take_back(ArtworkSide side, const QString& old_path, bool old_warning, const artwork::Inspection& inspection);
    bool load_slot(ArtworkSide side, const QString& path);
    void request_thumbnail(ArtworkSide side);
    void update_display();
    QString placeholder() const;

    QSettings& settings_;
    InteractiveImageLabel* thumbnail_ = nullptr;
    std::array<QPushButton*, 2> side_buttons_{};
    std::array<SlotState, 2> slots_;
    ArtworkSide active_ = ArtworkSide::Front;
    bool is_edit_mode_ = false;
    bool is_in_view_ = true;
};
