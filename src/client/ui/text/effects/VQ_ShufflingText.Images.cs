using System.Globalization;
using System.Text.RegularExpressions;
using Stage.Graphics;
using Stage.UI;
using VQ.Manager;

namespace VQ.UI;

// Each image tag becomes a quad tag that reserves space, and a child image that is placed over that space.
public partial class VQ_ShufflingText
{
    [Serializable]
    public class InLineImage
    {
        /// <summary>True if the image is hidden because it has no slot in the visible text.</summary>
        public bool cull;
        public Image? image;
    }

    /// <summary>How far down its slot an image is centred, as a fraction of the slot's height.</summary>
    private const float ImageCentre = 0.6f;

    /// <summary>
    /// The child images. This is authored so that a clone reuses the children that were cloned with it.
    /// </summary>
    [Authored]
    private List<InLineImage> inlineImages = [];

    /// <summary>For each image tag, the index at which its quad tag begins in the filtered text.</summary>
    private readonly List<int> inlineCharIndex = [];
    private string? m_OldNoFilterText;
    private string m_FilterText = "";
    private bool m_OldSupportRichText;

    [GeneratedRegex(
        @"<image src=(\S+?)(?: width=([0-9]*\.?[0-9]+))?(?: height=([0-9]*\.?[0-9]+))?/>",
        RegexOptions.Singleline
    )]
    private static partial Regex s_Regex { get; }

    public override float PreferredWidth =>
        Font == null
            ? 0f
            : CachedTextGeneratorForLayout.PreferredWidth(m_FilterText, GetGenerationSettings(Vector2.Zero))
                / PixelsPerUnit;

    public override float PreferredHeight =>
        Font == null
            ? 0f
            : CachedTextGeneratorForLayout.PreferredHeight(
                m_FilterText,
                GetGenerationSettings(new(RectNode!.Rect.Width, 0f))
            ) / PixelsPerUnit;

    public override void SetVerticesDirty()
    {
        base.SetVerticesDirty();
        if (!IsInScene || TextValue == m_OldNoFilterText && SupportRichText == m_OldSupportRichText)
            return;
        m_OldNoFilterText = TextValue;
        m_OldSupportRichText = SupportRichText;
        m_FilterText = FilterRichText(TextValue);
    }

    /// <summary>Destroys the images that the current text does not need. The first image is always kept.</summary>
    public void ClearUnUsedInLineImage()
    {
        for (int i = inlineImages.Count - 1; i > 0; i--)
        {
            Image? image = inlineImages[i].image;
            if (image != null && i < inlineCharIndex.Count)
                continue;
            if (image != null)
                Destroy(image.Owner);
            inlineImages.RemoveAt(i);
        }
        m_OldNoFilterText = null;
        SetVerticesDirty();
    }

    protected override void WhenEnabled()
    {
        base.WhenEnabled();
        EnableImages(true);
        UpdateVisible();
    }

    protected override void WhenDisabled()
    {
        base.WhenDisabled();
        EnableImages(false);
    }

    private void EnableImages(bool enabled)
    {
        foreach (InLineImage entry in inlineImages)
            if (entry.image != null)
                entry.image.Enabled = enabled;
    }

    protected override void SetTint(Color tint)
    {
        base.SetTint(tint);
        foreach (InLineImage entry in inlineImages)
            if (entry.image != null)
                Fade(entry.image);
    }

    /// <summary>Images are as transparent as a fade leaves the text, and keep their colours.</summary>
    private void Fade(Image image) => image.Renderer.Tint = Color.White.WithAlpha(Renderer.Tint.A);

    protected virtual void LoadSprite(Image image, string path)
    {
        if (image.Sprite == null || image.Sprite.Name != path)
            image.Sprite = VQ_ResourceManager.LoadAsset<Sprite>(path);
    }

    protected virtual void UpdateVisible()
    {
        SetCull(this, !m_Visible);
        for (int i = 0; i < inlineImages.Count; i++)
            SetInLineImageCull(i, inlineImages[i].cull);
    }

    private void SetInLineImageCull(int index, bool cull)
    {
        InLineImage entry = inlineImages[index];
        if (entry.image == null)
            return;
        entry.cull = cull;
        SetCull(entry.image, cull || !m_Visible);
    }

    private static void SetCull(Graphic graphic, bool cull)
    {
        bool wasCulled = graphic.Renderer.Cull;
        graphic.Renderer.Cull = cull;
        // A culled graphic skips its rebuilds, so it has to catch up.
        if (wasCulled && !cull && graphic.IsActive())
            StageHost.Current.Ui.RegisterForRebuild(graphic);
    }

    /// <summary>Replaces the image tags with quad tags, and prepares one child image for each.</summary>
    private string FilterRichText(string text)
    {
        inlineCharIndex.Clear();
        while (SupportRichText && s_Regex.Match(text) is { Success: true } tag)
        {
            Image image = GetOrCreateImage(inlineCharIndex.Count);
            inlineCharIndex.Add(tag.Index);
            LoadSprite(image, tag.Groups[1].Value);
            text = text[..tag.Index] + SizeImage(image, tag) + text[(tag.Index + tag.Length)..];
        }
        for (int i = inlineImages.Count - 1; i >= inlineCharIndex.Count; i--)
        {
            if (inlineImages[i].image is var unused && unused != null)
                unused.Sprite = null;
            SetInLineImageCull(i, true);
        }
        return text;
    }

    private Image GetOrCreateImage(int index)
    {
        if (index == inlineImages.Count)
            inlineImages.Add(new());
        InLineImage entry = inlineImages[index];
        if (entry.image != null)
            return entry.image;
        SceneObject child = new($"InlineImage{index + 1}", typeof(RectNode)) { Layer = Owner.Layer };
        child.Node.SetParent(Node, false);
        entry.image = child.AddComponent<Image>();
        entry.image.RaycastTarget = false;
        entry.image.Enabled = Enabled;
        Fade(entry.image);
        SetInLineImageCull(index, false);
        return entry.image;
    }

    /// <summary>Sizes the image and returns the quad tag for it, or an empty string if it has no sprite.</summary>
    private string SizeImage(Image image, Match tag)
    {
        if (image.Sprite == null)
            return "";
        Vector2 native = image.Sprite.Rect.Size;
        float? givenWidth = Number(tag.Groups[2]);
        float height = Number(tag.Groups[3]) ?? givenWidth / native.X * native.Y ?? FontSize;
        float width = givenWidth ?? height / native.Y * native.X;
        image.RectNode!.SizeDelta = new(width, height);
        return string.Create(
            CultureInfo.InvariantCulture,
            $"<quad size={height:G7} width={width:G7} height={height:G7}/>"
        );

        static float? Number(Group digits) => digits.Success ? StringUtil.ToFloat(digits.Value) : null;
    }

    /// <summary>
    /// Moves each image over its slot and collapses the slot. Images without a visible slot are hidden.
    /// </summary>
    private void PlaceImages(Span<UiVertex> vertices)
    {
        for (int i = 0; i < inlineCharIndex.Count; i++)
        {
            Image? image = inlineImages[i].image;
            int first = 4 * inlineCharIndex[i];
            bool isShown = image != null && image.Sprite != null && first + 3 < vertices.Length;
            SetInLineImageCull(i, !isShown);
            if (!isShown)
                continue;
            Vector3 topRight = vertices[first + 1].Position;
            Vector3 bottomLeft = vertices[first + 3].Position;
            Vector3 centre = new(
                (topRight.X + bottomLeft.X) / 2f,
                Maths.Lerp(topRight.Y, bottomLeft.Y, ImageCentre),
                0f
            );
            image!.Node.LocalPosition = centre;
            vertices.Slice(first, 4).Fill(UiMesh.DefaultVertex with { Position = centre });
        }
    }
}
