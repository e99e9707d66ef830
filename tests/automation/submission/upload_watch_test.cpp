#include "automation/submission/upload_watch.h"

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

namespace {

constexpr qint64 PIECE = 256 * 1024;
constexpr qint64 LAST_PIECE = 1000;
constexpr qint64 FILE_SIZE = 2 * PIECE + LAST_PIECE;

PageRequest pending(qint64 byte_count, std::chrono::seconds age) {
    return {.method = u"PUT"_s, .address = {}, .byte_count = byte_count, .status = {}, .age = age};
}

PageRequest answered(qint64 byte_count, std::chrono::seconds age, int status = 200) {
    PageRequest request = pending(byte_count, age);
    request.status = status;
    return request;
}

}  // namespace

TEST(UploadAnswer, IsAwaitedAsLongAsThePageSendsTheFile) {
    const struct {
        const char* name;
        QList<PageRequest> requests;
        std::optional<int> answer;
    } cases[] = {
        {"the whole file", {pending(FILE_SIZE, 300s)}, std::nullopt},
        {"the first piece", {pending(PIECE, 75s)}, std::nullopt},
        {"a piece in the middle", {answered(PIECE, 75s), pending(PIECE, 75s)}, std::nullopt},
        {"the last piece", {answered(PIECE, 150s), answered(PIECE, 75s), pending(LAST_PIECE, 75s)}, std::nullopt},
        {"all pieces", {answered(PIECE, 150s), answered(PIECE, 75s), answered(LAST_PIECE, 4s)}, 200},
        {"the pieces are being joined",
         {answered(PIECE, 50s), answered(PIECE, 50s), answered(LAST_PIECE, 50s), pending(0, 50s)},
         std::nullopt},
        {"a request beside them that stays open",
         {pending(0, 75s), answered(PIECE, 50s), answered(PIECE, 50s), answered(LAST_PIECE, 4s)},
         200},
        {"measurements that stay open",
         {pending(LAST_PIECE, 75s), answered(PIECE, 50s), answered(PIECE, 50s), answered(LAST_PIECE, 4s)},
         200},
        {"a refused piece beside such measurements",
         {pending(LAST_PIECE, 75s), answered(PIECE, 50s), answered(PIECE, 11s, 400)},
         400},
    };
    for (const auto& test : cases) EXPECT_EQ(upload_answer(test.requests, FILE_SIZE), test.answer) << test.name;
}
