/*
 * Translates between a status's kind and its stored text through a single table. Running and
 * Unknown have no entry there because they carry their own text, so a stored progress message that
 * matches no entry is read back as Unknown.
 */
#include "store/records/card_status.h"

#include <algorithm>
#include <array>

using namespace Qt::StringLiterals;

namespace {

struct NamedKind {
    CardStatus::Kind kind;
    const char16_t* text;
};

// These texts are also what records contain: after a change here, records with the old text would
// be read as Unknown.
constexpr std::array NAMES{
    NamedKind{CardStatus::None, u""},
    NamedKind{CardStatus::Queued, u"Queued"},
    NamedKind{CardStatus::Success, u"Success"},
    NamedKind{CardStatus::Failed, u"Failed"},
    NamedKind{CardStatus::Unconfirmed, u"Maybe submitted"},
    NamedKind{CardStatus::Cancelled, u"Cancelled"},
    NamedKind{CardStatus::Cancelling, u"Cancelling..."},
    NamedKind{CardStatus::Skipped, u"Skipped"},
};

}  // namespace

CardStatus::CardStatus(Kind kind) : kind_(kind) {
    const auto* const name = std::ranges::find(NAMES, kind, &NamedKind::kind);
    text_ = name == NAMES.end() ? u""_s : QString::fromUtf16(name->text);
}

CardStatus CardStatus::running(const QString& message) { return {Running, message}; }

CardStatus CardStatus::from_text(const QString& text) {
    const QString trimmed = text.trimmed();
    const auto* const name = std::ranges::find_if(NAMES, [&trimmed](const NamedKind& named) {
        const QStringView known(named.text);
        return trimmed == known || (named.kind == Success && trimmed.compare(known, Qt::CaseInsensitive) == 0);
    });
    // " success " becomes Success with the table's spelling, but "queued" becomes Unknown and
    // keeps its text untrimmed. Blank text becomes None.
    return name == NAMES.end() ? CardStatus(Unknown, text) : CardStatus(name->kind);
}

bool CardStatus::is_final() const {
    return kind_ == Success || kind_ == Failed || kind_ == Unconfirmed || kind_ == Cancelled || kind_ == Skipped;
}
