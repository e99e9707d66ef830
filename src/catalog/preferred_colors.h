#pragma once

#include "foundation/files.h"
#include "foundation/json.h"

#include <QStringList>

/// The user's preferred light and dark product colors, and the file that stores them.
class PreferredColors {
public:
    struct Lists {
        QStringList light;
        QStringList dark;
        bool operator==(const Lists&) const = default;
    };

    explicit PreferredColors(const QString& path);

    const Lists& lists() const { return lists_; }
    void set(const Lists& lists) { lists_ = lists; }

    void load();
    void retry_load();                     ///< reads the file again if the last attempt failed; keeps unsaved changes
    bool save(QString* reason = nullptr);  ///< returns false and sets `reason` if changes could not be saved
    bool are_saved() const { return lists_ == saved_; }

private:
    Lists lists_;
    Lists saved_;                         ///< copy from the last successful load or save, to detect unsaved changes
    Json file_content_ = Json::object();  ///< last read content; save() keeps entries that this version doesn't know
    UserFile file_;
};
