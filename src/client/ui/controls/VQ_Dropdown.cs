using Stage.UI;

namespace VQ.UI;

/// <summary>A dropdown whose arrow shows whether it is open.</summary>
public class VQ_Dropdown : Dropdown
{
    public Sprite? showStateIcon { get; set; }
    public Sprite? hideStateIcon { get; set; }
    public Image? mArrow { get; set; }

    /// <summary>Whether multi-state components in each entry reflect the entry's selection.</summary>
    public bool syncChildState { get; set; }

    protected override void WhenCreated()
    {
        ShowArrow(hideStateIcon);
        base.WhenCreated();
    }

    private void ShowArrow(Sprite? icon)
    {
        if (mArrow != null && icon != null)
            mArrow.Sprite = icon;
    }

    protected override SceneObject CreateDropdownList(SceneObject template)
    {
        SceneObject list = base.CreateDropdownList(template);
        ShowArrow(showStateIcon);
        return list;
    }

    protected override void DestroyDropdownList(SceneObject opened)
    {
        base.DestroyDropdownList(opened);
        ShowArrow(hideStateIcon);
    }

    protected override DropdownItem CreateItem(DropdownItem model)
    {
        DropdownItem item = base.CreateItem(model);
        if (syncChildState)
            item.Owner.AddComponent<DropDownChildState>();
        return item;
    }

    public void AddOptions(string[] options) => AddOptions(options.ToList());

    public void AddOptions(Sprite[] options) => AddOptions(options.ToList());

    /// <summary>
    /// Adds options from parallel arrays. The shorter array is padded with its last entry, or with empty values.
    /// </summary>
    public void AddOptions(string[] labels, Sprite[] sprites)
    {
        List<OptionData> options = [];
        for (int i = 0; i < Math.Max(labels.Length, sprites.Length); i++)
            options.Add(
                new(
                    labels.Length > 0 ? labels[Math.Min(i, labels.Length - 1)] : "",
                    sprites.Length > 0 ? sprites[Math.Min(i, sprites.Length - 1)] : null
                )
            );
        AddOptions(options);
    }
}
