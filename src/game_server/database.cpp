#include "game_server/database.h"

#include "base/files.h"
#include "base/log.h"

#include <sqlite3.h>

namespace {

[[noreturn]] void fail(sqlite3 *file) {
    const std::string reason = std::string("the database: ") + (file ? sqlite3_errmsg(file) : "no memory");
    const int code = file ? sqlite3_errcode(file) : SQLITE_NOMEM;
    if (code == SQLITE_NOTADB || code == SQLITE_CORRUPT)
        throw DamagedDatabase(reason);
    if (code == SQLITE_BUSY)
        throw DatabaseError(std::string("another server uses ") + sqlite3_db_filename(file, "main"));
    throw DatabaseError(reason);
}

} // namespace

Row::~Row() { sqlite3_reset(statement_); }

void Row::next() {
    const int result = sqlite3_step(statement_);
    if (result != SQLITE_ROW && result != SQLITE_DONE) {
        sqlite3_reset(statement_); // keeps the error
        fail(sqlite3_db_handle(statement_));
    }
    found_ = result == SQLITE_ROW;
}

std::int64_t Row::number(int column) const { return sqlite3_column_int64(statement_, column); }

double Row::real(int column) const { return sqlite3_column_double(statement_, column); }

std::string Row::text(int column) const {
    const auto *text = reinterpret_cast<const char *>(sqlite3_column_text(statement_, column));
    return text ? std::string(text, static_cast<std::size_t>(sqlite3_column_bytes(statement_, column))) : std::string();
}

int Row::columns() const { return sqlite3_column_count(statement_); }

Database::Database(const std::string &path) {
    try {
        if (sqlite3_open_v2(path.c_str(), &file_, SQLITE_OPEN_READWRITE | SQLITE_OPEN_CREATE | SQLITE_OPEN_NOMUTEX, nullptr) !=
            SQLITE_OK)
            fail(file_);
        // One server at a time: a second one that opens the same file is refused at once.
        script(
            "PRAGMA locking_mode = EXCLUSIVE; PRAGMA journal_mode = WAL; PRAGMA synchronous = FULL;"
            "PRAGMA foreign_keys = ON; PRAGMA cache_size = -65536; PRAGMA temp_store = MEMORY; PRAGMA wal_autocheckpoint = 4000;");
    } catch (...) {
        sqlite3_close(file_);
        throw;
    }
}

Database::~Database() {
    for (const auto &[sql, statement] : prepared_)
        sqlite3_finalize(statement);
    sqlite3_close(file_);
}

std::int64_t Database::newestId() const { return sqlite3_last_insert_rowid(file_); }

std::uint64_t Database::bytesFree() const { return Files::current().bytesFree(sqlite3_db_filename(file_, "main")); }

void Database::script(Sql statements) {
    if (sqlite3_exec(file_, statements.text().data(), nullptr, nullptr, nullptr) != SQLITE_OK)
        fail(file_);
}

int Database::version() { return integer("PRAGMA user_version", 0); }

void Database::setVersion(int version) {
    if (sqlite3_exec(file_, ("PRAGMA user_version = " + std::to_string(version)).c_str(), nullptr, nullptr, nullptr) != SQLITE_OK)
        fail(file_);
}

sqlite3_stmt *Database::prepared(std::string_view sql) {
    sqlite3_stmt *&statement = prepared_[sql];
    if (!statement && sqlite3_prepare_v3(file_, sql.data(), static_cast<int>(sql.size()), SQLITE_PREPARE_PERSISTENT, &statement,
                                         nullptr) != SQLITE_OK)
        fail(file_);
    if (sqlite3_stmt_busy(statement))
        throw std::logic_error("a statement is asked again while its rows are being read: " + std::string(sql));
    return statement;
}

void Database::bind(sqlite3_stmt *statement, int place, std::string_view text) {
    sqlite3_bind_text64(statement, place, text.data() ? text.data() : "", text.size(), SQLITE_TRANSIENT, SQLITE_UTF8);
}

void Database::bind(sqlite3_stmt *statement, int place, double value) { sqlite3_bind_double(statement, place, value); }

void Database::bindNumber(sqlite3_stmt *statement, int place, std::int64_t value) { sqlite3_bind_int64(statement, place, value); }

int Database::finish(sqlite3_stmt *statement) {
    { Row run(statement); }
    return sqlite3_changes(file_);
}

std::string Database::joined(Row rows) {
    std::string text;
    for (; rows; rows.next()) {
        if (!text.empty())
            text += '#';
        for (int column = 0; column < rows.columns(); ++column)
            (text += column ? ";" : "") += rows.text(column);
    }
    return text;
}

Transaction::Transaction(Database &database) : database_(database) { database_.change("BEGIN"); }

Transaction::~Transaction() {
    if (!isOpen_)
        return;
    try {
        database_.change("ROLLBACK");
    } catch (const DatabaseError &error) { // a failed commit may have undone it already
        Log::warning(error.what());
    }
}

void Transaction::keep() {
    database_.change("COMMIT");
    isOpen_ = false;
}

Attempt::Attempt(Database &database) : database_(database) { database_.change("SAVEPOINT attempt"); }

Attempt::~Attempt() {
    if (!isOpen_)
        return;
    try {
        database_.change("ROLLBACK TO attempt");
        database_.change("RELEASE attempt");
    } catch (const DatabaseError &error) { // the whole transaction is undone then
        Log::warning(error.what());
    }
}

void Attempt::keep() {
    database_.change("RELEASE attempt");
    isOpen_ = false;
}
