#include "catalog/languages.h"

#include "catalog/product_data.h"

using namespace Qt::StringLiterals;

namespace languages {

const OrderedMap<QString>& LANGUAGES_MAPPING() {
    static const OrderedMap<QString> languages{
        {u"en"_s, u"English"_s}, {u"de"_s, u"German"_s},  {u"fr"_s, u"French"_s},
        {u"it"_s, u"Italian"_s}, {u"es"_s, u"Spanish"_s}, {u"ja"_s, u"Japanese"_s},
    };
    return languages;
}

QString language_for_market(QStringView code) {
    return ProductData::ALL_MARKETS().value(code == u"GB" ? QStringView(u"UK") : code).language;
}

}  // namespace languages
