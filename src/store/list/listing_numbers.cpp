/*
 * Formats listing numbers and counts for messages; the overload for cards only collects their
 * numbers and leaves sorting and joining to the other.
 */
#include "store/list/listing_numbers.h"

#include "store/list/card.h"

#include <QStringList>

#include <algorithm>

using namespace Qt::StringLiterals;

QString numbers_of(QList<int> numbers) {
    std::ranges::sort(numbers);
    QStringList parts;
    // Each pass covers one run of consecutive numbers. For 2, 4, 5, 6, the first adds "#2"; the
    // second moves `last` to index 3 and adds "#4 to #6". A repeated number starts a new run.
    for (qsizetype first = 0, last = 0; first < numbers.size(); first = ++last) {
        while (last + 1 < numbers.size() && numbers[last + 1] == numbers[last] + 1) ++last;
        parts.append(u"#%1"_s.arg(numbers[first]));
        if (last == first + 1) parts.append(u"#%1"_s.arg(numbers[last]));
        if (last > first + 1) parts.last() += u" to #%1"_s.arg(numbers[last]);
    }
    return parts.join(u", "_s);
}

QString numbers_of(const QList<Card*>& cards) {
    QList<int> numbers;
    for (const Card* const card : cards) numbers.append(card->number());
    return numbers_of(numbers);
}

QString ListingMessage::text() const {
    if (count == 0) return pattern;
    const QString text = pattern.arg(only ? u"listing #%1"_s.arg(only->number()) : u"%1 listings"_s.arg(count));
    // The inserted words may start the sentence, so the first letter is capitalized here. The text
    // must not be empty.
    return text.first(1).toUpper() + text.sliced(1);
}

ListingMessage message_about(const QString& pattern, const QList<Card*>& cards) {
    return {pattern, cards.size(), cards.size() == 1 ? cards.first() : nullptr};
}
