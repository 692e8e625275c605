namespace Tests;

/// <summary>A shader that the driver has never compiled, and takes long for.</summary>
public static class SlowShader
{
    /// <returns>The content of a shader file. The shader calls itself "Test/NAME".</returns>
    public static string Text(string name)
    {
        var steps = Enumerable.Range(0, 60).Select(_ => $"color = sin(color.yzwx * {Random.Shared.NextDouble():F6});");
        return $$"""
            #pragma shader "Test/{{name}}"
            #include "stage.glsl"
            #ifdef VERTEX
            void main() { gl_Position = ToClip(WorldPosition(vertexPosition)); }
            #else
            out vec4 color;
            void main() { color = gl_FragCoord; {{string.Concat(steps)}} }
            #endif
            """;
    }
}
