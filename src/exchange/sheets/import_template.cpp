/*
 * Fills a small workbook with three made-up dog listings that users can take as a pattern for
 * their own import. write_import_template() takes the shared column list, drops the columns that
 * are not meant for samples, and lets each remaining column fetch its own value from a CardRecord.
 * sample_listing() creates these records from a constant table of texts. Because headers and cells
 * come from the same filtered list, they stay aligned when columns are added or moved. Everything
 * is collected in memory, and the file is written only by the final save().
 */
#include "exchange/sheets/import_template.h"

#include "exchange/sheets/listing_columns.h"
#include "exchange/sheets/text_workbook.h"

#include <array>

using namespace Qt::StringLiterals;

namespace {

/// Texts of the three sample listings. Each language has a row for each field, in the order of LISTING_FIELDS.
constexpr std::array<std::array<const char16_t*, 3>, LANGUAGE_COUNT * FIELDS.size()> SAMPLE_TEXTS{{
    {u"GoldenPaws", u"HappyHounds", u"TailWaggers"},
    {u"Golden Retriever Puppy Dog Lovers", u"French Bulldog Cute Small Companion",
     u"Labrador Retriever Loyal Companion"},
    {u"Playful loyal companion friendly family", u"Affectionate alert playful loyal pet",
     u"Friendly active playful loving energetic"},
    {u"Cute happy tail wag adorable pets", u"Charming friendly lovable joyful family",
     u"Joyful happy tail wag faithful pet"},
    {u"Golden Retriever loyal friendly playful active happy, a gift for everyone who loves dogs",
     u"French Bulldog small active playful cheerful companion, a gift for everyone who loves dogs",
     u"Labrador Retriever obedient gentle cheerful loving companion, a gift for everyone who loves dogs"},
    {u"GoldenPaws", u"HappyHounds", u"TailWaggers"},
    {u"Golden Retriever Welpe Hund Liebhaber", u"Französische Bulldogge Niedlich Kleiner Begleiter",
     u"Labrador Retriever Treuer Begleiter"},
    {u"Verspielter treuer Begleiter freundliche Familie", u"Liebevoll aufmerksam verspielt treues Haustier",
     u"Freundlich aktiv verspielt liebevoll energiegeladen"},
    {u"Süß fröhlicher Schwanz wedelnder niedlicher Hund", u"Charmant freundlich liebenswert fröhliche Familie",
     u"Fröhlich glücklich Schwanz wedelnd treues Haustier"},
    {u"Golden Retriever treu freundlich verspielt aktiv glücklich, ein Geschenk für alle, die Hunde lieben",
     u"Französische Bulldogge klein aktiv verspielt fröhlich Begleiter, ein Geschenk für alle, die Hunde lieben",
     u"Labrador Retriever gehorsam sanft fröhlich liebevoll Begleiter, ein Geschenk für alle, die Hunde lieben"},
    {u"GoldenPaws", u"HappyHounds", u"TailWaggers"},
    {u"Chiot Golden Retriever Amoureux des Chiens", u"Bouledogue Français Mignon Petit Compagnon",
     u"Labrador Retriever Compagnon Loyal"},
    {u"Joueur fidèle compagnon famille amicale", u"Affectueux alerte joueur fidèle animal",
     u"Amical actif joueur affectueux énergique"},
    {u"Mignon heureux queue remuante adorable animaux", u"Charmant amical adorable joyeux famille",
     u"Joyeux heureux queue remuant fidèle animal"},
    {u"Golden Retriever fidèle amical joueur actif heureux, un cadeau pour tous ceux qui aiment les chiens",
     u"Bouledogue Français petit actif joueur joyeux compagnon, un cadeau pour tous ceux qui aiment les chiens",
     u"Labrador Retriever obéissant doux joyeux affectueux compagnon, un cadeau pour tous ceux qui aiment les chiens"},
    {u"GoldenPaws", u"HappyHounds", u"TailWaggers"},
    {u"Cucciolo Golden Retriever Amanti dei Cani", u"Bulldog Francese Piccolo Compagno",
     u"Labrador Retriever Compagno Leale"},
    {u"Giocoso leale compagno famiglia amichevole", u"Affettuoso vigile giocoso fedele animale domestico",
     u"Amichevole attivo giocoso affettuoso energico"},
    {u"Carino felice coda scodinzolante adorabile animali", u"Incantevole amichevole adorabile gioioso famiglia",
     u"Allegro felice coda scodinzolante fedele animale"},
    {u"Golden Retriever leale amichevole giocoso attivo felice, un regalo per tutti coloro che amano i cani",
     u"Bulldog Francese piccolo attivo giocoso allegro compagno, un regalo per tutti coloro che amano i cani",
     u"Labrador Retriever obbediente gentile allegro affettuoso compagno, un regalo per tutti coloro che amano i cani"},
    {u"GoldenPaws", u"HappyHounds", u"TailWaggers"},
    {u"Cachorro Golden Retriever Amantes de Perros", u"Bulldog Francés Pequeño Compañero",
     u"Labrador Retriever Compañero Leal"},
    {u"Juguetón leal compañero familia amistosa", u"Cariñoso alerta juguetón leal mascota",
     u"Amistoso activo juguetón cariñoso energético"},
    {u"Lindo feliz cola moviendo adorable mascotas", u"Encantador amigable adorable alegre familia",
     u"Alegre feliz cola moviéndose mascota fiel"},
    {u"Golden Retriever leal amigable juguetón activo feliz, un regalo para todos los que aman a los perros",
     u"Bulldog Francés pequeño activo juguetón alegre compañero, un regalo para todos los que aman a los perros",
     u"Labrador Retriever obediente amable alegre cariñoso compañero, un regalo para todos los que aman a los perros"},
    {u"GoldenPaws", u"HappyHounds", u"TailWaggers"},
    {u"ゴールデンレトリバー子犬犬好き", u"フレンチブルドッグ可愛い小さな仲間", u"ラブラドールレトリバー忠実な仲間"},
    {u"遊び好き 忠実 仲間 家族 フレンドリー", u"愛情深い 注意深い 遊び好き 忠実 ペット",
     u"フレンドリー 活発 遊び好き 愛情深い 元気"},
    {u"かわいい 幸せしっぽふり 愛らしいペット", u"魅力的 フレンドリー 愛らしい 楽しい 家族",
     u"陽気 幸せ しっぽふり 忠実なペット"},
    {u"ゴールデンレトリバー 忠実 フレンドリー 遊び好き 活発 幸せ。"
     u"犬が大好きなすべての人への贈り物です。毎日の散歩にも、家族みんなで過ごす楽しい休日にもぴったりです。",
     u"フレンチブルドッグ 小さく 活発 遊び好き 陽気 仲間。"
     u"犬が大好きなすべての人への贈り物です。毎日の散歩にも、家族みんなで過ごす楽しい休日にもぴったりです。",
     u"ラブラドールレトリバー 従順 優しい 陽気 愛情深い 仲間。"
     u"犬が大好きなすべての人への贈り物です。毎日の散歩にも、家族みんなで過ごす楽しい休日にもぴったりです。"},
}};
// The array's size is fixed by LANGUAGE_COUNT and FIELDS, so too many rows don't compile, but
// missing rows or texts would silently become null pointers. This check turns them into a compile
// error, for example after a language was added without its five rows.
static_assert(std::ranges::none_of(SAMPLE_TEXTS, [](const auto& texts) { return std::ranges::count(texts, nullptr); }),
              "A sample text is missing.");

// Creates the sample listing with this index, which must be 0, 1 or 2 because it selects a column
// of SAMPLE_TEXTS. It sets no edit URL and no second image path.
CardRecord sample_listing(std::size_t listing) {
    CardRecord record;
    // Indexes start from 0 but the file names from 1, so listing 0 gets dog1.png and listing 2
    // gets dog3.png.
    record.image_path = u"C:\\Users\\Public\\Pictures\\dog%1.png"_s.arg(listing + 1);
    record.template_name = u"Template1"_s;
    auto texts = SAMPLE_TEXTS.begin();
    // The iterator moves down one table row per field, so the nesting of these loops must match
    // the table: all fields of one language, then the next language. For listing 1, the first row
    // yields "HappyHounds" and the second "French Bulldog Cute Small Companion"; after five rows,
    // the second language begins. The table has LANGUAGE_COUNT * FIELDS.size() rows, so
    // LISTING_FIELDS must not have more entries than FIELDS, or the iterator would run past the
    // end.
    for (int language = 0; language < LANGUAGE_COUNT; ++language)
        for (const ListingField& field : LISTING_FIELDS)
            record.texts.set_text(language, field.field, QString::fromUtf16((*texts++)[listing]));
    return record;
}

}  // namespace

void write_import_template(const QString& path) {
    // This must be a copy, as the list from listing_columns() is shared with the import and export
    // and has to keep all its columns.
    QList<ListingColumn> columns = listing_columns();
    columns.removeIf([](const ListingColumn& column) { return !column.is_in_sample; });
    TextWorkbook workbook(names_of(columns), TextWorkbook::Style::Sample);
    // The limit of 3 is the number of texts in each row of SAMPLE_TEXTS. Columns without a value,
    // such as the edit URL, keep their header, while the sample style writes no cell for them.
    for (std::size_t listing = 0; listing < 3; ++listing) workbook.add_row(row_of(columns, sample_listing(listing)));
    // An exception thrown while rows are added leaves the disk untouched, since the file is first
    // opened here.
    workbook.save(path);
}
