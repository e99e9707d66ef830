/*
 * Checks that the reader gets the same table out of every supported format and rejects what it
 * cannot handle with a fitting message. Sample workbooks serve as the reference and are only read;
 * altered copies and tiny hand-made workbooks are written to the user's home folder. Most checks
 * go through one helper that turns a thrown failure into its message, where an empty string means
 * that the file was read.
 */
#include "exchange/sheets/sheet_reader.h"
#include "exchange/zip_archive.h"
#include "foundation/user_folders.h"
#include "support/archive.h"
#include "support/disk.h"

#include <gtest/gtest.h>

#include <QBuffer>
#include <QDir>

#include <random>

using namespace Qt::StringLiterals;

namespace {

const TaskControl CONTROL({}, {});

/// Returns the path of a sample workbook. Those named "script" were written by SheetJS, those named "office" by
/// LibreOffice.
QString sample(const char* name) { return QStringLiteral(SHEETS "/") + QString::fromLatin1(name); }

using Members = QList<std::pair<QByteArray, QByteArray>>;

/// Unpacks an archive. Each pair contains a file's name and contents.
Members members_of(const QString& path) {
    const ZipArchive archive(path);
    Members members;
    for (qsizetype i = 0; i < archive.names().size(); ++i) {
        QBuffer bytes;
        bytes.open(QIODevice::WriteOnly);
        archive.extract(i, bytes, 1'000'000, {});
        members.append({archive.names()[i].toUtf8(), bytes.data()});
    }
    return members;
}

QStringList texts_of(const std::vector<SheetCell>& cells) {
    QStringList texts;
    for (const SheetCell& cell : cells) texts.append(cell_text(cell));
    return texts;
}

// Catches only TaskFailure. Any other exception reaches the test framework and fails the test, so
// an unexpected kind of error cannot pass as a rejection.
QString failure_of(const QString& path) {
    try {
        read_sheet(path, CONTROL);
    } catch (const TaskFailure& failure) {
        return failure.error().message;
    }
    return {};
}

}  // namespace

// The parameter is the name of a sample file, so each TEST_P below runs once for each of the five
// workbooks.
class Workbooks : public testing::TestWithParam<const char*> {};
INSTANTIATE_TEST_SUITE_P(All, Workbooks,
                         testing::Values("script.xlsx", "script.xlsb", "script.xls", "office.xlsx", "office.xls"));

TEST_P(Workbooks, ContainTheSameSheet) {
    const Sheet sheet = read_sheet(sample(GetParam()), CONTROL);
    EXPECT_EQ(sheet.columns, (QStringList{u"filepath"_s, u"Template"_s, u"Edit_Url"_s, u"Brand_en"_s, u"Title_en"_s,
                                          u"Bullet1_en"_s, u"Description_JA"_s, u"Title_DE"_s, u"Bullet2_en"_s}));
    ASSERT_EQ(sheet.rows.size(), 2U) << "empty rows must be skipped";
    // Values of other types are converted to text: whole numbers have no decimals or exponent,
    // dates follow the year-month-day order, and a Boolean becomes "True".
    EXPECT_EQ(texts_of(sheet.rows[0]),
              (QStringList{u"C:\\Bilder\\Käfer 1.png"_s, u"2024"_s, u"123456789012"_s, u"2026-03-05 14:07:09"_s,
                           u"Line one\nLine two 🐶"_s, u"21.5"_s, u"犬が好き"_s, u"Hund & \"Katze\" <3"_s, u"True"_s}));
    const QStringList second = texts_of(sheet.rows[1]);
    EXPECT_EQ(second.mid(0, 8), (QStringList{{}, {}, {}, u"0.25"_s, {}, u"42"_s, {}, {}}))
        << "a cell with an error must be empty";
    // The parameter is a plain character pointer, so the string_view is needed to compare the
    // characters instead of the addresses. The long text was already cut to 255 characters when
    // this sample was written.
    const bool is_truncated_by_library = GetParam() == std::string_view("script.xls");
    EXPECT_EQ(second[8].size(), is_truncated_by_library ? 255 : 15'003);
}

/// A damaged file must be read or rejected, without a crash or an endless loop. The parts of a ZIP archive are damaged
/// before they are packed, because the archive's checksums would reveal any later damage.
TEST_P(Workbooks, AreReadOrRejectedWhenDamaged) {
    const QByteArray file = contents(sample(GetParam()));
    const bool is_archive = file.startsWith("PK");
    // A file that is no archive becomes a single unnamed member, so the loop below can damage both
    // kinds in the same way.
    const Members whole = is_archive ? members_of(sample(GetParam())) : Members{{"", file}};
    const QString path = user_folders::home() + u"/damaged"_s;
    // The fixed seed repeats the same damage in every run, so a failure can be reproduced.
    std::minstd_rand random(1);
    int rejected = 0;
    for (int i = 0; i < 300; ++i) {
        // Starts from the undamaged members again, so damage does not add up over the rounds.
        Members members = whole;
        QByteArray& bytes = members[qsizetype(random() % members.size())].second;
        // Rounds alternate between cutting a member short, replacing one byte and replacing two.
        // Bytes are replaced only in rounds without a cut, so a member cut to length zero is not
        // used as a divisor.
        if (i % 3 == 0) bytes.truncate(qsizetype(random() % bytes.size()));
        for (int flips = i % 3; flips > 0; --flips) bytes[qsizetype(random() % bytes.size())] = char(random());
        if (is_archive)
            make_archive(path, members);
        else
            put(path, bytes);
        rejected += !failure_of(path).isEmpty();
    }
    // Some damage goes unnoticed, for example a changed letter in a text, so only a minimum of the
    // 300 rounds must be rejected. With no rejections, the damage would not be reaching the
    // reader.
    EXPECT_GT(rejected, 30);
}

TEST(SheetReader, ReportsWhyAFileCannotBeRead) {
    const QString path = user_folders::home() + u"/sheet.xlsx"_s;
    // Relies on the file not existing yet, so it must come before the first write to path.
    EXPECT_TRUE(failure_of(path).startsWith(u"The file could not be opened"));
    EXPECT_EQ(failure_of(sample("password.xlsx")),
              u"The file is protected with a password. Remove the password, then import it again."_s);
    put(path, {});
    EXPECT_EQ(failure_of(path), u"The file is empty."_s);
    for (const char* name : {"office.xlsx", "office.xls"}) {
        const QByteArray whole = contents(sample(name));
        // The first half still has the signature of its format, so the reader must call it damaged
        // rather than an unknown type of file. A ZIP archive loses its directory this way, which
        // is at the end.
        put(path, whole.first(whole.size() / 2));
        EXPECT_EQ(failure_of(path), u"The file is damaged or incomplete."_s);
    }
    put(path, "Title;Brand\nDogs;Paws\n");
    EXPECT_TRUE(failure_of(path).startsWith(u"The file is not an Excel workbook"));
    make_archive(path, {{"notes.txt", "no workbook"}});
    EXPECT_EQ(failure_of(path), u"The file is not an Excel workbook."_s);
}

TEST(SheetReader, RejectsFileWithSectorLoop) {
    const QString path = user_folders::home() + u"/circle.xls"_s;
    QByteArray bytes = contents(sample("script.xls"));
    constexpr qsizetype SMALL_TABLE = 1024;
    // Make the workbook's chain of sectors endless: it now continues at sector 100, which links to itself.
    bytes[SMALL_TABLE + 4 * 1] = 100;
    bytes[SMALL_TABLE + 4 * 100] = 100;
    for (qsizetype i = 1; i < 4; ++i) bytes[SMALL_TABLE + 4 * 100 + i] = 0;
    put(path, bytes);
    EXPECT_EQ(failure_of(path), u"The file is damaged or incomplete."_s);
}

/// The second cell has no column number, since it follows the first one, whose number is the largest possible.
TEST(SheetReader, RejectsBinaryWorkbookWithInvalidColumn) {
    const QString path = user_folders::home() + u"/sheet.xlsb"_s;
    make_archive(path, {{"_rels/.rels", R"(<r><Relationship Id="a" Type="x/officeDocument" Target="b.bin"/></r>)"},
                        {"_rels/b.bin.rels", R"(<r><Relationship Id="c" Type="x/worksheet" Target="/d.bin"/></r>)"},
                        {"b.bin", QByteArray::fromHex("9C01 0E 0000000000000000 01000000 6300")},
                        {"d.bin", QByteArray::fromHex("01 08 FFFFFF7F 00000000  0C 04 00000000")}});
    EXPECT_TRUE(failure_of(path).contains(u"too large"));
}

class MinimalWorkbook : public testing::Test {
protected:
    /// Writes a workbook with only the parts that the reader needs, then reads it. Returns the error; empty on success.
    QString failure_with(const QByteArray& rows, const QByteArray& texts = {}) const {
        // The reader has to follow the relationships from the package to the workbook and on to
        // the sheet and its shared texts. The rows and texts are inserted unescaped, so a test can
        // also pass markup.
        make_archive(path, {{"_rels/.rels", R"(<r><Relationship Id="a" Type="x/officeDocument" Target="b.xml"/></r>)"},
                            {"_rels/b.xml.rels", R"(<r><Relationship Id="c" Type="x/worksheet" Target="/d.xml"/>
                                                       <Relationship Type="x/sharedStrings" Target="/e.xml"/></r>)"},
                            {"b.xml", R"(<workbook xmlns:r="r"><sheets><sheet r:id="c"/></sheets></workbook>)"},
                            {"d.xml", "<worksheet><sheetData>" + rows + "</sheetData></worksheet>"},
                            {"e.xml", "<sst><si><t>" + texts + "</t></si></sst>"}});
        return failure_of(path);
    }
    const QString path = user_folders::home() + u"/sheet.xlsx"_s;
};

TEST_F(MinimalWorkbook, IsRejectedIfItNeedsTooMuchMemory) {
    const QByteArray row = "<row><c><v>1</v></c></row>";
    // Proves that the skeleton itself is readable, so the rejections below are due to the added
    // content. It also shows that a cell needs no reference.
    EXPECT_EQ(failure_with(row), QString());
    EXPECT_TRUE(failure_with(R"(<row><c r="ZZZZ1"><v>1</v></c></row>)").contains(u"too large"));
    // Blanks compress to almost nothing, so the limit must apply to the unpacked size, not to the
    // size of the file.
    EXPECT_TRUE(failure_with(QByteArray(100'000'000, ' ')).contains(u"too large"));
    EXPECT_TRUE(failure_with(row.repeated(500'000)).contains(u"too large"));
}

TEST_F(MinimalWorkbook, IsRejectedIfRowNumbersWouldOverflow) {
    // The first row has the largest signed 32-bit number, and the next ones continue counting from
    // it. They must be checked although they contain no cells.
    EXPECT_TRUE(failure_with(R"(<row r="2147483647"/><row/><row/>)").contains(u"too large"));
}

/// A workbook can split a text into pieces. Here, each piece is within the size limit, but the complete text is too
/// large.
TEST_F(MinimalWorkbook, IsRejectedIfPiecesOfATextNeedTooMuchMemory) {
    const QByteArray piece(1'000'000, 'x');
    const QByteArray rich = "<r><t>" + piece + "</t></r>";
    const QByteArray broken_up = piece + "<!-- -->";
    // The first pair splits the text into formatted runs, closing and reopening the outer element
    // to keep the XML well-formed. The second splits it by comments. Five pieces make about 5 MB
    // and are accepted; twenty make 20 MB and are not.
    for (const auto& [few, many] : {std::pair("</t>" + rich.repeated(5) + "<t>", "</t>" + rich.repeated(20) + "<t>"),
                                    std::pair(broken_up.repeated(5), broken_up.repeated(20))}) {
        EXPECT_EQ(failure_with({}, few), QString());
        EXPECT_TRUE(failure_with({}, many).contains(u"too large"));
    }
}

TEST_F(MinimalWorkbook, IsRejectedIfItWouldTakeHours) {
    QByteArray attributes;
    // The names differ because XML forbids duplicate attributes, which would be a separate reason
    // for rejection. The quoted ">" must not be taken for the end of the tag.
    for (int i = 0; i < 200'000; ++i) attributes += " a" + QByteArray::number(i) + "='>'";
    EXPECT_TRUE(failure_with("<row" + attributes + "/>").contains(u"damaged"));
    EXPECT_TRUE(failure_with({}, QByteArray("<a>").repeated(1'000'000)).contains(u"damaged"));
    // Harmless counterpart: markup inside a comment is ignored, and a million escaped characters
    // must be decoded without an error.
    EXPECT_EQ(failure_with("<!-- don't <mind> -->", QByteArray("_x0041_").repeated(1'000'000)), QString());
}
