/*
 * Lets a host add, replace, read, change and delete the billboards of the model. The exports go
 * through kBillboards, which finds an item by index, or by name when the index is negative, and
 * runs a small lambda on it. Use leaves the picture as it is, while Change and ChangeAll redraw
 * when billboards are shown, so the choice between them decides whether an edit appears at once.
 * HostBillboard gathers the long argument lists of adding and replacing, and its Fill converts
 * them for both. Points pass through the axis order in both directions; angles do not.
 */
#include "api/view/annotation_list.h"
#include "platform/bitmap.h"
#include "tsrn/billboards.h"

namespace tsrn::api {
namespace {

using Billboard = tag_MEASURE_BILLBOARD;
// Holds just two member pointers and no items, so it can be a constant; the list itself is looked
// up in the state on each call.
constexpr AnnotationList<Billboard> kBillboards{&tag_OBJECT_DATA::billboards, &ViewOptions::showBillboards};

/// The bytes of a row without its padding, which the host need not provide.
std::size_t PixelBytesPerRow(const TMy_Bitmap& bitmap) {
    // The cast comes before the multiplication, so the product is formed in size_t. A 24-bit row
    // of 5 pixels gives 5 * 3 = 15 bytes.
    return static_cast<std::size_t>(bitmap.Width()) * bitmap.BytesPerPixel();
}

// Borrows the host's pixels for the length of a call; SetBillboardImage copies them, so the host
// may free its buffer afterwards.
struct HostImage {
    const unsigned char* rows;
    int width, height, is32Bit;

    bool IsUsable() const {
        // The smaller side is tested against zero and the larger against the limit, which covers
        // both sides: 0 by 50 fails on the first test.
        return rows && std::min(width, height) > 0 && std::max(width, height) <= TMy_Bitmap::kMaxSide;
    }
};

// Expects an image that passed IsUsable. It builds a new bitmap instead of writing over the old
// one, so whoever still shares the old one keeps its pixels.
void SetBillboardImage(Billboard& billboard, const HostImage& given) {
    auto image = std::make_shared<TMy_Bitmap>(given.width, given.height,
                                              given.is32Bit ? BitmapFormat::pf32bit : BitmapFormat::pf24bit);
    for (int row = 0; row < given.height; ++row) {
        // Rows in the host's buffer start one stride apart, as in the bitmap, but only the pixel
        // bytes are read. The last row may therefore end without padding.
        std::copy_n(given.rows + row * image->Stride(), PixelBytesPerRow(*image), image->ScanLine(row));
    }
    billboard.image = std::move(image);
}

// Copies the pixels out in the same layout that SetBillboardImage reads, and leaves the padding
// bytes in the host's buffer untouched.
bool GetBillboardImage(const Billboard& billboard, unsigned char* rows, int bytes) {
    const TMy_Bitmap& image = *billboard.image;
    // The buffer must have room for the full bitmap, padding included. cmp_less compares signed
    // with unsigned correctly, so a negative size is refused instead of passing as a huge one.
    if (std::cmp_less(bytes, image.pixels().size())) return false;
    for (int row = 0; row < image.Height(); ++row) {
        std::copy_n(image.ScanLine(row), PixelBytesPerRow(image), rows + row * image.Stride());
    }
    return true;
}

// Pivot types outside 0 to kAnchorCount - 1 become the centre, so a stored anchor stays in range.
int AnchorOf(int pivotType) {
    return pivotType >= 0 && pivotType < Billboard::kAnchorCount ? pivotType : TSRN_PIVOT_CENTER;
}

/// A billboard as the host gives it.
struct HostBillboard {
    // The name to store, which on replacing is the new one and not the one used for the lookup.
    const char* id;
    HostImage image;
    int pivotType, isStatic, visible, oglReplace, type;
    const float* lineColor;
    float lineWidth;
    double height;
    const double *basePoint, *position, *angles;

    // Leaves out the name and the image, because adding tests those itself and replacing can do
    // without a new image.
    bool IsWhole() const { return AllGiven(lineColor, basePoint, position, angles); }

    void Fill(Billboard& billboard, AxisOrder order) const {
        // An unusable image is skipped, so a replaced billboard keeps the picture it had.
        if (image.IsUsable()) SetBillboardImage(billboard, image);
        billboard.name = LoadAnnotationName(id);
        billboard.anchor = AnchorOf(pivotType);
        billboard.fixed = isStatic != 0;
        billboard.visible = visible;
        billboard.textureReplace = oglReplace;
        billboard.type = type;
        billboard.leaderColor = LoadColor(lineColor);
        billboard.leaderWidth = lineWidth;
        billboard.height = SanitizeDouble(height);
        // Both points are converted from the host's axis order; Tsrn_Measure_Billboard_Get_Pivot
        // converts them back with the same order.
        billboard.basePoint = LoadPoint(basePoint, order);
        billboard.position = LoadPoint(position, order);
        billboard.angles = SanitizeVector(LoadTriple(angles));
    }
};

// Field and Value are separate types so that a bool field such as fixed can be read into the
// host's int. A null target gives 0 before any lookup, and a missing item leaves the target
// unchanged.
template <class Field, class Value>
int GetBillboardField(int index, const char* id, Field Billboard::* field, Value* value) {
    return value && kBillboards.Use(index, id, [&](Billboard& billboard, AxisOrder) { *value = billboard.*field; });
}

// Field is deduced from both the member and the value, so the two types must match exactly; that
// is why Tsrn_Measure_Billboard_Set_Static passes a comparison and not its int. Redraws through
// Change.
template <class Field>
int SetBillboardField(int index, const char* id, Field Billboard::* field, const Field& value) {
    return kBillboards.Change(index, id, [&](Billboard& billboard, AxisOrder) { billboard.*field = value; });
}

}  // namespace
}  // namespace tsrn::api

using namespace tsrn;
using namespace tsrn::api;

int Tsrn_Measure_Billboard_Add_Item(const char* id, const unsigned char* image, int imageWidth, int imageHeight,
                                    int is32Bit, int pivotType, int isStatic, int visible, int oglReplace, int type,
                                    const float* lineColor, float lineWidth, double height, const double* basePoint,
                                    const double* position, const double* angles) {
    // The values are matched by position, so their order must follow the members of HostBillboard.
    // Many neighbours are ints, and swapping two of them would still compile.
    const HostBillboard given{id,        {image, imageWidth, imageHeight, is32Bit},
                              pivotType, isStatic,
                              visible,   oglReplace,
                              type,      lineColor,
                              lineWidth, height,
                              basePoint, position,
                              angles};
    // The image is required here because the readers below use billboard.image without a null
    // test; an item must not enter the list without one.
    if (!id || !given.IsWhole() || !given.image.IsUsable() || SanitizeDouble(height) <= 0) return 0;
    return kBillboards.ChangeAll([&](TTsrnBase& state, std::vector<Billboard>& billboards) {
        Billboard billboard;
        given.Fill(billboard, state.options.axisOrder);
        // The new item goes to the end, so its index is the former count and the existing indices
        // stay valid.
        billboards.push_back(std::move(billboard));
        return true;
    });
}

int Tsrn_Measure_Billboard_Replace_Item(int index, const char* id, const char* newId, const unsigned char* image,
                                        int imageWidth, int imageHeight, int is32Bit, int pivotType, int isStatic,
                                        int visible, int oglReplace, int type, const float* lineColor, float lineWidth,
                                        double height, const double* basePoint, const double* position,
                                        const double* angles) {
    // Here newId fills the name, while id serves only to find the billboard.
    const HostBillboard given{newId,     {image, imageWidth, imageHeight, is32Bit},
                              pivotType, isStatic,
                              visible,   oglReplace,
                              type,      lineColor,
                              lineWidth, height,
                              basePoint, position,
                              angles};
    if (!given.IsWhole()) return 0;
    return kBillboards.Change(index, id, [&](Billboard& billboard, AxisOrder order) { given.Fill(billboard, order); });
}

// Reads a whole billboard through the single getters. It gives 1 on success and -1 on failure,
// unlike those getters, which give 0 on failure.
int Tsrn_Measure_Billboard_Get_Item(int index, char* id, unsigned char* image, int imageBytes, int* imageWidth,
                                    int* imageHeight, int* is32Bit, int* pivotType, int* isStatic, int* visible,
                                    int* oglReplace, int* type, float* lineColor, float* lineWidth, double* height,
                                    double* basePoint, double* position, double* angles) {
    if (!AllGiven(id, imageWidth, imageHeight, is32Bit, pivotType, isStatic, visible, oglReplace, type, lineColor,
                  lineWidth, height, basePoint, position, angles)) {
        return -1;
    }
    // The id buffer is both input and output: it may hold the name to search for, and the next
    // call overwrites it with the stored name. Fixing the index first means that the calls below
    // look up by number and no longer depend on the buffer.
    index = kBillboards.Find(index, id);
    // Also ends the call when Find gave -1, since a lookup without a name then matches nothing.
    // The buffer needs room for kMaxMeasureNameLength characters and the terminator.
    if (!Tsrn_Measure_Billboard_Get_ID(index, id)) return -1;
    *imageWidth = *imageHeight = *is32Bit = 0;
    // Without an image buffer the width, height and depth flag stay 0;
    // Tsrn_Measure_Billboard_Get_Image_Size gives them without a copy.
    if (image) {
        // The size is stored before the copy, so a host whose buffer was too small gets -1 but can
        // still read the dimensions.
        Tsrn_Measure_Billboard_Get_Image_Size(index, id, imageWidth, imageHeight, is32Bit);
        if (!Tsrn_Measure_Billboard_Get_Image(index, id, image, imageBytes)) return -1;
    }
    Tsrn_Measure_Billboard_Get_Pivot_Type(index, id, pivotType);
    Tsrn_Measure_Billboard_Get_Static(index, id, isStatic);
    Tsrn_Measure_Billboard_Get_Visible(index, id, visible);
    Tsrn_Measure_Billboard_Get_OglReplace(index, id, oglReplace);
    Tsrn_Measure_Billboard_Get_Type(index, id, type);
    Tsrn_Measure_Billboard_Get_Line(index, id, lineColor, lineWidth);
    Tsrn_Measure_Billboard_Get_Height(index, id, height);
    Tsrn_Measure_Billboard_Get_Pivot(index, id, basePoint, position);
    Tsrn_Measure_Billboard_Get_Static_Angles(index, id, angles);
    return 1;
}

int Tsrn_Measure_Billboard_Delete_Item(int index, const char* id) {
    // Later items move down by one: after deleting index 1, the former index 2 is found at 1.
    return kBillboards.Delete(index, id);
}

int Tsrn_Measure_Billboard_Delete_All() {
    // Reports success for an empty list as well, since the lambda gives true either way.
    return kBillboards.ChangeAll([](TTsrnBase&, std::vector<Billboard>& billboards) {
        billboards.clear();
        return true;
    });
}

int Tsrn_Measure_Billboard_Get_Count() {
    return kBillboards.Count();
}

int Tsrn_Measure_Billboard_Get_Image_Size(int index, const char* id, int* width, int* height, int* is32Bit) {
    if (!AllGiven(width, height, is32Bit)) return 0;
    return kBillboards.Use(index, id, [&](Billboard& billboard, AxisOrder) {
        *width = billboard.image->Width();
        *height = billboard.image->Height();
        *is32Bit = billboard.image->PixelFormat() == BitmapFormat::pf32bit;
    });
}

int Tsrn_Measure_Billboard_Get_Image(int index, const char* id, unsigned char* image, int imageBytes) {
    // Kept apart from the result of Use, which is true as soon as the billboard exists, even when
    // the buffer is null or too small.
    bool copied = false;
    kBillboards.Use(index, id, [&](Billboard& billboard, AxisOrder) {
        copied = image && GetBillboardImage(billboard, image, imageBytes);
    });
    return copied;
}

int Tsrn_Measure_Billboard_Set_Image(int index, const char* id, const unsigned char* image, int width, int height,
                                     int is32Bit) {
    const HostImage given{image, width, height, is32Bit};
    // Refused before the lookup, so a bad image leaves the billboard with its current one.
    if (!given.IsUsable()) return 0;
    return kBillboards.Change(index, id, [&](Billboard& billboard, AxisOrder) { SetBillboardImage(billboard, given); });
}

int Tsrn_Measure_Billboard_Get_ID(int index, char* id) {
    if (!id) return 0;
    // Passes no name, so the billboard can be picked by number only; here id is the output buffer.
    return kBillboards.Use(index, nullptr,
                           [&](Billboard& billboard, AxisOrder) { StoreAnnotationName(billboard.name, id); });
}

int Tsrn_Measure_Billboard_Set_ID(int index, const char* id) {
    if (!id) return 0;
    // Also by number only, because id carries the new name. Names are not tested for duplicates,
    // and a lookup by name takes the first match, ignoring case.
    return kBillboards.Use(index, nullptr,
                           [&](Billboard& billboard, AxisOrder) { billboard.name = LoadAnnotationName(id); });
}

int Tsrn_Measure_Billboard_Get_Height(int index, const char* id, double* height) {
    return GetBillboardField(index, id, &Billboard::height, height);
}

int Tsrn_Measure_Billboard_Set_Height(int index, const char* id, double height) {
    // Goes through the same cleaning as in Fill before it is stored.
    return SetBillboardField(index, id, &Billboard::height, SanitizeDouble(height));
}

int Tsrn_Measure_Billboard_Get_Line(int index, const char* id, float* color, float* width) {
    if (!AllGiven(color, width)) return 0;
    return kBillboards.Use(index, id, [&](Billboard& billboard, AxisOrder) {
        StoreColor(billboard.leaderColor, color);
        *width = billboard.leaderWidth;
    });
}

int Tsrn_Measure_Billboard_Set_Line(int index, const char* id, const float* color, float width) {
    if (!color) return 0;
    // Colour and width change within one lambda, so there is a single redraw for both.
    return kBillboards.Change(index, id, [&](Billboard& billboard, AxisOrder) {
        billboard.leaderColor = LoadColor(color);
        billboard.leaderWidth = width;
    });
}

int Tsrn_Measure_Billboard_Get_OglReplace(int index, const char* id, int* oglReplace) {
    return GetBillboardField(index, id, &Billboard::textureReplace, oglReplace);
}

int Tsrn_Measure_Billboard_Set_OglReplace(int index, const char* id, int oglReplace) {
    return SetBillboardField(index, id, &Billboard::textureReplace, oglReplace);
}

int Tsrn_Measure_Billboard_Get_Pivot_Type(int index, const char* id, int* pivotType) {
    return GetBillboardField(index, id, &Billboard::anchor, pivotType);
}

int Tsrn_Measure_Billboard_Set_Pivot_Type(int index, const char* id, int pivotType) {
    // Uses the same fallback as Fill, so an unknown pivot type is stored as the centre and reads
    // back as such.
    return SetBillboardField(index, id, &Billboard::anchor, AnchorOf(pivotType));
}

int Tsrn_Measure_Billboard_Get_Pivot(int index, const char* id, double* basePoint, double* position) {
    if (!AllGiven(basePoint, position)) return 0;
    return kBillboards.Use(index, id, [&](Billboard& billboard, AxisOrder order) {
        StorePoint(billboard.basePoint, order, basePoint);
        StorePoint(billboard.position, order, position);
    });
}

int Tsrn_Measure_Billboard_Set_Pivot(int index, const char* id, const double* basePoint, const double* position) {
    // Both points are required; to move just one, a host passes the other as it was read.
    if (!AllGiven(basePoint, position)) return 0;
    return kBillboards.Change(index, id, [&](Billboard& billboard, AxisOrder order) {
        billboard.basePoint = LoadPoint(basePoint, order);
        billboard.position = LoadPoint(position, order);
    });
}

int Tsrn_Measure_Billboard_Get_Static(int index, const char* id, int* isStatic) {
    return GetBillboardField(index, id, &Billboard::fixed, isStatic);
}

int Tsrn_Measure_Billboard_Set_Static(int index, const char* id, int isStatic) {
    // Any nonzero value is stored as true and reads back as 1.
    return SetBillboardField(index, id, &Billboard::fixed, isStatic != 0);
}

int Tsrn_Measure_Billboard_Get_Static_Angles(int index, const char* id, double* angles) {
    if (!angles) return 0;
    return kBillboards.Use(index, id, [&](Billboard& billboard, AxisOrder) { StoreTriple(billboard.angles, angles); });
}

int Tsrn_Measure_Billboard_Set_Static_Angles(int index, const char* id, const double* angles) {
    // The null test comes first because the angles are loaded before the lookup.
    return angles && SetBillboardField(index, id, &Billboard::angles, SanitizeVector(LoadTriple(angles)));
}

int Tsrn_Measure_Billboard_Get_Type(int index, const char* id, int* type) {
    return GetBillboardField(index, id, &Billboard::type, type);
}

int Tsrn_Measure_Billboard_Set_Type(int index, const char* id, int type) {
    // Goes through Use, so a new type alone does not redraw.
    return kBillboards.Use(index, id, [&](Billboard& billboard, AxisOrder) { billboard.type = type; });
}

int Tsrn_Measure_Billboard_Get_Visible(int index, const char* id, int* visible) {
    return GetBillboardField(index, id, &Billboard::visible, visible);
}

int Tsrn_Measure_Billboard_Set_Visible_One(int index, const char* id, int visible) {
    return kBillboards.SetVisible(index, id, visible != 0);
}

int Tsrn_Measure_Billboard_Set_Visible_All(int visible) {
    // Gives 0 for an empty list, because nothing changed, and then skips the redraw too.
    return kBillboards.SetAllVisible(visible != 0);
}

int Tsrn_Measure_Billboard_Set_Selected_Color(const float* color) {
    if (!color) return 0;
    // The colour belongs to the model and not to a billboard, so this succeeds with an empty list
    // and covers billboards selected later.
    return kBillboards.Restyle([&](tag_OBJECT_DATA& model) { model.selectedBillboardColor = LoadColor(color); });
}

int Tsrn_Measure_Billboard_Set_Selected_Width(float width) {
    return kBillboards.Restyle([&](tag_OBJECT_DATA& model) { model.selectedBillboardWidth = width; });
}

int Tsrn_Measure_Billboard_Cancel_Selected() {
    // Deselects the billboards by asking for no item as the selected one, and gives 1 even when
    // none was selected.
    return kBillboards.CancelSelection();
}
