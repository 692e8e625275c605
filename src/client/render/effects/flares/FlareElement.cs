namespace OrxPostProcess;

/// <summary>One sprite of a lens flare.</summary>
[Serializable]
public struct FlareElement
{
    public int m_ImageIndex;

    /// <summary>0 is on the light, 1 in the middle of the screen, and 2 opposite the light.</summary>
    public float m_Position;

    /// <summary>64 is as large as the screen's shorter side.</summary>
    public float m_Size;

    /// <summary>Its alpha is not used.</summary>
    public Color m_Color;

    /// <summary>Content may set it, but it has no effect.</summary>
    public bool m_UseLightColor;

    /// <summary>The sprite's top turns towards the light.</summary>
    public bool m_Rotate;

    /// <summary>The sprite grows as the flare fades in.</summary>
    public bool m_Zoom;

    /// <summary>The sprite brightens as the flare fades in.</summary>
    public bool m_Fade;
}
