#pragma shader "Hidden/Effects/Sequence"
#pragma pass Overlay test=Always write=off cull=Off blend=alpha
// One cell of an atlas over the whole frame. Cells are counted row by row from the top left.
#include "effects/screen.glsl"

uniform sampler2D _SequenceTex;
uniform float _SequenceIndex, _SequenceCol, _SequenceRow, _SequenceColorIntensity;
uniform vec4 _SequenceColor;

#ifdef FRAGMENT
void main()
{
    vec2 grid = max(vec2(_SequenceCol, _SequenceRow), 1.0);
    float row = floor((_SequenceIndex + 0.5) / grid.x);
    vec2 cell = vec2(_SequenceIndex - row * grid.x, grid.y - 1.0 - row);
    // Half a texel of margin keeps the neighbouring cells out of the filter.
    vec2 margin = 0.5 * grid / vec2(textureSize(_SequenceTex, 0));
    vec4 image = textureLod(_SequenceTex, (cell + clamp(uv, margin, 1.0 - margin)) / grid, 0.0);
    color = image * vec4(ToLinear(_SequenceColor.rgb) * _SequenceColorIntensity, Saturate(_SequenceColor.a));
}
#endif
