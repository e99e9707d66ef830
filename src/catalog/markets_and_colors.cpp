#include "catalog/product_data.h"

using namespace Qt::StringLiterals;

const OrderedMap<Market>& ProductData::ALL_MARKETS() {
    static const OrderedMap<Market> markets{
        {u"US"_s, {u"$"_s, u"United States"_s, u".com"_s, u"en"_s}},
        {u"UK"_s, {u"£"_s, u"United Kingdom"_s, u".co.uk"_s, u"en"_s}},
        {u"DE"_s, {u"€"_s, u"Germany"_s, u".de"_s, u"de"_s}},
        {u"FR"_s, {u"€"_s, u"France"_s, u".fr"_s, u"fr"_s}},
        {u"IT"_s, {u"€"_s, u"Italy"_s, u".it"_s, u"it"_s}},
        {u"ES"_s, {u"€"_s, u"Spain"_s, u".es"_s, u"es"_s}},
        {u"JP"_s, {u"¥"_s, u"Japan"_s, u".co.jp"_s, u"ja"_s}},
    };
    return markets;
}

const OrderedMap<QStringList>& ProductData::ALL_COLORS() {
    static const OrderedMap<QStringList> colors{
        {u"Asphalt"_s, {u"#3d3c3a"_s}},
        {u"Baby Blue"_s, {u"#8cadd4"_s}},
        {u"Black"_s, {u"#000000"_s}},
        {u"Brown"_s, {u"#4e352a"_s}},
        {u"Cranberry"_s, {u"#6a1e31"_s}},
        {u"Dark Heather"_s, {u"#4f4f4f"_s}},
        {u"Grass"_s, {u"#537b35"_s}},
        {u"Heather Blue"_s, {u"#697a8e"_s}},
        {u"Heather Grey"_s, {u"#a6a6a6"_s}},
        {u"Kelly Green"_s, {u"#007a3d"_s}},
        {u"Lemon"_s, {u"#f2e463"_s}},
        {u"Navy"_s, {u"#1a2b4a"_s}},
        {u"Olive"_s, {u"#5e5d3b"_s}},
        {u"Orange"_s, {u"#f36f21"_s}},
        {u"Pink"_s, {u"#ea9fc7"_s}},
        {u"Purple"_s, {u"#53337a"_s}},
        {u"Red"_s, {u"#c1272d"_s}},
        {u"Royal"_s, {u"#00539b"_s}},
        {u"Silver"_s, {u"#b2b2b2"_s}},
        {u"Slate"_s, {u"#596778"_s}},
        {u"White"_s, {u"#ffffff"_s}},
        {u"Dark Green"_s, {u"#00441b"_s}},
        {u"Burgundy"_s, {u"#611a34"_s}},
        {u"Golden Yellow"_s, {u"#ffb81c"_s}},
        {u"Purple Heather"_s, {u"#6a5c7f"_s}},
        {u"Red Heather"_s, {u"#9d4f59"_s}},
        {u"Olive Heather"_s, {u"#74785c"_s}},
        {u"Pink Heather"_s, {u"#d4a9b5"_s}},
        {u"Sapphire"_s, {u"#0064a4"_s}},
        {u"Forest Green"_s, {u"#22392e"_s}},
        {u"Beige"_s, {u"#f5f0d6"_s}},
        {u"Grey"_s, {u"#808080"_s}},
        {u"Mauve"_s, {u"#b784a7"_s}},
        {u"Storm"_s, {u"#6e7f8d"_s}},
        {u"Tan"_s, {u"#d2b48c"_s}},
        {u"Forest"_s, {u"#1b4d3e"_s}},
        {u"Neon Pink"_s, {u"#FF007F"_s}},
        {u"Ivory"_s, {u"#FFFFF0"_s}},
        {u"Light Beige"_s, {u"#f9ecd3"_s}},
        {u"Light Pink"_s, {u"#FFB6C1"_s}},
        {u"Light Purple"_s, {u"#C8A2C8"_s}},
        {u"Mint Green"_s, {u"#98FF98"_s}},
        {u"Deep Blue"_s, {u"#1434A4"_s}},
        {u"Plum"_s, {u"#8E4585"_s}},
        {u"Dark Grey"_s, {u"#555555"_s}},
        {u"Raspberry Red"_s, {u"#C72C48"_s}},
        {u"Navy Blue"_s, {u"#1a2b4a"_s}},
        {u"Asphalt Grey"_s, {u"#565656"_s}},
        {u"Blue Tie Dye"_s, {u"#1E3A8A"_s, u"#FFFFFF"_s}},
        {u"Grey Tie Dye"_s, {u"#808080"_s, u"#FFFFFF"_s}},
        {u"Purple Tie Dye"_s, {u"#8E4585"_s, u"#FFFFFF"_s}},
        {u"Black Athletic Heather"_s, {u"#000000"_s, u"#D0D0D0"_s}},
        {u"Black White"_s, {u"#000000"_s, u"#FFFFFF"_s}},
        {u"Dark Heather White"_s, {u"#4f4f4f"_s, u"#FFFFFF"_s}},
        {u"Navy Athletic Heather"_s, {u"#1a2b4a"_s, u"#D0D0D0"_s}},
        {u"Navy White"_s, {u"#1a2b4a"_s, u"#FFFFFF"_s}},
        {u"Red White"_s, {u"#c1272d"_s, u"#FFFFFF"_s}},
        {u"Royal Blue White"_s, {u"#00539b"_s, u"#FFFFFF"_s}},
        {u"Sage Green"_s, {u"#879974"_s}},
        {u"Bright Pink"_s, {u"#FF69B4"_s}},
        {u"Dusty Blue"_s, {u"#6e8b9d"_s}},
        {u"Brushed Steel"_s, {u"#696969"_s, u"#A9A9A9"_s}},
        {u"Blue White"_s, {u"#1E90FF"_s, u"#FFFFFF"_s}},
        {u"Blue/White"_s, {u"#1E90FF"_s, u"#FFFFFF"_s}},
        {u"Orange White"_s, {u"#FF8C00"_s, u"#FFFFFF"_s}},
        {u"Orange/White"_s, {u"#FF8C00"_s, u"#FFFFFF"_s}},
        {u"Pink White"_s, {u"#FF69B4"_s, u"#FFFFFF"_s}},
        {u"Pink/White"_s, {u"#FF69B4"_s, u"#FFFFFF"_s}},
        {u"Red/White"_s, {u"#c1272d"_s, u"#FFFFFF"_s}},
        {u"Yellow White"_s, {u"#FFD700"_s, u"#FFFFFF"_s}},
        {u"Yellow/White"_s, {u"#FFD700"_s, u"#FFFFFF"_s}},
    };
    return colors;
}

const QStringList& ProductData::LIGHT_COLORS() {
    static const QStringList colors{
        u"Black"_s,         u"Baby Blue"_s,    u"Heather Grey"_s, u"Lemon"_s, u"Pink"_s,  u"Silver"_s, u"White"_s,
        u"Golden Yellow"_s, u"Pink Heather"_s, u"Beige"_s,        u"Grey"_s,  u"Mauve"_s, u"Tan"_s};
    return colors;
}

const QStringList& ProductData::DARK_COLORS() {
    static const QStringList colors{
        u"Pink Heather"_s,   u"Asphalt"_s,      u"Black"_s,         u"Brown"_s,    u"Cranberry"_s,    u"Dark Heather"_s,
        u"Grass"_s,          u"Heather Blue"_s, u"Kelly Green"_s,   u"Navy"_s,     u"Olive"_s,        u"Orange"_s,
        u"Purple"_s,         u"Red"_s,          u"Royal"_s,         u"Slate"_s,    u"Dark Green"_s,   u"Burgundy"_s,
        u"Purple Heather"_s, u"Red Heather"_s,  u"Olive Heather"_s, u"Sapphire"_s, u"Forest Green"_s, u"Storm"_s,
        u"Forest"_s};
    return colors;
}
