#!/usr/bin/python3
"""Checks DXF reading and writing against ezdxf: check_with_ezdxf.py build/release/libtsrn.so"""
import ctypes
import itertools
import sys
import tempfile

import ezdxf
from ezdxf import disassemble, path
from ezdxf.math import Vec3

READ_DXF = WRITE_DXF = 0
LINE_END, SECTIONS, WRITE_3DFACES, TEXT_MODE, COMBINE_LAYERS, WRITE_TEXT = 21, 22, 26, 90, 155, 220

tsrn = ctypes.CDLL(sys.argv[1])
folder = tempfile.TemporaryDirectory()
source, copy = f"{folder.name}/source.dxf", f"{folder.name}/copy.dxf"


def convert(drawing):
    drawing.saveas(source)
    assert tsrn.Tsrn_Read(READ_DXF, source.encode(), ctypes.c_double(1)) == 1
    tsrn.Tsrn_Write(WRITE_DXF, copy.encode(), ctypes.c_double(1))
    return ezdxf.readfile(copy)


def add_entities(space, release):
    tilted = {"extrusion": (1, 2, 3)}
    space.add_line((1, 2, 3), (4, 5, 6))
    space.add_3dface([(0, 0, 0), (3, 0, 1), (3, 3, 2), (0, 3, 1)])
    space.add_solid([(0, 0, 2), (2, 0, 2), (0, 1, 2), (2, 1, 2)], dxfattribs=tilted)
    space.add_circle((5, 1, 2), 2, dxfattribs=tilted)
    space.add_arc((-5, 1, 2), 2, 300, 80, dxfattribs={"extrusion": (0, 0, -1)})
    space.add_polyline2d([(0, 0, 0.6), (4, 0, -1.5), (4, 3, 0)], format="xyb", close=True,
                         dxfattribs={**tilted, "elevation": (0, 0, 4)})
    space.add_polyline3d([(0, 0, 9), (1, 2, 7), (3, 1, 8)])
    space.add_polyface().append_faces([[(7, 0, 0), (8, 0, 0), (8, 1, 0), (7, 1, 1)], [(7, 0, 0), (7, 1, 1), (6, 0, 0)]])
    mesh = space.add_polymesh((2, 3))
    for row, column in itertools.product(range(2), range(3)):
        mesh.set_mesh_vertex((row, column), (column, row - 5, row * column))
    if release != "R12":
        space.add_ellipse((1, 1, 1), (1, 1, -1), 0.4, 0.5, 4, dxfattribs=tilted)
        space.add_lwpolyline([(0, 0, -0.4), (2, 5, 0), (6, 5, 0)], format="xyb", dxfattribs={**tilted, "elevation": 2})


def make_drawing(release):
    drawing = ezdxf.new(release)
    add_entities(drawing.modelspace(), release)
    add_entities(drawing.blocks.new("Inner", base_point=(1, 2, 3)), release)
    drawing.blocks.new("Outer").add_blockref("Inner", (20, 0, 5), {"rotation": 30, "extrusion": (0, 1, 1)}).set_scale(2)
    drawing.modelspace().add_blockref("Outer", (0, 40, 0), {"rotation": -70, "layer": "Placed"}).grid((2, 3), (60, 70))
    return drawing


def points_of(drawing):
    points = []
    for entity in disassemble.recursive_decompose(drawing.modelspace()):
        if entity.dxftype() == "POLYLINE" and (entity.is_polygon_mesh or entity.is_poly_face_mesh):
            points += [vertex.dxf.location for vertex in entity.vertices if not vertex.is_face_record]
        else:
            points += path.make_path(entity).flattening(1, segments=48)
    return points


def all_near(points, others, reach):
    cell = lambda point: (point / reach).round(0)
    cells = {cell(point) for point in others}
    steps = [Vec3(step) for step in itertools.product((0, -1, 1), repeat=3)]
    return all(any(cell(point) + step in cells for step in steps) for point in points)


tsrn.Tsrn_Start()
for release in ("R12", "R2018"):
    drawing = make_drawing(release)
    expected, read = points_of(drawing), points_of(convert(drawing))
    # The curves come back as polygons, so the two sets of points only follow each other.
    assert all_near(read, expected, 0.15) and all_near(expected, read, 0.6), release

drawing.modelspace().add_text("Words", dxfattribs={"layer": "Text", "rotation": 20})
drawing.modelspace().add_point((1, 2, 3))
tsrn.Tsrn_WriteFlag(TEXT_MODE, 1)
options = (LINE_END, SECTIONS, WRITE_3DFACES, COMBINE_LAYERS, WRITE_TEXT)
for values in itertools.product((0, 1), repeat=len(options)):
    for option, value in zip(options, values):
        tsrn.Tsrn_WriteFlag(option, value)
    audit = convert(drawing).audit()
    assert not audit.errors and not audit.fixes, values
tsrn.Tsrn_Stop()
print("ezdxf agrees")
