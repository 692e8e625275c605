/*
 * Lists a cut-scene's button kinds from 1, so 0 is unnamed.
 */
namespace TimeLine;

public enum EButtonType
{
    Jump = 1,
}
