Caligari V00.01ALH             
PolH V0.08 Id 1 Parent 0 Size 0
Name A
Transform
2 0 0 0
0 1 0 0
0 0 1 1
0 0 0 1
World Vertices 6
0 0 0
2 0 0
2 2 0
1 3 0
0 2 0
1 -1 0
Texture Vertices 2
-1.5 0
0 1
Faces 3
Face verts 5 flags 0 mat 0
<0,0> <1,0> <2,1> <3,1> <4,1>
Face mat 1 verts 3 flags 0
<0,0> <5,1> <1,0>
Face verts 3 flags 8 mat 0
<0,0> <2,0> <5,0>
PolH V0.08 Id 2 Parent 3 Size 0
Name B
Transform
2 0 0 0
0 1 0 0
0 0 1 2
0 0 0 1
World Vertices 6
0 0 0
2 0 0
2 2 0
1 3 0
0 2 0
1 -1 0
Texture Vertices 2
-1.5 0
0 1
Faces 3
Face verts 5 flags 0 mat 0
<0,0> <1,0> <2,1> <3,1> <4,1>
Face mat 1 verts 3 flags 0
<0,0> <5,1> <1,0>
Face verts 3 flags 8 mat 0
<0,0> <2,0> <5,0>
PolH V0.08 Id 3 Parent 2 Size 0
Name C
Transform
2 0 0 0
0 1 0 0
0 0 1 3
0 0 0 1
World Vertices 6
0 0 0
2 0 0
2 2 0
1 3 0
0 2 0
1 -1 0
Texture Vertices 2
-1.5 0
0 1
Faces 3
Face verts 5 flags 0 mat 0
<0,0> <1,0> <2,1> <3,1> <4,1>
Face mat 1 verts 3 flags 0
<0,0> <5,1> <1,0>
Face verts 3 flags 8 mat 0
<0,0> <2,0> <5,0>
Grou V0.01 Id 4 Parent 4 Size 0
Name G