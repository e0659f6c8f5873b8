name: Test/Wall
passes: [{code: Walls/Wall.glsl}]
