/*
 * TrueType text as geometry. The font, the sizes and the border are set with the Tsrn_TTF_Set calls of settings.h, and
 * everything else with options 52 to 61 and 267 to 270.
 *
 * The font is looked for by its English family name among the ".ttf" files of the system's font folders, then of the
 * host's; a name that a font has only on the Macintosh counts where no other has it. Without a file of the wanted style
 * the regular one is used. Where Times New Roman, Arial, Courier New or Microsoft Sans Serif is missing, the matching
 * Liberation face stands in.
 *
 * Not supported: fonts with CFF outlines, font collections, kerning, several lines, and characters above U+FFFF.
 * Contours that cross or overlap are filled by winding number, as fonts are.
 */
#ifndef TSRN_TEXT_H
#define TSRN_TEXT_H

#include <stdint.h>

#include "tsrn/api.h"

/**
 * Replaces the model by a line of text on the layer "Text". It starts at x = 0, stands on y = 0 and rises from z = 0.
 * @param text One byte for each character, in Latin-1; the first 255 are used. Those that the font lacks are left out.
 * @return 1; 0 for a null or empty text, and, leaving the model empty, when the font is missing or damaged or the text
 *         has no visible character.
 */
TSRN_API int Tsrn_TTF_To3D(const char* text);

/** Tsrn_TTF_To3D for 16-bit characters that end with a 0. They are not wchar_t, which has 32 bits. */
TSRN_API int Tsrn_TTF_Unicode_To_3D(const uint16_t* text);

#endif
