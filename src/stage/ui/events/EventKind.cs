/*
 * EventTrigger compares these values with the kind of each entry to choose which callbacks to run.
 */
namespace Stage.UIEvents;

/// <summary>What event triggers can listen to.</summary>
public enum EventKind
{
    PointerEnter,
    PointerExit,
    PointerDown,
    PointerUp,
    PointerClick,
    Drag,
    Drop,
    Scroll,
    UpdateSelected,
    Select,
    Deselect,
    Move,
    InitializePotentialDrag,
    BeginDrag,
    EndDrag,
    Submit,
    Cancel,
}
