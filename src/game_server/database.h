// The server's memory: one SQLite file that a single thread reads and writes. What is committed is on the disk.
//
//     for (Row row = database.find("SELECT id, name FROM player WHERE id > ?", 5); row; row.next())
//         show(row.number(0), row.text(1));
//     database.change("UPDATE player SET name = ? WHERE id = ?", name, id);
//
// A statement is a text of the program, prepared once; whatever came from outside can only be a value in it.
// Where SQLite fails (a full disk, a damaged file), DatabaseError is thrown: the work at hand is then undone as a whole.
#pragma once

#include <concepts>
#include <cstdint>
#include <memory>
#include <stdexcept>
#include <string>
#include <string_view>
#include <type_traits>
#include <unordered_map>

struct sqlite3;
struct sqlite3_stmt;

struct DatabaseError : std::runtime_error {
    using std::runtime_error::runtime_error;
};

struct DamagedDatabase : DatabaseError {
    using DatabaseError::DatabaseError;
};

class Sql {
public:
    consteval Sql(const char *text) : text_(text) {} // only what stands in the source
    std::string_view text() const { return text_; }

private:
    std::string_view text_;
};

// The rows of an answer, one at a time; false behind the last one. Its statement is free again once it is gone.
class Row {
public:
    explicit Row(sqlite3_stmt *statement) : statement_(statement) { next(); }
    ~Row();
    Row(const Row &) = delete;
    Row &operator=(const Row &) = delete;

    explicit operator bool() const { return found_; }
    void next();
    std::int64_t number(int column) const;
    std::int32_t integer(int column) const { return static_cast<std::int32_t>(number(column)); }
    double real(int column) const;
    std::string text(int column) const;
    int columns() const;

private:
    sqlite3_stmt *statement_;
    bool found_ = false;
};

class Database {
public:
    explicit Database(const std::string &path); // made when it is missing
    ~Database();
    Database(const Database &) = delete;
    Database &operator=(const Database &) = delete;

    template <class... Values>
    Row find(Sql sql, const Values &...values) {
        return Row(bound(sql, values...));
    }
    // Returns how many rows it changed.
    template <class... Values>
    int change(Sql sql, const Values &...values) {
        return finish(bound(sql, values...));
    }
    std::int64_t newestId() const;
    std::uint64_t bytesFree() const; // on its disk

    // One number of the first row; the fallback without one.
    template <class... Values>
    std::int64_t number(Sql sql, std::int64_t fallback, const Values &...values) {
        const Row row = find(sql, values...);
        return row ? row.number(0) : fallback;
    }
    template <class... Values>
    std::int32_t integer(Sql sql, std::int32_t fallback, const Values &...values) {
        return static_cast<std::int32_t>(number(sql, fallback, values...));
    }
    // All rows as a reply carries them: fields joined by ";", rows by "#".
    template <class... Values>
    std::string rows(Sql sql, const Values &...values) {
        return joined(find(sql, values...));
    }

    void script(Sql statements); // several ones, without values

    // Of the tables; 0 in a new file.
    int version();
    void setVersion(int version);

private:
    template <class... Values>
    sqlite3_stmt *bound(Sql sql, const Values &...values) {
        sqlite3_stmt *statement = prepared(sql.text());
        [[maybe_unused]] int place = 0; // there may be no values
        (bind(statement, ++place, values), ...);
        return statement;
    }
    sqlite3_stmt *prepared(std::string_view sql);
    static void bind(sqlite3_stmt *statement, int place, std::string_view text);
    static void bind(sqlite3_stmt *statement, int place, double value);
    template <std::integral Number>
    static void bind(sqlite3_stmt *statement, int place, Number value) {
        bindNumber(statement, place, value);
    }
    template <class Enum>
    requires std::is_enum_v<Enum>
    static void bind(sqlite3_stmt *statement, int place, Enum value) {
        bindNumber(statement, place, static_cast<std::int64_t>(value));
    }
    static void bindNumber(sqlite3_stmt *statement, int place, std::int64_t value);
    int finish(sqlite3_stmt *statement);
    static std::string joined(Row rows);

    sqlite3 *file_ = nullptr;
    std::unordered_map<std::string_view, sqlite3_stmt *> prepared_;
};

// All that happens while it lives, or nothing of it: what is not kept is undone.
class Transaction {
public:
    explicit Transaction(Database &database);
    ~Transaction();
    Transaction(const Transaction &) = delete;
    Transaction &operator=(const Transaction &) = delete;
    void keep(); // returns once it is on the disk

private:
    Database &database_;
    bool isOpen_ = true;
};

// A part of a transaction that can be undone alone.
class Attempt {
public:
    explicit Attempt(Database &database);
    ~Attempt();
    Attempt(const Attempt &) = delete;
    Attempt &operator=(const Attempt &) = delete;
    void keep();

private:
    Database &database_;
    bool isOpen_ = true;
};
