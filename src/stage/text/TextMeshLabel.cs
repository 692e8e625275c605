using Stage.UI;

namespace TextMesh;

/// <summary>The text of the text-mesh package, laid out and drawn like any other text.</summary>
public abstract class TextMeshBase : Text;

public class TextMeshLabel : TextMeshBase;
