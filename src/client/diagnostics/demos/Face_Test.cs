/// <summary>A slider for the two blend shapes of a face's chin. Only its upper half changes them.</summary>
public class Face_Test : ScriptComponent
{
    public SkinnedRenderer? smr;

    /// <summary>The slider's value, from 0 to 100.</summary>
    public int xb = 50;

    private int xb_ID_Up;
    private int xb_ID_Down;

    protected override void WhenStarted()
    {
        Mesh face = smr!.SharedMesh!;
        xb_ID_Down = face.GetBlendShapeIndex("XiaBa");
        xb_ID_Up = face.GetBlendShapeIndex("XiaBa_Limt");
    }

    protected override void EachGuiPass()
    {
        Gui.Label(new(100f, 80f, 100f, 100f), $"{xb}");
        xb = (int)Gui.HorizontalSlider(new(100f, 100f, 100f, 100f), xb, 0f, 100f);
        float weight = Maths.Lerp(0f, 100f, (xb - 50) / 50f);
        smr!.SetBlendShapeWeight(xb_ID_Down, weight);
        smr.SetBlendShapeWeight(xb_ID_Up, weight);
    }
}
