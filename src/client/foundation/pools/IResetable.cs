namespace VQ.Base;

/// <summary>What a pool tells the things it keeps.</summary>
public interface IResetable
{
    /// <summary>Taken from the pool.</summary>
    void New();

    /// <summary>Given back.</summary>
    void Reset();
}
