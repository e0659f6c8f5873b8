"""subset.py SOURCE FONT [FACE]: writes the letters of one face that the game can show."""

import os
import sys

from fontTools import subset

LATIN = range(0x20, 0x180)
PUNCTUATION = [*range(0x2010, 0x2070), *range(0x20A0, 0x20C0), *range(0x2100, 0x2600), 0x266A, 0xFFFD]
FULL_WIDTH = [*range(0x3000, 0x3040), *range(0xFF00, 0xFFF0)]


def gb2312():
    for row in range(0xA1, 0xF8):
        for cell in range(0xA1, 0xFF):
            yield from map(ord, bytes([row, cell]).decode("gb2312", "ignore"))


def main(source, font, face="0"):
    # Only the outlines, widths and names (with the licence) are read; letters are set without features.
    options = subset.Options(
        font_number=int(face), hinting=False, layout_features=[], notdef_outline=True, name_IDs=["*"]
    )
    options.drop_tables += ["BASE", "GPOS", "GSUB", "GDEF", "VORG", "vhea", "vmtx"]
    whole = subset.load_font(source, options)
    cutter = subset.Subsetter(options)
    cutter.populate(unicodes={*LATIN, *PUNCTUATION, *FULL_WIDTH, *gb2312()})
    cutter.subset(whole)
    os.makedirs(os.path.dirname(font), exist_ok=True)
    subset.save_font(whole, font + ".new", options)
    os.replace(font + ".new", font)


main(*sys.argv[1:])
