#pragma once

#include <QObject>

class StyledComboBox;

/// Two lists for copying texts: from which language, and into which one or into all others.
class CopyLanguages : public QObject {
    Q_OBJECT

public:
    explicit CopyLanguages(int width, QObject* parent = nullptr);

    StyledComboBox* const source_combo;
    StyledComboBox* const dest_combo;

    int source() const;
    int destination() const;        ///< a language, or Card::ALL_OTHER_LANGUAGES
    void start_from(int language);  ///< into all others, until the user chooses one

signals:
    void source_changed();

private:
    void offer_destinations();
};
