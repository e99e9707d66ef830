/*
 * Names a kind of value: fixed texts for template and background color, otherwise the name of
 * `field`.
 */
#include "store/records/card_value_kind.h"

using namespace Qt::StringLiterals;

QString CardValueKind::name() const {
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
