#pragma once

#include "cards/card_widget.h"
#include "store/card_saver.h"
#include "uploader/card_updates.h"

#include <QList>
#include <QPointer>
#include <QScrollArea>
#include <QSet>
#include <QTimer>

class CardHost;
class CardColumn;

/// The cards in their order. It makes, numbers, duplicates and removes them, keeps the store in step, and tells cards
/// when they come into view. It asks nothing and shows no dialog.
class CardList : public QScrollArea {
    Q_OBJECT

public:
    CardList(CardHost& host, QSettings& settings, CardSaver& saver, QWidget* parent = nullptr);

    const QList<CardWidget*>& get_all_cards() const;  ///< top to bottom, hidden ones included
    QList<CardWidget*> get_selected_cards() const;
    bool has_card(const QString& card_id) const { return ids_.contains(card_id); }
    QList<CardWidget*> get_visible_cards() const;  ///< those that are shown now

    CardWidget* add_new_card(int position = -1, const CardRecord& record = {});  ///< -1: at the end
    void start_new_card();                          ///< at the top, with the cursor in its first text
    void duplicate_card(const CardWidget& source);  ///< right below its source
    void open_card(CardWidget* card);               ///< and brings it into view
    void append_stored_card(const QString& card_id, const CardRecord& record);  ///< renumber when all are there
    void remove_cards(const QList<CardWidget*>& cards);
    void renumber_cards();

    void select_all_cards(bool selected);  ///< of the visible ones
    void expand_all_cards(bool expanded);
    void set_templates(SharedTemplates templates);
    void set_screenshot_mode(bool enabled);
    void refresh_thumbnail_default_color();

    int save_all_cards();        ///< gives how many could not be written
    void write_pending_saves();  ///< of cards that were about to save; before the store closes

signals:
    void card_added(CardWidget* card);           ///< to be connected
    void card_about_to_leave(CardWidget* card);  ///< it still stands in the list
    void changed();  ///< cards, their selection or expansion; once for all changes of one turn of the event loop

protected:
    void resizeEvent(QResizeEvent* event) override;

private:
    CardWidget* create_card_widget(const QString& card_id, const CardRecord& record);
    void arrange();
    void scroll_to(const CardWidget& card);
    void update_visible_cards();
    QString unused_id() const;

    CardHost& host_;
    QSettings& settings_;
    CardSaver& saver_;
    SharedTemplates templates_;
    bool is_screenshot_mode_active_ = false;
    bool is_arranging_ = false;
    CardColumn* column_ = nullptr;
    CardUpdates deletions_;  ///< hundreds of cards at once would hold up the window
    QSet<QString> ids_;
    QSet<QString> visible_cards_;     ///< by id: a new card can get a dead one's address
    QTimer visibility_update_timer_;  ///< lets a scroll gesture settle
    QTimer arrange_timer_;
    QTimer change_timer_;
};
