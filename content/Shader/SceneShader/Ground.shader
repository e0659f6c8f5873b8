name: Scene/Ground
properties:
  _Color: "#ffffff"
  _MainTex: white
passes:
  - {code: Shader/Code/Ground.glsl}
