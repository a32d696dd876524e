
lightscape prep (v6)
Lightscape Attribute Table (V8)
Attribute Table: Local Attr DB
	Attr: .Default Attr
		Diffuse: 0.5 0.5 0.5
	Attr: Red paint; a remark
		Diffuse: 1 0 0
		Glow: 1 0 0 0.25
		K_sr: 0.125
		K_st: 0.5
		Texture: _nil
Table End
Lightscape Layer Table (V1)
Layer Table:
	Layer: WALLPAPER
		Attr: Red paint
	Layer: WALL
		Attr: .Default Attr
Table End
Lightscape Block Table (V5)
Block Table:
	Block: Outer
		Base Point: 0 0 0
		Lamp Instance:
		Block: passed over
		Table End
		Entity:
		Entity:
			Layer: 0
			Instance:
			Block: Tile
			Matrix: 0 1 0 0
			-1 0 0 0
			0 0 1 0
			0 0 5 1
			Unused
			Unused
	Block: Tile
		Base Point: 1 0 0
		Entity:
			Layer: 0
			Polygon:
				Flags: 0x812
				Pnt1: 1 0 0 0 0 0
				Pnt2: 3 0 0 1 0 0
				Pnt3: 3 1 0 1 1 0
				Pnt4: 1 1 0 0 1 0
		Texture Orientation:
			Flags: 0x100
Table End
Entity:
	Layer: FLOOR
	Instance:
	Block: Outer
	Matrix: 1 0 0 0
	0 1 0 0
	0 0 1 0
	10 0 0 1
	Unused
	Unused
Entity:
	Layer: WALL
	Attr: .Default Attr
	Polygon:
		Pnt1: 0 0 0
		Pnt2: 1 0 0
		Pnt3: 0 1 0
Entity:
	Layer: WALLPAPER
	Polygon:
		Pnt1: 0 0 3
		Pnt2: 1 0 3
		Pnt3: 0 1 3
Entity:
	Layer: WALL
	Attr: Red paint
	Polygon:
		Pnt1: 0 0 1
		Pnt2: 1 0 1
		Pnt3: 0 1 1
Entity:
	Layer: wall
	Attr: Red paint
	Polygon:
		Flags: 0x1006
		Pnt1: 0 0 2 1 0
		Pnt2: 1 0 2 0 1
		Pnt3: 0 1 2
