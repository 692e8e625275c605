using Stage.UI;

namespace VQ.UI;

/// <summary>Draws nothing, and takes touches all the same.</summary>
public class VQ_TransparentMaskableGraphic : MaskableGraphic
{
    protected override void OnPopulateMesh(UiMesh mesh) { }
}
