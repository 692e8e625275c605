// What a lit surface has: each feature needs the material to bring it, and the keyword that the game switches on for everybody as it starts.
#if defined(_NORMALMAP_NEW) && defined(HAS_BumpMap)
#define BUMPY
#endif
#if defined(_METALLICGLOSSMAP_NEW) && defined(HAS_MetallicGlossMap)
#define METAL_MAPPED
#endif
#if defined(_SPECGLOSSMAP_NEW) && defined(HAS_SpecGlossMap)
#define SHINE_MAPPED
#endif
#if defined(_ALPHATEST_ON_NEW) && defined(_ALPHATEST_ON)
#define CUT_OUT
#endif
#if defined(_ALPHAPREMULTIPLY_ON_NEW) && defined(_ALPHAPREMULTIPLY_ON)
#define GLASSY
#endif
