name: Custom/MatcapAdditive
properties:
  _Color: "#ffffff"
  _HitRim: 0                  # 0 to 1: flashes when hit
  _HitRimColor: "#fff3de"
  _RimColor: "#ffffff"        # times that of the scene
passes:
  - {name: Body, code: Shader/Code/Matcap.glsl, define: [RIM]}
