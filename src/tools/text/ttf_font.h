// Reading TrueType font files.
#pragma once

#include <optional>
#include <string_view>
#include <vector>

#include "io/byte_reader.h"

namespace tsrn {

/// In font units.
struct tag_TTF_POINT {
    double x = 0;
    double y = 0;
    bool onCurve = false;  ///< Otherwise it controls a quadratic curve.
};

using tag_TTF_CONTOUR = std::vector<tag_TTF_POINT>;

/// Another glyph, placed within a composite one.
struct tag_TTF_COMPONENT {
    int glyph = 0;
    double dx = 0;
    double dy = 0;
    double xscale = 1;
    double yscale = 1;
    double scale01 = 0;
    double scale10 = 0;
};

struct GlyphBox {
    int xMin = 0;
    int yMin = 0;
    int xMax = 0;
    int yMax = 0;
};

/// It has contours or components, or for a blank neither.
struct tag_TTF_GLYPH {
    GlyphBox box;
    std::vector<tag_TTF_CONTOUR> contours;
    std::vector<tag_TTF_COMPONENT> components;
    int pointCount = 0;
};

struct tag_TTF_HMETRIC {
    int advanceWidth = 0;
    int leftSideBearing = 0;
};

/// A view of a font file, which must outlive it. Only what is asked for is read.
class TrueTypeFont {
public:
    /// The glyph of every character that the font lacks.
    static constexpr int kMissingGlyph = 0;

    /// Nothing for a collection, a font with CFF outlines, and one that lacks a table or ends inside one.
    static std::optional<TrueTypeFont> Open(ByteSpan file);

    bool bold() const { return bold_; }
    bool italic() const { return italic_; }

    enum class NameOn { AnySystem, Windows };

    /// Whether that is the English name of its family, in any letter case. On the Macintosh a family can have more than
    /// four fonts, so that light and black ones belong to it too.
    bool HasFamilyName(std::string_view face, NameOn system = NameOn::AnySystem) const;

    /// The symbols of a symbol font have the codes 0 to 255.
    int GlyphIndex(char16_t code) const;
    tag_TTF_HMETRIC Metrics(int glyph) const;

    /// Nothing when the glyph is damaged.
    std::optional<tag_TTF_GLYPH> ReadGlyph(int glyph) const;

    /// Around the origin and the glyphs of the codes 0 to 255; only its heights are set.
    GlyphBox GetLineBox() const;

private:
    bool ReadTableDirectory(ByteSpan file);
    void ReadHead();
    bool ReadCounts();
    void ReadCmap();
    std::optional<ByteReader> GlyphData(int glyph) const;

    ByteSpan cmap_, glyf_, head_, hhea_, hmtx_, loca_, maxp_, name_;
    ByteSpan segmentMap_;  ///< The Windows subtable of format 4, from its start to the end of `cmap_`.
    ByteSpan byteMap_;     ///< Without one, the glyphs of the Macintosh subtable of format 0.
    int glyphCount_ = 0;
    int metricCount_ = 0;
    bool longOffsets_ = false;
    bool bold_ = false;
    bool italic_ = false;
};

}  // namespace tsrn
