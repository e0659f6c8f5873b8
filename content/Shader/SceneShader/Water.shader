name: Scene/Water
properties:
  _Color: "#2c6c84"     # of the deep
  _Light: "#4c98a4"     # of the waves
  _Crest: "#c8f0dc"     # of their crests
  _Sun: [0, 0.05, 0, 0] # where the sky's light lies on it: metres aside for each metre away; how wide
passes:
  - {code: Shader/Code/Water.glsl}
