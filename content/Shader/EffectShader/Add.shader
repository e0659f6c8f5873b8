name: Effect/Add
properties:
  _Color: "#ffffff"
  _MainTex: white
  _AlphaScale: 1
passes:
  - {code: Shader/Code/Picture.glsl, define: [FADES, SHINES], blend: add, cull: none}
