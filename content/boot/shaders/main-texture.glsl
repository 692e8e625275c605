// The texture of a draw, in both forms. The shader declares the keywords HAS_MainTex and ENCODED_MainTex, which each draw sets by itself.
uniform sampler2D _MainTex;

#ifdef FRAGMENT
#if !defined(HAS_MainTex)
vec4 MainLinear(vec2 at) { return vec4(1.0); }
vec4 MainEncoded(vec2 at) { return vec4(1.0); }
#elif defined(ENCODED_MainTex)
vec4 MainEncoded(vec2 at) { return texture(_MainTex, at); }
vec4 MainLinear(vec2 at) { vec4 c = MainEncoded(at); return vec4(ToLinearQuickly(c.rgb), c.a); }
#else
vec4 MainLinear(vec2 at) { return texture(_MainTex, at); }
vec4 MainEncoded(vec2 at) { vec4 c = MainLinear(at); return vec4(ToGamma(c.rgb), c.a); }
#endif
#endif
