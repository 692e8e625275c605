using VQ.Manager;

namespace VQ.UI;

/// <summary>Gives the renderers below it a sorting order of their own.</summary>
public class VQ_UIDepth : ScriptComponent
{
    /// <summary>The number of sorting orders that this object reserves.</summary>
    public int order;
    private int taken;

    protected override void WhenStarted()
    {
        taken = order;
        SetUIDepth(VQ_DepthMange.GetInstance().GetOrder(taken));
    }

    public void SetDepth(int startOrder) => SetUIDepth(startOrder);

    public void SetUIDepth(int startOrder)
    {
        foreach (Renderer renderer in GetComponentsInChildren<Renderer>())
            renderer.SortingOrder = startOrder;
    }

    protected override void WhenDestroyed()
    {
        if (taken != 0 && VQ_DepthMange.HasInstance)
            VQ_DepthMange.GetInstance().Release(taken);
    }
}
