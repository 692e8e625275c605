/// <summary>Tells whether a character shows its state machine or a loose clip over it.</summary>
public interface IPlayableLayerGetter
{
    EActiveLayerIndex layerIndex { get; }
}
