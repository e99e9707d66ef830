#include "practice/home/practice_home.h"

#include "foundation/app_paths.h"
#include "foundation/files.h"
#include "foundation/json.h"
#include "practice/practice_site.h"
#include "services/stored_login.h"
#include "store/database/database_manager.h"
#include "store/records/store_settings.h"
#include "support/page_template.h"

#include <QColor>
#include <QImage>
#include <QLinearGradient>
#include <QPainter>
#include <QPainterPath>

#include <stdexcept>

using namespace Qt::StringLiterals;

namespace {

const QString template_id = u"template_1700000000000"_s;
const QString template_name = u"Shirt and tote bag"_s;

constexpr auto TEMPLATE = R"({"products": {
    "STANDARD_TSHIRT": {"markets": ["US", "UK", "DE"], "fit_types": ["Men"], "colors": ["Black", "Navy", "White"],
                        "print_options": {"horizontal": true, "scale": 80}},
    "TOTE_BAG": {"markets": ["US"], "background_color": "#1f2a44",
                 "print_options": {"horizontal": true, "scale": 80}}}})";

struct Sample {
    QString headline;  ///< text on the artwork
    QColor top;
    QColor bottom;
    const char* texts;  ///< JSON for ListingTexts::load()
};

const QList<Sample>& samples() {
    static const QList<Sample> listings{
        {.headline = u"EARLY BIRD"_s, .top = u"#f9a826"_s, .bottom = u"#d7263d"_s, .texts = R"({
    "en": {"Bullet 1": "For everyone who is up before the sun and proud of it.",
           "Bullet 2": "A gift for runners, bakers and all who love quiet mornings.",
           "Description": "A striped sunrise in warm colors for people who like the day best when it is new.",
           "Brand": "Quiet Mornings",
           "Title": "Early Bird Striped Sunrise"},
    "de": {"Bullet 1": "Für alle, die vor der Sonne aufstehen und stolz darauf sind.",
           "Bullet 2": "Ein Geschenk für Läufer, Bäcker und alle, die ruhige Morgen lieben.",
           "Description": "Ein gestreifter Sonnenaufgang in warmen Farben für Menschen, die den neuen Tag lieben.",
           "Brand": "Ruhige Morgen",
           "Title": "Frühaufsteher Sonnenaufgang mit Streifen"}})"},
        {.headline = u"NIGHT OWL"_s, .top = u"#8ecae6"_s, .bottom = u"#4b3f9e"_s, .texts = R"({
    "en": {"Bullet 1": "For everyone whose best ideas come after midnight.",
           "Bullet 2": "A gift for gamers, writers and all who love quiet nights.",
           "Description": "A striped moon in cool colors for people who like the day best when it is over.",
           "Brand": "Quiet Nights",
           "Title": "Night Owl Striped Moon"},
    "de": {"Bullet 1": "Für alle, deren beste Ideen nach Mitternacht kommen.",
           "Bullet 2": "Ein Geschenk für Spieler, Autoren und alle, die ruhige Nächte lieben.",
           "Description": "Ein gestreifter Mond in kühlen Farben für Menschen, die den Tag am liebsten ausklingen lassen.",
           "Brand": "Ruhige Nächte",
           "Title": "Nachteule Mond mit Streifen"}})"},
    };
    return listings;
}

/// Saves an image of the size that the marketplace recommends, with a striped disc above the headline. Returns the
/// image's path.
QString save_artwork(const Sample& sample) {
    constexpr int width = 4500;
    constexpr int height = 5400;
    constexpr int radius = 1900;
    QImage image(width, height, QImage::Format_ARGB32_Premultiplied);
    image.fill(Qt::transparent);

    QPainter painter(&image);
    painter.setRenderHint(QPainter::Antialiasing);
    QLinearGradient colors(0, 300, 0, 300 + 2 * radius);
    colors.setColorAt(0, sample.top);
    colors.setColorAt(1, sample.bottom);
    QPainterPath disc;
    disc.addEllipse(QPoint(width / 2, 300 + radius), radius, radius);
    for (int stripe = 0; stripe < 6; ++stripe) {
        QPainterPath gap;
        gap.addRect(0, 2100 + 320 * stripe, width, 40 + 25 * stripe);
        disc -= gap;
    }
    painter.fillPath(disc, colors);

    QFont font(u"Liberation Sans"_s);
    font.setPixelSize(620);
    font.setBold(true);
    painter.setFont(font);
    painter.setPen(sample.bottom);
    painter.drawText(QRect(0, 4300, width, 900), Qt::AlignCenter, sample.headline);
    painter.end();

    const QString path = AppPaths::UPLOADER_DIR() + u'/' + sample.headline.toLower().replace(u' ', u'-') + u".png"_s;
    if (!image.save(path)) throw std::runtime_error("Could not save the artwork " + path.toStdString());
    return path;
}

void write_template() {
    const Json templates{
        {template_id.toStdString(), template_from_choices(json::parse(TEMPLATE)).renamed(template_name).json()}};
    QString reason;
    if (!files::write_atomically(AppPaths::TEMPLATES_FILE(), json::dump_indented(templates), &reason))
        throw std::runtime_error("Could not save the template: " + reason.toStdString());
}

CardRecord to_card(const Sample& sample) {
    CardRecord card;
    card.image_path = save_artwork(sample);
    card.template_id = template_id;
    card.template_name = template_name;
    card.texts.load(json::parse(sample.texts));
    return card;
}

void write_cards() {
    DatabaseManager store(AppPaths::DB_FILE());
    for (int number = 1; number <= samples().size(); ++number)
        store.save_card(u"practice_%1"_s.arg(number), number, to_card(samples().at(number - 1)));
}

void write_settings() {
    QSettings settings(AppPaths::APP_SETTINGS(), QSettings::IniFormat);
    AUTO_SAVE_ON_EXIT.write(settings, true);
    StoredLogin(settings).save(PracticeSite::EMAIL, PracticeSite::PASSWORD);
    settings.sync();
    if (settings.status() != QSettings::NoError) throw std::runtime_error("Could not save the settings.");
}

}  // namespace

void make_practice_home() {
    AppPaths::init_dirs();
    write_template();
    write_cards();
    write_settings();
}
