#pragma once

#include <QObject>

class StyledComboBox;

/// Pair of drop-down lists for copying texts from one language to another, or to all others.
class CopyLanguageSelector : public QObject {
    Q_OBJECT

public:
    explicit CopyLanguageSelector(int width, QObject* parent = nullptr);

    StyledComboBox* const source_combo;
    StyledComboBox* const dest_combo;

    int source() const;
    int destination() const;        ///< language index, or Card::ALL_OTHER_LANGUAGES
    void start_from(int language);  ///< selects `language` as the source and all other languages as destinations

signals:
    void source_changed();

private:
    void update_destinations();
};
