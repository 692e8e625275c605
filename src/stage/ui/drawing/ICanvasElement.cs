namespace Stage.UI;

/// <summary>Something that takes part in the rebuild of canvases, once it has asked for it.</summary>
public interface ICanvasElement
{
    void Rebuild(RebuildStage stage);
}

/// <summary>When in a rebuild something is brought up to date.</summary>
public enum RebuildStage
{
    Layout,
    PreRender,
}
