#pragma once

#include "foundation/files.h"
#include "foundation/json.h"

#include <QStringList>

/// The colours that the user likes on light and on dark products, and the file that keeps them.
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
    void retry_load();
    bool save(QString* reason = nullptr);  ///< false while the file lacks a change
    bool are_saved() const { return lists_ == saved_; }

private:
    Lists lists_;
    Lists saved_;                 ///< as last read or written
    Json read_ = Json::object();  ///< what the file held
    UserFile file_;
};
