#!/usr/bin/env python3
"""The drawings of the easy shapes. Writes Templates.rc and the tools' pictures beside itself.

Outlines are paths as in SVG (M, L, H, V, C, Z) within a frame of 100 x 100; each M begins a contour.
"""
import math
import pathlib
import re
import struct

BLOCK_ARROW, FLOW_CHART, RIBBON, CALLOUT, PLAIN_ARROW, MISCELLANEOUS = 1, 3, 4, 5, 6, 7


def parse(path):
    """The contours of a path, each four points (x, y) for a segment."""
    if not isinstance(path, str):
        return path
    contours = []
    for command, text in re.findall(r"([MLHVCZ])([^MLHVCZ]*)", path):
        n = [float(word) for word in re.findall(r"-?[\d.]+", text)]
        if command == "M":
            start = here = (n[0], n[1])
            contours.append([])
        elif command == "C":
            contours[-1] += [here, (n[0], n[1]), (n[2], n[3]), (n[4], n[5])]
        else:
            to = start if command == "Z" else (n[0], here[1]) if command == "H" else \
                (here[0], n[0]) if command == "V" else (n[0], n[1])
            contours[-1] += [here, here, to, to]
        here = contours[-1][-1] if contours[-1] else here
    return contours


def oval(left, top, right, bottom):
    x, y, h, v = (left + right) / 2, (top + bottom) / 2, (right - left) * 0.27614, (bottom - top) * 0.27614
    return (f"M{x},{bottom} C{x - h},{bottom} {left},{y + v} {left},{y} C{left},{y - v} {x - h},{top} {x},{top} "
            f"C{x + h},{top} {right},{y - v} {right},{y} C{right},{y + v} {x + h},{bottom} {x},{bottom} ")


def scallops(count, radius_h, radius_v, bulge):
    """A ring of bows around the middle of the cloud."""
    def at(step, scale):
        angle = 2 * math.pi * (step % count) / count
        return f"{50 + radius_h * scale * math.cos(angle):.3f},{36 + radius_v * scale * math.sin(angle):.3f} "
    return "M" + at(0, 1) + "".join("C" + at(i + 0.1, bulge) + at(i + 0.9, bulge) + at(i + 1, 1) for i in range(count))


def turned(path, quarters):
    """Clockwise."""
    contours = parse(path)
    for _ in range(quarters):
        contours = [[(100 - y, x) for x, y in points] for points in contours]
    return contours


def mirrored(path):
    return [[(100 - x, y) for x, y in points] for points in parse(path)]


CIRCLE = oval(0, 0, 100, 100)
TEXT_BOX = "M3.125,3.125 H96.875 V71.875 H3.125 Z"


# Name, number, tool, direction, symmetry, and a sketch for the picture: the module works the outline out.
SINGLE = "M0,25 H65 V0 L100,50 L65,100 V75 H0 Z"
DOUBLE = "M0,50 L25,10 V33 H75 V10 L100,50 L75,90 V67 H25 V90 Z"
BLOCK_ARROWS = [
    ("RightBlockArrow", 1, 28100, 4, 0, SINGLE),
    ("LeftBlockArrow", 2, 28101, 2, 0, turned(SINGLE, 2)),
    ("UpBlockArrow", 3, 28102, 3, 0, turned(SINGLE, 3)),
    ("DownBlockArrow", 4, 28103, 1, 0, turned(SINGLE, 1)),
    ("LeftRightBlockArrow", 5, 28107, 4, 16, DOUBLE),
    ("UpDownBlockArrow", 5, 28108, 1, 1, turned(DOUBLE, 1)),
    ("ThreeWayBlockArrow", 6, 28109, 2, 1, "M0,50 L20,25 V38 H55 V20 H38 L68,0 L98,20 H81 V80 H98 L68,100 L38,80 H55 V62 H20 V75 Z"),
    ("FourWayBlockArrow", 7, 28104, 1, 17,
     "M0,50 L18,28 V40 H40 V18 H28 L50,0 L72,18 H60 V40 H82 V28 L100,50 L82,72 V60 H60 V82 H72 L50,100 L28,82 H40 V60 H18 V72 Z"),
]

# Name, number, tool, the kind of its handle, outline. A pointer's contour begins at the tip.
CALLOUTS = [
    ("CloudCallout", 7, 28106, 4, scallops(22, 44, 31, 1.13) + oval(21, 70, 35, 81) + oval(13, 83, 22, 91) +
     oval(7, 94, 13, 100) + scallops(19, 35, 23, 1.02)),
    ("Callout", 8, 28110, 5, "M25,100 L41,75 H0 V0 H100 V75 H59 Z " + TEXT_BOX),
    ("RoundedCallout", 9, 28111, 5, "M25,100 L41,75 H10 C4.5,75 0,70.5 0,65 V10 C0,4.5 4.5,0 10,0 H90 C95.5,0 100,4.5 100,10 "
     "V65 C100,70.5 95.5,75 90,75 H59 Z " + TEXT_BOX),
]

FLOW_CHART_SHAPES = [
    ("Decision", "M50,0 L100,50 L50,100 L0,50 Z"),
    ("Data", "M12.5,0 H100 L87.5,100 H0 Z"),
    ("Process", "M0,0 H100 V100 H0 Z"),
    ("PredefinedProcess", "M0,0 H100 V100 H0 Z M12,0 V100 M88,0 V100"),
    ("Document", "M0,0 H100 V82 C60,70 45,116 0,92 Z"),
    ("Terminator", "M18,0 H82 C92,0 100,22 100,50 C100,78 92,100 82,100 H18 C8,100 0,78 0,50 C0,22 8,0 18,0"),
    ("SummingJunction", CIRCLE + "M14.645,14.645 L85.355,85.355 M85.355,14.645 L14.645,85.355"),
    ("Or", CIRCLE + "M50,0 V100 M0,50 H100"),
    ("Preparation", "M20,0 H80 L100,50 L80,100 H20 L0,50 Z"),
    ("ManualInput", "M0,25 L100,0 V100 H0 Z"),
    ("ManualOperation", "M0,0 H100 L80,100 H20 Z"),
    ("OffPageConnector", "M0,0 H100 V72 L50,100 L0,72 Z"),
    ("Card", "M20,0 H100 V100 H0 V25 Z"),
    ("PunchedTape", "M0,10 C35,44 65,-24 100,10 V90 C65,56 35,124 0,90 Z"),
    ("Collate", "M0,0 H100 L50,50 L100,100 H0 L50,50 Z"),
    ("Sort", "M50,0 L100,50 L50,100 L0,50 Z M0,50 H100"),
    ("Merge", "M0,0 H100 L50,100 Z"),
    ("StoredData", "M16,0 H100 C79,0 79,100 100,100 H16 C-5.3,100 -5.3,0 16,0"),
    ("Delay", "M0,0 H55 C80,0 100,22 100,50 C100,78 80,100 55,100 H0 Z"),
    ("MagneticDisk", "M0,15 C0,-5 100,-5 100,15 V85 C100,105 0,105 0,85 Z M0,15 C0,35 100,35 100,15"),
    ("Display", "M20,0 H84 C105.3,0 105.3,100 84,100 H20 L0,50 Z"),
]

# The band with its two ends and the edges of its folds, the shade of each fold, the text area.
RIBBON_OUTLINE = (
    "M20,0 H80 C84,0 86,3 86,7 V28 H100 L92,64 L100,100 H72 C68,100 66,97 66,93 V72 H80 C84,72 86,69 86,65 V28 "
    "V65 C86,69 84,72 80,72 H20 C16,72 14,69 14,65 V28 V65 C14,69 16,72 20,72 H34 V93 C34,97 32,100 28,100 "
    "H0 L8,64 L0,28 H14 V18 V7 C14,3 16,0 20,0 H20 "
    "M14,65 C14,69 16,72 20,72 H27 H34 V83 V93 C28,86 14,82 14,73 Z "
    "M86,65 C86,69 84,72 80,72 H66 V83 V93 C72,86 86,82 86,73 Z "
    "M18,8 H82 V64 H18 Z")

NOTCHED = "M0,25 H62 V0 L100,50 L62,100 V75 H0 L18,50 Z"
BENT = "M0,100 V55 C0,32 18,16 42,16 H68 V0 L100,29 L68,58 V42 H44 C34,42 26,48 26,58 V100 Z"
CORNER = "M0,74 H58 V30 H42 L71,0 L100,30 H84 V100 H0 Z"
CURVED = "M0,100 C4,48 30,20 68,16 V0 L100,28 L68,58 V42 C38,42 14,62 0,100"
U_TURN = "M0,100 V40 C0,-13.3 86,-13.3 86,40 V62 H100 L74,95 L48,62 H62 V40 C62,18 24,18 24,40 V100 Z"
PLAIN_ARROWS = {
    28860: ("SlimArrow", "M0,42 H68 V22 L100,50 L68,78 V58 H0 Z"),
    28861: ("NotchedArrow", NOTCHED),
    28862: ("Pentagon", "M0,0 H68 L100,50 L68,100 H0 Z"),
    28863: ("Chevron", "M0,0 H62 L100,50 L62,100 H0 L38,50 Z"),
    28864: ("StripedArrow", "M26,25 H65 V0 L100,50 L65,100 V75 H26 Z M0,25 H5 V75 H0 Z M10,25 H21 V75 H10 Z"),
    28865: ("Dart", "M0,0 L100,50 L0,100 L28,50 Z"),
    28870: ("BentRightArrow", BENT),
    28871: ("BentDownArrow", turned(BENT, 1)),
    28872: ("BentLeftArrow", mirrored(BENT)),
    28873: ("BentUpArrow", turned(BENT, 3)),
    28874: ("CornerUpArrow", CORNER),
    28875: ("CornerRightArrow", turned(CORNER, 1)),
    28876: ("CornerDownArrow", turned(CORNER, 2)),
    28877: ("CornerLeftArrow", turned(CORNER, 3)),
    28880: ("UTurnRightArrow", U_TURN),
    28881: ("UTurnLeftArrow", mirrored(U_TURN)),
    28882: ("UTurnBackArrow", turned(U_TURN, 1)),
    28885: ("TaperedArrow", "M0,50 L66,30 L60,0 L100,50 L60,100 L66,70 Z"),
    28886: ("FletchedArrow", "M0,20 H20 L32,43 H70 L64,15 L100,50 L64,85 L70,57 H32 L20,80 H0 L12,50 Z"),
    28887: ("LightningArrow", "M0,14 L28,0 L54,36 L62,26 L82,62 L94,52 L100,100 L54,86 L66,76 L56,58 L46,70 Z"),
    28890: ("CurvedRightArrow", CURVED),
    28891: ("CurvedDownArrow", turned(CURVED, 1)),
    28892: ("CurvedLeftArrow", mirrored(CURVED)),
    28893: ("CurvedUpArrow", turned(CURVED, 3)),
}

# A star in front of its shadow.
STAR = [(45, 0), (56, 34), (90, 34), (62, 56), (73, 90), (45, 69), (17, 90), (28, 56), (0, 34), (34, 34), (39.5, 17)]


def star(shift):
    return "M" + " L".join(f"{x + shift},{y + shift}" for x, y in STAR) + " Z "


def templates():
    """Resource, name, number, tool, chunks, outline."""
    for i, (name, number, tool, direction, symmetry, sketch) in enumerate(BLOCK_ARROWS):
        chunks = {"kind": [BLOCK_ARROW], "Dirc": [direction], "Symm": [symmetry], "Ctrl": [1, 2, 3]}
        yield 28800 + i, name, number, tool, chunks, sketch
    for i, (name, number, tool, handle, path) in enumerate(CALLOUTS):
        yield 28814 + i, name, number, tool, {"kind": [CALLOUT], "Symm": [0], "Ctrl": [handle], "WTxt": [0], "TxtP": [1]}, path
    for i, (name, path) in enumerate(FLOW_CHART_SHAPES):
        yield 28817 + i, name, 1 + i, 28112 + i, {"kind": [FLOW_CHART], "Symm": [0]}, path
    yield 28850, "Ribbon", 1, 28201, {"kind": [RIBBON], "WTxt": [0], "TxtP": [1], "ShdP": [2, 3]}, RIBBON_OUTLINE
    for resource, (name, path) in PLAIN_ARROWS.items():
        yield resource, name, resource - 28859, resource - 710, {"kind": [PLAIN_ARROW], "Symm": [0]}, path
    yield 29001, "ShadowedStar", 1, 29001, {"kind": [MISCELLANEOUS], "ShdP": [2]}, star(10) + star(0)


def flattened(points):
    for i in range(0, len(points), 4):
        for step in range(41):
            t = step / 40
            weights = ((1 - t) ** 3, 3 * t * (1 - t) ** 2, 3 * t * t * (1 - t), t ** 3)
            yield tuple(sum(w * point[axis] for w, point in zip(weights, points[i:i + 4])) for axis in (0, 1))


def is_inside(x, y, line):
    crossings = sum((a[1] > y) != (b[1] > y) and x < a[0] + (y - a[1]) * (b[0] - a[0]) / (b[1] - a[1])
                    for a, b in zip(line, line[1:] + line[:1]))
    return crossings % 2 == 1


def picture(contours, shaded=(), side=24, margin=2):
    """A bitmap of 16 colours: black outlines, white within, on the grey of buttons."""
    ground, black, white, shade = range(4)
    pixels = [[ground] * side for _ in range(side)]
    scale = (side - 1 - 2 * margin) / 100
    for index, points in enumerate(contours):
        line = [(margin + x * scale, margin + y * scale) for x, y in flattened(points)]
        for y in range(side if points[0] == points[-1] else 0):
            for x in range(side):
                if is_inside(x, y, line) and pixels[y][x] != black:
                    pixels[y][x] = shade if index in shaded else white
        for x, y in [] if index in shaded else line:
            pixels[round(y)][round(x)] = black
    rows = [bytes(16 * a + b for a, b in zip(row[::2], row[1::2] + [0])) for row in reversed(pixels)]
    data = b"".join(row + bytes(-len(row) % 4) for row in rows)
    colours = struct.pack("<16I", 0xC0C0C0, 0, 0xFFFFFF, 0x808080, *[0] * 12)
    return (struct.pack("<2sI4xI", b"BM", 118 + len(data), 118) +
            struct.pack("<IiiHHII16x", 40, side, side, 1, 4, 0, len(data)) + colours + data)


def longs(values):
    return " ".join(f"{value}L," for value in values)


def script_of(resource, name, number, tool, chunks, contours):
    def head(tag, count):
        return f'"{tag[::-1]}", {longs([0, 4 * count])}'
    lines = [f"{head(tag, len(values))} {longs(values)}" for tag, values in chunks.items()]
    has_outline = chunks["kind"] != [BLOCK_ARROW]
    if has_outline:
        lines.append(head("BPts", 2 * sum(1 + len(points) for points in contours)))
        for index, points in enumerate(contours):
            lines.append(longs([len(contours) - 1 - index, len(points)]))
            for i in range(0, len(points), 4):
                lines.append("  " + longs(round(value * 655.36) for x, y in points[i:i + 4] for value in (y, x)))
    lines.insert(0, longs([0, number, tool, 28300, 28400, len(chunks) + has_outline]))
    body = "\n    ".join(lines).rstrip(",")
    return f'\n{tool} BITMAP "Pictures/{name}.bmp"\n{resource} DTPL\nBEGIN\n    {body}\nEND\n'


def words(name):
    """The name of a picture as people read it: MagneticDisk is "Magnetic Disk"."""
    return re.sub(r"(?<=[a-z0-9])(?=[A-Z0-9])", " ", name).replace("UTurn", "U-Turn")


def main():
    folder = pathlib.Path(__file__).parent
    (folder / "Pictures").mkdir(exist_ok=True)
    script = "// Written by draw.py. Tags are 32-bit values, so their letters stand backwards.\n"
    for resource, name, number, tool, chunks, path in templates():
        contours = parse(path)
        script += script_of(resource, name, number, tool, chunks, contours)
        shaded = [len(contours) - contour for contour in chunks.get("ShdP", [])]
        shown = contours[:-1] if "TxtP" in chunks else contours
        (folder / "Pictures" / f"{name}.bmp").write_bytes(picture(shown, shaded))
    script += "\n// The shapes' names, under the numbers of their pictures.\nSTRINGTABLE\nBEGIN\n"
    script += "".join(f'    {tool} "{words(name)}"\n' for _, name, _, tool, _, _ in templates()) + "END\n"
    (folder / "Templates.rc").write_text(script)


if __name__ == "__main__":
    main()
