#pragma once

#include <QMetaEnum>

/// Ways in which the practice marketplace can behave. Its pages get the names of the enums and of their values from
/// here.
namespace practice {
Q_NAMESPACE

/// When the design itself is saved, if the last request of publishing contains only its number.
enum class EarlierSave { BeforeLastClick, AfterLastClick };
Q_ENUM_NS(EarlierSave)

/// How a file is sent in pieces: each to an address of its own, or as a form.
enum class PieceMethod { PUT, POST };
Q_ENUM_NS(PieceMethod)

/// How pages send requests: by the `fetch` that they stored at their start, or with an object of that type.
enum class RequestWay { StoredFetch, Request, Blob };
Q_ENUM_NS(RequestWay)

/// When an empty required field is noticed: by the page at the first or the last click of publishing, or by the
/// browser.
enum class RequiredField { FirstClick, LastClick, Browser };
Q_ENUM_NS(RequiredField)

/// What becomes of a request that changes nothing. A blocked one never reaches its host.
enum class SideRequest { Accepted, Refused, Unanswered, Blocked };
Q_ENUM_NS(SideRequest)

/// What shows that a box of the product dialog is ticked.
enum class BoxMark { Box, Icon, None };
Q_ENUM_NS(BoxMark)

/// What a text field does with its input. One that composes joins letters and their accents.
enum class OddField { ReadOnly, Truncates, Composes, Refuses };
Q_ENUM_NS(OddField)

/// What a page forgets of the products when it draws them again.
enum class ProductRedraw { ForgetsNothing, ForgetsPrices, ForgetsPrint };
Q_ENUM_NS(ProductRedraw)

/// What happens to an upload.
enum class UploadFault { Refused, Aborted };
Q_ENUM_NS(UploadFault)

/// The attribute because of which a price can't be changed.
enum class PriceLock { Disabled, ReadOnly };
Q_ENUM_NS(PriceLock)

/// The name of a mode in the pages' scripts.
template <typename Mode>
const char* name_of(Mode mode) {
    return QMetaEnum::fromType<Mode>().valueToKey(static_cast<int>(mode));
}

}  // namespace practice
