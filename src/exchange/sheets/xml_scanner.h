#pragma once

#include <QByteArrayView>
#include <QString>

#include <functional>
#include <vector>

/// Reads the XML parts of a workbook, several times as fast as Qt's reader: names and values are views of the document.
/// They stay until the next move. It knows UTF-8 and no document types. Throws a TaskFailure where a document is
/// damaged.
class XmlScanner {
public:
    struct Attribute {
        QByteArrayView name;   ///< with its prefix
        QByteArrayView value;  ///< as it is written
    };

    using Pieces = std::function<QByteArrayView()>;  ///< the next one; nothing at the document's end

    explicit XmlScanner(Pieces pieces);            ///< for a document that would take too much memory as a whole
    explicit XmlScanner(QByteArrayView document);  ///< which must outlive the scanner

    bool next_element();            ///< moves into the next element, wherever it stands; false at the document's end
    bool next_child();              ///< the same inside the current element; false at its end, which is then behind
    void skip();                    ///< moves behind the current element
    QString text();                 ///< all text of the current element and those in it; moves behind it
    void text_onto(QString& text);  ///< the same, joined to what comes before it; both together may not fill the memory

    QByteArrayView name() const { return name_; }  ///< of the element, without its prefix
    const std::vector<Attribute>& attributes() const { return attributes_; }
    QByteArrayView attribute(QByteArrayView name) const;  ///< empty when there is none
    QString attribute_text(QByteArrayView name) const;

private:
    enum class Token { Start, End, Text, Finish };

    void begin();
    void fetch();
    Token next();
    Token read_text(qsizetype end, bool is_literal);
    Token read_start_tag();
    Token read_end_tag();
    void close();
    void read_attribute();
    QByteArrayView read_name();
    void skip_blanks();
    void skip_behind(QByteArrayView mark);
    bool take(QByteArrayView expected);
    char peek() const;

    Pieces pieces_;            ///< empty when the whole document is there
    QByteArray fetched_;       ///< of a document that comes in pieces
    QByteArrayView document_;  ///< what is there of it
    qsizetype at_ = 0;
    QByteArray open_;  ///< the names of the open elements, each with a "/" before it
    std::size_t depth_ = 0;
    QByteArrayView name_;
    std::vector<Attribute> attributes_;
    QByteArrayView text_;
    bool is_literal_ = false;  ///< the text has no references
    bool is_closed_ = false;   ///< the element's tag is also its end
};
