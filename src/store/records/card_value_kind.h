#pragma once

#include "store/records/listing_texts.h"

/// Kind of value that can be copied from one card to others.
struct CardValueKind {
    enum Kind { Template, BackgroundColor, Text };

    Kind kind = Text;
    Field field = Field::Title;  ///< used only if the kind is Text

    QString name() const;  ///< name in the interface, such as "Background Color"
};
