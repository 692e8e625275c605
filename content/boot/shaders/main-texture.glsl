// Samples the main texture as linear or sRGB. The shader must declare the keywords HAS_MainTex and ENCODED_MainTex,
// which are set per draw.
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
