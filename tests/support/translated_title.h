#pragma once

#include "store/records/listing_texts.h"
#include "support/fake_service.h"

/// Returns DeepL's response for a listing that has only a title. The response contains a translation of each field.
inline FakeService::Answer translated_title(const QString& title) {
    QStringList texts;
    for (const Field field : FIELDS) texts.append(field == Field::Title ? title : QString());
    return fake::deepl_translations(texts);
}
