// A value that was read, or a sentence that says why there is none. What comes from files and from other
// devices is handed on in this form; the caller logs the error and keeps what it had.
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
    // Empty when there is a value.
    std::string error() const { return *this ? std::string() : std::get<1>(content_).message; }

private:
    std::variant<T, ReadError> content_;
};
