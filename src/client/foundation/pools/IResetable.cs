namespace VQ.Base;

/// <summary>The callbacks that a pool makes on its objects.</summary>
public interface IResetable
{
    /// <summary>Called when the object is taken from the pool.</summary>
    void New();

    /// <summary>Called when the object is returned to the pool.</summary>
    void Reset();
}
