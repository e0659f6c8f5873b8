# Particles, trails and lines: pictures of an atlas, each of which brings its own colours.
name: Effect/Shapes
properties:
  _Color: "#ffffff"
  _MainTex: white
passes:
  - {code: Shader/Code/Shapes.glsl, blend: premultiplied, cull: none}
