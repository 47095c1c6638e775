// ObjectPool<T>: keeps released objects of one class, so that Claim() can reuse them instead of creating new ones.
#pragma once

#include <memory>
#include <utility>
#include <vector>

template <class T>
class ObjectPool {
public:
    static std::unique_ptr<T> Claim() {
        if (pool().empty())
            return std::make_unique<T>();
        std::unique_ptr<T> last = std::move(pool().back());
        pool().pop_back();
        return last;
    }
    static void Release(std::unique_ptr<T> &instance) {
        if (instance)
            pool().push_back(std::move(instance));
    }
    static void Warmup(int count) {
        std::vector<std::unique_ptr<T>> claimed;
        for (int i = 0; i < count; ++i)
            claimed.push_back(Claim());
        for (auto &instance : claimed)
            Release(instance);
    }
    static void Clear() { pool().clear(); }
    static int GetSize() { return static_cast<int>(pool().size()); }

private:
    static std::vector<std::unique_ptr<T>> &pool() {
        static std::vector<std::unique_ptr<T>> instances;
        return instances;
    }
};
