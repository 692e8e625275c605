namespace VQ.Manager;

/// <summary>
/// Hands out sorting orders to what is drawn between the parts of the user interface: who comes later lies above.
/// </summary>
public class VQ_DepthMange : VQ_SingletonSceneObject<VQ_DepthMange>
{
    private int _Order = 1;

    public int GetOrder(int relativeOrder) => _Order += relativeOrder;

    public void Release(int relativeOrder) => _Order -= relativeOrder;
}
