#pragma once

#include "foundation/files.h"
#include "store/template_record.h"

#include <optional>

/// The file of templates, as its readers need it: they look at every visit and care only about changes.
class TemplatesFile {
public:
    explicit TemplatesFile(const QString& path);

    /// The templates when the file has changed since the last call. Nothing when it hasn't, or when it can't be read:
    /// then the reader keeps what it has.
    std::optional<Templates> read_changes();

private:
    UserFile file_;
    std::optional<QByteArray> last_bytes_;
};
