name: Custom/MatcapAdditiveOutLine
properties:
  _Color: "#ffffff"
  _HitRim: 0                  # 0 to 1: flashes when hit
  _HitRimColor: "#fff3de"
  _RimColor: "#ffffff"        # times that of the scene
  _OutLineColor: "#00000000"  # alpha 0 = the surface's own colour, darkened
passes:
  - {name: Body, code: Shader/Code/Matcap.glsl, define: [RIM]}
  - {name: OutLine, code: Shader/Code/Matcap.glsl, define: [OUTLINE], cull: front}
