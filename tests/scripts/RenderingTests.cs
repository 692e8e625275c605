/*
 * Runs short Lua scripts that build materials, meshes, textures, cameras and render settings, and
 * compares what they return, joined into one text. Each script becomes the body of a global
 * function run, so it can return several values of any kind.
 */
namespace Scripts.Tests;

/// <summary>Cameras, materials, meshes and textures as scripts use them.</summary>
public sealed class RenderingTests : ApiTest
{
    /// <summary>
    /// Lerp goes halfway from a fresh material to the changed one: 0.5 to 0.25, and offset 3 to
    /// 1.5. Combining a triangle with itself gives 6 vertices, and the second copy's indices shift
    /// by 3, so 2 becomes 5; the corners' order turns the normal to -z. LoadImage resizes the 1 x 1
    /// texture to 4 x 2, which has 3 mip levels: 4, 2 and 1 wide. A point straight ahead of the
    /// camera lands at half the target's height of 32, which is 16.
    /// </summary>
    [Theory]
    [InlineData(
        """
            local material = Stage.SceneMaterial.New(Stage.Shader.Find('Stage/Lit'))
            material:SetFloat('_Metallic', 0.5)
            material:SetTextureOffset(Stage.Shader.PropertyToId('_MainTex'), Vector2(2, 3))
            local between = Stage.SceneMaterial.New(material)
            between:Lerp(Stage.SceneMaterial.New(material.Shader), material, 0.5)
            return between:GetFloat('_Metallic'), between.MainTextureOffset.y, between:FindPass('ShadowCaster'), between:GetTag('RenderType')
            """,
        "0.25 1.5 1 Opaque"
    )]
    [InlineData(
        """
            local mesh = Stage.Mesh.New()
            mesh.Vertices = { Vector3(0, 0, 0), Vector3(0, 2, 0), Vector3(4, 0, 0) }
            mesh.Triangles = { 0, 1, 2 }
            mesh:RecalculateNormals()
            local part = Stage.MeshCombine.New()
            part.Mesh = mesh
            local both = Stage.Mesh.New()
            both:CombineMeshes({ part, part })
            return both.VertexCount, both.Triangles[5], both.Normals[0].z
            """,
        "6 5 -1"
    )]
    [InlineData(
        """
            local texture = Stage.Texture2D.New(4, 2)
            texture:SetPixel(3, 1, { r = 1, g = 0, b = 0, a = 1 })
            local read = Stage.Texture2D.New(1, 1)
            read:LoadImage(texture:EncodeToPng())
            local sprite = Stage.Sprite.Create(read, Stage.Rect.New(0, 0, 2, 2), Vector2(0, 0), 1)
            return read:GetPixel(3, 1).r, read.MipmapCount, sprite.IsPacked, sprite:GetPhysicsShape(0)[2].x
            """,
        "1 3 true 2"
    )]
    [InlineData(
        """
            require 'Stage.RenderTexture'
            local camera = Stage.SceneObject.New('Camera'):AddComponent(typeof(Stage.Camera))
            camera.TargetTexture = Stage.RenderTexture.GetTemporary(64, 32)
            camera.ClearFlags = Stage.CameraClear.SolidColor
            local drawn = 0
            Stage.Camera.DidRender = function(which) drawn = which.PixelWidth end
            camera:Render()
            return drawn, camera:WorldToScreenPoint(Vector3(0, 0, 5)).y, camera.TargetTexture.IsCreated
            """,
        "64 16 true"
    )]
    [InlineData(
        """
            Stage.QualitySettings.Shadows = Stage.ShadowQuality.HardOnly
            Stage.RenderSettings.FogColor = { r = 0.5, g = 0, b = 0, a = 1 }
            Stage.RenderSettings.Fog = true
            return Stage.QualitySettings.Shadows == Stage.ShadowQuality.HardOnly, Stage.Shader.GetGlobalColor('_GlobalFogColor').r
            """,
        "true 0.5"
    )]
    public void A_script_builds_what_is_drawn(string script, string expected)
    {
        // Must come first: the cases call Vector2 and Vector3 as functions, which this script
        // defines.
        State.DoString(File.ReadAllText(Repository.File("content/boot/scripts/Vectors.lua")));
        State.DoString($"function run() {script} end");
        // Each value goes through tostring because table.concat refuses booleans. ipairs stops at
        // the first nil, so a case must not return nil before its last value.
        Assert.Equal(
            expected,
            State.DoString<string>(
                "local all = { run() } for i, v in ipairs(all) do all[i] = tostring(v) end return table.concat(all, ' ')"
            )
        );
    }
}
