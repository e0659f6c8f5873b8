name: Test/Lit
passes:
  - code: |
      #ifdef VERTEX
      out vec2 vLight;
      out vec3 vNormal;
      void main() {
          vec3 world;
          Pose(world, vNormal);
          vLight = LightmapPlace();
          gl_Position = uProjection * uView * vec4(world, 1);
      }
      #else
      in vec2 vLight;
      in vec3 vNormal;
      out vec4 color;
      void main() { color = vec4(sqrt(LightAt(vLight, vNormal)), 0); }
      #endif
