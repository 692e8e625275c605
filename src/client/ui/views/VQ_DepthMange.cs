namespace VQ.Manager;

/// <summary>Allocates increasing sorting orders for renderers that are drawn between UI elements.</summary>
public class VQ_DepthMange : VQ_SingletonSceneObject<VQ_DepthMange>
{
    private int _Order = 1;

    public int GetOrder(int relativeOrder) => _Order += relativeOrder;

    public void Release(int relativeOrder) => _Order -= relativeOrder;
}
