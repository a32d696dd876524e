#pragma once

#include <algorithm>
#include <cstddef>
#include <memory>
#include <utility>
#include <vector>

namespace tsrn {

template <class T>
class Chain;

/// Makes `T` an item of a `Chain<T>`.
template <class T>
class ChainLink {
public:
    ChainLink() = default;
    ChainLink(const ChainLink&) = delete;
    ChainLink& operator=(const ChainLink&) = delete;

    T* prev() const { return prev_; }
    T* next() const { return next_; }

private:
    friend class Chain<T>;
    T* prev_ = nullptr;
    T* next_ = nullptr;
};

/// A doubly linked list that owns its items. An item keeps its address for life and can be taken out in constant
/// time. A loop over the chain may delete the item it stands on, but no other.
template <class T>
class Chain {
public:
    class Iterator {
    public:
        using value_type = T;
        using difference_type = std::ptrdiff_t;

        explicit Iterator(T* item = nullptr) : item_(item), following_(item ? item->next() : nullptr) {
            __builtin_prefetch(following_);
        }

        T& operator*() const { return *item_; }
        T* operator->() const { return item_; }
        Iterator& operator++() { return *this = Iterator(following_); }
        Iterator operator++(int) { return std::exchange(*this, Iterator(following_)); }
        bool operator==(const Iterator& other) const { return item_ == other.item_; }

    private:
        T* item_;
        T* following_;
    };

    Chain() = default;
    Chain(Chain&& other) noexcept { Swap(other); }
    Chain& operator=(Chain&& other) noexcept {
        Chain(std::move(other)).Swap(*this);
        return *this;
    }
    ~Chain() { Clear(); }

    int size() const { return size_; }
    bool empty() const { return size_ == 0; }
    T* first() const { return first_; }
    T* last() const { return last_; }
    Iterator begin() const { return Iterator(first_); }
    Iterator end() const { return Iterator(); }

    T& PushFront(std::unique_ptr<T> item) { return Link(*item.release(), nullptr, first_); }
    T& PushBack(std::unique_ptr<T> item) { return Link(*item.release(), last_, nullptr); }

    std::unique_ptr<T> Extract(T& item) {
        (item.prev_ ? item.prev_->next_ : first_) = item.next_;
        (item.next_ ? item.next_->prev_ : last_) = item.prev_;
        item.prev_ = item.next_ = nullptr;
        --size_;
        return std::unique_ptr<T>(&item);
    }

    void Clear() {
        while (first_) Extract(*first_);
    }

    /// Relinks the items in the order of `less`; equal ones keep their order.
    template <class Less>
    void Sort(Less less) {
        std::vector<T*> items;
        items.reserve(size_);
        for (T& item : *this) items.push_back(&item);
        std::stable_sort(items.begin(), items.end(), [&](const T* a, const T* b) { return less(*a, *b); });
        for (T* item : items) PushBack(Extract(*item));
    }

private:
    T& Link(T& item, T* before, T* after) {
        item.prev_ = before;
        item.next_ = after;
        (before ? before->next_ : first_) = &item;
        (after ? after->prev_ : last_) = &item;
        ++size_;
        return item;
    }

    void Swap(Chain& other) noexcept {
        std::swap(first_, other.first_);
        std::swap(last_, other.last_);
        std::swap(size_, other.size_);
    }

    T* first_ = nullptr;
    T* last_ = nullptr;
    int size_ = 0;
};

}  // namespace tsrn
