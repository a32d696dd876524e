
Block Table: blocks.lp

Lightscape Texture Table (V3)

Texture Table:
	Texture: Images/w.bmp
		Flags: 0x0
		Filters: 0 0

Table End

Lightscape Attribute Table (V7)

Attribute Table: Temp Attr Table
	Attr: P
		Flags: 0x9
		Diffuse: 1 0 0
		Glow: 0 0 0 0
		K_dr: -1
		K_sr: 0
		K_dt: -1
		K_st: 0.5
		Refraction Index: 1
		BumpHeight: -0.75 BumpWidth: 40 BumpClamp: 1
		NoiseMag: 0.4000000059604645 NoiseFreq: 1 NoiseLayers: 1
		Texture: _NIL
		Texture Scale: 1
		Template Name: _NIL
	Attr: T
		Flags: 0x41
		Diffuse: 1 1 1
		Glow: 0 0 0 0
		K_dr: -1
		K_sr: 0
		K_dt: -1
		K_st: 0
		Refraction Index: 1
		BumpHeight: -0.75 BumpWidth: 40 BumpClamp: 1
		NoiseMag: 0.4000000059604645 NoiseFreq: 1 NoiseLayers: 1
		Texture: Images/w.bmp
		Texture Scale: 1
		Template Name: _NIL

Table End

Lightscape Layer Table (V1)

Layer Table:
	Layer: P
		Flags: 0x2300
		Attr: P
		Focus Point: 0 0 0
	Layer: T
		Flags: 0x2300
		Attr: T
		Focus Point: 0 0 0

Table End

Lightscape Source Table (V5)

Source Table: Temp Lamp Table
Light Units: SI

Table End

Lightscape Block Table (V5)

Block Table:
	Block: lightscape
		Flags: 0x0
		Base Point: 0 0 0
		Focus Point: 0 0 0
		Entity:
			Flags: 0x4
			Layer: P
			Attr: P
			Polygon:
				Flags: 0x1005
				Sub Factor: 1
				Pnt1: 0 0.5 -0.5
				Pnt2: 1 -0.5 -0.5
				Pnt3: 0 0.5 0.5
				Plane EQ: -0.707106781186547 -0.707106781186547 0 0.353553390593274
		Entity:
			Flags: 0x4
			Layer: T
			Attr: T
			Polygon:
				Flags: 0x1815
				Sub Factor: 1
				Pnt1: -1 0.5 -0.5 0 0 0
				Pnt2: 0 0.5 -0.5 1 0 0
				Pnt3: 0 0.5 0.5 1 1 0
				Plane EQ: 0 -1 0 0.5
		Texture Orientation:
			Flags: 0x100
			v0: 0 0 0
			v1: 1 0 0
			v2: 0 1 0
		Entity:
			Flags: 0x4
			Layer: T
			Attr: T
			Polygon:
				Flags: 0x1815
				Sub Factor: 1
				Pnt1: 0 0.5 0.5 1 1 0
				Pnt2: -1 0.5 0.5 0 1 0
				Pnt3: -1 0.5 -0.5 0 0 0
				Plane EQ: 0 -1 0 0.5
		Texture Orientation:
			Flags: 0x100
			v0: 0 0 0
			v1: 1 0 0
			v2: 0 1 0

Table End


