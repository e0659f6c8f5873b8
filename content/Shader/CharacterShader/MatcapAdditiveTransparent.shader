name: Custom/MatcapAdditiveTransparent
properties:
  _Color: "#ffffff"
  _HitRim: 0                  # 0 to 1: flashes when hit
  _HitRimColor: "#fff3de"
  _RimColor: "#ffffff"        # times that of the scene
  _AlphaScale: 1
passes:
  - {name: Depth, code: Shader/Code/Matcap.glsl, define: [DEPTH], color: false}  # nothing shows through itself
  - {name: Body, code: Shader/Code/Matcap.glsl, define: [RIM, FADES], blend: alpha}
