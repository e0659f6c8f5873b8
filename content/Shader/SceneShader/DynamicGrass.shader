name: Custom/DynamicGrass
properties:
  _Color: "#ffffff"
  _MainTex: white
passes:
  - {code: Shader/Code/Picture.glsl, define: [CUT, SWAYS], cull: none}
