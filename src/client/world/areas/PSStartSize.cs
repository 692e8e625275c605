namespace AreaEffect.Trigger;

/// <summary>The authored start size of a particle system. A constant size is its maximum.</summary>
public readonly record struct PSStartSize(float randomMinValue, float randomMaxValue);
