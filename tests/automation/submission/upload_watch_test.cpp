/*
 * Checks that upload_status() reports a status once a file has arrived or been refused, and
 * nothing while the page is still sending or assembling it. The file may go out whole or in
 * chunks, and the requests carry no address, so sizes, ages and statuses have to tell its parts
 * from other traffic.
 */
#include "automation/submission/upload_watch.h"

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

namespace {

constexpr qint64 CHUNK = 256 * 1024;
constexpr qint64 LAST_CHUNK = 1000;
// Two full chunks and a shorter one: 2 × 262144 + 1000 = 525288 bytes.
constexpr qint64 FILE_SIZE = 2 * CHUNK + LAST_CHUNK;

PageRequest pending(qint64 byte_count, std::chrono::seconds age) {
    return {.method = u"PUT"_s, .address = {}, .byte_count = byte_count, .status = {}, .age = age};
}

PageRequest answered(qint64 byte_count, std::chrono::seconds age, int status = 200) {
    PageRequest request = pending(byte_count, age);
    request.status = status;
    return request;
}

}  // namespace

TEST(UploadStatus, IsEmptyWhileThePageSendsTheFile) {
    // Age separates similar requests. An empty one that is 50 s old, like the chunks, may be
    // assembling them and keeps the result empty; one that is 75 s old began before them and is
    // ignored. The same goes for a pending request of 1000 bytes, the size of the last chunk. A
    // failed report doesn't replace the 200 of a file that has arrived.
    const struct {
        const char* name;
        QList<PageRequest> requests;
        std::optional<int> status;
    } cases[] = {
        {"the whole file", {pending(FILE_SIZE, 300s)}, std::nullopt},
        {"the first chunk", {pending(CHUNK, 75s)}, std::nullopt},
        {"a chunk in the middle", {answered(CHUNK, 75s), pending(CHUNK, 75s)}, std::nullopt},
        {"the last chunk", {answered(CHUNK, 150s), answered(CHUNK, 75s), pending(LAST_CHUNK, 75s)}, std::nullopt},
        {"all chunks", {answered(CHUNK, 150s), answered(CHUNK, 75s), answered(LAST_CHUNK, 4s)}, 200},
        {"the chunks are being assembled",
         {answered(CHUNK, 50s), answered(CHUNK, 50s), answered(LAST_CHUNK, 50s), pending(0, 50s)},
         std::nullopt},
        {"another request stays pending",
         {pending(0, 75s), answered(CHUNK, 50s), answered(CHUNK, 50s), answered(LAST_CHUNK, 4s)},
         200},
        {"analytics stay pending",
         {pending(LAST_CHUNK, 75s), answered(CHUNK, 50s), answered(CHUNK, 50s), answered(LAST_CHUNK, 4s)},
         200},
        {"a refused chunk while analytics stay pending",
         {pending(LAST_CHUNK, 75s), answered(CHUNK, 50s), answered(CHUNK, 11s, 400)},
         400},
        {"a refused file", {answered(FILE_SIZE, 4s, 400)}, 400},
        {"a large report fails after the file has arrived",
         {answered(FILE_SIZE, 8s), answered(2 * FILE_SIZE, 4s, 0)},
         200},
    };
    for (const auto& test : cases) EXPECT_EQ(upload_status(test.requests, FILE_SIZE), test.status) << test.name;
}
