#pragma once

#include <cmath>
#include <type_traits>

#include "core/text.h"
#include "io/bytes.h"

namespace tsrn {

/// A cursor over binary data that cannot leave it. A read past the end yields zero or an empty view, moves to the end
/// and sets `overran()`, so a parser reads a whole record and tests once.
class ByteReader {
public:
    ByteReader() = default;
    ByteReader(ByteSpan bytes, ByteOrder order) : bytes_(bytes), order_(order) {}

    ByteSpan bytes() const { return bytes_; }
    std::size_t size() const { return bytes_.size(); }
    std::size_t position() const { return position_; }
    std::size_t remaining() const { return bytes_.size() - position_; }
    bool atEnd() const { return position_ == bytes_.size(); }
    bool overran() const { return overran_; }
    ByteOrder order() const { return order_; }
    void SetOrder(ByteOrder order) { order_ = order; }

    /// True when `count` items of `itemSize` bytes are left. Ask before allocating for a count found in a file.
    bool Holds(std::int64_t count, std::size_t itemSize = 1) const {
        return count >= 0 && static_cast<std::uint64_t>(count) <= remaining() / itemSize;
    }

    /// The next number. A float that is NaN or infinite reads as 0.
    template <class T>
    T Read() {
        if (remaining() < sizeof(T)) return Overrun(), T{};
        const T value = DecodeNumber<T>(bytes_.data() + position_, order_);
        position_ += sizeof(T);
        if constexpr (std::is_floating_point_v<T>) return std::isfinite(value) ? value : T{};
        return value;
    }
    std::uint8_t U8() { return Read<std::uint8_t>(); }
    std::int8_t I8() { return Read<std::int8_t>(); }
    std::uint16_t U16() { return Read<std::uint16_t>(); }
    std::int16_t I16() { return Read<std::int16_t>(); }
    std::uint32_t U32() { return Read<std::uint32_t>(); }
    std::int32_t I32() { return Read<std::int32_t>(); }
    float F32() { return Read<float>(); }
    double F64() { return Read<double>(); }

    /// The next N numbers: `auto [x, y, z] = in.Read<float, 3>();`
    template <class T, std::size_t N>
    std::array<T, N> Read() {
        std::array<T, N> values;
        for (T& value : values) value = Read<T>();
        return values;
    }

    /// A signed fixed-point number of 2 integer and 14 fraction bits.
    float F2Dot14() { return static_cast<float>(I16()) / (1 << 14); }

    /// A four-character id as `FourCc` gives it, whatever the byte order.
    std::uint32_t Id() { return FourCc(Text(4)); }

    /// The next `count` bytes; none when fewer are left.
    ByteSpan Bytes(std::size_t count) {
        if (remaining() < count) return Overrun(), ByteSpan{};
        position_ += count;
        return bytes_.subspan(position_ - count, count);
    }
    std::string_view Text(std::size_t count) { return AsText(Bytes(count)); }

    /// A text field of `count` bytes, up to its first zero byte.
    std::string_view PaddedText(std::size_t count) { return TextBeforeZero(Text(count)); }

    /// A text that ends with a zero byte, which is passed over. Without one: the rest, as an overrun.
    std::string_view TerminatedText() {
        const std::string_view text = TextBeforeZero(AsText(bytes_.subspan(position_)));
        Skip(text.size() + 1);
        return text;
    }

    /// A reader of its own over the next `count` bytes, such as a chunk's data. When fewer are left it holds those,
    /// and this reader has overrun.
    ByteReader Sub(std::size_t count) {
        const ByteReader part(bytes_.subspan(position_, std::min(count, remaining())), order_);
        Skip(count);
        return part;
    }

    void Skip(std::size_t count) { Bytes(count); }

    /// Moves to `offset` from the start.
    void Seek(std::size_t offset) {
        position_ = 0;
        Skip(offset);
    }

private:
    void Overrun() {
        position_ = bytes_.size();
        overran_ = true;
    }

    ByteSpan bytes_;
    std::size_t position_ = 0;
    ByteOrder order_ = ByteOrder::little;
    bool overran_ = false;
};

}  // namespace tsrn
