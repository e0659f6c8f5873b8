name: Transparent/Cutout/Tarn Diffuse_DoubleFace
properties:
  _Color: "#ffffff"
  _MainTex: white
passes:
  - {code: Shader/Code/Picture.glsl, define: [CUT], cull: none}
