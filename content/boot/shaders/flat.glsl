// An unlit, tinted texture.
#include "canvas.glsl"
#include "main-texture.glsl"

#ifdef FRAGMENT
#ifdef UI_SIMULATE_GAMMA
void main() { Show(MainEncoded(uv) * tint); }
#else
void main() { Show(MainLinear(uv) * tint); }
#endif
#endif
