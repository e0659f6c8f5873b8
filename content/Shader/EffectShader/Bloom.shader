# What MobileBloom does to a picture: what is brighter than the threshold; the blur in one direction; both together.
name: Effect/Bloom
properties:
  _MainTex: white
  _BlurTex: white
  _colorThreshold: "#808080"
  _offsets: "#00000000"
  _bloomColor: "#ffffff"
  _bloomFactor: 0.5
passes:
  - {code: Shader/Code/Bloom.glsl, define: [BRIGHT]}
  - {code: Shader/Code/Bloom.glsl, define: [BLUR]}
  - {code: Shader/Code/Bloom.glsl}
