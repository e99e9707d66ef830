#pragma once

#include <QByteArrayView>
#include <QString>

#include <functional>
#include <vector>

/// Pull parser for the XML in workbooks, several times as fast as Qt's: names and values are views of the document,
/// which are valid until the scanner moves on. Supports only UTF-8, and no document type declarations. Throws a
/// TaskFailure if the document is damaged.
class XmlScanner {
public:
    struct Attribute {
        QByteArrayView name;   ///< name with its namespace prefix
        QByteArrayView value;  ///< raw value, in which references such as "&amp;" are not decoded
    };

    using Pieces = std::function<QByteArrayView()>;  ///< returns the next piece of the document; empty at its end

    explicit XmlScanner(Pieces pieces);            ///< reads a document in pieces, because it may not fit into memory
    explicit XmlScanner(QByteArrayView document);  ///< `document` must outlive the scanner

    bool next_element();  ///< moves to the next start tag at any depth; returns false at the document's end
    /// Moves to the next child of the current element. If there is none left, moves past the current element and
    /// returns false.
    bool next_child();
    void skip();                      ///< moves past the end of the current element
    QString read_element_text();      ///< reads the text of the current element with its descendants, and moves past it
    void append_text(QString& text);  ///< the same, but appends to `text`; throws TooLarge if that gets too long

    QByteArrayView name() const { return name_; }  ///< element name without its namespace prefix
    const std::vector<Attribute>& attributes() const { return attributes_; }
    QByteArrayView attribute(QByteArrayView name) const;  ///< returns the raw value; empty if missing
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
    void skip_past(QByteArrayView end);
    bool take(QByteArrayView expected);
    char peek() const;

    Pieces pieces_;            ///< source of the document's next pieces; empty if the rest of it is in memory
    QByteArray fetched_;       ///< buffer for a document that is read in pieces
    QByteArrayView document_;  ///< part of the document that is in memory
    qsizetype at_ = 0;
    QByteArray open_;  ///< names of the open elements, each preceded by "/"
    std::size_t depth_ = 0;
    QByteArrayView name_;
    std::vector<Attribute> attributes_;
    QByteArrayView text_;
    bool is_literal_ = false;  ///< whether the text comes from a CDATA section, which contains no references
    bool is_closed_ = false;   ///< whether the current element has a self-closing tag
};
