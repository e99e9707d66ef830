/*
 * Compares what a run has entered with what the marketplace shows after the save, and puts the
 * result into words. judge() picks the finding and collects the differences. From these, text()
 * makes a sentence for people and way() a short key by which two looks can be compared. For an
 * edit, the state before the save counts too, since only that can tell a lost save from a partly
 * applied one.
 */
#include "automation/design_look.h"

#include <algorithm>

using namespace Qt::StringLiterals;

namespace {

/// Settings hold these names.
QString name_of(ListingDifference::What what) {
    switch (what) {
        case ListingDifference::Market:
            return u"markets"_s;
        case ListingDifference::Price:
            return u"prices"_s;
        case ListingDifference::Artwork:
            return u"artwork"_s;
        case ListingDifference::Title:
            return u"title"_s;
        case ListingDifference::Colors:
            return u"colors"_s;
        case ListingDifference::FitTypes:
            return u"fit types"_s;
        case ListingDifference::BackgroundColor:
            return u"background color"_s;
        case ListingDifference::Scale:
            return u"scale"_s;
        case ListingDifference::Text:
            return u"texts"_s;
    }
    // The switch has no default case, so that a compiler can warn when a new enumerator lacks a
    // name.
    return {};
}

/// One picture cannot be told from another: a marketplace may keep it anywhere, in any size.
bool replaces_artwork(const EnteredListing& entered) {
    return std::ranges::any_of(entered.products.products, [](const EnteredProduct& product) {
        return product.artwork.is_on_front == true || product.artwork.is_on_back == true;
    });
}

bool is_anything(const EnteredListing& entered) {
    return !entered.products.products.isEmpty() || !entered.texts.empty();
}

}  // namespace

QString SaveKind::name() const {
    return (edits ? u"edited "_s : u"new "_s) + (publishes ? u"publication"_s : u"draft"_s);
}

bool DesignLook::is_grave() const {
    // Nothing has to be tested by itself, because judge() clears the differences then.
    return finding == Nothing || std::ranges::any_of(differences, &ListingDifference::is_grave);
}

QString DesignLook::text() const {
    if (finding == Nothing)
        return save.edits ? u"The marketplace has accepted the changes, but does not show them."_s
                          : u"The marketplace has accepted the draft, but does not show it."_s;
    if (differences.isEmpty()) return {};
    return (save.publishes ? u"Online, but "_s : u"Saved, but "_s) + describe(differences) + u'.';
}

QString DesignLook::way() const {
    if (finding == Nothing) return save.name() + u": nothing"_s;
    QStringList names;
    // As soon as one difference is grave, only grave ones are named. Otherwise all of them are.
    for (const ListingDifference& difference : differences)
        if (difference.is_grave() || !is_grave()) names.append(name_of(difference.what));
    // Wrong prices in two countries are two differences with one name, and the key shall hold it
    // once.
    names.removeDuplicates();
    return names.isEmpty() ? QString() : save.name() + u": "_s + names.join(u", "_s);
}

DesignLook judge(const SaveKind& save, const EnteredListing& entered, const ShownListing& before,
                 const ShownListing& shown) {
    // What the edit should alter on the page. The list stays empty for a new design, so judge()
    // never finds Nothing there.
    const QList<ListingDifference> changes =
        save.edits ? find_differences(entered, before, save.edits) : QList<ListingDifference>();
    DesignLook look{
        .save = save, .finding = DesignLook::AsSent, .differences = find_differences(entered, shown, save.edits)};
    const auto is_missing = [&look](const ListingDifference& change) { return look.differences.contains(change); };
    if (look.differences.isEmpty()) {
        // If the page already looked as wanted before the edit, a match doesn't prove that the
        // save arrived.
        look.may_be_old = save.edits && changes.isEmpty() && (replaces_artwork(entered) || !is_anything(entered));
    } else if (!changes.isEmpty() && std::ranges::all_of(changes, is_missing)) {
        // Not one change has arrived. If an edit alters title and price and the page still lacks
        // both, it shows the old state. If it lacks only the price, the finding is Otherwise.
        look.finding = DesignLook::Nothing;
        look.differences.clear();
    } else {
        look.finding = DesignLook::Otherwise;
    }
    return look;
}
