// Finding what a file defines by the names that it uses for it.
#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <unordered_map>
#include <utility>

#include "core/text.h"

namespace tsrn {

/// The end of a name that is longer than a layer's is dropped.
std::string CutName(std::string_view name);
/// As `CutName`, and punctuation is replaced as in a layer's name. Bytes outside ASCII stay: they are letters.
std::string CutAndCleanName(std::string_view name);

/// Values under a file's own names. A name finds its exact match; failing that, one in another letter case; failing
/// that, one that `loosen` makes the same.
template <class Value>
class NameIndex {
public:
    using Loosen = std::string (*)(std::string_view);

    NameIndex() = default;
    explicit NameIndex(Loosen loosen) : loosen_(loosen) {}

    /// Of the values that a name matches equally well, the first counts. Returns the one of exactly this name.
    // NOLINTNEXTLINE(performance-unnecessary-value-param): it is moved from.
    Value& Add(std::string_view name, Value value) {
        anyCase_.try_emplace(std::string(name), name);
        if (loosen_) loose_.try_emplace(loosen_(name), name);
        return exact_.try_emplace(std::string(name), std::move(value)).first->second;
    }

    /// The same where the last counts.
    void Replace(std::string_view name, Value value) {
        anyCase_.insert_or_assign(std::string(name), name);
        if (loosen_) loose_.insert_or_assign(loosen_(name), name);
        exact_.insert_or_assign(std::string(name), std::move(value));
    }

    /// Null when there is none.
    const Value* Find(std::string_view name) const {
        if (const auto found = exact_.find(name); found != exact_.end()) return &found->second;
        if (const Value* value = FindThrough(anyCase_, name)) return value;
        return loosen_ ? FindThrough(loose_, loosen_(name)) : nullptr;
    }
    Value* Find(std::string_view name) { return const_cast<Value*>(std::as_const(*this).Find(name)); }

    /// For an index of pointers.
    Value FindOrNull(std::string_view name) const {
        const Value* found = Find(name);
        return found ? *found : nullptr;
    }

    bool HasExactly(std::string_view name) const { return exact_.contains(name); }
    bool empty() const { return exact_.empty(); }

    /// In no order.
    template <class Visit>
    void ForEachValue(Visit visit) {
        for (auto& [name, value] : exact_) visit(value);
    }

private:
    using ExactNames = std::unordered_map<std::string, std::string, NoCaseHash, NoCaseEqual>;

    struct ExactHash : std::hash<std::string_view> {
        using is_transparent = void;
    };

    const Value* FindThrough(const ExactNames& names, std::string_view name) const {
        const auto found = names.find(name);
        return found == names.end() ? nullptr : &exact_.at(found->second);
    }

    Loosen loosen_ = nullptr;
    std::unordered_map<std::string, Value, ExactHash, std::equal_to<>> exact_;
    ExactNames anyCase_;
    ExactNames loose_;
};

}  // namespace tsrn
