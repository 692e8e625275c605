using Stage.UI;
using VQ.Manager;

namespace VQ.UI;

/// <summary>An image with several states, each of which can set its sprite, colour and size.</summary>
public class VQ_UIImage : Image, IMultipleState
{
    [Serializable]
    public class StateData
    {
        /// <summary>A label for authors. The code does not use it.</summary>
        public string name = "";
        public bool useSprite;
        public string spriteName = "";

        /// <summary>The cached sprite that was loaded for <see cref="spriteName"/>.</summary>
        public Sprite? sprite;
        public string spriteGUID = "";
        public bool useColor;
        public Color color = Color.White;
        public bool needChangeSize;

        /// <summary>Whether to use the sprite's native size instead of <see cref="customSize"/>.</summary>
        public bool autoUseNativeSize;
        public Vector2 customSize;

        public StateData() { }

        public StateData(string name, bool useSprite, bool useColor, bool needChangeSize)
            : this(name, useSprite, "", null, useColor, Color.White, needChangeSize, false, Vector2.Zero) { }

        public StateData(
            string name,
            bool useSprite,
            string spriteName,
            Sprite? sprite,
            bool useColor,
            Color color,
            bool needChangeSize,
            bool autoUseNativeSize,
            Vector2 customSize
        )
        {
            this.name = name;
            this.useSprite = useSprite;
            this.spriteName = spriteName;
            this.sprite = sprite;
            this.useColor = useColor;
            this.color = color;
            this.needChangeSize = needChangeSize;
            this.autoUseNativeSize = autoUseNativeSize;
            this.customSize = customSize;
        }
    }

    private int curState = -1;

    // True if a script set the sprite or the colour before the creation hook, on a page that was not shown yet.
    private bool isSpriteGiven;
    private bool isColored;

    [Authored]
    private int mDefaultState = -1;

    [Authored]
    private List<StateData>? mStateDatas = [];

    [Authored]
    private bool m_affectedByParent = true;

    [Authored]
    private bool m_autoSizeWhenChangeSprite = false;

    /// <summary>A button that turns invalid may turn this image grey.</summary>
    public bool canGray { get; set; } = true;

    [NotAuthored]
    public Sprite? sprite
    {
        get => Sprite;
        set
        {
            Sprite = value;
            isSpriteGiven = true;
            if (value != null && m_autoSizeWhenChangeSprite)
                SetNativeSize();
        }
    }

    public override Color Color
    {
        get => base.Color;
        set
        {
            base.Color = value;
            isColored = IsInScene;
        }
    }

    /// <summary>Obsolete. The setter logs an error and sets <see cref="sprite"/>; the getter returns null.</summary>
    [NotAuthored]
    public Sprite? overrideSprite
    {
        get => null;
        set
        {
            DebugLog.Error(
                $"不允许使用overrideSprite字段,请修改.[{Name}] 现在临时将override赋值给sprite字段,之后将彻底禁用."
            );
            sprite = value;
        }
    }

    public virtual bool AffectedByParent => m_affectedByParent;

    protected override void WhenCreated()
    {
        base.WhenCreated();
        InitStateData();
        if (curState < 0)
            ShowDefaultState();
        if (mStateDatas!.Count <= 1)
            m_affectedByParent = false;
    }

    /// <summary>Shows the default state, but keeps the sprite and the colour that a script has set.</summary>
    private void ShowDefaultState()
    {
        var (keepsSprite, givenSprite) = (isSpriteGiven, Sprite);
        var (keepsColor, givenColor) = (isColored, Color);
        if (!ResetState())
            return;
        if (keepsSprite)
            sprite = givenSprite;
        if (keepsColor)
            Color = givenColor;
    }

    public virtual void InitStateData() => mStateDatas ??= [];

    public virtual int GetState() => curState;

    public bool IsStateIndexValid(int stateIndex) => stateIndex >= 0 && stateIndex < (mStateDatas?.Count ?? 0);

    /// <summary>Applies a state. An image with only one state keeps its authored appearance.</summary>
    public virtual bool SetState(int state, bool force = false)
    {
        if (!force && state == curState || !IsStateIndexValid(state) || mStateDatas!.Count == 1)
            return false;
        StateData data = mStateDatas[state];
        if (data.useSprite)
            ShowSprite(state, data);
        if (data.useColor)
            Color = data.color;
        if (data.needChangeSize)
            ShowSize(data);
        curState = state;
        return true;
    }

    private void ShowSprite(int state, StateData data)
    {
        if (string.IsNullOrEmpty(data.spriteName))
        {
            DebugLog.Error($"VQ_UIImage 的[{state}]状态要使用图片,但状态中的 SpriteName 却为Empty! 请UE检查该组件.");
            return;
        }
        if (data.sprite == null || data.sprite.Name != data.spriteName)
            data.sprite = VQ_ResourceManager.LoadAsset<Sprite>(data.spriteName);
        sprite = data.sprite;
    }

    private void ShowSize(StateData data)
    {
        if (!data.autoUseNativeSize)
        {
            RectNode!.SetSizeWithCurrentAnchors(RectNode.Axis.Horizontal, data.customSize.X);
            RectNode.SetSizeWithCurrentAnchors(RectNode.Axis.Vertical, data.customSize.Y);
        }
        else if (Type is ImageType.Simple or ImageType.Filled)
            SetNativeSize();
    }

    public virtual bool ResetState()
    {
        if (mDefaultState < 0 || mStateDatas is not { Count: > 1 })
            return false;
        mDefaultState = Math.Min(mDefaultState, mStateDatas.Count - 1);
        SetState(mDefaultState, true);
        curState = mDefaultState;
        return true;
    }

    public virtual bool AddState(object? data, int insetIndex = -1)
    {
        if (data is StateData state)
            return AddState(state, insetIndex);
        DebugLog.Exception(
            new ArgumentException(
                data is null ? "要添加的状态数据不应该为Null,请检查!" : "要添加的状态数据类型不正确,请检查!"
            ),
            Owner
        );
        return false;
    }

    public bool AddState(StateData? data, int insetIndex = -1)
    {
        if (data is null)
            return AddState((object?)null);
        InitStateData();
        mStateDatas!.Insert(insetIndex < 0 ? mStateDatas.Count : insetIndex, data);
        return true;
    }

    /// <summary>Replaces the sprite of a state. It takes effect the next time the state is applied.</summary>
    public bool ChangeStateSprite(int index, Sprite? sprite)
    {
        if (!IsStateIndexValid(index) || sprite == null)
            return false;
        (mStateDatas![index].spriteName, mStateDatas[index].sprite) = (sprite.Name, sprite);
        return true;
    }

    public virtual bool ClearState()
    {
        if (mStateDatas is null)
            return false;
        mStateDatas.Clear();
        return true;
    }

    /// <summary>
    /// A colour as "#RRGGBB", "#RRGGBBAA", in their short forms, or by name. Any other text makes the image
    /// transparent.
    /// </summary>
    public void SetColor(string colorString) =>
        Color = Color.TryParseHtml(colorString, out Color parsed) ? parsed : Color.Clear;
}
