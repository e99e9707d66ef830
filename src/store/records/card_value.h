#pragma once

#include "store/records/listing_texts.h"

/// One thing of a card that others can take over from it.
struct CardValue {
    enum Kind { Template, BackgroundColor, Text };

    Kind kind = Text;
    Field field = Field::Title;  ///< of a text

    QString name() const;  ///< as people call it
};
