namespace AS;

/// <summary>The slot that a <see cref="CharacterElement"/> fills.</summary>
public enum EAvatarType
{
    BONE,
    BODY,
    FACE,
    HAIR,
    WEAPON,
}
