name: Custom/MatcapAdditiveBase
properties:
  _Color: "#ffffff"
  _HitRim: 0                  # 0 to 1: flashes when hit
  _HitRimColor: "#fff3de"
passes:
  - {name: Body, code: Shader/Code/Matcap.glsl, define: []}
