// Result<T>: a value, or an error message if it could not be read. For data from files and from other devices; the caller logs
// the error.
#pragma once

#include <string>
#include <utility>
#include <variant>

struct ReadError {
    std::string message;
};

template <class T>
class Result {
public:
    Result(T value) : content_(std::in_place_index<0>, std::move(value)) {}
    Result(ReadError error) : content_(std::in_place_index<1>, std::move(error)) {}

    explicit operator bool() const { return content_.index() == 0; }
    const T &operator*() const { return std::get<0>(content_); }
    T &operator*() { return std::get<0>(content_); }
    const T *operator->() const { return &std::get<0>(content_); }
    T *operator->() { return &std::get<0>(content_); }
    // Empty if there is a value.
    std::string error() const { return *this ? std::string() : std::get<1>(content_).message; }

private:
    std::variant<T, ReadError> content_;
};
