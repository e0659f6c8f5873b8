name: Custom/MatcapAdditiveTransparentOutLine
properties:
  _Color: "#ffffff"
  _HitRim: 0                  # 0 to 1: flashes when hit
  _HitRimColor: "#fff3de"
  _RimColor: "#ffffff"        # times that of the scene
  _OutLineColor: "#00000000"  # alpha 0 = the surface's own colour, darkened
  _AlphaScale: 1
passes:
  - {name: Depth, code: Shader/Code/Matcap.glsl, define: [DEPTH], color: false}  # nothing shows through itself
  - {name: Body, code: Shader/Code/Matcap.glsl, define: [RIM, FADES], blend: alpha}
  - {name: OutLine, code: Shader/Code/Matcap.glsl, define: [OUTLINE, FADES], cull: front, blend: alpha}
