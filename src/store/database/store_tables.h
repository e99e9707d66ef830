#pragma once

/// The tables of a card store; see also trace_table.h.
namespace store_tables {

/// `undecided` holds a card as it was before the user worked on it; one that was not there has no data. `sent_json` is
/// what the marketplace may have got of it while nobody knows yet. `deleted` remembers the same of cards that the user
/// has deleted and may want back before the program ends.
inline constexpr const char* CREATE =
    "CREATE TABLE IF NOT EXISTS listings ("
    "id TEXT PRIMARY KEY, card_number INTEGER, image_path TEXT, data_json TEXT);"
    "CREATE TABLE IF NOT EXISTS undecided ("
    "id TEXT PRIMARY KEY, card_number INTEGER, image_path TEXT, data_json TEXT, sent_json TEXT);"
    "CREATE TABLE IF NOT EXISTS deleted ("
    "id TEXT PRIMARY KEY, card_number INTEGER, image_path TEXT, data_json TEXT, sent_json TEXT)";
/// Made only when it is needed: a full disk must not keep the cards from being read.
inline constexpr const char* CREATE_MARKS = "CREATE TABLE IF NOT EXISTS known_marks (mark TEXT PRIMARY KEY)";

}  // namespace store_tables
