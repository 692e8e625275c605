using Stage.UI;

namespace VQ.UI;

/// <summary>An invisible graphic that still receives touches.</summary>
public class VQ_TransparentMaskableGraphic : MaskableGraphic
{
    protected override void OnPopulateMesh(UiMesh mesh) { }
}
