#!/bin/sh
# Makes this folder's pictures with ImageMagick and netpbm, so that the decoders are tested on other programs' output.
# images_test.cpp has the same formulas for the pixels.
set -e
cd "$(dirname "$0")"
work=$(mktemp -d)
trap 'rm -r "$work"' EXIT

draw() { convert -size 19x10 xc: -alpha "$1" -channel R -fx "$2" -channel G -fx "$3" -channel B -fx "$4" \
    -channel A -fx "$5" +channel -depth 8 "$work/$6"; }
draw off '(i%3)*120/255' 'floor(j/4)*96/255' 'i>j?200/255:8/255' 1 color.ppm
draw off 'i>j' 'i>j' 'i>j' 1 mono.pbm
draw off '(i*10+j)/255' '(i*10+j)/255' '(i*10+j)/255' 1 grey.pgm
draw set '(i%3)*120/255' 'floor(j/4)*96/255' 'i>j?200/255:8/255' '(255-i*10)/255' alpha.pam
color=$work/color.ppm mono=$work/mono.pbm grey=$work/grey.pgm alpha=$work/alpha.pam

ppmtobmp -quiet -bpp 1 "$mono" >mono.bmp
ppmtobmp -quiet -bpp 4 "$mono" >mono_4bit.bmp
ppmtobmp -quiet -bpp 8 "$color" >color_8bit.bmp
ppmtobmp -quiet -bpp 8 -os2 "$color" >color_os2.bmp
convert "$color" -type TrueColor BMP3:color_24bit.bmp
convert "$color" -type Palette -compress RLE BMP3:color_rle.bmp
convert "$color" -type TrueColor color_v5.bmp
convert "$color" -define bmp:subtype=RGB565 color_565.bmp
convert "$alpha" alpha_v5.bmp

ppmtotga -quiet -cmap "$color" >color_mapped_rle.tga
ppmtotga -quiet -rgb -norle "$color" >color_plain.tga
ppmtotga -quiet -mono "$grey" >grey_rle.tga
convert "$color" -orient TopLeft -type TrueColorAlpha -compress RLE color_opaque_top_down.tga
convert "$alpha" -orient TopLeft alpha.tga

ppmtoilbm -quiet -compress "$color" >color_byterun.iff
ppmtoilbm -quiet -nocompress "$color" >color_plain.iff
ppmtoilbm -quiet -24force "$color" >color_24planes.iff

convert "$color" color.gif
pamtogif -quiet -interlace "$color" >color_interlaced.gif

convert "$color" -type TrueColorAlpha -compress LZW color_opaque_lzw.tif
convert "$color" -type Palette -compress Zip -define tiff:endian=msb color_palette_zip.tif
convert "$color" -type TrueColor -define tiff:tile-geometry=16x16 -compress Zip color_tiled.tiff
convert "$mono" -compress Group4 mono_fax.tif
convert "$alpha" -define tiff:alpha=unassociated alpha.tif

pnmtopng -quiet "$color" >color_palette.png
convert "$color" -strip -interlace PNG PNG48:color_16bit_interlaced.png
pnmtopng -quiet "$mono" >mono.png
pnmtopng -quiet -gamma 0.3 "$grey" >grey_gamma.png
convert "$alpha" -strip PNG32:alpha.png

convert "$color" -quality 100 -sampling-factor 1x1 -interlace JPEG color_progressive.jpg
pnmtojpeg -quiet -quality 100 "$grey" >grey.jpeg
convert "$color" -colorspace CMYK refused_cmyk.jpg
