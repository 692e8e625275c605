/// <summary>Names the hair and the body among the renderers of a model.</summary>
public class ModelRenderManager : ScriptComponent
{
    public enum MODEL_RENDER_PART : byte
    {
        HAIR,
        BODY,
        MAX,
    }

    public SkinnedRenderer? Hair;
    public SkinnedRenderer? Body;

    /// <summary>Returns the hair for 0, the body for 1, and null for any other number.</summary>
    public SkinnedRenderer? Get(int Key) =>
        Key switch
        {
            (int)MODEL_RENDER_PART.HAIR => Hair,
            (int)MODEL_RENDER_PART.BODY => Body,
            _ => null,
        };

    internal SkinnedRenderer? Get(MODEL_RENDER_PART part) => Get((int)part);
}
