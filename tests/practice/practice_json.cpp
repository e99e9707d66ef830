#include "practice_json.h"

namespace {

QStringList to_list(const Json& list) {
    QStringList texts;
    for (const Json& text : list) texts.append(json::to_text(text));
    return texts;
}

Json from_file(const std::optional<PracticeFile>& file, PracticeFiles& files) {
    if (!file) return nullptr;
    return {{"id", files.save(file->bytes).toStdString()}, {"name", file->name.toStdString()}};
}

std::optional<PracticeFile> to_file(const Json& json, PracticeFiles& files) {
    if (json.is_null()) return std::nullopt;
    return PracticeFile{json::to_text(json.at("name")), files.bytes(json::to_text(json.at("id")))};
}

Json from_side(const PracticeSide& side, PracticeFiles& files) {
    return {{"artwork", from_file(side.artwork, files)},
            {"deletions", side.deletions},
            {"scale", side.scale},
            {"centered_horizontally", side.centered_horizontally},
            {"centered_vertically", side.centered_vertically},
            {"filled", side.filled}};
}

PracticeSide to_side(const Json& json, PracticeFiles& files) {
    return {.artwork = to_file(json.at("artwork"), files),
            .deletions = json.at("deletions").get<int>(),
            .scale = json.at("scale").get<int>(),
            .centered_horizontally = json.at("centered_horizontally").get<bool>(),
            .centered_vertically = json.at("centered_vertically").get<bool>(),
            .filled = json.at("filled").get<bool>()};
}

PracticeProduct to_product(const Json& json, PracticeFiles& files) {
    PracticeProduct product{.id = json::to_text(json.at("id")),
                            .markets = to_list(json.at("markets")),
                            .fit_types = to_list(json.at("fit_types")),
                            .colors = to_list(json.at("colors")),
                            .background_color = json::to_text(json.at("background_color")),
                            .front = to_side(json.at("front"), files),
                            .back = to_side(json.at("back"), files)};
    const Json& prices = json.at("prices");
    for (const QString& market : product.markets) {
        const auto price = prices.find(market.toStdString());
        if (price != prices.end()) product.prices.set(market, json::to_text(*price));
    }
    return product;
}

/// Returns the texts with the names of the listing form's fields as keys.
Json from_texts(const PracticeTexts& texts) {
    return {{"brandName", texts.brand.toStdString()},
            {"title", texts.title.toStdString()},
            {"featureBullet1", texts.bullet_1.toStdString()},
            {"featureBullet2", texts.bullet_2.toStdString()},
            {"description", texts.description.toStdString()}};
}

/// A text that the design lacks is empty: an older version of the program may have saved the design.
PracticeTexts to_texts(const Json& json) {
    const auto text = [&json](const char* field) { return json::to_text(json.value(field, Json())); };
    return {.brand = text("brandName"),
            .title = text("title"),
            .bullet_1 = text("featureBullet1"),
            .bullet_2 = text("featureBullet2"),
            .description = text("description")};
}

}  // namespace

namespace practice_json {

Json from_list(const QStringList& texts) {
    Json list = Json::array();
    for (const QString& text : texts) list.push_back(json::from_text(text));
    return list;
}

Json from_product(const PracticeProduct& product, PracticeFiles& files) {
    Json prices = Json::object();
    for (const auto& [market, price] : product.prices) prices[market.toStdString()] = price.toStdString();
    return {{"id", product.id.toStdString()},
            {"markets", from_list(product.markets)},
            {"fit_types", from_list(product.fit_types)},
            {"colors", from_list(product.colors)},
            {"prices", prices},
            {"background_color", product.background_color.toStdString()},
            {"front", from_side(product.front, files)},
            {"back", from_side(product.back, files)}};
}

Json from_design(const PracticeDesign& design, PracticeFiles& files) {
    Json products = Json::array();
    for (const PracticeProduct& product : design.products) products.push_back(from_product(product, files));
    Json texts = Json::object();
    for (const auto& [language, fields] : design.texts) texts[language.toStdString()] = from_texts(fields);
    return {{"id", design.id.toStdString()},
            {"artwork", from_file(design.artwork, files)},
            {"products", products},
            {"texts", texts},
            {"translation", design.translation ? Json(*design.translation) : Json()},
            {"action", design.action.toStdString()},
            {"saves", design.saves}};
}

PracticeDesign to_design(const Json& json, PracticeFiles& files) {
    PracticeDesign design{.id = json::to_text(json.at("id")),
                          .artwork = to_file(json.at("artwork"), files),
                          .action = json::to_text(json.at("action")),
                          .saves = json.at("saves").get<int>()};
    for (const Json& product : json.at("products")) design.products.append(to_product(product, files));
    for (const auto& [language, fields] : json.at("texts").items()) {
        const PracticeTexts texts = to_texts(fields);
        if (texts != PracticeTexts{}) design.texts.set(QString::fromStdString(language), texts);
    }
    if (const Json& translation = json.at("translation"); !translation.is_null())
        design.translation = translation.get<bool>();
    return design;
}

}  // namespace practice_json
