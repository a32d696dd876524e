#pragma once

#include <algorithm>
#include <cassert>
#include <cstddef>
#include <limits>
#include <new>
#include <type_traits>
#include <utility>
#include <vector>

#include "core/pooled.h"

namespace tsrn {

/// An array kept in pages of `PerPage` items, so that a large model needs no huge block and growing it never copies
/// more than one page. New items are value-initialised.
///
/// Growing may move the items of the last page: across an `Append` or `Resize`, hold indices rather than references.
template <class T, int PerPage>
class PagedArray {
    template <class Array>
    class Iterator;

    using Page = std::vector<T, PoolAllocator<T, PerPage>>;

public:
    PagedArray() = default;
    PagedArray(const PagedArray&) = default;
    PagedArray& operator=(const PagedArray& other) { return *this = PagedArray(other); }
    PagedArray(PagedArray&& other) noexcept : pages_(std::move(other.pages_)), size_(std::exchange(other.size_, 0)) {}
    PagedArray& operator=(PagedArray&& other) noexcept {
        pages_ = std::exchange(other.pages_, {});
        size_ = std::exchange(other.size_, 0);
        return *this;
    }

    int size() const { return size_; }
    bool empty() const { return size_ == 0; }
    bool Contains(int index) const { return static_cast<unsigned>(index) < static_cast<unsigned>(size_); }

    /// The item at an index known to be good.
    T& operator[](int index) { return const_cast<T&>(std::as_const(*this)[index]); }
    const T& operator[](int index) const {
        assert(Contains(index));
        const auto position = static_cast<unsigned>(index);
        return pages_.data()[position / PerPage].data()[position % PerPage];
    }

    /// The item at an index that came from outside; null when there is none.
    T* Get(int index) { return Contains(index) ? &(*this)[index] : nullptr; }
    const T* Get(int index) const { return Contains(index) ? &(*this)[index] : nullptr; }

    T& back() { return (*this)[size_ - 1]; }
    const T& back() const { return (*this)[size_ - 1]; }

    T& Append() { return Emplace(); }
    T& Append(const T& item) { return Emplace(item); }

    /// Drops items from the end, giving their pages back, or adds new ones there.
    void Resize(int size) {
        size = std::max(size, 0);
        if (size < size_) {
            pages_.resize((static_cast<std::size_t>(size) + PerPage - 1) / PerPage);
            if (size % PerPage != 0) pages_.back().resize(size % PerPage);
            size_ = size;
        }
        while (size_ < size) {
            Page& page = OpenPage();
            const int added = std::min(size - size_, PerPage - size_ % PerPage);
            page.resize(page.size() + added);
            size_ += added;
        }
    }

    /// Spares a small array its growing in steps.
    void Reserve(int size) {
        if (size > 0 && size_ == 0) OpenPage().reserve(std::min(size, PerPage));
    }

    void Clear() { *this = {}; }

    /// Opens a place at `index` (0..size) by moving the later items up.
    T& Insert(int index, T item = {}) {
        Append();
        for (int i = size_ - 1; i > index; --i) (*this)[i] = (*this)[i - 1];
        return (*this)[index] = item;
    }

    void Erase(int index) {
        for (int i = index + 1; i < size_; ++i) (*this)[i - 1] = (*this)[i];
        Resize(size_ - 1);
    }

    /// Removes the items that `unwanted` picks, keeping the order of the others, and returns how many went.
    template <class Predicate>
    int EraseIf(Predicate unwanted) {
        int kept = 0;
        for (T& item : *this) {
            if (!unwanted(item)) (*this)[kept++] = item;
        }
        const int erased = size_ - kept;
        Resize(kept);
        return erased;
    }

    auto begin() { return Iterator<PagedArray>(this, 0); }
    auto end() { return Iterator<PagedArray>(this, size_); }
    auto begin() const { return Iterator<const PagedArray>(this, 0); }
    auto end() const { return Iterator<const PagedArray>(this, size_); }

private:
    template <class Array>
    class Iterator {
    public:
        using value_type = T;
        using difference_type = std::ptrdiff_t;
        using reference = std::conditional_t<std::is_const_v<Array>, const T&, T&>;

        Iterator() = default;
        Iterator(Array* array, int index) : array_(array), index_(index) {}

        reference operator*() const { return (*array_)[index_]; }
        auto* operator->() const { return &**this; }
        Iterator& operator++() {
            ++index_;
            return *this;
        }
        Iterator operator++(int) { return {array_, index_++}; }
        bool operator==(const Iterator& other) const { return index_ == other.index_; }

    private:
        Array* array_ = nullptr;
        int index_ = 0;
    };

    template <class... Value>
    T& Emplace(const Value&... value) {
        if (size_ == std::numeric_limits<int>::max()) throw std::bad_alloc();
        T& added = OpenPage().emplace_back(value...);
        ++size_;
        return added;
    }

    /// The page that the next item goes to. The first grows with its items, since most arrays stay small.
    Page& OpenPage() {
        if (pages_.size() * PerPage == static_cast<std::size_t>(size_)) {
            pages_.emplace_back().reserve(size_ == 0 ? 0 : PerPage);
        }
        return pages_.back();
    }

    std::vector<Page, PoolAllocator<Page>> pages_;
    int size_ = 0;
};

}  // namespace tsrn
