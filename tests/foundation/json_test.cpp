#include "foundation/json.h"
#include "foundation/files.h"
#include "support/disk.h"

#include <gtest/gtest.h>

#include <QTemporaryDir>

TEST(JsonText, PreservesKeyOrderAndNumberFormat) {
    const QByteArray file =
        "{\n    \"z\": 2500.0,\n    \"a\": [\n        2500,\n        19.99\n    ],\n    \"price\": \"5 \\u20ac\"\n}";
    const Json value = json::parse(file);
    EXPECT_EQ(json::dump_indented(value), file);
    EXPECT_EQ(json::dump_line(value), R"({"z": 2500.0, "a": [2500, 19.99], "price": "5 \u20ac"})");
    EXPECT_EQ(json::to_text(value["price"]), QString::fromUtf8("5 €"));
    EXPECT_EQ(json::to_text(value["z"]), QString());
}

TEST(JsonText, WritesAndReadsAnyText) {
    for (const QString& text : {QString(), QString::fromUtf8("quote \" \\ \n 👕 日本"), QString(QChar(0))})
        EXPECT_EQ(json::to_text(json::parse(json::dump_line(json::from_text(text)))), text);
    const QString lone_surrogate = QString::fromUtf8("👕").left(1);
    EXPECT_NO_THROW(json::dump_indented(json::from_text(lone_surrogate)));
}

TEST(JsonText, BracketsInTextDoNotCountAsNesting) {
    const QString text = QString::fromUtf8("\\\"").repeated(3) + QString(1000, u'[');
    EXPECT_EQ(json::to_text(json::parse(json::dump_line(json::from_text(text)))), text);
}

TEST(JsonText, AcceptsOnlyObjectsInUserFiles) {
    const QTemporaryDir folder;
    const QString path = folder.filePath("templates.json");
    UserFile file(path);
    EXPECT_FALSE(json::read_object(file));
    EXPECT_FALSE(file.is_damaged()) << "a missing file is not damaged";

    const QByteArray damaged[] = {"",
                                  "[]",
                                  "null",
                                  "{\"a\": 1",
                                  "{\"a\": 1} x",
                                  "{\"a\": 1e999}",
                                  "{\"a\": \"\xff\"}",
                                  QByteArray(64, '\0'),
                                  "{\"a\": " + QByteArray(100'000, '[') + QByteArray(100'000, ']') + "}"};
    for (const QByteArray& bytes : damaged) {
        put(path, bytes);
        EXPECT_FALSE(json::read_object(file)) << bytes.left(20).toStdString();
        EXPECT_TRUE(file.is_damaged()) << bytes.left(20).toStdString();
    }

    put(path, "\xef\xbb\xbf{\r\n\"a\": 1\r\n}\r\n");  // as saved by Notepad on Windows
    const std::optional<Json> object = json::read_object(file);
    ASSERT_TRUE(object);
    EXPECT_EQ((*object)["a"], 1);
    EXPECT_FALSE(file.is_damaged()) << "the file has been replaced with a valid one";
}
