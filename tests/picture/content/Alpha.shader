name: Test/Alpha
properties: {_AlphaScale: 1, _HitRim: 0.25}
passes: [{code: Empty.glsl, blend: alpha}]
