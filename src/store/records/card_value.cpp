/*
 * Returns fixed names for the template and the background color, and the field's name for a text.
 */
#include "store/records/card_value.h"

using namespace Qt::StringLiterals;

QString CardValue::name() const {
    switch (kind) {
        case Template:
            return u"Template"_s;
        case BackgroundColor:
            return u"Background Color"_s;
        case Text:
            break;
    }
    return field_name(field);
}
