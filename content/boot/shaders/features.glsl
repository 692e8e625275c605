// The features of a lit surface. Each needs both its material setting and the global keyword that the game enables at
// start.
#if PASS != 1 // the shadow needs no more than the surface's outline
#if defined(_NORMALMAP_NEW) && defined(HAS_BumpMap)
#define BUMPY
#endif
#if defined(_METALLICGLOSSMAP_NEW) && defined(HAS_MetallicGlossMap)
#define METAL_MAPPED
#endif
#if defined(_SPECGLOSSMAP_NEW) && defined(HAS_SpecGlossMap)
#define SHINE_MAPPED
#endif
#if defined(_ALPHAPREMULTIPLY_ON_NEW) && defined(_ALPHAPREMULTIPLY_ON)
#define GLASSY
#endif
#endif
#if defined(_ALPHATEST_ON_NEW) && defined(_ALPHATEST_ON)
#define CUT_OUT
#endif
