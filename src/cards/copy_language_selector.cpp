#include "cards/copy_language_selector.h"

#include "catalog/languages.h"
#include "store/list/card.h"
#include "widgets/styled_combo_box.h"

using namespace Qt::StringLiterals;

CopyLanguageSelector::CopyLanguageSelector(int width, QObject* parent)
    : QObject(parent), source_combo(new StyledComboBox(width)), dest_combo(new StyledComboBox(width)) {
    source_combo->setAccessibleName(u"Copy From"_s);
    dest_combo->setAccessibleName(u"To"_s);
    for (const auto& [code, name] : languages::LANGUAGES_MAPPING()) source_combo->addItem(name);
    update_destinations();
    connect(source_combo, &QComboBox::currentIndexChanged, this, [this] {
        update_destinations();
        emit source_changed();
    });
}

int CopyLanguageSelector::source() const { return source_combo->currentIndex(); }

int CopyLanguageSelector::destination() const { return dest_combo->currentData().toInt(); }

void CopyLanguageSelector::start_from(int language) {
    source_combo->setCurrentIndex(language);
    dest_combo->setCurrentIndex(0);
}

void CopyLanguageSelector::update_destinations() {
    dest_combo->clear();
    dest_combo->addItem(u"All Other Languages"_s, Card::ALL_OTHER_LANGUAGES);
    dest_combo->insertSeparator(1);
    for (int language = 0; language < LANGUAGE_COUNT; ++language)
        if (language != source()) dest_combo->addItem(source_combo->itemText(language), language);
}
