#include "exchange/sheets/xml_scanner.h"

#include "foundation/task_result.h"

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;

namespace {

/// Returns all elements with their names and attributes, and the text of each <t> element.
QString outline(QByteArrayView document) {
    XmlScanner xml(document);
    QString outline;
    while (xml.next_element()) {
        outline += u'<' + QString::fromUtf8(xml.name());
        for (const XmlScanner::Attribute& attribute : xml.attributes())
            outline += u' ' + QString::fromUtf8(attribute.name) + u'=' + xml.attribute_text(attribute.name);
        outline += u'>';
        if (xml.name() == "t") outline += xml.read_element_text();
    }
    return outline;
}

}  // namespace

TEST(XmlScanner, ParsesXmlOfWorkbooks) {
    const std::pair<const char*, QString> cases[] = {
        {"\xEF\xBB\xBF<?xml version='1.0' encoding='UTF-8'?>\r\n<a/>\n", u"<a>"_s},
        {"<x:a x:b = \"'>\"\n c='&lt;/a&gt;' ><x:t\t>1</x:t ></x:a>", u"<a x:b='> c=</a>><t>1"_s},
        {"<t> &amp;&quot;&apos;&#65;&#x1F436;&#xD83D;&#xDC36; </t>", u"<t> &\"'A🐶🐶 "_s},
        {"<t>a\r\nb\rc&#13;</t>", u"<t>a\nb\nc\r"_s},
        {"<t>1<![CDATA[<&amp;]]]>2<!-- <t> -- ' -->3<?php </t> ?>4<b>5</b><c/>6</t>", u"<t>1<&amp;]23456"_s},
        {"<a><!-- </a> --><t/><t></t><b><c/></b><t>犬</t></a>", u"<a><t><t><b><c><t>犬"_s},
    };
    for (const auto& [document, expected] : cases) EXPECT_EQ(outline(document), expected) << document;
}

TEST(XmlScanner, ParsesDocumentInPieces) {
    // Number of <s> elements in the document.
    constexpr int COUNT = 350'000;  // more than the scanner's buffer can contain
    const QByteArray document =
        "<a>" + QByteArray("<s r='&quot;犬'><t>犬 &amp; \r\n1</t><!-- > --></s>").repeated(COUNT) + "</a>";
    QByteArrayView rest = document;
    XmlScanner xml([&rest] {
        const QByteArrayView piece = rest.first(std::min<qsizetype>(99'991, rest.size()));
        rest = rest.sliced(piece.size());
        return piece;
    });
    int seen = 0;
    while (xml.next_element()) {
        if (xml.name() == "s") {
            ASSERT_EQ(xml.attribute_text("r"), u"\"犬"_s) << seen;
        } else if (xml.name() == "t") {
            ASSERT_EQ(xml.read_element_text(), u"犬 & \n1"_s) << seen;
            ++seen;
        }
    }
    EXPECT_EQ(seen, COUNT);
}

TEST(XmlScanner, MovesBetweenChildrenOfAnElement) {
    XmlScanner xml("<a>x<b><c/></b><d>1</d>y</a>");
    ASSERT_TRUE(xml.next_element());
    ASSERT_TRUE(xml.next_child());
    xml.skip();
    ASSERT_TRUE(xml.next_child());
    EXPECT_EQ(xml.name(), "d");
    EXPECT_EQ(xml.read_element_text(), u"1"_s);
    EXPECT_FALSE(xml.next_child());
    EXPECT_FALSE(xml.next_element());
}

TEST(XmlScanner, RejectsDamagedDocuments) {
    const QByteArray whole = "<?xml version='1.0'?><a b='1'><!-- c --><t>d&amp;e</t><![CDATA[f]]><g/></a>";
    for (qsizetype size = 0; size < whole.size(); ++size)
        EXPECT_THROW(outline(whole.first(size)), TaskFailure) << whole.first(size).toStdString();
    const QByteArray deep = QByteArray("<a>").repeated(1000) + QByteArray("</a>").repeated(1000);
    for (const char* document : {"<a><b></a></b>",
                                 "</a>",
                                 "<a/></a>",
                                 "<a/><b/>",
                                 "<a/>text",
                                 "text",
                                 "<a b></a>",
                                 "<a b=1/>",
                                 "<a b='1/>",
                                 "<a =''/>",
                                 "< a/>",
                                 "<a></a b>",
                                 "<t>&nbsp;</t>",
                                 "<t>&#0;</t>",
                                 "<t>&#x110000;</t>",
                                 "<t>a & b</t>",
                                 "<!DOCTYPE a [<!ENTITY b 'c'>]><a/>",
                                 "<?xml version='1.0' encoding='ISO-8859-1'?><a/>",
                                 "\xFF\xFE<\0a\0",
                                 deep.constData()})
        EXPECT_THROW(outline(document), TaskFailure) << document;
}
