/// <summary>A marker on the main camera that <see cref="HDRHandler"/> looks for. It has no behaviour.</summary>
public sealed class BloomController : ScriptComponent;
