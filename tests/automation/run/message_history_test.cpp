/*
 * Replays the messages of a page through a MessageHistory and checks which of them it offers as
 * the explanation of refused prices. Entries begin in order, the messages read after an entry are
 * added to it, the refusals are recorded at the end, and then the explanation is requested. The
 * expected texts leave out messages that were there before the refused entry, messages that also
 * follow saved entries, and messages about a refused color.
 */
#include "automation/run/message_history.h"

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;

TEST(MessageHistory, ExplainsOnlyRefusedEntries) {
    const QString saved = u"Draft saved"_s;
    const QString too_low = u"The price is too low."_s;
    const QString sold_out = u"Black is sold out."_s;
    const PageEntry black{PageEntry::Color, u"RAGLAN"_s, u"Black"_s};
    const PageEntry us{PageEntry::Price, u"RAGLAN"_s, u"US"_s};
    const PageEntry de{PageEntry::Price, u"RAGLAN"_s, u"DE"_s};
    const PageEntry uk{PageEntry::Price, u"RAGLAN"_s, u"UK"_s};
    struct Step {
        PageEntry entry;
        QList<QStringList> shown;  ///< messages that the page shows after the entry, each time they are read
    };
    // An explanation may come from a later step: where the message appears after the next entry,
    // US is refused without showing anything, and the text that arrives after DE has begun still
    // explains it. If both prices were refused with the same text, it's expected once.
    const struct {
        const char* name;
        QList<Step> steps;
        QList<PageEntry> refused;
        QStringList explanation;  ///< of the refused prices
    } cases[] = {
        {"the message has disappeared", {{us, {{too_low}, {}}}}, {us}, {too_low}},
        {"the message was there before", {{{}, {{too_low}}}, {us, {{too_low}}}}, {us}, {}},
        {"the message follows a progress message", {{us, {{u"Checking…"_s}, {too_low}}}}, {us}, {too_low}},
        {"a progress message stays",
         {{us, {{u"Checking…"_s}, {u"Checking…"_s, too_low}, {u"Checking…"_s}}}},
         {us},
         {u"Checking…"_s, too_low}},
        {"each entry is saved", {{us, {{saved}, {}}}, {de, {{saved, too_low}}}}, {de}, {too_low}},
        {"the refusal has no message", {{us, {{saved}, {}}}, {de, {{saved}, {}}}, {uk, {{saved}}}}, {de}, {}},
        {"a permanent counter is part of the message",
         {{{}, {{u"0"_s}}}, {us, {{u"0"_s, u"At least 10"_s}}}},
         {us},
         {u"At least 10"_s}},
        {"an area contains all messages",
         {{us, {{saved + too_low, saved, too_low}, {}}}, {de, {{saved}}}},
         {us},
         {too_low}},
        {"a color was refused, too", {{black, {{sold_out}}}, {us, {{sold_out, too_low}}}}, {black, us}, {too_low}},
        {"only a color was refused", {{black, {{sold_out}}}, {us, {{}}}}, {black}, {}},
        {"the message appears after the next entry",
         {{black, {{saved}}}, {us, {{}}}, {de, {{too_low}}}},
         {us},
         {too_low}},
        {"both prices were refused", {{us, {{too_low}, {}}}, {de, {{too_low}}}}, {us, de}, {too_low}},
    };
    for (const auto& [name, steps, refused, explanation] : cases) {
        MessageHistory history;
        for (const auto& [entry, shown] : steps) {
            // A default entry in the first step holds what the page showed before the first real
            // entry.
            history.begin_entry(entry);
            // An empty list is passed on too, as a reading at which the page shows no message.
            for (const QStringList& messages : shown) history.update(messages);
        }
        // Refusals become known after the last step, when their messages may have gone, so the
        // history has to keep what it has seen.
        for (const PageEntry& entry : refused) history.record_refusal(entry);
        EXPECT_EQ(history.explain(PageEntry::Price), explanation) << name;
    }
}
