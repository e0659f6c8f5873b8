name: Test/Plain
properties: {_Color: "#ffffff", _HitRim: 0, _MainTex: white}
passes:
  - name: Body
    code: |
      void main() {}
