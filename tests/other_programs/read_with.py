#!/usr/bin/python3
"""Tells what another program finds in a file: read_with.py READER FILE

Each line of the output is one of these, Z up, a triangle's corners clockwise as in the library's model:

    plain X Y Z U V (three times)       a triangle
    textured X Y Z U V (three times)    a triangle that shows an image; U and V are 0 where the reader does not tell
    line X Y Z X Y Z
    point X Y Z
    image NAME                          the file name of an image in use
    unlit R G B                         the colour of lines or points, where the reader tells

A reader that is missing, refuses the file or warns about it makes the script fail.
"""
import ctypes
import os
import re
import shutil
import subprocess
import sys
import zipfile
from xml.etree import ElementTree

import numpy

NO_UVS = [(0, 0)] * 4


def run(*command):
    result = subprocess.run(command, capture_output=True, text=True, errors="replace")
    assert result.returncode == 0, result.stderr
    return result


def numbers(text, width, kind=float):
    return numpy.array(text.split(), kind).reshape(-1, width)


def from_y_up(points):
    return [(x, -z, y) for x, y, z in points]


def report_polygon(points, uvs=NO_UVS, image=None):
    """`points` run anticlockwise."""
    for last in range(2, len(points)):
        corners = (value for k in (0, last, last - 1) for value in (*points[k], *uvs[k]))
        print("plain" if image is None else "textured", *corners)
    if image is not None:
        print("image", os.path.basename(image))


def report_polyline(points):
    for start, end in zip(points, points[1:]):
        print("line", *start, *end)


def read_with_ezdxf(path):
    import ezdxf.path

    drawing = ezdxf.readfile(path)
    audit = drawing.audit()
    assert not audit.errors and not audit.fixes
    for entity in drawing.modelspace():
        is_mesh = entity.dxftype() == "POLYLINE" and (entity.is_polygon_mesh or entity.is_poly_face_mesh)
        for part in entity.virtual_entities() if is_mesh else [entity]:
            if part.dxftype() == "3DFACE":
                report_polygon(list(dict.fromkeys(part.wcs_vertices())))
            else:
                report_polyline(ezdxf.path.make_path(part).control_vertices())


def read_with_pycollada(path):
    import collada

    document = path
    if zipfile.is_zipfile(path):
        with zipfile.ZipFile(path) as archive:
            link = ElementTree.fromstring(archive.read("doc.kml")).findtext(".//{*}href")
            document = archive.extract(link, path + ".unpacked")
    # The schema imports another from the net, of which a copy lies beside it.
    resources = os.path.join(os.path.dirname(collada.__file__), "resources")
    with open(resources + "/schema-1.4.1.xml") as file:
        schema = file.read().replace("http://www.w3.org/2001/03/xml.xsd", resources + "/xsd.xml")
    with open(path + ".xsd", "w") as file:
        file.write(schema)
    run("xmllint", "--nonet", "--noout", "--schema", file.name, document)

    model = collada.Collada(path)
    to_z_up = from_y_up if model.assetInfo.upaxis == "Y_UP" else list
    for geometry in model.scene.objects("geometry"):
        for primitives in geometry.primitives():
            diffuse = primitives.material.effect.diffuse
            image = diffuse.sampler.surface.image if isinstance(diffuse, collada.material.Map) else None
            assert image is None or image.data, "the image cannot be loaded"
            for shape in primitives.shapes():
                if len(shape.vertices) == 2:
                    report_polyline(to_z_up(shape.vertices))
                else:
                    report_polygon(to_z_up(shape.vertices), shape.texcoords[0] if image else NO_UVS, image and image.path)


def index_rows(text):
    return [[int(word) for word in row.split()] for row in text.split("-1") if row.strip()]


def report_scene_shape(shape, offset):
    """A Shape, or the Separator that stands for one in VRML 1.0."""

    def field(nodes, *names):
        found = (node.get(name) for node in shape.iter() if node.tag in nodes.split() for name in names)
        return next((value for value in found if value is not None), None)

    image = field("ImageTexture Texture2", "url", "filename")
    image = image and image.strip('"')
    uvs = numbers(field("TextureCoordinate TextureCoordinate2", "point") or "", 2)
    points = numbers(field("Coordinate Coordinate3", "point") or "", 3)
    faces = uv_faces = index_rows(field("IndexedFaceSet", "coordIndex") or "")
    if (grid := shape.find("ElevationGrid")) is not None:
        columns, dx, dz = int(grid.get("xDimension")), float(grid.get("xSpacing")), float(grid.get("zSpacing"))
        heights = [float(word) for word in grid.get("height").split()]
        points = numpy.array([(k % columns * dx, height, k // columns * dz) for k, height in enumerate(heights)])
        cells = (k for k in range(len(heights) - columns) if (k + 1) % columns)
        faces = uv_faces = [[k, k + columns, k + columns + 1, k + 1] for k in cells]
    uv_faces = index_rows(field("IndexedFaceSet", "texCoordIndex", "textureCoordIndex") or "") or uv_faces
    for face, uv_face in zip(faces, uv_faces):
        report_polygon(from_y_up(points[face] + offset), uvs[uv_face] if image else NO_UVS, image)
    if shape.find("IndexedLineSet") is not None or shape.find("PointSet") is not None:
        print("unlit", field("Material", "emissiveColor") or "0 0 0")
    for line in index_rows(field("IndexedLineSet", "coordIndex") or ""):
        report_polyline(from_y_up(points[line] + offset))


def report_scene_node(node, offset):
    if node.tag == "Shape" or node.find("Coordinate3") is not None:
        return report_scene_shape(node, offset)
    for placer in [node, *node.findall("Translation")]:
        offset = offset + numbers(placer.get("translation", "0 0 0"), 3)[0]
    for child in node:
        if child.tag != "Translation":
            report_scene_node(child, offset)


def read_with_tovrmlx3d(path):
    with open(path) as file:
        text = file.read()
    if path.endswith(".x3d"):
        ids = [node.get("DEF") for node in ElementTree.fromstring(text).iter() if node.get("DEF")]
        assert len(ids) == len(set(ids)) and all(re.fullmatch(r"[A-Za-z_][\w-]*", name) for name in ids), ids
    if path.endswith(".iv"):
        # It takes only version 1, which has all the nodes that we write.
        with open(path := path + ".1.iv", "w") as file:
            file.write(text.replace("V2.0", "V1.0", 1))
    # Debian 13 has it under its second name. There it also warns of the option, and of names that nodes of VRML share.
    result = run(shutil.which("tovrmlx3d") or "castle-model-converter", path, "--encoding", "xml")
    harmless = r"^\S+ Warning: .*(Converting VRML 1.0|DEPRECATED|Node name).*\n(  .*\n)*"
    warnings = re.sub(harmless, "", result.stderr, flags=re.MULTILINE)
    assert not warnings, warnings
    report_scene_node(ElementTree.fromstring(result.stdout).find("Scene"), numpy.zeros(3))


class StudioFile(ctypes.Structure):
    """The start of lib3ds's own."""

    _fields_ = [
        ("mesh_version", ctypes.c_uint32),
        ("keyframer_revision", ctypes.c_uint16),
        ("name", ctypes.c_char * 13),
        ("master_scale", ctypes.c_float),
    ]


def read_with_lib3ds(path):
    library = ctypes.CDLL("lib3ds-1.so.3")
    library.lib3ds_file_load.restype = ctypes.POINTER(StudioFile)
    scale = library.lib3ds_file_load(path.encode()).contents.master_scale
    materials, meshes = run("3dsdump", "-m", "-t", path).stdout.split("Dumping meshes:")
    images = dict(re.findall(r"^  name: +(\S+)\n(?:  (?!name).*\n)*?  texture1_map:\n +name: +(.*)", materials, re.M))
    assert "0x" not in run("3dsdump", "-u", path).stdout
    for points, faces in re.findall(r"point list:\n([^a-z]*)facelist:\n((?:.*material.*\n)*)", meshes):
        points = numbers(points, 3) / scale
        for corners, material in re.findall(r'([\d ]+)smoothing.*"(.*)"', faces):
            report_polygon(points[numbers(corners, 3, int)[0]], image=images.get(material))


def read_with_admesh(path):
    report = run("admesh", f"--write-off={path}.off", "--exact", "--normal-directions", "--normal-values", path).stdout
    for repair in ("Degenerate facets", "Backwards edges", "Normals fixed"):
        assert re.search(repair + r" *: *0\n", report), report
    run("admesh", f"--write-off={path}.off", "--exact", path)
    with open(path + ".off") as file:
        _, counts, *rows = file.readlines()
    point_count = int(counts.split()[0])
    points = numbers("".join(rows[:point_count]), 3)
    for _, *corners in numbers("".join(rows[point_count:]), 4, int):
        report_polygon(from_y_up(points[corners]))


def read_with_povray(path):
    """Only the two corners of the bounds, since a scene cannot ask a mesh for its triangles."""
    os.chdir(os.path.dirname(path))
    with open("probe.pov", "w") as file:
        file.write(f'#version 3.5;\n#declare All = union {{ #include "{path}" }}\n')
        for corner in ("min_extent", "max_extent"):
            file.write(f'#debug concat("corner ", vstr(3, {corner}(All), " ", 0, 6), "\\n")\n')
        file.write("object { All }\n")
    log = run("povray", "probe.pov", "+W1", "+H1", "-F", "-D", "+WT1").stderr
    for corner in re.findall(r"^corner (.*)", log, re.M):
        x, y, z = corner.split()
        print("point", x, z, y)


def read_with_gdal(path):
    result = run("gdal_translate", "-q", "-of", "XYZ", path, "/vsistdout/")
    assert not result.stderr, result.stderr
    for point in numbers(result.stdout, 3):
        print("point", *point)


globals()["read_with_" + sys.argv[1]](sys.argv[2])
