using Stage.UI;

namespace VQ.UI;

/// <summary>
/// A text whose glyphs can be moved, rotated and scaled individually. It also supports a shadow or outline, a vertical
/// gradient, and inline images written as &lt;image src=name width=40 height=20/&gt;.
/// </summary>
public partial class VQ_ShufflingText : Text
{
    public enum TextEffectType
    {
        NONE,
        SHADOW,
        OUTLINE4,
        OUTLINE8,

        /// <summary>The shader draws the outline. Each vertex's tangent holds the UV rectangle of its glyph.</summary>
        MATERIAL,
    }

    /// <summary>The transform of one glyph about its centre.</summary>
    [Serializable]
    public class CharOffest
    {
        public Vector2 position;

        /// <summary>Radians, counter-clockwise.</summary>
        public float rotation;
        public Vector2 scale = Vector2.One;
    }

    /// <summary>Stops a bad index from growing the list of offsets until memory runs out.</summary>
    private const int MaxGlyphIndex = ushort.MaxValue;

    private bool m_Visible = true;
    private TextEffectType m_EffectType;
    private Color32 m_EffectColor = new(0, 0, 0, 255);
    private Vector2 m_EffectDistance = new(1f, -1f);
    private bool m_UseGraphicAlpha;
    private bool m_EnabledGradient;
    private Color m_GradientColor = Color.White;

    /// <summary>Stored for scripts. The component does not use it.</summary>
    public string? imagePathRoot { get; set; } = "";

    /// <summary>The transforms by glyph. Spaces, tags and images do not count, and entries can be null.</summary>
    public List<CharOffest?>? charOffests { get; set; } = [];

    /// <summary>Whether the text and its images are drawn.</summary>
    public bool visible
    {
        get => m_Visible;
        set
        {
            if (m_Visible == value)
                return;
            m_Visible = value;
            UpdateVisible();
        }
    }

    public TextEffectType effectType
    {
        get => m_EffectType;
        set
        {
            if (m_EffectType == value)
                return;
            m_EffectType = value;
            SetVerticesDirty();
            SetMaterialDirty();
        }
    }

    public Color32 effectColor
    {
        get => m_EffectColor;
        set => SetMeshField(ref m_EffectColor, value);
    }

    /// <summary>The offset of the shadow or the width of the outline, in local units.</summary>
    public Vector2 effectDistance
    {
        get => m_EffectDistance;
        set
        {
            if (!m_EffectDistance.Near(value))
                SetMeshField(ref m_EffectDistance, value);
        }
    }

    /// <summary>Whether the effect and gradient colours are multiplied by the glyph's alpha.</summary>
    public bool useGraphicAlpha
    {
        get => m_UseGraphicAlpha;
        set => SetMeshField(ref m_UseGraphicAlpha, value);
    }

    public bool enabledGradient
    {
        get => m_EnabledGradient;
        set => SetMeshField(ref m_EnabledGradient, value);
    }

    /// <summary>The colour at the bottom of the gradient. The top has the colour of the text.</summary>
    public Color gradientColor
    {
        get => m_GradientColor;
        set => SetMeshField(ref m_GradientColor, value);
    }

    public void SetCharOffest(int index, Vector3 position, float rotation, Vector3 scale)
    {
        SeekToCharOffestIndex(index).scale = scale;
        SetCharOffest(index, position, rotation);
    }

    public void SetCharOffest(int index, Vector3 position, float rotation)
    {
        SeekToCharOffestIndex(index).rotation = rotation;
        SetCharOffest(index, position);
    }

    public void SetCharOffest(int index, Vector3 position)
    {
        SeekToCharOffestIndex(index).position = position;
        SetVerticesDirty();
    }

    private CharOffest SeekToCharOffestIndex(int index)
    {
        ArgumentOutOfRangeException.ThrowIfNegative(index);
        ArgumentOutOfRangeException.ThrowIfGreaterThan(index, MaxGlyphIndex);
        charOffests ??= [];
        while (charOffests.Count <= index)
            charOffests.Add(null);
        return charOffests[index] ??= new();
    }
}
