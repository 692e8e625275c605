namespace Stage.UI;

/// <summary>An element that can be queued for the canvas rebuild.</summary>
public interface ICanvasElement
{
    void Rebuild(RebuildStage stage);
}

/// <summary>The phases of a canvas rebuild.</summary>
public enum RebuildStage
{
    Layout,
    PreRender,
}
