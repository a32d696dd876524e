/*
 * Holds a fixed table of DXF header variables and hands it out as a view. An entry pairs a name
 * with the group code of its value, or with a point constant where the value has coordinates, and
 * can add the releases that it belongs to. Nothing is read from or written to a drawing here.
 */
#include "formats/dxf/header_variables.h"

namespace tsrn::dxf {

// The table is static, so the span stays valid after the return and the caller has nothing to
// free. Its length follows from the initialiser, so a new entry needs no count changed. The
// entries keep the order written here, with $ACADVER first; those marked Flatland stand together
// at the end, while the Newer ones are mixed with unmarked ones.
std::span<const HeaderVariable> HeaderVariables() {
    using enum HeaderVariable::Releases;
    // A point takes a group for each coordinate, so one code such as 40 or 70 cannot describe it.
    // These constants tell how many coordinates there are instead: $LIMMIN is flat, $EXTMIN has a
    // z.
    constexpr int kPoint2d = HeaderVariable::kPoint2d;
    // For the other entries the code cannot be derived from the kind of value: the colour $CECOLOR
    // has 62, but the colour $DIMCLRD has 70.
    constexpr int kPoint3d = HeaderVariable::kPoint3d;
    // clang-format off
    static constexpr HeaderVariable kVariables[] = {
    {"$ACADVER", 1}, {"$INSBASE", kPoint3d}, {"$EXTMIN", kPoint3d}, {"$EXTMAX", kPoint3d}, {"$LIMMIN", kPoint2d},
    {"$LIMMAX", kPoint2d}, {"$ORTHOMODE", 70}, {"$REGENMODE", 70}, {"$FILLMODE", 70}, {"$QTEXTMODE", 70},
    {"$MIRRTEXT", 70}, {"$DRAGMODE", 70}, {"$LTSCALE", 40}, {"$OSMODE", 70}, {"$ATTMODE", 70}, {"$TEXTSIZE", 40},
    {"$TRACEWID", 40}, {"$TEXTSTYLE", 7}, {"$CLAYER", 8}, {"$CELTYPE", 6}, {"$CECOLOR", 62}, {"$DIMSCALE", 40},
    {"$DIMASZ", 40}, {"$DIMEXO", 40}, {"$DIMDLI", 40}, {"$DIMRND", 40}, {"$DIMDLE", 40}, {"$DIMEXE", 40},
    {"$DIMTP", 40}, {"$DIMTM", 40}, {"$DIMTXT", 40}, {"$DIMCEN", 40}, {"$DIMTSZ", 40}, {"$DIMTOL", 70}, {"$DIMLIM", 70},
    {"$DIMTIH", 70}, {"$DIMTOH", 70}, {"$DIMSE1", 70}, {"$DIMSE2", 70}, {"$DIMTAD", 70}, {"$DIMZIN", 70},
    {"$DIMBLK", 1}, {"$DIMASO", 70}, {"$DIMSHO", 70}, {"$DIMPOST", 1}, {"$DIMAPOST", 1}, {"$DIMALT", 70},
    {"$DIMALTD", 70}, {"$DIMALTF", 40}, {"$DIMLFAC", 40}, {"$DIMTOFL", 70}, {"$DIMTVP", 40}, {"$DIMTIX", 70},
    {"$DIMSOXD", 70}, {"$DIMSAH", 70}, {"$DIMBLK1", 1}, {"$DIMBLK2", 1}, {"$DIMSTYLE", 2, Newer},
    {"$DIMCLRD", 70, Newer}, {"$DIMCLRE", 70, Newer}, {"$DIMCLRT", 70, Newer}, {"$DIMTFAC", 40, Newer},
    {"$DIMGAP", 40, Newer}, {"$LUNITS", 70}, {"$LUPREC", 70}, {"$AXISMODE", 70}, {"$AXISUNIT", kPoint2d},
    {"$SKETCHINC", 40}, {"$FILLETRAD", 40}, {"$AUNITS", 70}, {"$AUPREC", 70}, {"$MENU", 1}, {"$ELEVATION", 40},
    {"$PELEVATION", 40, Newer}, {"$THICKNESS", 40}, {"$LIMCHECK", 70}, {"$BLIPMODE", 70}, {"$CHAMFERA", 40},
    {"$CHAMFERB", 40}, {"$SKPOLY", 70}, {"$TDCREATE", 40}, {"$TDUPDATE", 40}, {"$TDINDWG", 40}, {"$TDUSRTIMER", 40},
    {"$USRTIMER", 70}, {"$ANGBASE", 50}, {"$ANGDIR", 70}, {"$PDMODE", 70}, {"$PDSIZE", 40}, {"$PLINEWID", 40},
    {"$COORDS", 70}, {"$SPLFRAME", 70}, {"$SPLINETYPE", 70}, {"$SPLINESEGS", 70}, {"$ATTDIA", 70}, {"$ATTREQ", 70},
    {"$HANDLING", 70}, {"$HANDSEED", 5}, {"$SURFTAB1", 70}, {"$SURFTAB2", 70}, {"$SURFTYPE", 70}, {"$SURFU", 70},
    {"$SURFV", 70}, {"$FLATLAND", 70}, {"$UCSNAME", 2}, {"$UCSORG", kPoint3d}, {"$UCSXDIR", kPoint3d},
    {"$UCSYDIR", kPoint3d}, {"$PUCSNAME", 2, Newer}, {"$PUCSORG", kPoint3d, Newer}, {"$PUCSXDIR", kPoint3d, Newer},
    {"$PUCSYDIR", kPoint3d, Newer}, {"$USERI1", 70}, {"$USERI2", 70}, {"$USERI3", 70}, {"$USERI4", 70}, {"$USERI5", 70},
    {"$USERR1", 40}, {"$USERR2", 40}, {"$USERR3", 40}, {"$USERR4", 40}, {"$USERR5", 40}, {"$WORLDVIEW", 70},
    {"$SHADEDGE", 70, Newer}, {"$SHADEDIF", 70, Newer}, {"$TILEMODE", 70, Newer}, {"$MAXACTVP", 70, Newer},
    {"$PINSBASE", kPoint3d, Newer}, {"$PLIMCHECK", 70, Newer}, {"$PEXTMIN", kPoint3d, Newer},
    {"$PEXTMAX", kPoint3d, Newer}, {"$PLIMMIN", kPoint2d, Newer}, {"$PLIMMAX", kPoint2d, Newer},
    {"$UNITMODE", 70, Newer}, {"$VISRETAIN", 70, Newer}, {"$PLINEGEN", 70, Newer}, {"$PSLTSCALE", 70, Newer},
    {"$TREEDEPTH", 70, Newer}, {"$DWGCODEPAGE", 3, Newer}, {"$VIEWCTR", kPoint2d, Flatland},
    {"$VIEWSIZE", 40, Flatland}, {"$SNAPMODE", 70, Flatland}, {"$SNAPUNIT", kPoint2d, Flatland},
    {"$SNAPBASE", kPoint2d, Flatland}, {"$SNAPANG", 50, Flatland}, {"$SNAPSTYLE", 70, Flatland},
    {"$SNAPISOPAIR", 70, Flatland}, {"$GRIDMODE", 70, Flatland}, {"$GRIDUNIT", kPoint2d, Flatland},
    {"$FASTZOOM", 70, Flatland}, {"$VIEWDIR", kPoint3d, Flatland},
    };
    // clang-format on
    return kVariables;
}

}  // namespace tsrn::dxf
