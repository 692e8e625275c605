/*
 * Checks that features of the lit shader reach one kind of surface and leave the other alone. The
 * constructor places two balls whose materials differ only in _Character, and the tests compare
 * pictures taken around a change to a keyword, a material value or a shader global. Look draws the
 * scene and samples one pixel per ball, so whatever is not under test has to be set before its
 * first call. Differ decides that a ball changed, while AssertNear with a tolerance of 0 demands
 * that it did not.
 */
using Stage;

namespace Stage.Tests;

/// <summary>
/// The keywords and values that the game sets on lit surfaces, tested on two spheres under ambient light.
/// </summary>
public sealed class LitSurfaceDrawnTests : FlatSceneTest
{
    private readonly SceneMaterial ofScene;
    private readonly SceneMaterial ofCharacter;

    public LitSurfaceDrawnTests()
    {
        (ofScene, ofCharacter) = (Lit(0), Lit(1));
        // Blue appears in neither ball, so a surface that is cut away or blended shows it at the
        // sampled pixel.
        AddCamera(Color.Blue);
        foreach (var (material, x) in ((SceneMaterial, float)[])[(ofScene, -8), (ofCharacter, 8)])
            AddQuad(material, new(x, 0, 0), 1).GetComponent<MeshFilter>()!.SharedMesh = Ball();
    }

    private static Mesh Ball()
    {
        Mesh ball = LitSceneDrawnTests.Sphere();
        // The vertices grow instead of the node, which keeps its scale of 1 and leaves it free for
        // the test that flattens the balls. The bounds must be computed again afterwards, as they
        // still describe the small ball.
        ball.Vertices = [.. ball.Vertices.Select(vertex => vertex * 12)];
        ball.RecalculateBounds();
        return ball;
    }

    private static SceneMaterial Lit(float character)
    {
        SceneMaterial material = new(Shader.Find("Stage/Lit")!) { Color = Color.Gray };
        material.SetFloat("_Character", character);
        return material;
    }

    private static Texture2D Plain(Color color)
    {
        // A single pixel gives the same value at any texture coordinate, so the balls' mapping has
        // no influence.
        Texture2D texture = new(1, 1);
        texture.SetPixel(0, 0, color);
        texture.Apply();
        return texture;
    }

    /// <summary>Near the top of each ball, where it faces both the sky and the side.</summary>
    private (Color Scene, Color Character) Look()
    {
        // Ten pixels make one unit around the middle at (160, 90), so the balls at x = -8 and 8
        // are centred on columns 80 and 240, and row 140 lies 5 units above their centres.
        Texture2D shot = Shot();
        AssertNoErrors();
        return (shot.GetPixel(80, 140), shot.GetPixel(240, 140));
    }

    /// <summary>
    /// Adds up the byte differences of red, green and blue and ignores alpha. Three channels that
    /// are each 4 apart give 12, which still counts as the same; 13 is a change.
    /// </summary>
    private static bool Differ(Color32 a, Color32 b) =>
        Math.Abs(a.R - b.R) + Math.Abs(a.G - b.G) + Math.Abs(a.B - b.B) > 12;

    [Fact]
    public void An_object_without_thickness_is_lit_like_others()
    {
        var before = Look();
        // A scale of zero has no inverse, so normals that were turned by a plain inverse matrix
        // would become invalid and the balls black or garbled. The tolerance of 60 allows for the
        // flatter shape.
        foreach (MeshFilter ball in StageObject.FindAll<MeshFilter>())
            ball.Node.LocalScale = new(1, 1, 0);

        var after = Look();
        AssertNear(before.Scene, after.Scene, 60);
        AssertNear(before.Character, after.Character, 60);
    }

    /// <summary>
    /// Maps each keyword to the step that gives a material something for that keyword to show. The
    /// step alone must not be what the test measures, so the test runs it before its first picture.
    /// </summary>
    private static readonly Dictionary<string, Action<SceneMaterial>> Features = new()
    {
        ["_NORMALMAP_NEW"] = material => material.SetTexture("_BumpMap", Plain(new(0.5f, 0, 0.5f))),
        ["_EMISSION_NEW"] = material => material.SetColor("_EmissionColor", Color.Red),
        ["_SPECGLOSSMAP_NEW"] = material => material.SetTexture("_SpecGlossMap", Plain(Color.Red)),
        ["_METALLICGLOSSMAP_NEW"] = material =>
        {
            // A red, fully metallic surface looks different once the black map has its say.
            material.Color = Color.Red;
            material.SetFloat("_Metallic", 1);
            material.SetTexture("_MetallicGlossMap", Plain(Color.Black));
        },
        ["_ALPHATEST_ON_NEW"] = material =>
        {
            material.EnableKeyword("_ALPHATEST_ON");
            // No alpha between 0 and 1 reaches a cutoff of 2, so the whole ball disappears when
            // the test is active.
            material.SetFloat("_Cutoff", 2);
        },
        ["_ALPHABLEND_ON_NEW"] = Veil,
        ["_ALPHAPREMULTIPLY_ON_NEW"] = material =>
        {
            material.EnableKeyword("_ALPHAPREMULTIPLY_ON");
            Veil(material);
        },
    };

    /// <summary>
    /// Makes the material let 70 percent of the background through once blending applies.
    /// </summary>
    private static void Veil(SceneMaterial material)
    {
        (material.Color, material.RenderQueue) = (Color.Gray with { A = 0.3f }, 3000);
        material.SetFloat("_DstBlend", 10); // one minus the source's alpha
    }

    public static TheoryData<string> FeatureKeywords => [.. Features.Keys];

    [Theory]
    [MemberData(nameof(FeatureKeywords))]
    public void A_feature_shows_where_a_material_has_it_once_its_keyword_is_enabled_globally(string keyword)
    {
        // Only the scene's ball gets the values. The keyword is then enabled for both, and the
        // character's ball has to stay identical because its material has nothing to show.
        Features[keyword](ofScene);
        var before = Look();

        Shader.EnableKeyword(keyword);

        var after = Look();
        Assert.True(Differ(before.Scene, after.Scene), $"{before.Scene} stayed {after.Scene}");
        AssertNear(before.Character, after.Character, 0);
    }

    [Theory]
    [InlineData(false, "WEATHER_RAIN_ON", "_GlobalWet=1 _RainPercentColor=0,1")]
    [InlineData(false, "WEATHER_SNOW_ON", "_GlobalSnowRange=2,0,0,1 _GlobalSnowColor=1,1,1 _GlobalSnowStrength=1")]
    [InlineData(
        false,
        "WEATHER_RAIN_ON",
        "_GlobalWet=1 _RainPercent=0,0,1 _RainStrengths=1 _RainGISpecColorPercent=9,0,0"
    )]
    [InlineData(false, "", "_GlobalHasMainLight=1 _GlobalSceneGISpecAdjust=0,9 _GlobalCharacterGISpecAdjust=0,1")]
    [InlineData(true, "", "_GlobalHasMainLight=1 _GlobalSceneGISpecAdjust=0,1 _GlobalCharacterGISpecAdjust=0,9")]
    [InlineData(false, "SCENE_FLOW_LIGHTING_ON", "")]
    [InlineData(true, "", "_BackLightColor=1,0,0")]
    [InlineData(true, "", "_CharactorRimcolor=1,0,0 _CharactorRimRange=1 _CharactorIntensity=1")]
    [InlineData(true, "", "_GlobalCharacterColor=1,0,0")]
    public void Weather_is_for_the_scene_and_rims_are_for_characters(
        bool isForCharacters,
        string keyword,
        string values
    )
    {
        var before = Look();

        Shader.EnableKeyword(keyword);
        foreach (
            string[] value in values
                .Split(' ', StringSplitOptions.RemoveEmptyEntries)
                .Select(text => text.Split('=', ','))
        )
        {
            // The three zeros fill up short values: "_RainPercentColor=0,1" becomes 0, 1, 0, 0, 0,
            // of which the first four are used. A single number ends up in the first component.
            float[] parts = [.. value[1..].Select(float.Parse), 0, 0, 0];
            Shader.SetGlobalVector(value[0], new(parts[0], parts[1], parts[2], parts[3]));
        }

        var after = Look();
        // Exactly one ball may change: for a scene case the expected pair is (true, false), for a
        // character case (false, true).
        Assert.Equal(
            (!isForCharacters, isForCharacters),
            (Differ(before.Scene, after.Scene), Differ(before.Character, after.Character))
        );
    }

    [Theory]
    [InlineData("_GlobalSceneMainLightColor", false)]
    [InlineData("_GlobalCharacterMainLightColor", true)]
    public void An_environment_s_main_light_colours_replace_the_sun_s(string name, bool isForCharacters)
    {
        Light sun = new SceneObject("Sun").AddComponent<Light>();
        sun.Type = LightType.Directional;
        sun.Node.EulerAngles = new(45, 0, 0);
        // Switched on before the first picture, so that the colour set below is the only
        // difference between the two.
        Shader.SetGlobalFloat("_GlobalHasMainLight", 1);
        var before = Look();

        Shader.SetGlobalVector(name, new(2, 0, 0, 0));

        var after = Look();
        Assert.Equal(
            (!isForCharacters, isForCharacters),
            (Differ(before.Scene, after.Scene), Differ(before.Character, after.Character))
        );
    }

    [Fact]
    public void A_lamp_comes_on_with_the_night_and_is_not_dimmed_by_it()
    {
        Shader.EnableKeyword("_EMISSION_NEW");
        // Black light on the scene leaves the lamp's own red as the only thing that could show.
        Shader.SetGlobalVector("_GlobalSceneColor", new(0, 0, 0, 1));
        ofScene.SetColor("_EmissionColor", Color.Red);
        ofScene.SetFloat("_GlowsAtNight", 1);
        AssertNear(Color.Black, Look().Scene);

        // The scene's colour is still black here, so full red proves that the glow is not
        // multiplied by it.
        Shader.SetGlobalFloat("_GlobalT2TD2N", 1);

        AssertNear(Color.Red, Look().Scene);
    }

    [Fact]
    public void A_character_dissolves_by_its_noise_from_whole_to_nothing()
    {
        Color whole = Look().Character;
        ofCharacter.EnableKeyword("CHARACTOR_DISSOLVE_ON");
        // Both edge colours are red, so the check of the edge does not depend on where one passes
        // into the other.
        ofCharacter.SetColor("_DissolveInColor", Color.Red);
        ofCharacter.SetColor("_DissolveOutColor", Color.Red);
        Color At(Texture noise, float intensity)
        {
            ofCharacter.SetTexture("_DissolveTex", noise);
            ofCharacter.SetFloat("_DissolveIntensity", intensity);
            return Look().Character;
        }

        AssertNear(whole, At(Texture2D.Black, 0));
        // Linear gray is a noise of 0.5: at 0.3 the surface is still whole, at 0.48 the edge has
        // reached it, and at 0.6 it is gone.
        AssertNear(whole, At(Texture2D.LinearGray, 0.3f));
        Assert.True(At(Texture2D.LinearGray, 0.48f).R > 0.99f);
        AssertNear(Color.Blue, At(Texture2D.LinearGray, 0.6f));
        // The brightest noise has to vanish at full intensity too, although the two are equal,
        // just as black noise at 0 has to stay whole.
        AssertNear(Color.Blue, At(Texture2D.White, 1));
    }
}
