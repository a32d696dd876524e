// The values of a node's fields, other than those that are nodes themselves.
#pragma once

#include <span>
#include <string>
#include <vector>

#include "core/large_vector.h"
#include "core/vector.h"
#include "formats/vrml/read/vrml_lexer.h"
#include "formats/vrml/read/vrml_vocabulary.h"

namespace tsrn::vrml {

/// The numbers of a value in file order, not grouped into vectors.
using Numbers = LargeVector<double>;

struct FieldValue {
    std::string_view name;
    Numbers reals{};
    LargeVector<int> integers{};       ///< Also a truth value, and an image's width, height, components and pixels.
    std::vector<std::string> words{};  ///< Strings that are not empty, and keywords.
};

enum class Precision { Float, Double };

/// Never fails: a malformed number reads as 0, and a list that is not closed takes the rest of the text.
FieldValue ReadFieldValue(Lexer& lexer, const tag_VRML_FIELD_DEF& field, Precision precision = Precision::Float);

/// The fields that a node has given. Of one given twice the later counts; one that is cut short counts as absent.
class NodeFields {
public:
    void Add(FieldValue value);
    FieldValue* Find(std::string_view name);
    const FieldValue* Find(std::string_view name) const { return const_cast<NodeFields*>(this)->Find(name); }
    const std::vector<FieldValue>& all() const { return values_; }

    std::span<const double> Reals(std::string_view name) const;
    std::span<const int> Integers(std::string_view name) const;
    std::span<const std::string> Words(std::string_view name) const;

    /// The last number of a list.
    double Real(std::string_view name, double absent) const;
    int Integer(std::string_view name, int absent) const;
    bool Bool(std::string_view name, bool absent = true) const { return Integer(name, absent) != 0; }
    /// The first string or keyword of a list.
    std::string_view Word(std::string_view name) const;
    Uv Pair(std::string_view name, Uv absent) const;
    Vec3 Vector(std::string_view name, const Vec3& absent = {}) const;
    /// The first colour of a list.
    Rgb Color(std::string_view name, const Rgb& absent) const;
    /// With a `sense` of -1, the opposite turn.
    Matrix4 Rotation(std::string_view name, double sense = 1) const;

private:
    std::vector<FieldValue> values_;
};

/// The entry at `index` of a list of triples; nothing when the list has none there.
inline std::optional<Vec3> TripleAt(std::span<const double> numbers, int index) {
    if (index < 0 || static_cast<std::size_t>(index) >= numbers.size() / 3) return std::nullopt;
    const double* triple = numbers.data() + std::size_t{3} * index;
    return Vec3{triple[0], triple[1], triple[2]};
}

inline std::optional<Uv> PairAt(std::span<const double> numbers, int index) {
    if (index < 0 || static_cast<std::size_t>(index) >= numbers.size() / 2) return std::nullopt;
    const double* pair = numbers.data() + std::size_t{2} * index;
    return Uv{static_cast<float>(pair[0]), static_cast<float>(pair[1])};
}

inline std::optional<Rgb> ColorAt(std::span<const double> numbers, int index) {
    const std::optional<Vec3> triple = TripleAt(numbers, index);
    if (!triple) return std::nullopt;
    const auto [r, g, b] = ToVec3f(*triple);
    return Rgb{r, g, b};
}

}  // namespace tsrn::vrml
