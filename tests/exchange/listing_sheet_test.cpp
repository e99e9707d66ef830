/*
 * Checks how a sheet of listings turns into card records, and how records survive an export
 * followed by an import. The fixture's helpers save a small workbook to one fixed path, run the
 * import on that path and hand back what it read. The export tests instead run the exporter and
 * the importer back to back, while the review tests pass hand-built records straight to the
 * problem search. Archives and pictures beside the sheet influence the result, so they must be on
 * disk before the import or review runs. Tests that make a write fail also check that the previous
 * workbook is still intact.
 */
#include "exchange/sheets/archive_images.h"
#include "exchange/sheets/excel_export_worker.h"
#include "exchange/sheets/excel_import_worker.h"
#include "exchange/sheets/import_review.h"
#include "exchange/sheets/import_template.h"
#include "exchange/sheets/listing_columns.h"
#include "exchange/sheets/text_workbook.h"
#include "foundation/normalize.h"
#include "foundation/user_folders.h"
#include "store/records/text_rules.h"
#include "support/archive.h"
#include "support/disk.h"
#include "support/wait.h"

#include <gtest/gtest.h>

#include <QDir>
#include <QSemaphore>

using namespace Qt::StringLiterals;

namespace {

const TaskControl CONTROL({}, {});

// Members are initialised before the constructor's body runs, so folder already has its value when
// the directory is created. The directory must exist before a test saves anything to path. Its
// name contains a non-ASCII letter, so these tests cover such paths as well.
class ListingSheet : public testing::Test {
protected:
    ListingSheet() { QDir(user_folders::home()).mkpath(folder); }

    // Saves the columns as the heading row with the rows below it, then imports the file from
    // disk. A row may be shorter than the columns; its remaining cells then count as empty. A
    // second call within a test replaces the workbook at path.
    ImportedSheet read(const QStringList& columns, const QList<QStringList>& rows) const {
        TextWorkbook workbook(columns);
        for (const QStringList& row : rows) workbook.add_row(row);
        workbook.save(path);
        return ExcelImportWorker(path).run(CONTROL);
    }
    QList<CardRecord> import(const QStringList& columns, const QList<QStringList>& rows) const {
        return read(columns, rows).listings;
    }

    const QString folder = user_folders::home() + u"/Händler"_s;
    // Must stay declared after folder, because members are initialised in the order of their
    // declaration.
    const QString path = folder + u"/sheet.xlsx"_s;
};

}  // namespace

// Headings match regardless of case, outer spaces and some separators. Title_en_US and Title_en
// both supply the English title: the first row takes "Dog" from the former because the latter
// holds "NaN", and the second row takes "Cat" from the latter because the former is empty.
// Bullet_1_en is no such variant, so "lost" must not appear in the texts.
TEST_F(ListingSheet, AcceptsVariantsOfTheProgramsColumnNames) {
    const QString beside = QDir::toNativeSeparators(folder + u'/');
    const QList<CardRecord> records =
        import({u"FilePath"_s, u"template"_s, u"second image"_s, u"Edit_Url"_s, u"EditURL"_s, u"title_DE "_s,
                u"BULLET1_en"_s, u"Title_en_US"_s, u"Title_en"_s, u"Bullet_1_en"_s, u"Marketplace"_s, u"Price"_s},
               {{u" a.png "_s, u"Shirts (2)"_s, u"b.png"_s, u"ABC1"_s, u"none"_s, u"Hund"_s, u"soft"_s, u"Dog"_s,
                 u"NaN"_s, u"lost"_s, u"CA"_s, u"21"_s},
                {u"none"_s, {}, {}, {}, {}, {}, {}, {}, u"Cat"_s}});
    ASSERT_EQ(records.size(), 2);
    EXPECT_EQ(records[0].image_path, beside + u"a.png"_s);
    EXPECT_EQ(records[0].template_name, u"Shirts (2)"_s) << "template names may differ only in the number";
    EXPECT_EQ(records[0].second_image_path, beside + u"b.png"_s);
    EXPECT_TRUE(records[0].design.edit_url.endsWith(u"/designs/ABC1/edit")) << records[0].design.edit_url.toStdString();
    // Comparing the complete texts also proves that no other field was filled, for example by the
    // Marketplace or Price column.
    ListingTexts texts;
    texts.set_text(language_index(u"de"), Field::Title, u"Hund"_s);
    texts.set_text(ENGLISH, Field::Bullet1, u"soft"_s);
    texts.set_text(ENGLISH, Field::Title, u"Dog"_s);
    EXPECT_EQ(records[0].texts, texts);
    EXPECT_TRUE(records[1].image_path.isNull());
    EXPECT_EQ(records[1].texts.text(ENGLISH, Field::Title), u"Cat"_s);
}

// Capitalisation decides: "Nan" is kept as a name once its outer spaces are removed, whereas
// "NaN", "nan", "None" and "none" count as empty cells.
TEST_F(ListingSheet, DistinguishesMissingValuesFromTheNameNan) {
    const std::pair<QString, QString> cases[] = {
        {u" Nan "_s, u"Nan"_s}, {u"NaN"_s, {}}, {u"nan"_s, {}}, {u"None"_s, {}}, {u"none"_s, {}}};
    for (const auto& [written, read] : cases)
        EXPECT_EQ(import({u"Brand_en"_s}, {{written}}).constFirst().texts.text(ENGLISH, Field::Brand), read);
}

TEST_F(ListingSheet, ReportsWhereColumnNamesAreExpected) {
    // A sheet with a known heading but no rows is valid and gives an empty list.
    EXPECT_TRUE(import({u"Title_en"_s}, {}).isEmpty());
    try {
        import({u"My cats"_s}, {{u"Title_en"_s}, { u"Cat"_s }});
        ADD_FAILURE() << "the sheet has no known column";
    } catch (const TaskFailure& failure) {
        EXPECT_TRUE(failure.error().message.contains(u"first non-empty row of the first sheet")) << failure.what();
    }
}

// With a Marketplace column and headings without a language, the marketplace of a row decides
// which language its texts belong to: US and UK give English, JP gives Japanese. The value is
// trimmed and its case ignored, as " uk" shows.
TEST_F(ListingSheet, ReadsOneLanguageFromEachRowOfMarketplaceLayout) {
    const QList<CardRecord> records = import({u"Marketplace"_s, u"Title"_s, u"Bullet Points 1"_s, u"Bullet_Point_2"_s,
                                              u"Edit URL"_s, u"EditURL"_s, u"Title DE"_s},
                                             {{u"US"_s, u"Dog"_s, u"soft"_s, u"warm"_s, {}, u"X9"_s, u"Hund"_s},
                                              {u" uk"_s, u"Hound"_s},
                                              {u"JP"_s, u"犬"_s},
                                              {u"CA"_s, u"Moose"_s, {}, {}, u"ABC"_s},
                                              {u"CA"_s}});
    ASSERT_EQ(records.size(), 5);
    EXPECT_EQ(records[0].texts.text(ENGLISH, Field::Bullet1), u"soft"_s);
    EXPECT_EQ(records[0].texts.text(ENGLISH, Field::Bullet2), u"warm"_s);
    // Both headings mean the edit URL. The first one wins even though its cell is empty in this
    // row, so "X9" is dropped.
    EXPECT_TRUE(records[0].design.edit_url.isEmpty()) << "only the first of the two columns must be read";
    EXPECT_TRUE(records[0].texts.is_blank(language_index(u"de"))) << "the row's marketplace uses another language";
    EXPECT_EQ(records[1].texts.text(ENGLISH, Field::Title), u"Hound"_s);
    EXPECT_EQ(records[2].texts.text(language_index(u"ja"), Field::Title), u"犬"_s);
    EXPECT_EQ(records[3].texts, ListingTexts());
    // The row number counts listings from one without the heading row, so records[3] is row 4. The
    // texts are left out, but the edit URL is still imported.
    EXPECT_EQ(records[3].automation_status.text(), u"Unsupported marketplace 'CA' at row 4"_s);
    EXPECT_TRUE(records[3].is_edit_mode());
    EXPECT_EQ(records[4].automation_status, CardStatus()) << "an empty row needs no error";
}

// Which columns are used depends on the others in the sheet. A filename column counts only beside
// an edit URL column, and a language in a heading such as Title_en makes the Marketplace column
// unused. In the last case Marketplace and Title select the other layout, so Title DE is left
// over. A line break in a heading is reported as a space.
TEST_F(ListingSheet, ReportsFilledColumnsThatWereNotImported) {
    const struct {
        QStringList columns;
        QStringList left_out;
    } cases[] = {
        {{u"Title_en"_s, u"filepath"_s, u"EDIT URL"_s, u"filename"_s, u"Filename_2"_s}, {}},
        {{u"Title_en"_s, u"filename"_s, u"Marketplace"_s}, {u"filename"_s, u"Marketplace"_s}},
        {{u"Title_en"_s, u"Bullet_1_en"_s, u"Brand\nEN"_s}, {u"Bullet_1_en"_s, u"Brand EN"_s}},
        {{u"Marketplace"_s, u"Title"_s, u"template"_s, u"Bullet Point 1"_s, u"Title DE"_s}, {u"Title DE"_s}},
    };
    for (const auto& [columns, left_out] : cases) {
        const QStringList filled(columns.size(), u"US"_s);
        // The first row fills only the first column, so the others must be noticed through the
        // second row.
        EXPECT_EQ(read(columns, {{u"US"_s}, filled}).left_out_columns, left_out) << columns.join(u' ').toStdString();
        // Cells holding only a missing value or spaces do not make a column filled, so nothing is
        // reported.
        EXPECT_EQ(read(columns, {{u"US"_s}, {u"US"_s, u"nan"_s, u" "_s}}).left_out_columns, QStringList());
    }
}

TEST_F(ListingSheet, RejectsPathsOnUntrustedServers) {
    const QString beside = QDir::toNativeSeparators(folder + u'/');
    const std::pair<QString, QString> cases[] = {
        {u"a.png"_s, beside + u"a.png"_s},
        {u"C:a.png"_s, beside + u"C:a.png"_s},
        {u"C:\\art\\a.png"_s, u"C:\\art\\a.png"_s},
        {u"\"C:\\art\\a.png\""_s, u"C:\\art\\a.png"_s},
        {u"\\\\?\\C:\\a.png"_s, u"\\\\?\\C:\\a.png"_s},
        {u"\\\\NAS-of-nobody\\art\\a.png"_s, u"\\\\NAS-of-nobody\\art\\a.png"_s},
        {u"\\\\NAS-of-nobody.local\\a.png"_s, u"\\\\NAS-of-nobody.local\\a.png"_s},
        {u"//192.168.178.20/art/a.png"_s, u"//192.168.178.20/art/a.png"_s},
        {u"\\\\8.8.8.8\\art\\a.png"_s, {}},
        {u"\\/134744072@80\\art\\a.png"_s, {}},
        {u"\\\\?\\UNC\\8.8.8.8\\art\\a.png"_s, {}},
        {u"\\\\?\\GLOBALROOT\\Device\\Mup\\8.8.8.8\\art\\a.png"_s, {}},
        {u"//art.invalid/a.png"_s, {}},
    };
    for (const auto& [written, expected] : cases) {
        const CardRecord record = import({u"filepath"_s, u"filepath 2"_s}, {{written, written}}).constFirst();
        EXPECT_EQ(record.image_path, expected);
        EXPECT_EQ(record.second_image_path, expected);
        const QStringList problems = import_review::find_problems({{u"id"_s, 7, record}}, {}).lines;
        // Both sides are booleans: the message must appear exactly when the path was dropped. The
        // pictures of kept paths need not exist, so other problems may be listed and only this
        // message is searched for.
        EXPECT_EQ(problems.join(u'\n').contains(u"Image left out: the server"), expected.isEmpty())
            << written.toStdString();
    }
}

TEST(ImportReview, ExplainsWhyTemplateWasNotFound) {
    CardRecord summer;
    summer.template_name = u"Summer"_s;
    CardRecord winter;
    winter.template_name = u"Winter"_s;
    // The same record is listed under two ids, which makes the name "Summer" ambiguous, while
    // "Winter" matches nothing. The two situations need different messages.
    const TemplateRecord template_record(Json{{"name", "Summer"}});
    const TemplateList templates({{u"a"_s, template_record}, {u"b"_s, template_record}});
    EXPECT_EQ(
        import_review::find_problems({{u"a"_s, 1, summer}, {u"b"_s, 2, winter}}, templates).lines,
        QStringList({u"No template \"Winter\": #2"_s, u"There are 2 templates named \"Summer\". Choose one: #1"_s}));
}

TEST(ImportReview, ReportsPicturesThatWereNotCheckedInTime) {
    CardRecord record;
    record.image_path = u"/slow/a.png"_s;
    // The last argument limits the waiting time, and 0 leaves no time for a check. Listing 2 has
    // no picture, so it is not counted among the listings with problems.
    const import_review::ImportProblems problems =
        import_review::find_problems({{u"a"_s, 1, record}, {u"b"_s, 2, CardRecord()}, {u"c"_s, 3, record}}, {}, 0);
    EXPECT_EQ(problems.listing_count, 2);
    EXPECT_EQ(problems.lines, QStringList{u"Image not checked because its folder took too long to respond: #1, #3"_s});
}

TEST_F(ListingSheet, ReviewsPicturesDespiteUnresponsiveFolder) {
    QSemaphore folder_responds;
    // Occupies the runner responsible for /nas until the semaphore is released, so the check of
    // b.png in the same folder cannot finish in time. The local picture must still be checked and
    // reported.
    pools::artwork_task_runner(u"/nas/a.png"_s).start([&folder_responds] { folder_responds.acquire(); });
    put(folder + u"/text.png"_s, "no picture");
    CardRecord on_network;
    on_network.image_path = u"/nas/b.png"_s;
    CardRecord local;
    local.image_path = folder + u"/text.png"_s;
    const import_review::ImportProblems problems =
        import_review::find_problems({{u"a"_s, 1, on_network}, {u"b"_s, 2, local}, {u"c"_s, 3, on_network}}, {}, 1000);
    EXPECT_EQ(problems.lines,
              (QStringList{u"Could not read the PNG file: #2"_s,
                           u"Image not checked because its folder took too long to respond: #1, #3"_s}));
    // The blocked task holds a reference to the local semaphore. It must be released and finished
    // before this function returns, or the task would use a destroyed object.
    folder_responds.release();
    EXPECT_TRUE(wait_for(pools::all_idle));
}

TEST_F(ListingSheet, UnpacksImagesFromArchivesInItsFolder) {
    // Two members share a file name in different folders, and newer.zip has a third that differs
    // only in case. The first member of the export archive must win, so "export" is the expected
    // content.
    make_archive(folder + u"/ZizudezurExportData1.zip"_s,
                 {{"a/", {}}, {"a/Shop - 12 - Dog.PNG", "export"}, {"b/Shop - 12 - Dog.PNG", "later"}});
    // Only the part of a member's name after the last separator counts, so climb.png ends up in
    // the image folder despite the "..". CON is a reserved device name on Windows and gets an
    // underscore.
    make_archive(folder + u"/newer.zip"_s,
                 {{"shop - 12 - dog.png", "other"}, {"../../up-..\\climb.png", "climb"}, {"CON.png", "device"}});
    // An unreadable archive must not stop the import.
    put(folder + u"/broken.zip"_s, "PK no archive");
    const QStringList columns{u"Edit_Url"_s, u"filename"_s, u"Filename_2"_s, u"filepath"_s};
    // Row A shows that a picture found in an archive takes precedence over filepath. Row C names a
    // missing picture and falls back to filepath.
    const QList<QStringList> rows{{u"A"_s, u"Shop - 12 - dog.png "_s, u"climb.png"_s, u"own.png"_s},
                                  {u"B"_s, u"shop - 12 - Dog.png"_s, u"con.png"_s, {}},
                                  {u"C"_s, u"missing.png"_s, {}, u"own.png"_s}};
    const QList<CardRecord> records = import(columns, rows);
    const QString images = folder + u"/ZizudezurImages/"_s;
    EXPECT_EQ(records[0].image_path, images + u"12-dog.png"_s);
    EXPECT_EQ(contents(records[0].image_path), "export");
    EXPECT_EQ(records[0].second_image_path, images + u"climb.png"_s);
    EXPECT_EQ(records[1].image_path, records[0].image_path) << "must be unpacked only once";
    EXPECT_EQ(records[1].second_image_path, images + u"_con.png"_s);
    EXPECT_EQ(records[2].image_path, QDir::toNativeSeparators(folder + u"/own.png"_s));
    EXPECT_EQ(import(columns, rows)[0].image_path, images + u"12-dog_1.png"_s)
        << "existing images must not be overwritten";
    // Each of the two imports unpacks three pictures: 12-dog, climb and _con. The second import
    // picks new names, which makes six files; any more would be leftovers.
    EXPECT_EQ(QDir(images).entryList(QDir::Files | QDir::Hidden).size(), 6) << "contains temporary files";

    // Removes the Edit_Url column and its value. The filename columns then have no effect, and
    // own.png from filepath is used.
    EXPECT_EQ(import(columns.mid(1), {rows[0].mid(1)})[0].image_path, records[2].image_path)
        << "archives are only for sheets with edit URLs";
}

// Of three parts separated by " - " the first is dropped, and the others are joined by a plain
// hyphen. A hyphen without spaces does not separate parts. Folders are removed, forbidden
// characters become underscores, and names reserved by Windows get one in front.
TEST(ArchiveImageNames, AreValidOnEverySystem) {
    const std::pair<QString, QString> cases[] = {
        {u"a - b - c.png"_s, u"b-c.png"_s},
        {u"one-two.png"_s, u"one-two.png"_s},
        {u"x/y\\z.png"_s, u"z.png"_s},
        {u"what?.png"_s, u"what_.png"_s},
        {u"..."_s, u"_"_s},
        {u"lpt1"_s, u"_lpt1"_s},
    };
    for (const auto& [name, expected] : cases) EXPECT_EQ(build_renamed_filename(name), expected);
}

TEST_F(ListingSheet, ImportsExportedListings) {
    CardRecord record;
    record.image_path = u"C:\\a\\Käfer.png"_s;
    record.second_image_path = u"/art/b.png"_s;
    record.template_name = u"Shirts (2)"_s;
    record.design.edit_url = normalize_edit_url(u"ABC"_s);
    // Fills every field in every language with a different text. The leading "=" must not turn it
    // into a formula, and the quotes, line break and emoji must survive.
    for (int language = 0; language < LANGUAGE_COUNT; ++language)
        for (const Field field : FIELDS)
            record.texts.set_text(language, field, u"=1+1 \"%1\"\n🐶 %2"_s.arg(field_name(field)).arg(language));
    CardRecord bare;
    // Must come back as text; read as a number, it would lose its zeros.
    bare.texts.set_text(ENGLISH, Field::Title, u"0012"_s);
    // "_x0041_" has the form in which workbooks escape characters. The exporter must escape it
    // again, or the import would return "A".
    bare.texts.set_text(ENGLISH, Field::Brand,
                        u"from\u000Ba\uFFFEPDF, _x0041_"_s);  // XML allows neither U+000B nor U+FFFE

    ExcelExportWorker({record, bare}, path).run(CONTROL);
    const ImportedSheet read_back = ExcelImportWorker(path).run(CONTROL);
    EXPECT_EQ(read_back.listings, (QList{record, bare}));
    EXPECT_EQ(read_back.left_out_columns, QStringList());

    const QByteArray before = contents(path);
    const ZipArchive written(path);
    EXPECT_TRUE(written.pieces(written.find(u"xl/sharedStrings.xml"_s))().toByteArray().contains("from_x000B_a"));
    bare.texts.set_text(ENGLISH, Field::Title,
                        u"🐶"_s.repeated(16'384));  // 32,768 characters in Excel, one more than allowed
    try {
        ExcelExportWorker({record, bare}, path).run(CONTROL);
        ADD_FAILURE() << "the text is too long for a cell";
    } catch (const TaskFailure& failure) {
        // The heading is row 1 and the first listing row 2, so the overlong title of the second
        // listing is in row 3.
        EXPECT_TRUE(failure.error().message.contains(u"row 3, column Title_en")) << failure.what();
    }
    EXPECT_EQ(contents(path), before);
}

/// A workbook contains each text only once, so copies of a listing add no texts. The export must skip the resulting
/// empty chunks, because libzip would read invalid memory for them. The test writes enough texts to fill several of
/// libzip's buffers, since the error may not occur with less.
TEST_F(ListingSheet, ImportsExportedListingsWithCopies) {
    QList<CardRecord> records;
    // Creates 600 listings with only 300 different texts, with each copy directly after its
    // original.
    for (int i = 0; i < 300; ++i) {
        CardRecord record;
        record.texts.set_text(ENGLISH, Field::Description, u"Dog %1 "_s.arg(i) + QString(100, u'x'));
        records += {record, record};
    }
    ExcelExportWorker(records, path).run(CONTROL);
    EXPECT_TRUE(ExcelImportWorker(path).run(CONTROL).listings == records);
    EXPECT_EQ(QDir(folder).entryList({u"sheet*"_s}), QStringList{u"sheet.xlsx"_s});
}

TEST_F(ListingSheet, KeepsOldWorkbookIfNewOneIsUnreadable) {
    put(path, "old");
    const QString new_file = path + u".new"_s;
    put(new_file, "PK no workbook");
    // The new file must be checked before it replaces the old one. On failure it is also removed,
    // so no unusable file is left behind.
    EXPECT_THROW(put_readable_workbook(new_file, path, CONTROL), TaskFailure);
    EXPECT_EQ(contents(path), "old");
    EXPECT_FALSE(QFile::exists(new_file));

    // An exported workbook may be too large for the import, here because of the column ZZZZ. It is valid nevertheless,
    // so it must replace the old one.
    const QByteArray row = "<row><c r=\"ZZZZ1\"><v>1</v></c></row>";
    make_archive(new_file, {{"_rels/.rels", R"(<r><Relationship Id="a" Type="x/officeDocument" Target="b.xml"/></r>)"},
                            {"_rels/b.xml.rels", R"(<r><Relationship Id="c" Type="x/worksheet" Target="/d.xml"/></r>)"},
                            {"b.xml", R"(<workbook xmlns:r="r"><sheets><sheet r:id="c"/></sheets></workbook>)"},
                            {"d.xml", "<worksheet><sheetData>" + row + "</sheetData></worksheet>"}});
    put_readable_workbook(new_file, path, CONTROL);
    EXPECT_NE(contents(path), "old");
}

TEST_F(ListingSheet, ImportsExportsLargerThanTheBuffers) {
    QList<CardRecord> records(6000);
    for (qsizetype i = 0; i < records.size(); ++i)
        for (int language = 0; language < LANGUAGE_COUNT; ++language)
            records[i].texts.set_text(language, Field::Description,
                                      u"%1 %2 "_s.arg(i).arg(language) + QString(1000, u'犬'));
    ExcelExportWorker(records, path).run(CONTROL);
    EXPECT_TRUE(ExcelImportWorker(path).run(CONTROL).listings == records);
}

TEST_F(ListingSheet, KeepsOldWorkbookIfDiskIsFull) {
    if (!FullDisk::is_supported()) GTEST_SKIP() << FullDisk::SKIP_REASON;
    put(path, "old");
    // Must be created after the old workbook is written, since that write is meant to succeed.
    const FullDisk full(1000);
    try {
        write_import_template(path);
        ADD_FAILURE() << "writing must fail on a full disk";
    } catch (const TaskFailure& failure) {
        EXPECT_EQ(failure.error().message, u"The disk may be full."_s);
    }
    EXPECT_EQ(contents(path), "old");
    // The aborted write must remove its temporary file too.
    EXPECT_EQ(QDir(folder).entryList({u"sheet*"_s}), QStringList{u"sheet.xlsx"_s});
}

// The template offered to users must itself be a flawless import: its three listings have text in
// every language, and no field breaks the text rules.
TEST_F(ListingSheet, ImportsItsOwnSample) {
    write_import_template(path);
    const QList<CardRecord> records = ExcelImportWorker(path).run(CONTROL).listings;
    ASSERT_EQ(records.size(), 3);
    EXPECT_EQ(records[1].template_name, u"Template1"_s);
    for (const CardRecord& record : records)
        for (int language = 0; language < LANGUAGE_COUNT; ++language) {
            EXPECT_FALSE(record.texts.is_blank(language));
            for (const Field field : FIELDS) {
                const QString text = record.texts.text(language, field);
                EXPECT_FALSE(text_rules::is_error(field, text)) << text.toStdString();
            }
        }
}
