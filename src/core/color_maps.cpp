#include "core/color_maps.h"

namespace tsrn {
namespace {

constexpr Rgb8 kFirstPens[] = {{0, 0, 0},   {255, 0, 0},   {255, 255, 0},   {0, 255, 0},     {0, 255, 255},
                               {0, 0, 255}, {255, 0, 255}, {255, 255, 255}, {128, 128, 128}, {192, 192, 192}};
constexpr Rgb8 kLastPens[] = {{84, 84, 84},    {118, 118, 118}, {160, 160, 160},
                              {192, 192, 192}, {192, 192, 192}, {255, 255, 255}};

constexpr Rgb8 kViewColors[kColorMapSize - kPenCount] = {
    {147, 175, 218},  // 256 Solid background
    {147, 175, 218},  // 257 Shaded background
    {109, 255, 128},  // 258 Avatar: Selected layer
    {172, 176, 180},  // 259 Avatar: Other layers
    {100, 100, 100},  // 260 Avatar: Edge
    {255, 0, 0},      // 261 Avatar: Joint
    {147, 175, 218},  // 262 Avatar: Background 1
    {110, 135, 175},  // 263 Avatar: Background 2
    {132, 132, 132},  // 264 Stage: Wireframe
    {210, 213, 182},  // 265 Stage: Square 1
    {200, 168, 132},  // 266 Stage: Square 2
    {240, 0, 0},      // 267 Bounding box
    {255, 255, 255},  // 268 Wireframe (one color) edge
    {147, 175, 218},  // 269 Hidden wireframe (one color) fill
    {147, 175, 218},  // 270 Hidden wireframe (multi color) fill
    {230, 230, 230},  // 271 Edge for flat shading
    {147, 175, 218},  // 272 Background
    {255, 255, 255},  // 273 Align: Front face
    {255, 0, 0},      // 274 Align: Back face
    {255, 255, 0},    // 275 Align: Other layers
    {76, 0, 0},       // 276 Align: Edge
    {80, 160, 80},    // 277 Edit: Lines
    {255, 255, 0},    // 278 Edit: Vertices
    {255, 0, 0},      // 279 Edit: Pick Vertex
    {0, 0, 255},      // 280 Edit: Multi Pick Vertices
    {185, 185, 185},  // 281 Edit: Other layer lines
    {188, 188, 188},  // 282 Edit: Ghost
    {0, 255, 255},    // 283 Edit: Grid
    {240, 200, 240},  // 284 Edit: Drag Box
    {255, 0, 0},      // 285 Join: Red polygon
    {0, 0, 255},      // 286 Join: Blue polygon
    {192, 192, 192},  // 287 Join: Other polygons
    {0, 255, 0},      // 288 Layer: Target
    {255, 0, 0},      // 289 Layer: Move
    {192, 192, 192},  // 290 Layer: Other
    {160, 110, 110},  // 291 Past Ghost Avatar: Edge
    {110, 160, 110},  // 292 Future Ghost Avatar: Edge
    {255, 0, 0},      // 293 Arrow: X Axis
    {0, 255, 0},      // 294 Arrow: Y Axis
    {0, 0, 255},      // 295 Arrow: Z Axis
    {0, 255, 0},      // 296 Triangle Operations: Stay face
    {255, 0, 0},      // 297 Triangle Operations: Move face
    {255, 255, 255},  // 298 Triangle Operations: Target layer
    {192, 192, 192},  // 299 Triangle Operations: Other layers
    {76, 0, 0},       // 300 Triangle Operations: Edge
    {0, 128, 0},      // 301 Triangle Operations: Stay undo face
    {128, 0, 0},      // 302 Triangle Operations: Move undo face
    {240, 100, 100},  // 303 Edit: Picked Lines
    {130, 130, 130},  // 304 Edit: Fill
    {173, 90, 90},    // 305 Edit: Lasso
    {65, 148, 44},    // 306 Align: Lasso
    {0, 255, 0},      // 307 Modify Quads: Planar quad
    {255, 255, 0},    // 308 Modify Quads: non planar quad
    {255, 255, 255},  // 309 Modify Quads: Triangle
    {255, 0, 0},      // 310 Modify Quads: Picked triangle
    {0, 128, 0},      // 311 Modify Quads: Picked planar quad
    {255, 128, 0},    // 312 Modify Quads: Picked non planar quad
    {130, 130, 130},  // 313 Modify Quads: Other fill
    {80, 160, 80},    // 314 Modify Quads: Lines
    {240, 100, 100},  // 315 Modify Quads: Picked lines
    {185, 185, 185},  // 316 Modify Quads: Other lines
    {255, 255, 0},    // 317 Modify Quads: Vertices
    {255, 0, 0},      // 318 Modify Quads: Picked vertex
    {255, 0, 0},      // 319 Vertex Colors: First Pick Vertex
    {0, 0, 255},      // 320 Vertex Colors: Multi Pick Vertices
    {255, 255, 0},    // 321 Vertex Colors: Not Picked Vertices
    {130, 130, 130},  // 322 Vertex Colors: Fill
    {255, 0, 0},      // 323 Vertex Colors: Picked triangle
    {80, 160, 80},    // 324 Vertex Colors: Lines
    {240, 100, 100},  // 325 Vertex Colors: Picked Lines
    {185, 185, 185},  // 326 Vertex Colors: Other layer lines
    {0, 128, 0},      // 327 Vertex Colors: Stay undo vertices
    {128, 0, 0},      // 328 Vertex Colors: Move undo vertices
    {240, 200, 240},  // 329 Vertex Colors: Drag Box
    {173, 90, 90},    // 330 Vertex Colors: Lasso
    {255, 0, 0},      // 331 Vertex Colors: Color 1
    {0, 255, 0},      // 332 Vertex Colors: Color 2
    {0, 0, 255},      // 333 Vertex Colors: Color 3
    {255, 255, 255},  // 334 Vertex Colors: Color 4
};

constexpr Rgb8 kDemWater[] = {{0, 0, 248}, {20, 60, 180}, {40, 100, 200}, {48, 124, 224}, {60, 168, 248}};

struct Ramp {
    int length;
    Rgb8 first;
    Rgb8 last;
};

/// From the shore to the peaks: green, olive, yellow-brown, brown, grey.
constexpr Ramp kDemLand[] = {{38, {0, 104, 0}, {0, 252, 0}},
                             {56, {4, 250, 0}, {168, 168, 0}},
                             {55, {170, 168, 2}, {216, 168, 72}},
                             {55, {214, 166, 70}, {96, 64, 32}},
                             {35, {80, 80, 80}, {216, 216, 216}}};

constexpr Rgb8 kDemMarkings[kDemColorCount - kDemBackground] = {
    {147, 175, 218}, {0, 0, 192}, {0, 0, 240},   {166, 202, 240}, {192, 192, 0}, {240, 240, 0},
    {192, 0, 0},     {240, 0, 0}, {0, 192, 192}, {0, 240, 240},   {128, 0, 128}, {252, 0, 0}};

constexpr Rgb8 kVideoScapeColors[] = {{0, 0, 0},     {0, 102, 153},   {0, 136, 0},    {0, 119, 68},
                                      {153, 0, 0},   {68, 51, 68},    {153, 119, 0},  {119, 119, 119},
                                      {0, 0, 0},     {17, 170, 221},  {17, 204, 17},  {17, 187, 119},
                                      {221, 34, 34}, {119, 102, 119}, {221, 204, 17}, {238, 238, 238}};

// The colour index's wheel has 24 hues, each in five brightnesses, each of them pure and then pale.
constexpr int kHues = 24;
constexpr int kHuesPerSector = kHues / 6;
constexpr int kBrightnesses[] = {255, 165, 127, 76, 38};

/// One channel of a wheel colour; `peak` is the hue that consists of this channel alone.
std::uint8_t WheelChannel(int hue, int peak, int brightness, bool pale) {
    const int distance = std::min((hue - peak + kHues) % kHues, (peak - hue + kHues) % kHues);
    const int share = std::clamp(2 * kHuesPerSector - distance, 0, kHuesPerSector);
    return static_cast<std::uint8_t>(brightness * (share + (pale ? kHuesPerSector : share)) / (2 * kHuesPerSector));
}

Rgb8 WheelColor(int hue, int brightness, bool pale) {
    return {WheelChannel(hue, 0, brightness, pale), WheelChannel(hue, kHues / 3, brightness, pale),
            WheelChannel(hue, 2 * kHues / 3, brightness, pale)};
}

PenColorMap MakeColorMap() {
    PenColorMap map;
    auto entry = std::ranges::copy(kFirstPens, map.begin()).out;
    for (int hue = 0; hue < kHues; ++hue) {
        for (const int brightness : kBrightnesses) {
            *entry++ = WheelColor(hue, brightness, false);
            *entry++ = WheelColor(hue, brightness, true);
        }
    }
    std::ranges::copy(kViewColors, std::ranges::copy(kLastPens, entry).out);
    return map;
}

DemColorMap MakeDemColorMap() {
    DemColorMap map;
    auto entry = std::ranges::copy(kDemWater, map.begin()).out;
    for (const Ramp& ramp : kDemLand) {
        for (int step = 0; step < ramp.length; ++step) {
            const auto blend = [&](int from, int to) {
                return static_cast<std::uint8_t>(from + (to - from) * step / (ramp.length - 1));
            };
            *entry++ = {blend(ramp.first.r, ramp.last.r), blend(ramp.first.g, ramp.last.g),
                        blend(ramp.first.b, ramp.last.b)};
        }
    }
    std::ranges::copy(kDemMarkings, entry);
    return map;
}

}  // namespace

const PenColorMap& BuiltInColorMap() {
    static const PenColorMap map = MakeColorMap();
    return map;
}

const DemColorMap& BuiltInDemColorMap() {
    static const DemColorMap map = MakeDemColorMap();
    return map;
}

Rgb8 VideoScapeColor(int number) {
    return kVideoScapeColors[static_cast<unsigned>(number) % std::size(kVideoScapeColors)];
}

}  // namespace tsrn
