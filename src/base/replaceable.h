// One service of the process that a test can replace: the files, the clock, the network.
// The program uses T::current(); a test puts its own object there for as long as a Replaced<T> lives.
#pragma once

template <class T>
class Replaced {
public:
    explicit Replaced(T &own) : before_(T::setCurrent(&own)) {}
    ~Replaced() { T::setCurrent(before_); }
    Replaced(const Replaced &) = delete;
    Replaced &operator=(const Replaced &) = delete;

private:
    T *before_;
};
